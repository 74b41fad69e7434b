#include "platform/drawing/Bitmap.h"

#include "platform/drawing/Gdi.h"

#include <algorithm>
#include <cstdlib>

namespace drawing {

void Bitmap::Free::operator()(uint8_t* bytes) const { std::free(bytes); }

Bitmap::Bitmap(int width, int height, const BitmapFormat& format, std::vector<uint32_t> colors)
    : palette_(colors.empty() ? std::nullopt : std::optional<Palette>(std::move(colors))),
      isSection_(format.isSection) {
    constexpr int64_t maxBytes = 0x7FFFFFFF;
    constexpr int maxSide = 1 << 26; // keeps sums of coordinates from overflowing
    const int64_t stride = (static_cast<int64_t>(width) * format.bits + 31) / 32 * 4; // padded to 32 bits
    if (width < 1 || height < 1 || width > maxSide || height > maxSide || stride > maxBytes / height) return;
    memory_.reset(
        static_cast<uint8_t*>(std::calloc(static_cast<size_t>(height), static_cast<size_t>(stride))));
    if (!memory_) return;
    // The raster begins with the top row, which is the last one in the memory of a bottom-up bitmap.
    raster_.data = format.isTopDown ? memory_.get() : memory_.get() + stride * (height - 1);
    raster_.stride = format.isTopDown ? stride : -stride;
    raster_.bounds = {0, 0, width, height};
    raster_.bits = format.bits;
    raster_.hasAlpha = format.isSection && format.bits == 32;
    raster_.palette = palette_ ? &*palette_ : nullptr;
    // Without an alpha channel, the alpha byte of each pixel must be 255, but calloc has set it to 0.
    constexpr uint32_t opaqueBlack = opaque;
    if (!format.isSection) raster_.Fill(raster_.bounds, opaqueBlack);
}

int Bitmap::CopyDescription(int size, void* description) const {
    BITMAP about{};
    about.bmWidth = Width();
    about.bmHeight = Height();
    about.bmWidthBytes = static_cast<LONG>(std::abs(raster_.stride));
    about.bmPlanes = 1;
    about.bmBitsPixel = static_cast<WORD>(raster_.bits);
    about.bmBits = isSection_ ? memory_.get() : nullptr;
    return CopyStructure(about, size, description);
}

} // namespace drawing

using drawing::Bitmap;

HBITMAP CreateCompatibleBitmap(HDC, int width, int height) {
    auto bitmap = std::make_shared<Bitmap>(width, height, drawing::BitmapFormat{});
    return *bitmap ? static_cast<HBITMAP>(drawing::AddObject(std::move(bitmap))) : nullptr;
}

HBITMAP CreateDIBSection(HDC, const BITMAPINFO* info, UINT usage, void** bits, HANDLE section, DWORD) {
    if (bits) *bits = nullptr;
    if (!info || usage != DIB_RGB_COLORS || section || info->bmiHeader.biCompression != BI_RGB)
        return nullptr;
    const BITMAPINFOHEADER& header = info->bmiHeader;
    const int depth = header.biBitCount;
    const bool hasValidDepth =
        depth == 1 || depth == 4 || depth == 8 || depth == 16 || depth == 24 || depth == 32;
    const bool hasValidHeight = header.biHeight != INT32_MIN; // std::abs would overflow
    if (!hasValidDepth || !hasValidHeight) return nullptr;
    std::vector<uint32_t> colors;
    if (depth <= 8) {
        const DWORD paletteSize = 1u << depth;
        const DWORD givenColors = header.biClrUsed ? std::min(header.biClrUsed, paletteSize) : paletteSize;
        colors.assign(paletteSize, drawing::opaque);
        for (DWORD i = 0; i < givenColors; i++) {
            const RGBQUAD& color = info->bmiColors[i];
            colors[i] = drawing::MakeColor(color.rgbRed, color.rgbGreen, color.rgbBlue);
        }
    }
    const drawing::BitmapFormat format{.bits = depth, .isTopDown = header.biHeight < 0, .isSection = true};
    auto bitmap =
        std::make_shared<Bitmap>(header.biWidth, std::abs(header.biHeight), format, std::move(colors));
    if (!*bitmap) return nullptr;
    if (bits) *bits = bitmap->Bits();
    return static_cast<HBITMAP>(drawing::AddObject(std::move(bitmap)));
}
