#pragma once

#include "dsp/algorithm/CircularAudioBuffer.h"

namespace Ardel::Audio::DSP::Algorithm {

// A slow oscillator that reads one cycle of a waveform from a table.
class CLFO {
public:
    struct CRate {
        double frequencyHz = 0;
        float phase = 0; // cycles
    };

    explicit CLFO(uint32_t tableSize);

    void FillSine(float min, float max);
    void FillTriangle();
    void SetRateAndPhase(const CRate& rate, double sampleRate);
    float Tick();                      // the present value; moves on by a frame
    void Advance(int32_t framesCount); // and wraps
    void Wrap(); // the phase grows freely within a block: its owner brings it back at the end
    void ResetPhase() { phase = 0; }

    // In table positions.
    double increment = 0;
    float offset = 0;
    double phase = 0;
    CCircularAudioBuffer table;
};

} // namespace Ardel::Audio::DSP::Algorithm
