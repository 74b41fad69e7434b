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

    static constexpr float MaxPhase = 1000;

    explicit CLFO(uint32_t tableSize);

    void FillSine(float min, float max);
    void FillTriangle();
    void SetRateAndPhase(const CRate& rate, double sampleRate);
    float Tick();                      // the present value; moves on by a frame
    void Advance(int32_t framesCount); // and wraps
    void Wrap(); // the phase grows freely within a block: its owner brings it back at the end
    void ResetPhase() { phase = 0; }

    // Rate and phase in table positions, kept where every position is a valid number.
    double GetIncrement(double frequencyHz, double sampleRate) const {
        const double cycle = table.size;
        return std::clamp(cycle / sampleRate * frequencyHz, -cycle, cycle);
    }
    float GetOffset(float cycles) const {
        return static_cast<float>(table.size) * std::clamp(cycles, -MaxPhase, MaxPhase);
    }

    // In table positions.
    double increment = 0;
    float offset = 0;
    double phase = 0;
    CCircularAudioBuffer table;
};

} // namespace Ardel::Audio::DSP::Algorithm
