// The colour type of the drawing functions, which has no alpha, and a function for pixels with alpha.
#pragma once

#include <cstdint>

namespace Ardel::Graphics {

struct CColor {
    uint8_t red = 0;
    uint8_t green = 0;
    uint8_t blue = 0;
    bool operator==(const CColor&) const = default;

    // The system's format for colours is 0x00BBGGRR.
    uint32_t GetColorRef() const { return red | green << 8 | blue << 16; }
    static CColor FromColorRef(uint32_t color) {
        return {static_cast<uint8_t>(color), static_cast<uint8_t>(color >> 8),
                static_cast<uint8_t>(color >> 16)};
    }
};

// Multiplies the colours of a pixel (0xAARRGGBB) by its alpha, since 32-bit bitmaps store them in this form.
constexpr uint32_t Premultiplied(uint32_t pixel) {
    const uint32_t alpha = pixel >> 24;
    const auto channel = [&](int shift) { return (pixel >> shift & 0xFF) * alpha / 255 << shift; };
    return alpha << 24 | channel(16) | channel(8) | channel(0);
}

} // namespace Ardel::Graphics
