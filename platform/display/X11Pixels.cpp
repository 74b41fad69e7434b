#include "platform/display/X11Pixels.h"

#include "platform/Rect.h"

#include <algorithm>
#include <bit>
#include <span>
#include <tuple>
#include <vector>

namespace platform {
namespace {

constexpr int usualDepth = 24;

// True if the visual's pixels are 0x__RRGGBB, like those of the program.
bool HasProgramFormat(const XVisualInfo& visual) {
    return visual.red_mask == 0xFF0000 && visual.green_mask == 0xFF00 && visual.blue_mask == 0xFF;
}

// Converts 0 to 255 to the range of the bits in the mask.
uint32_t ScaleToMask(uint32_t value, unsigned long mask) {
    const int shift = std::countr_zero(mask);
    const auto maximum = static_cast<uint32_t>(mask >> shift);
    return (value * maximum + 127) / 255 << shift;
}

// Converts the pixels of `part`, row by row. `width` is that of the whole picture.
std::vector<uint32_t> ConvertPixels(const uint32_t* pixels, int width, const RECT& part,
                                    const XVisualInfo& visual) {
    std::vector<uint32_t> converted;
    converted.reserve(static_cast<size_t>(Width(part)) * static_cast<size_t>(Height(part)));
    for (LONG y = part.top; y < part.bottom; ++y) {
        const uint32_t* const row = pixels + ptrdiff_t{y} * width;
        for (LONG x = part.left; x < part.right; ++x)
            converted.push_back(ScaleToMask(row[x] >> 16 & 0xFF, visual.red_mask) |
                                ScaleToMask(row[x] >> 8 & 0xFF, visual.green_mask) |
                                ScaleToMask(row[x] & 0xFF, visual.blue_mask));
    }
    return converted;
}

// Expects pixels in the format of the target's visual.
void PutConvertedPixels(const X11Target& target, POINT at, const uint32_t* pixels, int width,
                        const RECT& part) {
    XImage image{};
    image.width = width;
    image.height = part.bottom; // the rows below aren't needed
    image.format = ZPixmap;
    image.data = reinterpret_cast<char*>(const_cast<uint32_t*>(pixels)); // only read
    image.byte_order = image.bitmap_bit_order = LSBFirst;
    image.bitmap_unit = image.bitmap_pad = image.bits_per_pixel = 32;
    image.depth = target.visual.depth;
    image.bytes_per_line = width * 4;
    // XPutImage converts the image if the server uses another number of bits per pixel.
    if (XInitImage(&image))
        XPutImage(target.connection, target.drawable, target.graphics, &image, part.left, part.top, at.x,
                  at.y, static_cast<unsigned>(Width(part)), static_cast<unsigned>(Height(part)));
}

} // namespace

std::optional<XVisualInfo> FindVisual(::Display* connection) {
    XVisualInfo wanted{};
    wanted.screen = DefaultScreen(connection);
    wanted.c_class = TrueColor;
    int count = 0;
    XVisualInfo* const found =
        XGetVisualInfo(connection, VisualScreenMask | VisualClassMask, &wanted, &count);
    if (!found) return std::nullopt;
    const VisualID usual = XVisualIDFromVisual(DefaultVisual(connection, wanted.screen));
    // The criteria, from the most important to the least important.
    const auto rank = [&](const XVisualInfo& visual) {
        const bool isIdeal = visual.depth == usualDepth && HasProgramFormat(visual); // needs no conversion
        const bool isUsual = visual.visualid == usual;
        const bool isOpaque = visual.depth < 32; // additional bits could make windows translucent
        return std::tuple(isIdeal, isUsual, isOpaque, visual.depth);
    };
    const XVisualInfo best =
        *std::ranges::max_element(std::span(found, static_cast<size_t>(count)), {}, rank);
    XFree(found);
    return best;
}

void PutPixels(const X11Target& target, POINT at, const uint32_t* pixels, int width, const RECT& part) {
    if (HasProgramFormat(target.visual)) {
        PutConvertedPixels(target, at, pixels, width, part);
        return;
    }
    // Only the required part is converted, and becomes a picture of its own.
    const std::vector<uint32_t> converted = ConvertPixels(pixels, width, part, target.visual);
    PutConvertedPixels(target, at, converted.data(), Width(part), {0, 0, Width(part), Height(part)});
}

} // namespace platform
