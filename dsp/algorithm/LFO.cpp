#include "dsp/algorithm/LFO.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace Ardel::Audio::DSP::Algorithm {

namespace {

template <class F>
CCircularAudioBuffer MakeWaveform(F getValue) {
    CCircularAudioBuffer table(CLFO::CycleLength);
    if (!table.HasData()) return table;
    for (int32_t i = 0; i < CLFO::CycleLength; ++i)
        table.data[static_cast<size_t>(i)] = static_cast<float>(getValue(i));
    table.CopyFirstSampleToEnd();
    return table;
}

} // namespace

const CCircularAudioBuffer& CLFO::GetSine() {
    constexpr double step = 2 * std::numbers::pi / CycleLength;
    // Rounding the sine itself, without adding 1, would slightly change the table and so the chorus's output.
    static const CCircularAudioBuffer table =
        MakeWaveform([](int32_t i) { return static_cast<float>(std::sin(i * step) + 1) - 1; });
    return table;
}

const CCircularAudioBuffer& CLFO::GetTriangle() {
    constexpr int32_t quarter = CycleLength / 4;
    static const CCircularAudioBuffer table = MakeWaveform([](int32_t i) {
        const double x = static_cast<double>(i) / quarter;
        return x < 1 ? x : x < 3 ? 2 - x : x - 4;
    });
    return table;
}

float CLFO::Tick() {
    const uint32_t position = ToCyclePosition(double{offset} + phase);
    phase += increment;
    return ReadWaveform(*waveform, position);
}

} // namespace Ardel::Audio::DSP::Algorithm
