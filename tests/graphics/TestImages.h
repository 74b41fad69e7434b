// Converts lists of pixels to images and back, and counts events.
#pragma once

#include "foundation/core/Event.h"
#include "graphics/Bitmap.h"

#include <cstdint>
#include <vector>

namespace Ardel::Graphics {

// 0xAARRGGBB, row by row from the top.
using Pixels = std::vector<uint32_t>;

inline std::unique_ptr<ISharedImage> MakeImage(int width, const Pixels& pixels) {
    const int height = static_cast<int>(pixels.size()) / width;
    CDIBBitmap bitmap({width, height}, 32);
    for (int y = 0; y < height; y++)
        std::copy_n(&pixels[static_cast<size_t>(y * width)], width,
                    static_cast<uint32_t*>(bitmap.GetBits()) + (height - 1 - y) * width);
    return bitmap.CreateImage();
}

inline Pixels GetPixels(const IImage& image) { // only for images with 32 bits per pixel
    Pixels pixels;
    const auto [width, height] = image.GetSize();
    const auto* bits = static_cast<const uint32_t*>(GetBitmapBits(image.GetHandle()));
    for (int y = height - 1; y >= 0; y--)
        pixels.insert(pixels.end(), bits + y * width, bits + (y + 1) * width);
    return pixels;
}

// Returns 1 for each white pixel of a mask, and 0 for all others.
inline std::vector<int> GetBits(const IBitmap& mask) {
    std::vector<int> bits;
    const auto access = mask.CreatePixelAccess();
    for (int y = 0; y < mask.GetSize().height; y++)
        for (int x = 0; x < mask.GetSize().width; x++)
            bits.push_back(access->GetPixel({x, y}) == CColor{255, 255, 255});
    return bits;
}

struct CCounter : Core::ICommand, Core::TIArgCommand<const Core::C2DRectangle&> {
    void Execute() override { ++count; }
    void Execute(const Core::C2DRectangle& area) override { ++count, last = area; }
    int count = 0;
    Core::C2DRectangle last;
};

} // namespace Ardel::Graphics
