#pragma once

#include "dsp/chorus/StereoFromMonoFilter.h"

namespace Ardel::Audio::DSP {

// A stereo effect of two mono ones whose parameter 6 is the phase of an oscillator. In its
// place stands "Spread": the left side runs a quarter of it behind, the right side a quarter
// of it ahead, so that at 100 % the two oscillators are half a cycle apart.
template <class F>
class TStereoModulationFilter : public TStereoFromMonoFilter<F> {
public:
    static constexpr int32_t PhaseParam = 6;

    TStereoModulationFilter();
    TStereoModulationFilter(const TStereoModulationFilter& other);

    void Initialize(double sampleRate, const CFilterInitData& init) override;
    const IFilter::IInfos<DataModel::Objects::IConstParamInfo>& GetInputParamsInfo() const override {
        return paramsInfo_;
    }
    void SetParamsValues(const IConstFilterProperties& properties) override;
    void Process(const CFilterProcessData& data) override;
    bool ProcessTail(const CFilterProcessData& data) override;

private:
    template <class Call>
    void ProcessSides(const CFilterProcessData& data, Call call);
    const IConstFilterPropertiesVariations* ToSide(const IConstFilterPropertiesVariations* source,
                                                   double phaseFactor);

    CoreUtilities::TCollection<DataModel::Objects::CParamInfo, DataModel::Objects::IConstParamInfo,
                               Containers::IConstVector<DataModel::Objects::IConstParamInfo>>
        paramsInfo_;
    CFilterPropertiesVariations work_; // what one side is given
};

} // namespace Ardel::Audio::DSP
