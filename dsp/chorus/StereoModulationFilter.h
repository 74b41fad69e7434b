#pragma once

#include "dsp/chorus/StereoFromMonoFilter.h"

namespace Ardel::Audio::DSP {

// Inputs as one side gets them: the parameters are its own, all else is the source's.
class CSideProperties : public virtual IConstFilterProperties {
public:
    void Assign(const IConstFilterProperties& source) {
        source_ = &source;
        params.Assign(source.GetParamsValues());
    }
    const IConstParamsValues& GetParamsValues() const override { return params; }
    const IConstItemVector<const char*>& GetStringsValues() const override {
        return source_->GetStringsValues();
    }
    const IConstItemVector<const Math::IFunction&>& GetCurvesValues() const override {
        return source_->GetCurvesValues();
    }
    const IConstItemVector<const Math::IBinaryFunction&>& GetSurfacesValues() const override {
        return source_->GetSurfacesValues();
    }
    const IConstItemVector<const DataModel::Objects::IDynamicPropertyValue&>&
    GetCustomPropertiesValues() const override {
        return source_->GetCustomPropertiesValues();
    }
    const Containers::IConstVector<Core::IDirty>& GetChanges(int kind) const override {
        return source_->GetChanges(kind);
    }

    CDynamicParamsValues params;

private:
    const IConstFilterProperties* source_ = nullptr;
};

class CSideVariations : public virtual IConstFilterPropertiesVariations {
public:
    void Assign(const IConstFilterPropertiesVariations& source) {
        source_ = &source;
        start.Assign(source.GetStartValues());
        end.Assign(source.GetEndValues());
        const IConstRampVectors& from = source.GetVariations(InputParams);
        ramps.store.SetCount(from.GetCount(), false);
        for (int32_t i = 0; i < from.GetCount(); ++i)
            ramps.At(i).Assign(from.Get(i));
    }
    const IConstFilterProperties& GetStartValues() const override { return start; }
    const IConstFilterProperties& GetEndValues() const override { return end; }
    const IConstRampVectors& GetVariations(int kind) const override {
        return kind == InputParams ? ramps : source_->GetVariations(kind);
    }

    CSideProperties start;
    CSideProperties end;
    CRampVectors ramps;

private:
    const IConstFilterPropertiesVariations* source_ = nullptr;
};

// A stereo effect of two mono ones whose parameter 6 is the phase of an oscillator. In its
// place stands "Spread": the left side runs a quarter of it behind, the right side a quarter
// of it ahead, so that at 100 % the two oscillators are half a cycle apart.
template <class F>
class TStereoModulationFilter : public TStereoFromMonoFilter<F> {
public:
    using CParamInfo = DataModel::Objects::CParamInfo;
    using IConstParamInfo = DataModel::Objects::IConstParamInfo;

    TStereoModulationFilter() : paramsInfo_(this->first_.GetInputParamsInfo()) {
        paramsInfo_.Set(PhaseParam, CParamInfo(DataModel::Objects::ParamContinuous, 0, 100, 100, "Spread",
                                               "%", "Stereo effect proportion",
                                               std::make_unique<DataModel::Objects::CParamValueToText>(
                                                   "%.0f", false, "{value}")));
    }
    TStereoModulationFilter(const TStereoModulationFilter& other)
        : IFilter(other), TStereoFromMonoFilter<F>(other), paramsInfo_(other.paramsInfo_) {}

    void Initialize(double sampleRate, const CFilterInitData& init) override {
        // The defaults are this filter's own: a side's default phase is not that of a spread.
        CFilterInitData sides = init;
        sides.applyDefaultValues = false;
        TStereoFromMonoFilter<F>::Initialize(sampleRate, sides);
        const int32_t count = paramsInfo_.GetCount(); // memory for all that comes while audio runs
        changes_.start.params.SetCount(count);
        changes_.end.params.SetCount(count);
        changes_.ramps.store.SetCount(init.variationsCount, false);
        for (CDynamicParamsValues& ramp : changes_.ramps.store)
            ramp.SetCount(count);
        if (!init.applyDefaultValues) return;
        CFilterProperties defaults;
        defaults.LoadDefaults(*this);
        SetParamsValues(defaults);
        this->Reset();
    }
    const IFilter::IInfos<IConstParamInfo>& GetInputParamsInfo() const override { return paramsInfo_; }

    void SetParamsValues(const IConstFilterProperties& properties) override {
        CSideProperties& side = changes_.start;
        side.Assign(properties);
        ScalePhase(side.params, LeftPhase);
        this->first_.SetParamsValues(side);
        ScalePhase(side.params, ToOtherSide);
        this->second_.SetParamsValues(side);
    }
    void Process(const CFilterProcessData& data) override {
        ProcessSides(data, [](F& side, const CFilterProcessData& block) {
            side.Process(block);
            return true;
        });
    }
    bool ProcessTail(const CFilterProcessData& data) override {
        return ProcessSides(data,
                            [](F& side, const CFilterProcessData& block) { return side.ProcessTail(block); });
    }

private:
    static constexpr int32_t PhaseParam = 6;
    static constexpr double LeftPhase = -0.25;
    static constexpr double ToOtherSide = -1;

    static void ScalePhase(CDynamicParamsValues& values, double factor) {
        if (values.GetCount() > PhaseParam) values.SetValue(PhaseParam, values.GetValue(PhaseParam) * factor);
    }

    void ScalePhases(double factor) {
        ScalePhase(changes_.start.params, factor);
        ScalePhase(changes_.end.params, factor);
        for (CDynamicParamsValues& ramp : changes_.ramps.store)
            ScalePhase(ramp, factor);
    }

    // The left side uses the first channel of whatever it gets, so it gets everything.
    template <class Call>
    bool ProcessSides(const CFilterProcessData& data, Call process) {
        CFilterProcessData block = data;
        if (data.variations) {
            changes_.Assign(*data.variations);
            ScalePhases(LeftPhase);
            block.variations = &changes_;
        }
        const bool left = process(this->first_, block);

        Containers::TConstVectorAdapter<IAudioStream> inputs;
        inputs.first = 1;
        inputs.count = data.inputs && data.inputs->GetCount() > 1 ? 1 : 0;
        inputs.source = data.inputs;
        CAudioStreamToStreams outputs(data.outputs && data.outputs->GetCount() > 1 ? &data.outputs->Get(1)
                                                                                   : nullptr);
        block.inputs = &inputs;
        block.outputs = data.outputs ? &outputs : nullptr;
        if (data.variations) ScalePhases(ToOtherSide);
        const bool right = process(this->second_, block);
        return left || right;
    }

    CoreUtilities::TCollection<CParamInfo, IConstParamInfo, Containers::IConstVector<IConstParamInfo>>
        paramsInfo_;
    CSideVariations changes_; // what one side is given
};

} // namespace Ardel::Audio::DSP
