#include "dsp/algorithm/SweptDelay.h"

#include "dsp/algorithm/FastInstructions.h"

#include <algorithm>

namespace Ardel::Audio::DSP::Algorithm {

namespace {

// There are two loops, so that reading the delay line needn't wait for reading the waveform. Both are written
// in such a way that the compiler can vectorise them.
[[gnu::always_inline]] inline void MixWithDelayed(const CSweep& sweep, const CCircularAudioBuffer& waveform,
                                                  const CCircularAudioBuffer& line, float* __restrict samples,
                                                  int32_t count) {
    const float* const table = waveform.data.get();
    const float* const past = line.data.get();
    const int32_t lineMask = line.mask;
    // The piece has already been written to the line. This is the sample before it.
    const int32_t beforePiece = line.writeIndex - count - 1;
    // A longer delay could read samples that this piece has overwritten in the delay line.
    const auto maxDelay = static_cast<float>(line.size - count - 1);
    // A delay of -1 or less would read a later frame. -0.5 is safe, because its whole part is 0.
    constexpr float minDelay = -0.5f;

    float delays[CSweep::MaxFrames];
    for (int32_t i = 0; i < count; ++i) {
        const uint32_t position = sweep.lfoPosition[i];
        const float fraction = CLFO::GetFraction(position);
        const int32_t at = CLFO::GetIndex(position);
        const float lfo = (table[at + 1] - table[at]) * fraction + table[at];
        const float delay = (lfo * sweep.depth[i] + 1.0f) * sweep.delayFrames[i];
        const float notTooLong = delay < maxDelay ? delay : maxDelay;
        delays[i] = notTooLong > minDelay ? notTooLong : minDelay;
    }
    for (int32_t i = 0; i < count; ++i) {
        // Interpolates between the samples that are wholeFrames and wholeFrames + 1 frames old.
        const auto wholeFrames = static_cast<int32_t>(delays[i]);
        const float fraction = delays[i] - static_cast<float>(wholeFrames);
        const int32_t olderIndex = (beforePiece + i - wholeFrames) & lineMask;
        const float older = past[olderIndex];
        const float newer = past[olderIndex + 1];
        const float wet = (older - newer) * fraction + newer;
        samples[i] = (wet * sweep.wetGain[i] + sweep.dryGain[i] * samples[i]) * sweep.gain[i];
    }
}

} // namespace

int32_t CSweep::GetMaxFrames(const CCircularAudioBuffer& line) {
    return std::clamp(line.size / 8, 1, MaxFrames);
}

void SweepWithoutAVX2(const CSweep& sweep, const CCircularAudioBuffer& waveform,
                      const CCircularAudioBuffer& line, float* samples, int32_t count) {
    MixWithDelayed(sweep, waveform, line, samples, count);
}

void SweepWithAVX2(const CSweep& sweep, const CCircularAudioBuffer& waveform,
                   const CCircularAudioBuffer& line, float* samples, int32_t count) {
    RunWithAVX2([&] { MixWithDelayed(sweep, waveform, line, samples, count); });
}

void ApplySweep(const CSweep& sweep, const CCircularAudioBuffer& waveform, CCircularAudioBuffer& line,
                float* samples, int32_t count) {
    if (!line.HasData() || !waveform.HasData()) { // not enough memory: only the dry signal is left
        for (int32_t i = 0; i < count; ++i)
            samples[i] *= sweep.dryGain[i] * sweep.gain[i];
        return;
    }
    line.Write(samples, count);
    (HasAVX2 ? SweepWithAVX2 : SweepWithoutAVX2)(sweep, waveform, line, samples, count);
}

} // namespace Ardel::Audio::DSP::Algorithm
