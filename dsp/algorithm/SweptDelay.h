// The innermost loop of a chorus: mixes the signal with a copy of itself whose delay an oscillator varies.
#pragma once

#include "dsp/algorithm/LFO.h"

namespace Ardel::Audio::DSP::Algorithm {

// The oscillator's position and the parameters for each frame of a piece. The whole piece is written to the
// delay line before any of it is read, so that the processor can work on several frames at the same time.
struct CSweep {
    static constexpr int32_t MaxFrames = 64;

    // The maximum length of a piece. Writing a longer one could overwrite samples that are still needed,
    // because delays may be as long as 3/4 of the delay line.
    static int32_t GetMaxFrames(const CCircularAudioBuffer& line);

    uint32_t lfoPosition[MaxFrames]; // the result of CLFO::ToCyclePosition
    float depth[MaxFrames];
    float delayFrames[MaxFrames]; // the average delay; a depth of 1 varies it from 0 to twice the average
    float gain[MaxFrames];        // applied to the mixed signal
    float dryGain[MaxFrames];
    float wetGain[MaxFrames];
};

// Writes the samples to the delay line, and then replaces them with the mixed signal.
void ApplySweep(const CSweep& sweep, const CCircularAudioBuffer& waveform, CCircularAudioBuffer& line,
                float* samples, int32_t count);

// ApplySweep calls the second function if the processor has AVX2. Both give exactly the same results.
using CSweepFunction = void(const CSweep&, const CCircularAudioBuffer& waveform,
                            const CCircularAudioBuffer& line, float* samples, int32_t count);
CSweepFunction SweepWithoutAVX2;
CSweepFunction SweepWithAVX2;

} // namespace Ardel::Audio::DSP::Algorithm
