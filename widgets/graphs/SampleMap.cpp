#include "widgets/graphs/SampleMap.h"

#include "graphics/DrawSurface.h"
#include "widgets/Rounding.h"

#include <algorithm>

namespace Ardel::DataModel::GUIWidgets {

namespace {

constexpr int longestSide = 1 << 13; // no screen shows more, and a square of them fits into memory

int LimitSamples(double wanted, int pixels) {
    const int most = 2 * std::clamp(pixels, 0, longestSide / 2);
    return wanted >= 1 ? static_cast<int>(std::min<double>(wanted, most)) : std::min(most, 1);
}

// All maps together take no more than one does that fills the largest screen: their pixels need memory,
// and each sample its time.
constexpr int64_t mostSamples = int64_t{1} << 25;
constexpr int64_t fewestSamples = 1 << 12; // any map may have these
int64_t samplesOfAll = 0;

int64_t Count(const Core::C2DSize& size) { return int64_t{size.width} * size.height; }

} // namespace

int GetMapSamples(int pixels, float samplesPerPixel) {
    return LimitSamples(static_cast<float>(pixels) * samplesPerPixel, pixels);
}

int GetMapSamples(const Controls::IParamViewerConfig& axis, int pixels, float samplesPerPixel) {
    const double positions = axis.GetVisiblePositionsCount();
    return positions == -1 ? GetMapSamples(pixels, samplesPerPixel)
                           : LimitSamples(RoundPosition(positions), pixels);
}

Core::C2DSize CSampleMap::Fit(Core::C2DSize wanted) const {
    const int64_t room = std::max(mostSamples - (samplesOfAll - Count(GetSize())), fewestSamples);
    while (Count(wanted) > room)
        (wanted.width > wanted.height ? wanted.width : wanted.height) /= 2;
    return wanted;
}

void CSampleMap::Reset(const Core::C2DSize& size) {
    samplesOfAll -= Count(GetSize());
    bitmap_.Resize(size);
    samplesOfAll += Count(GetSize());
    bitmap_.Clear();
    pixels_ = {bitmap_.GetBits(), size.width, size.height};
}

void CSampleMap::Draw(Graphics::IDrawSurface& surface, const Core::C2DRectangle& part,
                      const Core::C2DRectangle& place) const {
    if (!part.IsEmpty() && !place.IsEmpty()) surface.DrawBitmapStretched(bitmap_, part, place);
}

} // namespace Ardel::DataModel::GUIWidgets
