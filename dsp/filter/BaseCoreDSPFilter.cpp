#include "dsp/filter/BaseCoreDSPFilter.h"

#include "dsp/streams/StreamOperations.h"

namespace Ardel::Audio::DSP {

using namespace DataModel::Objects;

namespace {
template <class C, class I>
void CopyInfos(const Containers::IConstVector<I>& source,
               CoreUtilities::TDynamicCollection<C, I, Containers::IConstVector<I>>& infos) {
    infos.store.SetCount(source.GetCount(), false);
    for (int32_t i = 0; i < source.GetCount(); ++i)
        infos.At(i) = C(source.Get(i));
}

// The result of filters that have no outputs of a certain kind.
template <class T>
const T& GetEmpty() {
    static const T empty;
    return empty;
}

IFilter::IChanges& GetNoChanges() {
    static CoreUtilities::TDynamicCollection<Core::CDirty, Core::IDirty, IFilter::IChanges> empty;
    return empty;
}
} // namespace

void CBaseCoreDSPFilter::Initialize(double sampleRate, const CFilterInitData& init) {
    ioConfigurationIndex_ = init.ioConfigurationIndex;
    sampleRate_ = sampleRate;
    Prepare(init);
    if (init.applyDefaultValues) {
        CFilterProperties defaults;
        defaults.LoadDefaults(*this);
        SetParamsValues(defaults);
    }
    tailPosition_ = 0;
    Reset();
}

void CBaseCoreDSPFilter::SetParamsValues(const IConstFilterProperties& properties) {
    if (properties.HasChanges(InputParams)) UpdateParams(properties.GetParamsValues());
}

const IIOConfiguration* CBaseCoreDSPFilter::GetCurrentIOConfiguration() const {
    const IProcessInfo* const info = GetProcessInfo();
    if (!info) return nullptr;
    const auto& configurations = info->GetIOConfigurations();
    if (ioConfigurationIndex_ < 0 || ioConfigurationIndex_ >= configurations.GetCount()) return info;
    return &configurations.Get(ioConfigurationIndex_);
}

void CBaseCoreDSPFilter::ProcessBlock(const IConstAudioStreams&, IAudioStreams&, int32_t,
                                      const IConstFilterPropertiesVariations*) {}

void CBaseCoreDSPFilter::ApplyChanges(const IConstFilterPropertiesVariations* variations) {
    if (!variations) return;
    SetParamsValues(variations->GetStartValues());
    SetParamsValues(variations->GetEndValues());
}

void CBaseCoreDSPFilter::Process(const CFilterProcessData& data) {
    tailPosition_ = 0;
    if (data.inputs && data.outputs)
        ProcessBlock(*data.inputs, *data.outputs, data.framesCount, data.variations);
    else
        ApplyChanges(data.variations);
    AfterProcess(data);
}

bool CBaseCoreDSPFilter::ProcessTail(const CFilterProcessData& data) {
    if (!data.outputs) {
        ApplyChanges(data.variations);
        return false;
    }
    const int32_t tailLength = GetTailLength(); // -1: endless
    const bool hasTailEnded = tailLength >= 0 && tailPosition_ >= tailLength && !HasPendingTail();
    if (tailPosition_ <= INT64_MAX - data.framesCount) tailPosition_ += data.framesCount; // no overflow
    if (hasTailEnded) {
        // The output is silent, so Skip can replace ProcessBlock. Unlike ProcessBlock, it doesn't set the
        // start and end values itself.
        if (data.variations) SetParamsValues(data.variations->GetStartValues());
        Skip(data.framesCount, data.variations);
        ClearStreams(*data.outputs);
        if (data.variations) SetParamsValues(data.variations->GetEndValues());
        return false;
    }
    const IIOConfiguration* const configuration = GetCurrentIOConfiguration();
    const CEmptyStreams silence(configuration ? configuration->GetInputs().GetCount() : 0, data.framesCount);
    ProcessBlock(silence, *data.outputs, data.framesCount, data.variations);
    CFilterProcessData silentData = data;
    silentData.inputs = &silence;
    AfterProcess(silentData);
    return true;
}

void CBaseCoreDSPFilter::UpdateOutputs() {
    OnUpdateOutputs();
    OnOutputsUpdated();
}

const IFilter::IValues<double>& CBaseCoreDSPFilter::GetOutputParamsValues() const {
    return GetEmpty<CParamsValues>();
}
const IFilter::IValues<double>& CBaseCoreDSPFilter::GetPrivateOutputParamsValues() const {
    return GetEmpty<CParamsValues>();
}
const IFilter::IValues<const char*>& CBaseCoreDSPFilter::GetOutputStringsValues() const {
    return GetEmpty<Containers::CTextVector>();
}
const IFilter::IValues<const Math::IFunction&>& CBaseCoreDSPFilter::GetOutputCurvesValues() const {
    return GetEmpty<Containers::TPointersValueVector<Math::IFunction>>();
}
const IFilter::IValues<const Math::IBinaryFunction&>& CBaseCoreDSPFilter::GetOutputSurfacesValues() const {
    return GetEmpty<Containers::TPointersValueVector<Math::IBinaryFunction>>();
}
const IFilter::IValues<const IDynamicPropertyValue&>&
CBaseCoreDSPFilter::GetOutputCustomPropertiesValues() const {
    return GetEmpty<Containers::TPointersValueVector<IDynamicPropertyValue>>();
}
const ILegacyPresets& CBaseCoreDSPFilter::GetLegacyPresets() const { return GetEmpty<CLegacyPresets>(); }

IFilter::IChanges& CBaseCoreDSPFilter::GetOutputStringsChanges() { return GetNoChanges(); }
IFilter::IChanges& CBaseCoreDSPFilter::GetOutputCurvesChanges() { return GetNoChanges(); }
IFilter::IChanges& CBaseCoreDSPFilter::GetOutputSurfacesChanges() { return GetNoChanges(); }
IFilter::IChanges& CBaseCoreDSPFilter::GetOutputCustomPropertiesChanges() { return GetNoChanges(); }

void CBaseCoreDSPFilter::SetInputParamsInfo(const IInfos<IConstParamInfo>& source) {
    CopyInfos(source, inputParamsInfo_);
}
void CBaseCoreDSPFilter::SetOutputParamsInfo(const IInfos<IConstParamInfo>& source) {
    CopyInfos(source, outputParamsInfo_);
}
void CBaseCoreDSPFilter::SetOutputStringsInfo(const IInfos<IConstStringInfo>& source) {
    CopyInfos(source, outputStringsInfo_);
}
void CBaseCoreDSPFilter::SetOutputCurvesInfo(const IInfos<IConstCurveInfo>& source) {
    CopyInfos(source, outputCurvesInfo_);
}
void CBaseCoreDSPFilter::SetOutputSurfacesInfo(const IInfos<IConstSurfaceInfo>& source) {
    CopyInfos(source, outputSurfacesInfo_);
}

} // namespace Ardel::Audio::DSP
