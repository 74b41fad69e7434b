// The hot loop of a chorus: mixes frames with themselves as they were a moment ago, the
// moment being swept by an oscillator.
#pragma once

#include "dsp/algorithm/LFO.h"

namespace Ardel::Audio::DSP::Algorithm {

// What each frame of a piece needs. A piece is written into the delay line as a whole before
// any of it is read: only then can neighbouring frames be worked on at the same time.
struct CSweep {
    static constexpr int32_t MaxFrames = 64;

    // The longest piece that may be written before it is read: it must not overwrite samples
    // that are still wanted, and those reach back over 3/4 of the line.
    static int32_t GetMaxFrames(const CCircularAudioBuffer& line);

    uint32_t lfoPosition[MaxFrames]; // in the cycle
    float depth[MaxFrames];
    float delayFrames[MaxFrames]; // on average; depth 1 sweeps from 0 to twice as much
    float gain[MaxFrames];        // of the mix
    float dryGain[MaxFrames];
    float wetGain[MaxFrames];
};

// Replaces samples by the mix.
void ApplySweep(const CSweep& sweep, const CCircularAudioBuffer& waveform, CCircularAudioBuffer& line,
                float* samples, int32_t count);

// Both roads give the same results to the last bit; ApplySweep takes the faster one that the
// processor knows.
using CSweepRoad = void(const CSweep&, const CCircularAudioBuffer& waveform, const CCircularAudioBuffer& line,
                        float* samples, int32_t count);
CSweepRoad SweepPlainly;
CSweepRoad SweepWithAVX2; // only where the processor has it

} // namespace Ardel::Audio::DSP::Algorithm
