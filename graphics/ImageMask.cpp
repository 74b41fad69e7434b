#include "graphics/ImageMask.h"

#include "graphics/DrawSurface.h"

#include <algorithm>

namespace Ardel::Graphics {

namespace {

uint32_t GetGrey(uint32_t pixel) {
    return ((pixel & 0xFF) + 2 * (pixel >> 8 & 0xFF) + (pixel >> 16 & 0xFF)) >> 2;
}

} // namespace

std::unique_ptr<ISharedBitmap> CreateMaskOfWhitePixels(const IImage& image) {
    auto mask = std::make_unique<CDIBBitmap>(image.GetSize(), 1);
    DrawImageIntoBitmap(image, *mask, nullptr, {}); // copying to 1 bit per pixel sets only the white pixels
    return mask;
}

std::unique_ptr<ISharedBitmap> CreateAlphaMask(const IImage& image) {
    CDIBBitmap alpha(image.GetSize(), 32);
    if (const auto surface = alpha.CreateDrawSurface(CompatibleWithScreen))
        DrawImageBlendedAt(image, *surface, {}, 255);
    for (uint32_t& pixel : GetBitmapPixels(alpha.GetHandle()))
        pixel = 0xFF000000 | (pixel >> 24) * 0x010101;
    return CreateMaskOfWhitePixels(*alpha.CreateImage());
}

std::unique_ptr<CDIBBitmap> ApplyGreyMask(const IBitmap& picture, const IBitmap& mask) {
    auto masked = std::make_unique<CDIBBitmap>(picture.GetSize(), 32);
    const auto pixels = GetBitmapPixels(masked->GetHandle());
    if (!pixels.empty())
        std::ranges::transform(GetBitmapPixels(picture.GetHandle()), GetBitmapPixels(mask.GetHandle()),
                               pixels.begin(), [](uint32_t pixel, uint32_t maskPixel) {
                                   const uint32_t alpha = GetGrey(maskPixel);
                                   return Premultiplied(alpha << 24 | (pixel & 0xFFFFFF));
                               });
    return masked;
}

std::unique_ptr<ISharedImage> CombineImageAndMask(const IImage& picture, const IImage& mask,
                                                  const IDrawSurface* compatible) {
    CDIBBitmap colors(picture.GetSize(), 32), greys(picture.GetSize(), 32);
    DrawImageIntoBitmap(picture, colors, compatible, {});
    DrawImageIntoBitmap(mask, greys, compatible, {});
    return ApplyGreyMask(colors, greys)->CreateImage();
}

CColor GetImagePixelColor(const IBitmap& bitmap, const Core::C2DPoint& point) {
    if (!Core::C2DRectangle({}, bitmap.GetSize()).Contains(point)) return {};
    const auto pixels = bitmap.CreatePixelAccess();
    return pixels ? pixels->GetPixel(point) : CColor{};
}

float GetAlphaAt(const IBitmap& bitmap, const Core::C2DPoint& point) {
    const Core::C2DSize size = bitmap.GetSize();
    const auto* pixels = static_cast<const uint32_t*>(bitmap.GetBits());
    if (!pixels || bitmap.GetBitsPerPixel() != 32 || !Core::C2DRectangle({}, size).Contains(point)) return 1;
    const auto row = static_cast<size_t>(size.height - 1 - point.y);
    const uint32_t pixel = pixels[row * static_cast<size_t>(size.width) + static_cast<size_t>(point.x)];
    return static_cast<float>(pixel >> 24) * (1.0f / 255);
}

} // namespace Ardel::Graphics
