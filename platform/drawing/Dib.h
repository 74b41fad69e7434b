// A device-independent bitmap, which BMP and cursor files contain: a header, a palette and rows of pixels.
#pragma once

#include "platform/drawing/Raster.h"

#include <array>
#include <optional>
#include <span>

namespace drawing {

class Dib {
public:
    // `bytes` starts with the header, and must exist as long as the result. A pixelOffset of 0 means that the
    // pixels follow the palette. A cursor's header states twice the picture's height, since a mask follows.
    // Returns nothing if the data is invalid or incomplete.
    static std::optional<Dib> Read(std::span<const uint8_t> bytes, size_t pixelOffset, bool isCursor);

    int width = 0;
    int height = 0;
    int bits = 0;
    std::vector<uint32_t> colors;           // the palette, filled up with black to its full length
    std::span<const uint8_t> trailingBytes; // all data after the pixels, such as a cursor's mask

    // Rows can be copied unchanged into a Bitmap of the same depth.
    bool hasBitmapLayout = true;
    std::span<const uint8_t> Row(int y) const; // 0 is the top one
    // Returns 0xAARRGGBB colours. Their alpha is 255 if the file's pixels have none.
    std::vector<uint32_t> ReadColors(int y) const;

private:
    // `data` starts with the pixels. If hasRuns is true, they are run-length encoded.
    bool ReadPixels(std::span<const uint8_t> data, bool hasRuns);

    std::span<const uint8_t> pixels_;
    std::vector<uint8_t> decodedPixels_; // used instead of pixels_ if the file is run-length encoded
    size_t stride_ = 0;
    bool isTopDown_ = false;
    std::array<uint32_t, 4> masks_{}; // the bits of red, green, blue and alpha in pixels of 16 or 32 bits
};

} // namespace drawing
