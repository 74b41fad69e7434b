#pragma once

#include "platform/drawing/Raster.h"

namespace drawing {

// The one scaler: each pixel becomes the mean of the source area that it covers, so that
// enlarging gives flat bands and shrinking loses nothing.
struct Scaling {
    RECT fromArea; // what of the source fills the whole target; beyond the source its edge goes on
    SIZE toSize;
    RECT wanted; // the part of the target to make
};

// Rows of `wanted` one after the other. Colours must be premultiplied.
std::vector<uint32_t> Scale(const Raster& from, const Scaling& scaling);

} // namespace drawing
