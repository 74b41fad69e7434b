#pragma once

#include "platform/drawing/Raster.h"

namespace drawing {

struct Scaling {
    RECT fromArea; // what of the source fills the whole target; beyond the source its edge goes on
    SIZE toSize;
    RECT wanted; // the part of the target to make
};

// Both answer rows of `wanted` one after the other.
using ScaleFunction = std::vector<uint32_t> (*)(const Raster& from, const Scaling& scaling);

// Each pixel becomes the mean of the source area that it covers, so that enlarging gives
// flat bands and shrinking loses nothing. Colours must be premultiplied.
std::vector<uint32_t> Scale(const Raster& from, const Scaling& scaling);
// Each pixel becomes the one in the middle of that area: no colour that the source lacks.
std::vector<uint32_t> ScaleToNearest(const Raster& from, const Scaling& scaling);
// The same for a part of plain pixels in rows, by a whole factor.
std::vector<uint32_t> Enlarge(const uint32_t* pixels, int width, const RECT& part, int factor);

} // namespace drawing
