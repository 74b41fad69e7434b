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

} // namespace

int GetMapSamples(int pixels, float samplesPerPixel) {
    return LimitSamples(static_cast<float>(pixels) * samplesPerPixel, pixels);
}

int GetMapSamples(const Controls::IParamViewerConfig& axis, int pixels, float samplesPerPixel) {
    const double positions = axis.GetVisiblePositionsCount();
    return positions == -1 ? GetMapSamples(pixels, samplesPerPixel)
                           : LimitSamples(RoundPosition(positions), pixels);
}

void CSampleMap::Reset(const Core::C2DSize& size) {
    bitmap_.Resize(size);
    bitmap_.Clear();
    pixels_ = {bitmap_.GetBits(), size.width, size.height};
}

void CSampleMap::Draw(Graphics::IDrawSurface& surface, const Core::C2DRectangle& part,
                      const Core::C2DRectangle& place) const {
    if (!part.IsEmpty() && !place.IsEmpty()) surface.DrawBitmapStretched(bitmap_, part, place);
}

} // namespace Ardel::DataModel::GUIWidgets
