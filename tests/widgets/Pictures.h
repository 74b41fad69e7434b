// Plain images for tests of widgets that display images.
#pragma once

#include "graphics/Bitmap.h"
#include "graphics/DrawSurface.h"

#include <vector>

namespace Ardel::Graphics {

// Bands of equal size, from top to bottom or from left to right.
inline std::unique_ptr<ISharedImage> MakeBands(const Core::C2DSize& band, const std::vector<CColor>& colors,
                                               bool vertical = true) {
    const int count = static_cast<int>(colors.size());
    const Core::C2DVector step = vertical ? Core::C2DVector(0, band.height) : Core::C2DVector(band.width, 0);
    CDIBBitmap bitmap({band.width + step.dx * (count - 1), band.height + step.dy * (count - 1)}, 24);
    const auto surface = bitmap.CreateDrawSurface(nullptr);
    Core::C2DRectangle place({}, band);
    for (const CColor& color : colors) {
        surface->SetFillColor(color);
        surface->FillRectangle(place);
        place += step;
    }
    return bitmap.CreateImage();
}

inline std::unique_ptr<ISharedImage> MakePicture(const Core::C2DSize& size, const CColor& color) {
    return MakeBands(size, {color});
}

} // namespace Ardel::Graphics
