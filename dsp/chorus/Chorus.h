#pragma once

#include "dsp/algorithm/CircularAudioBuffer.h"
#include "dsp/algorithm/LFO.h"
#include "dsp/algorithm/SweptDelay.h"
#include "dsp/filter/BaseCoreDSPFilter.h"

#include <array>
#include <optional>

namespace Ardel::PluginsFilters {

// A mono chorus: mixes the input with a delayed copy of itself. An oscillator varies the delay.
class CChorus : public Audio::DSP::CBaseCoreDSPFilter {
public:
    enum EParam { Gain, Dry, Wet, Delay, Depth, Rate, Phase, Shape, ParamsCount };

    CChorus();
    CChorus(const CChorus& other);

    // A factor for Phase. It has opposite signs for left and right, so that Phase moves the sweeps apart.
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
    // One number for each parameter, in the units used in processing, such as frames, cycles and factors.
    using CParamsBlock = std::array<double, ParamsCount>;
    enum EOrder : size_t { Values, Steps, StepGrowth, OrdersCount }; // steps are the changes in each frame

    // How a parameter changes. Its steps from frame to frame grow steadily, which results in a parabola.
    struct CRamp {
        double value;
        double linear;
        double square;
        double GetAt(double frame) const { return value + frame * (linear + frame * square); }
    };
    CRamp GetRamp(size_t param) const {
        // Each step grows before it is added. So n frames add n * step + (n * n + n) * growth / 2.
        const double halfGrowth = params_[StepGrowth][param] / 2;
        return {params_[Values][param], params_[Steps][param] + halfGrowth, halfGrowth};
    }

    // The oscillator's phase is the sum of its rates in all earlier frames. As the rate is a parabola, the
    // sum is a cubic polynomial.
    struct CPhasePath {
        double start;
        double linear;
        double square;
        double cubic;
        double GetAt(double frame) const {
            return start + frame * (linear + frame * (square + frame * cubic));
        }
    };
    // Returns the path that begins at `start` and grows by factor * steps.GetAt(i) from frame i to i + 1.
    // Steps of 1, 2 and 3, for example, lead from 0 to 1, 3 and 6.
    static CPhasePath AddUp(double start, double factor, const CRamp& steps);
    CPhasePath GetPhasePath(int32_t framesCount) const;
    std::optional<CRamp> GetMovingOffset(int32_t framesCount) const; // empty if the offset is constant

    double ConvertUnit(size_t param, double value) const;
    bool LoadRamps(const Audio::DSP::IConstFilterPropertiesVariations* variations);
    bool IsMoving(EParam param) const {
        return params_[Steps][param] != 0 || params_[StepGrowth][param] != 0;
    }
    void AdvanceParams(int32_t framesCount);
    void EndRamps() { // the parameters keep their values
        params_[Steps] = {};
        params_[StepGrowth] = {};
    }
    void UpdateOscillator();
    void SelectWaveform();
    int32_t CountFramesUntilShapeChange(int32_t maxFrames) const;
    void LoadSweep(int32_t framesCount);
    void LoadOscillatorPositions(int32_t framesCount);

    std::array<CParamsBlock, OrdersCount> params_{};
    Audio::DSP::Algorithm::CCircularAudioBuffer delayLine_;
    double phaseFactor_ = 1;
    Audio::DSP::Algorithm::CLFO lfo_;
    const Audio::DSP::Algorithm::CCircularAudioBuffer* const waveforms_[2] = {
        &Audio::DSP::Algorithm::CLFO::GetSine(), &Audio::DSP::Algorithm::CLFO::GetTriangle()};
    Audio::DSP::Algorithm::CSweep sweep_{};
    bool isSweepUpToDate_ = false;
    // For each parameter, the value from which all frames of sweep_ were calculated, or NaN if they differ.
    std::array<float, ParamsCount> constantValues_;
};

} // namespace Ardel::PluginsFilters
