#pragma once

#include "dsp/filter/StereoFromMonoFilter.h"

namespace Ardel::Audio::DSP {

// A stereo effect of two mono ones whose parameter 6 is the phase of an oscillator. In its
// place stands "Spread": the left side runs a quarter of it behind, the right side a quarter
// of it ahead, so that at 100 % the two oscillators are half a cycle apart. Both sides get the same
// values and take that part of their phase by themselves.
template <class F>
class TStereoModulationFilter : public TStereoFromMonoFilter<F> {
public:
    using CParamInfo = DataModel::Objects::CParamInfo;
    using IConstParamInfo = DataModel::Objects::IConstParamInfo;

    TStereoModulationFilter() : paramsInfo_(this->first_.GetInputParamsInfo()) {
        this->first_.SetPhaseFactor(-0.25);
        this->second_.SetPhaseFactor(0.25);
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
        if (!init.applyDefaultValues) return;
        CFilterProperties defaults;
        defaults.LoadDefaults(*this);
        this->SetParamsValues(defaults);
        this->Reset();
    }
    const IFilter::IInfos<IConstParamInfo>& GetInputParamsInfo() const override { return paramsInfo_; }

private:
    static constexpr int32_t PhaseParam = 6;

    CoreUtilities::TCollection<CParamInfo, IConstParamInfo, Containers::IConstVector<IConstParamInfo>>
        paramsInfo_;
};

} // namespace Ardel::Audio::DSP
