#include "graphics/Image.h"

#include "graphics/Bitmap.h"
#include "graphics/DrawSurface.h"

namespace Ardel::Graphics {

using Core::C2DPoint;
using Core::C2DRectangle;

Core::C2DSize CImage::GetSize() const { return GetBitmapSize(GetHandle()); }
int CImage::GetBitsPerPixel() const { return GetBitmapBitsPerPixel(GetHandle()); }

void DrawImageAt(const IImage& image, IDrawSurface& surface, const C2DPoint& destination) {
    surface.DrawImage(image, {}, destination, image.GetSize());
}

void DrawImageRegionAt(const IImage& image, IDrawSurface& surface, const C2DRectangle& region,
                       const C2DPoint& destination) {
    const auto part = C2DRectangle::Intersection({{}, image.GetSize()}, region);
    if (!part.IsEmpty()) surface.DrawImage(image, {part.x, part.y}, destination, part.GetSize());
}

void DrawImageBlendedAt(const IImage& image, IDrawSurface& surface, const C2DPoint& destination, int alpha) {
    surface.DrawImageBlended(image, {}, destination, image.GetSize(), static_cast<uint8_t>(alpha));
}

void DrawImageRegionBlendedAt(const IImage& image, IDrawSurface& surface, const C2DRectangle& region,
                              const C2DPoint& destination, int alpha) {
    const auto part = C2DRectangle::Intersection({{}, image.GetSize()}, region);
    if (!part.IsEmpty())
        surface.DrawImageBlended(image, {part.x, part.y}, destination, part.GetSize(),
                                 static_cast<uint8_t>(alpha));
}

void DrawImageIntoBitmap(const IImage& image, IBitmap& bitmap, const IDrawSurface* compatible,
                         const C2DPoint& destination) {
    if (const auto surface = bitmap.CreateDrawSurface(compatible)) DrawImageAt(image, *surface, destination);
}

} // namespace Ardel::Graphics
