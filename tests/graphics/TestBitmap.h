// A 32-bit bitmap to draw on, whose pixels can be compared with an expected picture.
#pragma once

#include "graphics/Bitmap.h"
#include "graphics/DrawSurface.h"

#include <cstdint>
#include <string>
#include <vector>

namespace Ardel::Graphics {

using Picture = std::vector<std::string>;

struct CTestBitmap {
    CTestBitmap(int width, int height, uint32_t color = 0)
        : bitmap({width, height}, 32), surface(bitmap.CreateDrawSurface(nullptr)) {
        for (int y = 0; y < height; y++)
            for (int x = 0; x < width; x++)
                At(x, y) = color;
    }

    // The pixel as 0xAARRGGBB.
    uint32_t& At(int x, int y) {
        const auto [width, height] = bitmap.GetSize();
        return static_cast<uint32_t*>(bitmap.GetBits())[(height - 1 - y) * width + x];
    }

    // Returns '.' for each pixel with the background colour, and '#' for all others.
    Picture GetPicture(uint32_t background = 0) {
        Picture picture;
        for (int y = 0; y < bitmap.GetSize().height; y++) {
            picture.emplace_back();
            for (int x = 0; x < bitmap.GetSize().width; x++)
                picture.back() += At(x, y) == background ? '.' : '#';
        }
        return picture;
    }

    CDIBBitmap bitmap;
    std::unique_ptr<IDrawSurface> surface;
};

} // namespace Ardel::Graphics
