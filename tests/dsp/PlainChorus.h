// A simple implementation of the chorus, which processes one sample at a time. The real chorus must sound the
// same, and benchmarks compare its speed with this one.
#pragma once

#include "dsp/algorithm/LFO.h"

#include <array>
#include <cmath>

namespace Ardel {

// Adds to the dry signal a delayed copy whose delay is varied by an oscillator. Set and
// ProcessRamp store parameter values, Update converts them to gains, frames and oscillator
// settings, and ProcessSample applies these to one sample. The delay line and the oscillator's
// phase carry over from call to call.
class CPlainChorus {
public:
    using CValues = std::array<double, 8>; // one for each parameter, in its unit

    explicit CPlainChorus(double sampleRate)
        : sampleRate_(sampleRate), line_(1 + static_cast<uint32_t>(sampleRate * 0.08)) {
        // Entry 1024 repeats the 60 dB of entry 1023, so that index + 1 exists at the upper end
        // too.
        for (int i = 0; i <= 1024; ++i)
            gains_[static_cast<size_t>(i)] =
                std::pow(10.0, (i < 1024 ? -60 + 120 * i * (1 / 1023.0) : 60) * 0.05);
    }

    void Set(const CValues& values) {
        values_ = values;
        Update();
    }

    void Process(const float* in, float* out, int frames, int stride = 1) {
        for (int i = 0; i < frames; ++i)
            out[i * stride] = ProcessSample(in[i * stride]);
        lfo_.Wrap();
    }

    void ProcessRamp(const float* in, float* out, int frames, CValues steps, const CValues& growth) {
        for (int i = 0; i < frames; ++i) {
            out[i] = ProcessSample(in[i]);
            // steps grows before it is added: after i frames a value has changed by i * steps +
            // growth * i * (i + 1) / 2, with steps as passed in.
            for (size_t k = 0; k < values_.size(); ++k)
                values_[k] += steps[k] += growth[k];
            Update();
        }
        lfo_.Wrap();
    }

private:
    void Update() {
        // 0 dB gives 511.5, halfway between entries at about -0.0587 and +0.0587 dB, whose mean is
        // 1.0000228.
        const double position = (std::clamp(values_[0], -60.0, 60.0) + 60) * 1023 / 120;
        const auto index = static_cast<size_t>(position);
        const double gain =
            gains_[index] + (gains_[index + 1] - gains_[index]) * (position - static_cast<double>(index));
        dry_ = static_cast<float>(gain * (values_[1] * 0.01));
        wet_ = static_cast<float>(gain * (values_[2] * 0.01));
        delay_ = static_cast<float>(values_[3] * (sampleRate_ * 0.001));
        depth_ = static_cast<float>(values_[4] * 0.01);
        // Values other than 0 and 1 keep the current waveform.
        if (values_[7] == 0) lfo_.waveform = &Audio::DSP::Algorithm::CLFO::GetSine();
        if (values_[7] == 1) lfo_.waveform = &Audio::DSP::Algorithm::CLFO::GetTriangle();
        lfo_.SetRateAndPhase({values_[5], static_cast<float>(values_[6] * 0.01)}, sampleRate_);
    }

    float ProcessSample(float x) {
        float* const line = line_.data.get();
        const float d = (lfo_.Tick() * depth_ + 1.0f) * delay_;
        const int32_t w = line_.writeIndex;
        // Written before reading, so that a delay of 0 repeats x itself.
        line[w] = x;
        const auto k = static_cast<int32_t>(d);
        const float f = d - static_cast<float>(k);
        // The mask also wraps negative positions: with w = 5, k = 441 and mask 4095, -436 becomes
        // 3660.
        const float s0 = line[(w - k) & line_.mask], s1 = line[(w - k - 1) & line_.mask];
        line_.writeIndex = (w + 1) & line_.mask;
        return ((s1 - s0) * f + s0) * wet_ + dry_ * x;
    }

    double sampleRate_;
    CValues values_{};
    std::array<double, 1025> gains_;
    float dry_ = 0, wet_ = 0, delay_ = 0, depth_ = 0;
    Audio::DSP::Algorithm::CCircularAudioBuffer line_;
    Audio::DSP::Algorithm::CLFO lfo_;
};

} // namespace Ardel
