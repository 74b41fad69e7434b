#include "dxwrapper/ReferenceTime.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace Ardel::Audio::DX {

namespace {

constexpr int64_t UnitsPerSecond = 10'000'000;

// A long double can represent every 64-bit integer exactly. Results outside their range are clamped.
int64_t Truncate(long double value) {
    constexpr long double limit = std::numeric_limits<int64_t>::max();
    return static_cast<int64_t>(std::clamp(value, -limit, limit));
}

} // namespace

REFERENCE_TIME FrameToTime(int64_t frame, int sampleRate) {
    return Truncate(static_cast<long double>(frame) * UnitsPerSecond / sampleRate + 0.5L);
}

int64_t FirstFrameNotBefore(REFERENCE_TIME time, int sampleRate) {
    const int64_t frame = Truncate(std::ceil((time - 0.5L) * sampleRate / UnitsPerSecond));
    // For times beyond some months, the product isn't exact, and `frame` may be the next or the previous one.
    if (FrameToTime(frame, sampleRate) < time) return frame + 1;
    return FrameToTime(frame - 1, sampleRate) >= time ? frame - 1 : frame;
}

} // namespace Ardel::Audio::DX
