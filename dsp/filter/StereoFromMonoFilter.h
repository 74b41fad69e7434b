// Makes effects that are written for one channel, such as the chorus, usable for stereo sound.
#pragma once

#include "dsp/filter/Filter.h"
#include "dsp/streams/StreamOperations.h"
#include "foundation/containers/Views.h"

#include <array>

namespace Ardel::Audio::DSP {

// Doubles the descriptions from index `first` to `last` (-1: to the end) for the left and right channel:
// first all of them with " (L)" after the name, then all with " (R)". The values have the same order.
template <class C, class I>
class TMonoToStereoInfo : public CoreUtilities::TDynamicCollection<C, I, Containers::IConstVector<I>> {
public:
    explicit TMonoToStereoInfo(const Containers::IConstVector<I>& source, int32_t first = 0,
                               int32_t last = -1) {
        const int32_t n = source.GetCount();
        if (last == -1) last = n - 1;                      // -1: to the end
        // With n = 5, first = 1 and last = 3, the size is 5 + 3 - 1 + 1 = 8: one description
        // before the range, three for each side and one after it. An empty source gives last = -1
        // and the size 0, so that no loop below copies anything.
        this->store.SetCount(n + last - first + 1, false); // those from `first` to `last` count twice
        int32_t to = 0;
        for (int32_t i = 0; i < first; ++i)
            this->At(to++) = C(source.Get(i));
        // The side is the outer loop, so A and B become A (L), B (L), A (R), B (R). With the loops
        // swapped, the names would no longer match the order of the values.
        for (const char* side : {" (L)", " (R)"}) {
            for (int32_t i = first; i <= last; ++i) {
                Core::CCharString name(source.Get(i).GetName());
                name.Append(side);
                C& info = this->At(to++);
                // This also copies the old name, so the name with the side must be set afterwards.
                info = C(source.Get(i));
                info.SetName(name.GetString());
            }
        }
        for (int32_t i = last + 1; i < n; ++i)
            this->At(to++) = C(source.Get(i));
    }
};

// Uses one mono filter of class F for each channel. Both get the same parameters and other inputs.
template <class F>
class TStereoFromMonoFilter : public virtual IFilter {
public:
    // F must return a process info here, as the pointer is dereferenced without a check.
    TStereoFromMonoFilter() : processInfo_(DoubleChannels(*first_.GetProcessInfo())) {}
    // The muxes, state_ and outputDataSync_ contain pointers or references to the two filters or
    // their members. A default copy would still refer to the filters of `other`. Members that
    // aren't listed here run their default initializers instead, which use the filters of the new
    // object.
    TStereoFromMonoFilter(const TStereoFromMonoFilter& other)
        : first_(other.first_), second_(other.second_), processInfo_(other.processInfo_) {}
    TStereoFromMonoFilter& operator=(const TStereoFromMonoFilter&) = delete;

    // What a clone takes over from the current sound, such as delay lines, depends on the copy
    // constructor of F.
    std::unique_ptr<IFilter> Clone() const override { return std::make_unique<TStereoFromMonoFilter>(*this); }
    const IConstFilterProductInfo& GetProductInfo() const override { return first_.GetProductInfo(); }
    void Initialize(double sampleRate, const CFilterInitData& init) override {
        first_.Initialize(sampleRate, init);
        second_.Initialize(sampleRate, init);
    }
    void Idle() override {
        first_.Idle();
        second_.Idle();
    }
    // Inputs aren't doubled like the outputs: one value controls both channels, so the
    // descriptions of the left filter are enough.
    const IInfos<DataModel::Objects::IConstParamInfo>& GetInputParamsInfo() const override {
        return first_.GetInputParamsInfo();
    }
    const IInfos<DataModel::Objects::IConstStringInfo>& GetInputStringsInfo() const override {
        return first_.GetInputStringsInfo();
    }
    const IInfos<DataModel::Objects::IConstCurveInfo>& GetInputCurvesInfo() const override {
        return first_.GetInputCurvesInfo();
    }
    const IInfos<DataModel::Objects::IConstSurfaceInfo>& GetInputSurfacesInfo() const override {
        return first_.GetInputSurfacesInfo();
    }
    const IInfos<DataModel::Objects::IConstCustomPropertyInfo>&
    GetInputCustomPropertiesInfo() const override {
        return first_.GetInputCustomPropertiesInfo();
    }
    void SetParamsValues(const IConstFilterProperties& properties) override {
        first_.SetParamsValues(properties);
        second_.SetParamsValues(properties);
    }
    const IProcessInfo* GetProcessInfo() const override { return &processInfo_; }
    const IIOConfiguration* GetCurrentIOConfiguration() const override { return &processInfo_; }
    int32_t GetTailLength() const override {
        const int32_t first = first_.GetTailLength(), second = second_.GetTailLength();
        // The value -1 needs its own check, because std::max would lose it: for -1 and 4800 it
        // would return 4800, but the result must be -1. For 1200 and 4800, the result is 4800.
        return first == -1 || second == -1 ? -1 : std::max(first, second);
    }
    int32_t GetLatency() const override { return std::max(first_.GetLatency(), second_.GetLatency()); }
    // ProcessSides expects a result from each call. Here it has no meaning and is ignored.
    void Process(const CFilterProcessData& data) override {
        ProcessSides(data, [](F& side, const CFilterProcessData& block) {
            side.Process(block);
            return true;
        });
    }
    // Returns true as long as at least one side does. ProcessSides calls both sides each time,
    // even if the left one has already returned true.
    bool ProcessTail(const CFilterProcessData& data) override {
        return ProcessSides(data, [](F& side, const CFilterProcessData& block) {
            if (side.ProcessTail(block)) return true;
            // For the left filter, `block` is the caller's whole block, so this clears the right
            // channel, too. That works only because the right filter runs afterwards and writes
            // its channel again. For the right filter, the list contains at most its own channel.
            if (block.outputs) ClearStreams(*block.outputs); // needed if the other side still sounds
            return false;
        });
    }
    void Reset() override {
        first_.Reset();
        second_.Reset();
    }
    Serialization::ISerializable* GetInternalDSPState() override {
        // CState dereferences both pointers without a check, so it may be handed out only if both
        // filters have a state.
        return state_.sides[0] && state_.sides[1] ? &state_ : nullptr;
    }
    IOutputDataSync* GetOutputDataSync() override { return outputDataSync_.GetSync(); }
    void UpdateOutputs() override {
        first_.UpdateOutputs();
        second_.UpdateOutputs();
    }
    // Both filters must prepare their values before the pointers are fetched, since that call may
    // replace the vectors. The muxes are assigned in place, so references to them that a caller
    // got earlier stay valid.
    void PrepareOutputValues() override {
        first_.PrepareOutputValues();
        second_.PrepareOutputValues();
        // The filters may return other vectors than before.
        outputParamsValues_ = {&first_.GetOutputParamsValues(), &second_.GetOutputParamsValues()};
        privateOutputParamsValues_ = {&first_.GetPrivateOutputParamsValues(),
                                      &second_.GetPrivateOutputParamsValues()};
        outputCurvesValues_ = {&first_.GetOutputCurvesValues(), &second_.GetOutputCurvesValues()};
        outputSurfacesValues_ = {&first_.GetOutputSurfacesValues(), &second_.GetOutputSurfacesValues()};
        outputCustomPropertiesValues_ = {&first_.GetOutputCustomPropertiesValues(),
                                         &second_.GetOutputCustomPropertiesValues()};
    }

    const IInfos<DataModel::Objects::IConstParamInfo>& GetOutputParamsInfo() const override {
        return outputParamsInfo_;
    }
    // If the mono filter has two outputs, the indexes 0 and 1 belong to the left filter, and 2 and
    // 3 to the right one, as in outputParamsInfo_.
    const IValues<double>& GetOutputParamsValues() const override { return outputParamsValues_; }
    const IInfos<DataModel::Objects::IConstParamInfo>& GetPrivateOutputParamsInfo() const override {
        return privateOutputParamsInfo_;
    }
    const IValues<double>& GetPrivateOutputParamsValues() const override {
        return privateOutputParamsValues_;
    }
    const IInfos<DataModel::Objects::IConstStringInfo>& GetOutputStringsInfo() const override {
        return outputStringsInfo_;
    }
    const IValues<const char*>& GetOutputStringsValues() const override { return outputStringsValues_; }
    IChanges& GetOutputStringsChanges() override { return outputStringsChanges_; }
    const IInfos<DataModel::Objects::IConstCurveInfo>& GetOutputCurvesInfo() const override {
        return outputCurvesInfo_;
    }
    const IValues<const Math::IFunction&>& GetOutputCurvesValues() const override {
        return outputCurvesValues_;
    }
    IChanges& GetOutputCurvesChanges() override { return outputCurvesChanges_; }
    const IInfos<DataModel::Objects::IConstSurfaceInfo>& GetOutputSurfacesInfo() const override {
        return outputSurfacesInfo_;
    }
    const IValues<const Math::IBinaryFunction&>& GetOutputSurfacesValues() const override {
        return outputSurfacesValues_;
    }
    IChanges& GetOutputSurfacesChanges() override { return outputSurfacesChanges_; }
    const IInfos<DataModel::Objects::IConstCustomPropertyInfo>&
    GetOutputCustomPropertiesInfo() const override {
        return outputCustomPropertiesInfo_;
    }
    const IValues<const DataModel::Objects::IDynamicPropertyValue&>&
    GetOutputCustomPropertiesValues() const override {
        return outputCustomPropertiesValues_;
    }
    IChanges& GetOutputCustomPropertiesChanges() override { return outputCustomPropertiesChanges_; }
    // Presets contain values of input parameters, which aren't doubled, so the mono filter's
    // presets fit without change.
    const ILegacyPresets& GetLegacyPresets() const override { return first_.GetLegacyPresets(); }

protected:
    // Both filters must be declared before the private members below. Members are initialized in
    // the order of declaration, and the initializers of those members call methods of the filters.
    F first_;  // left
    F second_; // right

private:
    template <class T>
    using TValuesMux = Containers::TConstValueVectorMux<T>;
    using CChangesMux = Containers::TVectorMux<Core::IDirty>;

    // Stores the states of both filters as two named objects. It doesn't own them, and keeps the
    // pointers that it gets at construction, so F must return the same state object during its
    // whole life.
    struct CState : public virtual Serialization::ISerializable {
        CState(ISerializable* left, ISerializable* right) : sides{left, right} {}
        bool SerializeTo(Serialization::IWriteDataStream& writer) const override {
            const bool left = writer.WriteObject("left", *sides[0]);
            // `left` comes last, so that the right state is written even if the left one failed.
            // In the other order, && would skip the call.
            return writer.WriteObject("right", *sides[1]) && left;
        }
        bool DeSerializeFrom(const Serialization::IReadDataStream& reader) override {
            const bool left = reader.ReadObject("left", *sides[0]);
            // Reads both states in any case, too. With an incremental reader the result is true
            // even if one of them couldn't be read.
            return (reader.ReadObject("right", *sides[1]) && left) || reader.IsIncremental();
        }
        const std::array<Serialization::ISerializable*, 2> sides;
    };

    // The left filter can get all channels, because it uses only the first one.
    template <class Call>
    bool ProcessSides(const CFilterProcessData& data, Call process) {
        // The left filter must run first, because at the end of its tail it may clear all
        // channels, including the right one.
        const bool left = process(first_, data);

        // The right filter gets only the second channel, or an empty list if there is none. Null inputs
        // become an empty list, too, but null outputs stay null.
        const bool hasSecondInput = data.inputs && data.inputs->GetCount() > 1;
        // Makes sure that Get(1) below is called only if there is a second stream.
        const bool hasSecondOutput = data.outputs && data.outputs->GetCount() > 1;
        Containers::TConstVectorAdapter<IAudioStream> inputs;
        // Shows the caller's list from index 1 on. With two inputs, the right filter sees one
        // stream, which is the second. With one input or a null list, the count is 0.
        inputs.first = 1;
        inputs.count = hasSecondInput ? 1 : 0;
        inputs.source = data.inputs;
        CAudioStreamToStreams outputs(hasSecondOutput ? &data.outputs->Get(1) : nullptr);
        // Only the two stream lists differ from the caller's data. They are local variables, so a
        // filter must not keep pointers to them after the call.
        CFilterProcessData block = data;
        block.inputs = &inputs;
        block.outputs = data.outputs ? &outputs : nullptr;
        // A separate statement, because || would skip the right filter whenever the left one
        // returns true.
        const bool right = process(second_, block);
        return left || right;
    }

    // All channels get the name and description of the mono filter's first one.
    static CProcessInfo DoubleChannels(const IIOConfiguration& mono) {
        // One input and one output become two of each. If the mono filter has no inputs, the
        // stereo list is empty as well, so the loop doesn't run and Get(0) isn't called on an
        // empty list.
        CProcessInfo stereo(2 * mono.GetInputs().GetCount(), 2 * mono.GetOutputs().GetCount());
        for (CInputInfo& input : stereo.inputs.store)
            input.CopyFrom(mono.GetInputs().Get(0));
        for (COutputInfo& output : stereo.outputs.store)
            output.CopyFrom(mono.GetOutputs().Get(0));
        return stereo;
    }

    // These lists are copies made at construction. F must therefore know all its outputs after its
    // own constructor, and later changes to its descriptions don't appear here.
    TMonoToStereoInfo<DataModel::Objects::CParamInfo, DataModel::Objects::IConstParamInfo> outputParamsInfo_{
        first_.GetOutputParamsInfo()};
    TMonoToStereoInfo<DataModel::Objects::CParamInfo, DataModel::Objects::IConstParamInfo>
        privateOutputParamsInfo_{first_.GetPrivateOutputParamsInfo()};
    TMonoToStereoInfo<DataModel::Objects::CStringInfo, DataModel::Objects::IConstStringInfo>
        outputStringsInfo_{first_.GetOutputStringsInfo()};
    TMonoToStereoInfo<DataModel::Objects::CCurveInfo, DataModel::Objects::IConstCurveInfo> outputCurvesInfo_{
        first_.GetOutputCurvesInfo()};
    TMonoToStereoInfo<DataModel::Objects::CSurfaceInfo, DataModel::Objects::IConstSurfaceInfo>
        outputSurfacesInfo_{first_.GetOutputSurfacesInfo()};
    TMonoToStereoInfo<DataModel::Objects::CCustomPropertyInfo, DataModel::Objects::IConstCustomPropertyInfo>
        outputCustomPropertiesInfo_{first_.GetOutputCustomPropertiesInfo()};

    // The left vector must come first in each mux, because the descriptions contain all names with
    // " (L)" before those with " (R)".
    CConstParamsValuesMux outputParamsValues_{&first_.GetOutputParamsValues(),
                                              &second_.GetOutputParamsValues()};
    CConstParamsValuesMux privateOutputParamsValues_{&first_.GetPrivateOutputParamsValues(),
                                                     &second_.GetPrivateOutputParamsValues()};
    TValuesMux<const char*> outputStringsValues_{&first_.GetOutputStringsValues(),
                                                 &second_.GetOutputStringsValues()};
    TValuesMux<const Math::IFunction&> outputCurvesValues_{&first_.GetOutputCurvesValues(),
                                                           &second_.GetOutputCurvesValues()};
    TValuesMux<const Math::IBinaryFunction&> outputSurfacesValues_{&first_.GetOutputSurfacesValues(),
                                                                   &second_.GetOutputSurfacesValues()};
    TValuesMux<const DataModel::Objects::IDynamicPropertyValue&> outputCustomPropertiesValues_{
        &first_.GetOutputCustomPropertiesValues(), &second_.GetOutputCustomPropertiesValues()};
    // These muxes lead to the filters' own change flags and are set up only once, so F must keep
    // returning the same flag vectors.
    CChangesMux outputStringsChanges_{&first_.GetOutputStringsChanges(), &second_.GetOutputStringsChanges()};
    CChangesMux outputCurvesChanges_{&first_.GetOutputCurvesChanges(), &second_.GetOutputCurvesChanges()};
    CChangesMux outputSurfacesChanges_{&first_.GetOutputSurfacesChanges(),
                                       &second_.GetOutputSurfacesChanges()};
    CChangesMux outputCustomPropertiesChanges_{&first_.GetOutputCustomPropertiesChanges(),
                                               &second_.GetOutputCustomPropertiesChanges()};
    // Has no default constructor, so each constructor of this class must initialize it.
    CProcessInfo processInfo_;
    CState state_{first_.GetInternalDSPState(), second_.GetInternalDSPState()};
    // Stores references to the filters and not to their sync objects, which it requests again in
    // each call.
    COutputDataSyncMux outputDataSync_{first_, second_};
};

} // namespace Ardel::Audio::DSP
