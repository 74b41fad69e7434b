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

bool HasOwnPixels(const XVisualInfo& visual) {
    return visual.red_mask == 0xFF0000 && visual.green_mask == 0xFF00 && visual.blue_mask == 0xFF;
}

uint32_t Channel(uint32_t value, unsigned long mask) {
    const int shift = std::countr_zero(mask);
    const auto most = static_cast<uint32_t>(mask >> shift);
    return (value * most + 127) / 255 << shift;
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
    // Windows with more bits than colours need may be translucent.
    const VisualID usual = XVisualIDFromVisual(DefaultVisual(connection, wanted.screen));
    const auto rank = [&](const XVisualInfo& visual) {
        return std::tuple(visual.depth == usualDepth && HasOwnPixels(visual), visual.visualid == usual,
                          visual.depth < 32, visual.depth);
    };
    const XVisualInfo best =
        *std::ranges::max_element(std::span(found, static_cast<size_t>(count)), {}, rank);
    XFree(found);
    return best;
}

void PutPixels(const X11Target& target, POINT at, const uint32_t* pixels, int width, const RECT& part) {
    XImage image{};
    image.width = width;
    image.height = part.bottom;
    image.format = ZPixmap;
    image.data = reinterpret_cast<char*>(const_cast<uint32_t*>(pixels)); // only read
    image.byte_order = image.bitmap_bit_order = LSBFirst;
    image.bitmap_unit = image.bitmap_pad = image.bits_per_pixel = 32;
    image.depth = target.visual.depth;
    POINT from{part.left, part.top};
    std::vector<uint32_t> converted;
    if (!HasOwnPixels(target.visual)) {
        const XVisualInfo& visual = target.visual;
        converted.reserve(static_cast<size_t>(Width(part)) * static_cast<size_t>(Height(part)));
        for (LONG y = part.top; y < part.bottom; ++y)
            for (const uint32_t pixel :
                 std::span(pixels + ptrdiff_t{y} * width + part.left, static_cast<size_t>(Width(part))))
                converted.push_back(Channel(pixel >> 16 & 0xFF, visual.red_mask) |
                                    Channel(pixel >> 8 & 0xFF, visual.green_mask) |
                                    Channel(pixel & 0xFF, visual.blue_mask));
        image.width = Width(part);
        image.height = Height(part);
        image.data = reinterpret_cast<char*>(converted.data());
        from = {};
    }
    image.bytes_per_line = image.width * 4;
    // Xlib packs them as the server stores this depth.
    if (XInitImage(&image))
        XPutImage(target.connection, target.drawable, target.graphics, &image, from.x, from.y, at.x, at.y,
                  static_cast<unsigned>(Width(part)), static_cast<unsigned>(Height(part)));
}

} // namespace platform
