#pragma once

#include "dsp/algorithm/CircularAudioBuffer.h"

#include <algorithm>
#include <bit>
#include <cmath>

namespace Ardel::Audio::DSP::Algorithm {

// A low-frequency oscillator. It reads its waveform from a table that contains one cycle.
class CLFO {
public:
    struct CRate {
        double frequencyHz = 0;
        float phase = 0; // cycles
    };

    static constexpr int32_t CycleLength = 4096; // table positions
    static constexpr float MaxPhase = 1000;

    // The waveforms range from -1 to 1 and begin with 0. All oscillators share them.
    static const CCircularAudioBuffer& GetSine();
    static const CCircularAudioBuffer& GetTriangle();

    void SetRateAndPhase(const CRate& rate, double sampleRate) {
        if (sampleRate == 0) return;
        increment = GetIncrement(rate.frequencyHz, sampleRate);
        offset = GetOffset(rate.phase);
    }
    float Tick(); // returns the current value, and advances by one frame without calling Wrap
    void Advance(int32_t framesCount) {
        phase += framesCount * increment;
        Wrap();
    }
    void Wrap() { // to be called after each block, in which the phase may have left the cycle
        if (std::fabs(phase) >= CycleLength) phase -= CycleLength * std::trunc(phase / CycleLength);
    }
    void ResetPhase() { phase = 0; }

    // Convert rate and phase to table positions. Clamping them ensures that every position is a valid number.
    static double GetIncrement(double frequencyHz, double sampleRate) {
        const double cycle = CycleLength;
        return std::clamp(cycle / sampleRate * frequencyHz, -cycle, cycle);
    }
    static float GetOffset(float cycles) { return CycleLength * std::clamp(cycles, -MaxPhase, MaxPhase); }

    // Converts a table position between -2^31 and 2^31 to an integer for which a cycle is 2^32 long. Such
    // integers wrap around by themselves, even for negative positions, and processors can calculate more of
    // them at a time.
    static uint32_t ToCyclePosition(double position) {
        constexpr double large = 0x1.8p52 / TableStep; // the sum's last 32 bits are position x TableStep
        return static_cast<uint32_t>(std::bit_cast<uint64_t>(position + large));
    }
    static int32_t GetIndex(uint32_t inCycle) { return static_cast<int32_t>(inCycle / TableStep); }
    static float GetFraction(uint32_t inCycle) {
        return static_cast<float>(static_cast<int32_t>(inCycle % TableStep)) * (1.0f / TableStep);
    }

    // Returns the waveform's value at a position from ToCyclePosition, interpolated between two table values.
    // It is always inlined, because loops with it are faster then.
    [[gnu::always_inline]] static float ReadWaveform(const CCircularAudioBuffer& waveform, uint32_t inCycle) {
        const float* const table = waveform.data.get();
        const int32_t at = GetIndex(inCycle);
        return (table[at + 1] - table[at]) * GetFraction(inCycle) + table[at];
    }

    // A table of CycleLength values, for which CopyFirstSampleToEnd has been called.
    const CCircularAudioBuffer* waveform = &GetSine();

    // In table positions.
    double increment = 0;
    float offset = 0;
    double phase = 0;

private:
    static constexpr uint32_t TableStep = 1 << 20; // from one table value to the next; see ToCyclePosition
};

} // namespace Ardel::Audio::DSP::Algorithm
