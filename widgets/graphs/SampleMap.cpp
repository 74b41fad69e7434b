#include "widgets/graphs/SampleMap.h"

#include "graphics/DrawSurface.h"
#include "widgets/Rounding.h"

#include <algorithm>

namespace Ardel::DataModel::GUIWidgets {

namespace {

constexpr int maxSamplesPerSide = 1 << 13; // enough for any screen, and even a square map fits into memory

int ClampSampleCount(double wanted, int pixels) {
    const int maxCount = 2 * std::clamp(pixels, 0, maxSamplesPerSide / 2); // 0 for an empty widget
    return wanted >= 1 ? static_cast<int>(std::min<double>(wanted, maxCount)) : std::min(maxCount, 1);
}

// For all maps together, because each sample takes memory and time. It is enough to fill an 8K screen once.
constexpr int64_t maxTotalSamples = int64_t{1} << 25;
constexpr int64_t smallMapSamples = 1 << 12; // maps up to this size are allowed even beyond the limit
int64_t totalSamples = 0;

int64_t CountSamples(const Core::C2DSize& size) { return int64_t{size.width} * size.height; }

} // namespace

int GetSampleCount(int pixels, float samplesPerPixel) {
    return ClampSampleCount(static_cast<float>(pixels) * samplesPerPixel, pixels);
}

int GetSampleCount(const Controls::IParamViewerConfig& axis, int pixels, float samplesPerPixel) {
    const double positions = axis.GetVisiblePositionsCount();
    return positions == -1 ? GetSampleCount(pixels, samplesPerPixel)
                           : ClampSampleCount(RoundPosition(positions), pixels);
}

Core::C2DSize CSampleMap::LimitSize(Core::C2DSize wanted) const {
    const int64_t samplesOfOtherMaps = totalSamples - CountSamples(GetSize());
    const int64_t available = std::max(maxTotalSamples - samplesOfOtherMaps, smallMapSamples);
    while (CountSamples(wanted) > available)
        (wanted.width > wanted.height ? wanted.width : wanted.height) /= 2;
    return wanted;
}

void CSampleMap::Reset(const Core::C2DSize& size) {
    totalSamples -= CountSamples(GetSize());
    bitmap_.Resize(size);
    totalSamples += CountSamples(GetSize());
    bitmap_.Clear();
    pixels_ = {bitmap_.GetBits(), size.width, size.height};
}

void CSampleMap::Draw(Graphics::IDrawSurface& surface, const Core::C2DRectangle& part,
                      const Core::C2DRectangle& place) const {
    if (!part.IsEmpty() && !place.IsEmpty()) surface.DrawBitmapStretched(bitmap_, part, place);
}

} // namespace Ardel::DataModel::GUIWidgets
