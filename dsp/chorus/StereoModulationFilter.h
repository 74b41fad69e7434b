#pragma once

#include "dsp/filter/StereoFromMonoFilter.h"

namespace Ardel::Audio::DSP {

// Combines two mono effects whose parameter 6 is the phase of an oscillator. "Spread" replaces this
// parameter: at 100 %, the left oscillator is a quarter of a cycle behind and the right one a quarter ahead,
// so that they are half a cycle apart. Both effects get the value of Spread as their phase, and multiply it
// by their phase factor.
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
        // The mono effects must not apply their own defaults, because Spread has another default than Phase.
        CFilterInitData sidesInit = init;
        sidesInit.applyDefaultValues = false;
        TStereoFromMonoFilter<F>::Initialize(sampleRate, sidesInit);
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
