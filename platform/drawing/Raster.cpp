#include "platform/drawing/Raster.h"

#include "platform/Rect.h"

#include <algorithm>
#include <climits>

namespace drawing {

namespace {

// Pixels of 16 bits have 5 bits each for red, green and blue.
uint32_t ColorFrom16Bits(uint32_t pixel) {
    // The upper bits are repeated at the lower end, so that 31 becomes 255: white stays white.
    const auto widen = [](uint32_t field) { return field << 3 | field >> 2; };
    return MakeColor(widen(pixel >> 10 & 31), widen(pixel >> 5 & 31), widen(pixel & 31));
}

uint32_t ColorTo16Bits(uint32_t color) {
    const uint32_t red = color >> 16 & 0xFF, green = color >> 8 & 0xFF, blue = color & 0xFF;
    return red / 8 << 10 | green / 8 << 5 | blue / 8;
}

} // namespace

Palette::Palette(std::vector<uint32_t> entries) : colors(std::move(entries)) {
    isGreyRamp = colors.size() == 256;
    for (uint32_t i = 0; isGreyRamp && i < 256; i++)
        isGreyRamp = colors[i] == (opaque | i * 0x010101);
}

int Palette::FindNearest(uint32_t color) const {
    const int red = color >> 16 & 0xFF, green = color >> 8 & 0xFF, blue = color & 0xFF;
    if (isGreyRamp) return (red + 2 * green + blue) >> 2; // the index of a grey is its brightness
    int best = 0, leastDistance = INT_MAX;
    for (size_t i = 0; i < colors.size() && leastDistance > 0; i++) {
        const int r = static_cast<int>(colors[i] >> 16 & 0xFF) - red;
        const int g = static_cast<int>(colors[i] >> 8 & 0xFF) - green;
        const int b = static_cast<int>(colors[i] & 0xFF) - blue;
        if (const int distance = r * r + g * g + b * b; distance < leastDistance) {
            leastDistance = distance;
            best = static_cast<int>(i);
        }
    }
    return best;
}

Raster Raster::MovedBy(int dx, int dy) const {
    Raster moved = *this;
    moved.bounds = platform::Moved(bounds, dx, dy);
    moved.origin = {origin.x - dx, origin.y - dy};
    return moved;
}

int Raster::ReadIndex(int x, int y) const { return drawing::ReadIndex(Row(y), x + origin.x, bits); }

void Raster::Read(int x, int y, int count, uint32_t* colors) const {
    switch (bits) {
    case 32:
        std::copy_n(AddressOf(x, y), count, colors);
        break;
    case 24: {
        const uint8_t* pixel = Row(y) + static_cast<ptrdiff_t>(x + origin.x) * 3;
        for (int i = 0; i < count; i++, pixel += 3)
            colors[i] = MakeColor(pixel[2], pixel[1], pixel[0]);
        break;
    }
    case 16: {
        const uint8_t* pixel = Row(y) + static_cast<ptrdiff_t>(x + origin.x) * 2;
        for (int i = 0; i < count; i++, pixel += 2)
            colors[i] = ColorFrom16Bits(pixel[0] | pixel[1] << 8);
        break;
    }
    default:
        for (int i = 0; i < count; i++) {
            const size_t index = static_cast<size_t>(ReadIndex(x + i, y));
            colors[i] = index < palette->colors.size() ? palette->colors[index] : opaque;
        }
    }
}

void Raster::Write(int x, int y, int count, const uint32_t* colors) const {
    switch (bits) {
    case 32:
        if (hasAlpha)
            std::copy_n(colors, count, AddressOf(x, y));
        else
            std::transform(colors, colors + count, AddressOf(x, y),
                           [](uint32_t color) { return color | opaque; });
        break;
    case 24: {
        uint8_t* pixel = Row(y) + static_cast<ptrdiff_t>(x + origin.x) * 3;
        for (int i = 0; i < count; i++, pixel += 3) {
            pixel[0] = static_cast<uint8_t>(colors[i]); // blue
            pixel[1] = static_cast<uint8_t>(colors[i] >> 8);
            pixel[2] = static_cast<uint8_t>(colors[i] >> 16);
        }
        break;
    }
    case 16: {
        uint8_t* pixel = Row(y) + static_cast<ptrdiff_t>(x + origin.x) * 2;
        for (int i = 0; i < count; i++, pixel += 2) {
            const uint32_t value = ColorTo16Bits(colors[i]);
            pixel[0] = static_cast<uint8_t>(value);
            pixel[1] = static_cast<uint8_t>(value >> 8);
        }
        break;
    }
    default: {
        // Searching the palette is slow, so the last index is used again for pixels of the same colour.
        uint32_t lastColor = 0;
        int index = -1; // none has been found yet
        for (int i = 0; i < count; i++) {
            if (index < 0 || colors[i] != lastColor) {
                lastColor = colors[i];
                index = palette->FindNearest(lastColor);
            }
            WriteIndex(x + i, y, index);
        }
    }
    }
}

void Raster::Fill(const RECT& area, uint32_t color) const {
    const int width = area.right - area.left;
    if (width <= 0) return;
    if (bits == 32) {
        if (!hasAlpha) color |= opaque;
        for (int y = area.top; y < area.bottom; y++)
            std::fill_n(AddressOf(area.left, y), width, color);
        return;
    }
    // Lines, for example, are drawn pixel by pixel. Allocating a row for each pixel would be slow.
    if (width == 1) {
        for (int y = area.top; y < area.bottom; y++)
            Write(area.left, y, 1, &color);
        return;
    }
    const std::vector<uint32_t> row(static_cast<size_t>(width), color);
    for (int y = area.top; y < area.bottom; y++)
        Write(area.left, y, width, row.data());
}

} // namespace drawing
