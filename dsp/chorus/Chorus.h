#pragma once

#include "dsp/algorithm/CircularAudioBuffer.h"
#include "dsp/algorithm/LFO.h"
#include "dsp/algorithm/SweptDelay.h"
#include "dsp/filter/BaseCoreDSPFilter.h"

#include <array>

namespace Ardel::PluginsFilters {

// The mono chorus: the input plus a copy of it whose delay an oscillator sweeps.
class CChorus : public Audio::DSP::CBaseCoreDSPFilter {
public:
    enum EParam { Gain, Dry, Wet, Delay, Depth, Rate, Phase, Shape, ParamsCount };

    CChorus();
    CChorus(const CChorus& other);

    // Parameter values of the phase count so many times.
    void SetPhaseFactor(double factor) { phaseFactor_ = factor; }

    std::unique_ptr<Audio::DSP::IFilter> Clone() const override { return std::make_unique<CChorus>(*this); }
    const Audio::DSP::IConstFilterProductInfo& GetProductInfo() const override;
    const Audio::DSP::IProcessInfo* GetProcessInfo() const override;
    void Reset() override;

protected:
    void Prepare(const Audio::DSP::CFilterInitData& init) override;
    void UpdateParams(const Audio::DSP::CDynamicParamsValues& values) override;
    void ProcessBlock(const Audio::DSP::IConstAudioStreams& inputs, Audio::DSP::IAudioStreams& outputs,
                      int32_t framesCount,
                      const Audio::DSP::IConstFilterPropertiesVariations* variations) override;
    void Skip(int32_t framesCount, const Audio::DSP::IConstFilterPropertiesVariations* variations) override;

private:
    // One double for each parameter, in the units of the signal path: frames, cycles, factors.
    using CParamsBlock = std::array<double, ParamsCount>;

    // The value some frames on: each step grows by the growth before it is made. That is a parabola.
    struct CRamp {
        double value;
        double linear;
        double square;
        double GetAt(double frame) const { return value + frame * (linear + frame * square); }
    };
    CRamp GetRamp(size_t param) const {
        const double halfGrowth = params_[2][param] / 2;
        return {params_[0][param], params_[1][param] + halfGrowth, halfGrowth};
    }

    // Where the oscillator comes to: its phase adds up the rates of all frames before, and the sum of a
    // parabola is a cubic.
    struct CPhasePath {
        double start;
        double linear;
        double square;
        double cubic;
        double GetAt(double frame) const {
            return start + frame * (linear + frame * (square + frame * cubic));
        }
    };
    CPhasePath GetPhasePath(int32_t framesCount) const;

    void LoadParamsBlock(const Audio::DSP::CDynamicParamsValues& values, size_t order);
    bool LoadRamps(const Audio::DSP::IConstFilterPropertiesVariations* variations);
    bool IsMoving(EParam param) const { return params_[1][param] != 0 || params_[2][param] != 0; }
    void StepParams(int32_t framesCount);
    void UpdateOscillator();
    void SelectWaveform();
    int32_t CountFramesOfShape(int32_t most) const;
    void LoadSweep(int32_t framesCount);
    void LoadOscillator(int32_t framesCount);

    std::array<CParamsBlock, 3> params_{}; // the values, their steps a frame, and the steps' own steps
    Audio::DSP::Algorithm::CCircularAudioBuffer delayLine_;
    double phaseFactor_ = 1;
    Audio::DSP::Algorithm::CLFO lfo_;
    const Audio::DSP::Algorithm::CCircularAudioBuffer* const waveforms_[2] = {
        &Audio::DSP::Algorithm::CLFO::GetSine(), &Audio::DSP::Algorithm::CLFO::GetTriangle()};
    Audio::DSP::Algorithm::CSweep sweep_{};
    bool isSweepLoaded_ = false;            // with the present parameters
    std::array<float, ParamsCount> steady_; // what the sweep holds in every frame
};

} // namespace Ardel::PluginsFilters
