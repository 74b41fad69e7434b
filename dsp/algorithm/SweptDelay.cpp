#include "dsp/algorithm/SweptDelay.h"

#include "dsp/algorithm/FastInstructions.h"

#include <algorithm>

namespace Ardel::Audio::DSP::Algorithm {

namespace {

// Reads older samples for each frame of a piece that has already been written to the delay line.
class CDelayReader {
public:
    // For example, a line of 8 samples contains 6 older ones besides a piece of 2. The longest delay is then
    // 5 frames, because Read also needs the sample before the delayed one.
    CDelayReader(const CCircularAudioBuffer& line, int32_t pieceFrames)
        : line_(line), beforePiece_(line.writeIndex - pieceFrames - 1),
          maxDelay_(static_cast<float>(line.size - pieceFrames - 1)) {}

    // Clamps a delay to the range that Read accepts. NaN becomes the longest delay.
    float Clamp(float delay) const { return std::max(MinDelay, std::min(maxDelay_, delay)); }

    // Returns the sample that is `delay` frames older than this frame of the piece. For a delay of 2.25, this
    // is 3/4 of the sample that is 2 frames older, and 1/4 of the one that is 3 frames older. The function is
    // always inlined, because the compiler wouldn't vectorise loops with it otherwise.
    [[gnu::always_inline]] float Read(int32_t frame, float delay) const {
        const auto wholeFrames = static_cast<int32_t>(delay);
        const float fraction = delay - static_cast<float>(wholeFrames);
        const int32_t olderIndex = (beforePiece_ + frame - wholeFrames) & line_.mask;
        const float older = line_.data.get()[olderIndex];
        const float newer = line_.data.get()[olderIndex + 1];
        return (older - newer) * fraction + newer;
    }

private:
    // With a delay of -1 or less, Read would need a later frame. -0.5 is safe, because its whole part is 0.
    static constexpr float MinDelay = -0.5f;

    const CCircularAudioBuffer& line_;
    int32_t beforePiece_; // the position of the last sample before the piece
    float maxDelay_;
};

// There are two loops, so that reading the delay line needn't wait for reading the waveform. Both are written
// in such a way that the compiler can vectorise them.
[[gnu::always_inline]] inline void MixWithDelayed(const CSweep& sweep, const CCircularAudioBuffer& waveform,
                                                  const CCircularAudioBuffer& line, float* __restrict samples,
                                                  int32_t count) {
    const CDelayReader past(line, count);
    float delays[CSweep::MaxFrames];
    for (int32_t i = 0; i < count; ++i) {
        const float lfo = CLFO::ReadWaveform(waveform, sweep.lfoPosition[i]); // from -1 to 1
        delays[i] = past.Clamp((lfo * sweep.depth[i] + 1.0f) * sweep.delayFrames[i]);
    }
    for (int32_t i = 0; i < count; ++i) {
        const float wet = past.Read(i, delays[i]);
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
