#pragma once

#include "dsp/filter/Filter.h"

namespace Ardel::Audio::DSP {

// The base class of effects. A derived class describes its inputs and outputs, and overrides core operations.
class CBaseCoreDSPFilter : public virtual IFilter {
public:
    void Initialize(double sampleRate, const CFilterInitData& init) override;
    void Idle() override {}
    const IInfos<DataModel::Objects::IConstParamInfo>& GetInputParamsInfo() const override {
        return inputParamsInfo_;
    }
    const IInfos<DataModel::Objects::IConstStringInfo>& GetInputStringsInfo() const override {
        return inputStringsInfo_;
    }
    const IInfos<DataModel::Objects::IConstCurveInfo>& GetInputCurvesInfo() const override {
        return inputCurvesInfo_;
    }
    const IInfos<DataModel::Objects::IConstSurfaceInfo>& GetInputSurfacesInfo() const override {
        return inputSurfacesInfo_;
    }
    const IInfos<DataModel::Objects::IConstCustomPropertyInfo>&
    GetInputCustomPropertiesInfo() const override {
        return inputCustomPropertiesInfo_;
    }
    void SetParamsValues(const IConstFilterProperties& properties) override;
    const IIOConfiguration* GetCurrentIOConfiguration() const override;
    int32_t GetTailLength() const override { return tailLength_; }
    int32_t GetLatency() const override { return latency_; }
    void Process(const CFilterProcessData& data) override;
    bool ProcessTail(const CFilterProcessData& data) override;
    void Reset() override {} // effects override this to clear stored audio, and to reset phases and the like

    Serialization::ISerializable* GetInternalDSPState() override { return nullptr; }
    IOutputDataSync* GetOutputDataSync() override { return nullptr; }
    void UpdateOutputs() override;
    void PrepareOutputValues() override {}
    const IInfos<DataModel::Objects::IConstParamInfo>& GetOutputParamsInfo() const override {
        return outputParamsInfo_;
    }
    const IValues<double>& GetOutputParamsValues() const override;
    const IInfos<DataModel::Objects::IConstParamInfo>& GetPrivateOutputParamsInfo() const override {
        return privateOutputParamsInfo_;
    }
    const IValues<double>& GetPrivateOutputParamsValues() const override;
    const IInfos<DataModel::Objects::IConstStringInfo>& GetOutputStringsInfo() const override {
        return outputStringsInfo_;
    }
    const IValues<const char*>& GetOutputStringsValues() const override;
    IChanges& GetOutputStringsChanges() override;
    const IInfos<DataModel::Objects::IConstCurveInfo>& GetOutputCurvesInfo() const override {
        return outputCurvesInfo_;
    }
    const IValues<const Math::IFunction&>& GetOutputCurvesValues() const override;
    IChanges& GetOutputCurvesChanges() override;
    const IInfos<DataModel::Objects::IConstSurfaceInfo>& GetOutputSurfacesInfo() const override {
        return outputSurfacesInfo_;
    }
    const IValues<const Math::IBinaryFunction&>& GetOutputSurfacesValues() const override;
    IChanges& GetOutputSurfacesChanges() override;
    const IInfos<DataModel::Objects::IConstCustomPropertyInfo>&
    GetOutputCustomPropertiesInfo() const override {
        return outputCustomPropertiesInfo_;
    }
    const IValues<const DataModel::Objects::IDynamicPropertyValue&>&
    GetOutputCustomPropertiesValues() const override;
    IChanges& GetOutputCustomPropertiesChanges() override;
    const ILegacyPresets& GetLegacyPresets() const override;

protected:
    void ApplyChanges(const IConstFilterPropertiesVariations* variations); // for a block that isn't processed

    template <class C, class I>
    using TInfos = CoreUtilities::TDynamicCollection<C, I, Containers::IConstVector<I>>;

    // The core operations, which the functions above call when necessary.
    virtual void Prepare(const CFilterInitData&) {}           // adapts buffers to the new sample rate
    virtual void UpdateParams(const CDynamicParamsValues&) {} // gets one value for each input parameter
    // If `variations` isn't null, this must pass its start values to SetParamsValues before processing, and
    // its end values afterwards.
    virtual void ProcessBlock(const IConstAudioStreams& inputs, IAudioStreams& outputs, int32_t framesCount,
                              const IConstFilterPropertiesVariations* variations);
    virtual void AfterProcess(const CFilterProcessData&) {}
    // Replaces ProcessBlock for a number of frames after the tail has ended. The effect must change its state
    // as if it had processed silence: an oscillator's phase, for example, must follow the ramp of its rate.
    // The parameters already have their start values.
    virtual void Skip(int32_t, const IConstFilterPropertiesVariations*) {}
    virtual bool HasPendingTail() const { return false; } // true: still sounds after the tail length
    virtual void OnUpdateOutputs() {}                     // may change output numbers and texts only
    virtual void OnOutputsUpdated() {}

    void SetInputParamsInfo(const IInfos<DataModel::Objects::IConstParamInfo>& source);
    void SetOutputParamsInfo(const IInfos<DataModel::Objects::IConstParamInfo>& source);
    void SetOutputStringsInfo(const IInfos<DataModel::Objects::IConstStringInfo>& source);
    void SetOutputCurvesInfo(const IInfos<DataModel::Objects::IConstCurveInfo>& source);
    void SetOutputSurfacesInfo(const IInfos<DataModel::Objects::IConstSurfaceInfo>& source);

    double sampleRate_ = 0; // 0 until Initialize
    int32_t tailLength_ = 0;
    int32_t latency_ = 0;
    TInfos<DataModel::Objects::CParamInfo, DataModel::Objects::IConstParamInfo> inputParamsInfo_;
    TInfos<DataModel::Objects::CStringInfo, DataModel::Objects::IConstStringInfo> inputStringsInfo_;
    TInfos<DataModel::Objects::CCurveInfo, DataModel::Objects::IConstCurveInfo> inputCurvesInfo_;
    TInfos<DataModel::Objects::CSurfaceInfo, DataModel::Objects::IConstSurfaceInfo> inputSurfacesInfo_;
    TInfos<DataModel::Objects::CCustomPropertyInfo, DataModel::Objects::IConstCustomPropertyInfo>
        inputCustomPropertiesInfo_;
    TInfos<DataModel::Objects::CParamInfo, DataModel::Objects::IConstParamInfo> outputParamsInfo_;
    TInfos<DataModel::Objects::CParamInfo, DataModel::Objects::IConstParamInfo> privateOutputParamsInfo_;
    TInfos<DataModel::Objects::CStringInfo, DataModel::Objects::IConstStringInfo> outputStringsInfo_;
    TInfos<DataModel::Objects::CCurveInfo, DataModel::Objects::IConstCurveInfo> outputCurvesInfo_;
    TInfos<DataModel::Objects::CSurfaceInfo, DataModel::Objects::IConstSurfaceInfo> outputSurfacesInfo_;
    TInfos<DataModel::Objects::CCustomPropertyInfo, DataModel::Objects::IConstCustomPropertyInfo>
        outputCustomPropertiesInfo_;

private:
    int64_t tailPosition_ = 0; // frames since the last block with input
    int32_t ioConfigurationIndex_ = -1;
};

} // namespace Ardel::Audio::DSP
