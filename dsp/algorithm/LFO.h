#pragma once

#include "dsp/algorithm/CircularAudioBuffer.h"

#include <algorithm>
#include <bit>
#include <cmath>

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

    void SetRateAndPhase(const CRate& rate, double sampleRate) {
        if (sampleRate == 0) return;
        increment = GetIncrement(rate.frequencyHz, sampleRate);
        offset = GetOffset(rate.phase);
    }
    float Tick(); // the present value; moves on by a frame
    void Advance(int32_t framesCount) {
        phase += framesCount * increment;
        Wrap();
    }
    void Wrap() { // the phase grows freely within a block: its owner brings it back at the end
        if (std::fabs(phase) >= CycleLength) phase -= CycleLength * std::trunc(phase / CycleLength);
    }
    void ResetPhase() { phase = 0; }

    // Rate and phase in table positions, kept where every position is a valid number.
    static double GetIncrement(double frequencyHz, double sampleRate) {
        const double cycle = CycleLength;
        return std::clamp(cycle / sampleRate * frequencyHz, -cycle, cycle);
    }
    static float GetOffset(float cycles) { return CycleLength * std::clamp(cycles, -MaxPhase, MaxPhase); }

    // A position in the table, up to 2^31 either way, as one in a cycle that is 2^32 long: those wrap
    // by themselves, lie between two neighbours on both sides of zero, and processors work on
    // more of them at once.
    static uint32_t ToCycle(double position) {
        constexpr double large = 0x1.8p52 / One; // a sum with it ends with just the bits that are wanted
        return static_cast<uint32_t>(std::bit_cast<uint64_t>(position + large));
    }
    static int32_t GetIndex(uint32_t inCycle) { return static_cast<int32_t>(inCycle / One); }
    static float GetFraction(uint32_t inCycle) {
        return static_cast<float>(static_cast<int32_t>(inCycle % One)) * (1.0f / One);
    }

    // Any table of CycleLength values, on which CopyFirstBehindLast has been called after it was filled.
    // Another one goes on from the same phase.
    const CCircularAudioBuffer* waveform = &GetSine();

    // In table positions.
    double increment = 0;
    float offset = 0;
    double phase = 0;

private:
    static constexpr uint32_t One = 1 << 20; // from one value in the table to the next
};

} // namespace Ardel::Audio::DSP::Algorithm
