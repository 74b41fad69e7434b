// Pixels of any depth, read and written as 0xAARRGGBB.
#pragma once

#include "platform/Types.h"

#include <cstddef>
#include <cstdint>
#include <vector>

namespace drawing {

constexpr uint32_t opaque = 0xFF000000;

struct Palette {
    std::vector<uint32_t> colors; // 0xFFRRGGBB
    bool greyRamp = false;        // 256 greys from black to white

    explicit Palette(std::vector<uint32_t> entries);
    int Nearest(uint32_t color) const;
};

// A view, not an owner. Coordinates may start anywhere: `origin` is where (0, 0) lies in the
// memory, and only pixels inside `bounds` exist.
struct Raster {
    uint8_t* data = nullptr; // the top row
    ptrdiff_t stride = 0;    // from a row to the one below it
    POINT origin{};
    RECT bounds{};
    int bits = 32;
    bool hasAlpha = false; // without it the alpha byte of 32 bits is 255 always
    const Palette* palette = nullptr;

    uint8_t* Row(int y) const { return data + (static_cast<ptrdiff_t>(y) + origin.y) * stride; }
    // The pixel's address, for 32 bits alone.
    uint32_t* At(int x, int y) const { return reinterpret_cast<uint32_t*>(Row(y)) + (x + origin.x); }

    // A run of pixels in one row, which must lie inside the bounds.
    void Read(int x, int y, int count, uint32_t* colors) const;
    void Write(int x, int y, int count, const uint32_t* colors) const;
    void Fill(const RECT& area, uint32_t color) const;

    // For bitmaps with a palette.
    int ReadIndex(int x, int y) const;
    void WriteIndex(int x, int y, int index) const;
};

// 0xFFRRGGBB from the interface's 0x00BBGGRR and back.
constexpr uint32_t FromColorRef(COLORREF color) {
    return opaque | (color & 0xFF) << 16 | (color & 0xFF00) | (color >> 16 & 0xFF);
}
constexpr COLORREF ToColorRef(uint32_t color) {
    return (color & 0xFF) << 16 | (color & 0xFF00) | (color >> 16 & 0xFF);
}

// A colour laid over another, 255 covering it whole. The result has no alpha.
constexpr uint32_t Mixed(uint32_t below, uint32_t color, int coverage) {
    uint32_t mixed = 0;
    for (int shift = 0; shift < 24; shift += 8) {
        const int from = static_cast<int>(below >> shift & 0xFF),
                  to = static_cast<int>(color >> shift & 0xFF);
        mixed |= static_cast<uint32_t>((from * (255 - coverage) + to * coverage + 127) / 255) << shift;
    }
    return mixed;
}

} // namespace drawing
