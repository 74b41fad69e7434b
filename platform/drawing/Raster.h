// Reads and writes pixels of any depth, from 1 to 32 bits, as 0xAARRGGBB colours.
#pragma once

#include "platform/Types.h"

#include <cstddef>
#include <cstdint>
#include <vector>

namespace drawing {

constexpr uint32_t opaque = 0xFF000000;

// Each part is from 0 to 255.
constexpr uint32_t MakeColor(uint32_t red, uint32_t green, uint32_t blue, uint32_t alpha = 255) {
    return alpha << 24 | red << 16 | green << 8 | blue;
}

struct Palette {
    std::vector<uint32_t> colors; // 0xFFRRGGBB
    bool isGreyRamp = false;      // 256 greys from black to white

    explicit Palette(std::vector<uint32_t> entries);
    int FindNearest(uint32_t color) const;
};

// Returns the palette index of pixel x in a row. Pixels have 1, 4 or 8 bits. Where several pixels share a
// byte, the highest bits are the leftmost pixel. This function and WriteIndex are inline because they run for
// every pixel.
inline int ReadIndex(const uint8_t* row, int x, int bits) {
    const unsigned column = static_cast<unsigned>(x);
    switch (bits) {
    case 1:
        return row[column / 8] >> (7 - column % 8) & 1;
    case 4:
        return row[column / 2] >> (column % 2 ? 0 : 4) & 15;
    default:
        return row[column];
    }
}

// Refers to pixels that another object owns. The pixel at (x, y) is stored in row y + origin.y and
// column x + origin.x; only pixels inside `bounds` exist.
struct Raster {
    uint8_t* data = nullptr; // the top row
    ptrdiff_t stride = 0;    // bytes from a row to the one below it; can be negative
    POINT origin{};
    RECT bounds{};
    int bits = 32;
    bool hasAlpha = false; // if not, the alpha byte of 32-bit pixels is always 255
    const Palette* palette = nullptr;

    uint8_t* Row(int y) const { return data + (static_cast<ptrdiff_t>(y) + origin.y) * stride; }
    // Only for 32-bit pixels.
    uint32_t* AddressOf(int x, int y) const { return reinterpret_cast<uint32_t*>(Row(y)) + (x + origin.x); }

    // Returns a raster in which the coordinates of each pixel are increased by dx and dy.
    Raster MovedBy(int dx, int dy) const;

    // Read and Write handle `count` pixels of one row, starting at (x, y). All must be inside the bounds.
    void Read(int x, int y, int count, uint32_t* colors) const;
    void Write(int x, int y, int count, const uint32_t* colors) const;
    void Fill(const RECT& area, uint32_t color) const;

    // Only for pixels of 1, 4 or 8 bits, which are indexes into the palette.
    int ReadIndex(int x, int y) const;
    void WriteIndex(int x, int y, int index) const;
};

// As in ReadIndex, the highest bits of a byte are the leftmost pixel.
inline void Raster::WriteIndex(int x, int y, int index) const {
    uint8_t* row = Row(y);
    const unsigned column = static_cast<unsigned>(x + origin.x);
    const auto replaceBits = [](uint8_t& byte, unsigned shift, int mask, int value) {
        byte = static_cast<uint8_t>((byte & ~(mask << shift)) | value << shift);
    };
    switch (bits) {
    case 1:
        replaceBits(row[column / 8], 7 - column % 8, 1, index);
        break;
    case 4:
        replaceBits(row[column / 2], column % 2 ? 0 : 4, 15, index);
        break;
    default:
        row[column] = static_cast<uint8_t>(index);
    }
}

// A COLORREF is 0x00BBGGRR; a Raster has 0xFFRRGGBB.
constexpr uint32_t FromColorRef(COLORREF color) {
    return opaque | (color & 0xFF) << 16 | (color & 0xFF00) | (color >> 16 & 0xFF);
}
constexpr COLORREF ToColorRef(uint32_t color) {
    return (color & 0xFF) << 16 | (color & 0xFF00) | (color >> 16 & 0xFF);
}

// A coverage of 255 returns `color`, 0 returns `below`, both with an alpha of 0.
constexpr uint32_t MixColors(uint32_t below, uint32_t color, int coverage) {
    uint32_t mixed = 0;
    for (int shift = 0; shift < 24; shift += 8) {
        const int from = static_cast<int>(below >> shift & 0xFF),
                  to = static_cast<int>(color >> shift & 0xFF);
        mixed |= static_cast<uint32_t>((from * (255 - coverage) + to * coverage + 127) / 255) << shift;
    }
    return mixed;
}

} // namespace drawing
