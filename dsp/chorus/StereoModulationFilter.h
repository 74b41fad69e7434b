#pragma once

#include "dsp/chorus/StereoFromMonoFilter.h"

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
        SetParamsValues(defaults);
        this->Reset();
    }
    const IFilter::IInfos<IConstParamInfo>& GetInputParamsInfo() const override { return paramsInfo_; }

    void SetParamsValues(const IConstFilterProperties& properties) override {
        this->first_.SetParamsValues(properties);
        this->second_.SetParamsValues(properties);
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

    // The left side uses the first channel of whatever it gets, so it gets everything.
    template <class Call>
    bool ProcessSides(const CFilterProcessData& data, Call process) {
        const bool left = process(this->first_, data);

        Containers::TConstVectorAdapter<IAudioStream> inputs;
        inputs.first = 1;
        inputs.count = data.inputs && data.inputs->GetCount() > 1 ? 1 : 0;
        inputs.source = data.inputs;
        CAudioStreamToStreams outputs(data.outputs && data.outputs->GetCount() > 1 ? &data.outputs->Get(1)
                                                                                   : nullptr);
        CFilterProcessData block = data;
        block.inputs = &inputs;
        block.outputs = data.outputs ? &outputs : nullptr;
        const bool right = process(this->second_, block);
        return left || right;
    }

    CoreUtilities::TCollection<CParamInfo, IConstParamInfo, Containers::IConstVector<IConstParamInfo>>
        paramsInfo_;
};

} // namespace Ardel::Audio::DSP
