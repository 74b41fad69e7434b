#pragma once

#include "dsp/algorithm/CircularAudioBuffer.h"

#include <algorithm>

namespace Ardel::Audio::DSP::Algorithm {

// A slow oscillator that reads one cycle of a waveform from a table.
class CLFO {
public:
    struct CRate {
        double frequencyHz = 0;
        float phase = 0; // cycles
    };

    static constexpr int32_t CycleLength = 4096; // table positions
    static constexpr float MaxPhase = 1000;

    // From -1 to 1, beginning with 0. All oscillators share them.
    static const CCircularAudioBuffer& GetSine();
    static const CCircularAudioBuffer& GetTriangle();

    void SetRateAndPhase(const CRate& rate, double sampleRate);
    float Tick();                      // the present value; moves on by a frame
    void Advance(int32_t framesCount); // and wraps
    void Wrap(); // the phase grows freely within a block: its owner brings it back at the end
    void ResetPhase() { phase = 0; }

    // Rate and phase in table positions, kept where every position is a valid number.
    static double GetIncrement(double frequencyHz, double sampleRate) {
        const double cycle = CycleLength;
        return std::clamp(cycle / sampleRate * frequencyHz, -cycle, cycle);
    }
    static float GetOffset(float cycles) { return CycleLength * std::clamp(cycles, -MaxPhase, MaxPhase); }

    const CCircularAudioBuffer* waveform = &GetSine(); // another one goes on from the same phase

    // In table positions.
    double increment = 0;
    float offset = 0;
    double phase = 0;
};

} // namespace Ardel::Audio::DSP::Algorithm
