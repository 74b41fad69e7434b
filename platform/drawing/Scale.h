#pragma once

#include "platform/drawing/Raster.h"

namespace drawing {

struct Scaling {
    RECT fromArea; // is scaled to toSize; where it exceeds the source, the source's edge is repeated
    SIZE toSize;
    RECT wanted; // the part of the scaled picture that is needed
};

// Returns the pixels of scaling.wanted, row by row.
using ScaleFunction = std::vector<uint32_t> (*)(const Raster& from, const Scaling& scaling);

// Each pixel gets the average of the source area that it covers. Colours with alpha must be premultiplied.
std::vector<uint32_t> Scale(const Raster& from, const Scaling& scaling);
// Each pixel gets the colour of the source pixel at its centre, so there are no new colours.
std::vector<uint32_t> ScaleToNearest(const Raster& from, const Scaling& scaling);
// Turns each pixel of `part` into a square, `factor` pixels wide. `width` is the width of the whole picture.
std::vector<uint32_t> Enlarge(const uint32_t* pixels, int width, const RECT& part, int factor);

} // namespace drawing
