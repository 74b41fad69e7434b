#include "dsp/algorithm/LFO.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace Ardel::Audio::DSP::Algorithm {

CLFO::CLFO(uint32_t tableSize) : table(tableSize) {}

void CLFO::FillSine(float min, float max) {
    if (!table.HasData()) return;
    const float half = (max - min) * 0.5f;
    const double step = 2 * std::numbers::pi / table.size;
    for (int32_t i = 0; i < table.size; ++i)
        table.data[static_cast<size_t>(i)] = static_cast<float>((std::sin(i * step) + 1.0) * half) + min;
    table.CopyFirstBehindLast();
}

void CLFO::FillTriangle() {
    if (!table.HasData()) return;
    float* const points = table.data.get();
    const int32_t quarter = table.size / 4;
    const double step = 1.0 / quarter;
    for (int32_t i = 0; i < quarter; ++i) {
        points[i] = static_cast<float>(i * step);
        points[3 * quarter + i] = static_cast<float>(i * step - 1);
    }
    for (int32_t i = 0; i < 2 * quarter; ++i)
        points[quarter + i] = static_cast<float>(1 - i * step);
    table.CopyFirstBehindLast();
}

void CLFO::SetRateAndPhase(const CRate& rate, double sampleRate) {
    if (sampleRate == 0) return;
    increment = GetIncrement(rate.frequencyHz, sampleRate);
    offset = GetOffset(rate.phase);
}

float CLFO::Tick() {
    const double position = double{offset} + phase;
    phase += increment;
    const auto index = static_cast<int64_t>(position);
    const auto fraction = static_cast<float>(position - static_cast<double>(index));
    const float* const pair = &table.data[static_cast<size_t>(index & table.mask)];
    return (pair[1] - pair[0]) * fraction + pair[0];
}

void CLFO::Advance(int32_t framesCount) {
    phase += framesCount * increment;
    Wrap();
}

void CLFO::Wrap() {
    if (std::fabs(phase) >= table.size && table.size > 0)
        phase -= table.size * std::trunc(phase / table.size);
}

} // namespace Ardel::Audio::DSP::Algorithm
