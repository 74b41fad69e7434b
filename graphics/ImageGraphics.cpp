#include "graphics/ImageGraphics.h"

#include "graphics/DrawSurface.h"

#include <algorithm>

namespace Ardel::Graphics {

namespace {

// Like position % length, but also correct for negative positions.
int GetPositionInTile(int position, int length) {
    const int rest = position % length;
    return rest < 0 ? rest + length : rest;
}

} // namespace

void CImageGraphics::SetNormalImage(const ISharedImage& image, const ISharedBitmap* mask) {
    catalog_.SetNormalImage(0, image, mask);
    OnImageChanged();
}

void CImageGraphics::SetAlphaImage(const ISharedImage& image, const ISharedBitmap* mask, uint8_t alpha) {
    catalog_.SetAlphaImage(0, image, mask, alpha);
    OnImageChanged();
}

void CImageGraphics::OnImageChanged() {
    scaled_.reset();
    scaledMemory_.Release();
    NotifyChanged();
}

void CImageGraphics::Draw(IDrawSurface& surface, const ISimple2DRegion* clip) {
    const Core::C2DRectangle area = GetPaintedArea(clip);
    if (mode_ == DrawTiled)
        DrawTiles(surface, area);
    else if (mode_ == DrawStretched)
        DrawScaled(surface, area);
    else
        catalog_.DrawElementRegion(0, surface, area, {area.x, area.y});
}

void CImageGraphics::DrawTiles(IDrawSurface& surface, const Core::C2DRectangle& area) const {
    const Core::C2DSize tile = GetImageSize();
    if (tile.width <= 0 || tile.height <= 0) return;
    Core::C2DRectangle part; // the part of a tile to draw: at the edges of the area, tiles may be incomplete
    for (int y = area.y; y < area.y + area.height; y += part.height) {
        part.y = GetPositionInTile(y, tile.height);
        part.height = std::min(area.y + area.height - y, tile.height - part.y);
        for (int x = area.x; x < area.x + area.width; x += part.width) {
            part.x = GetPositionInTile(x, tile.width);
            part.width = std::min(area.x + area.width - x, tile.width - part.x);
            catalog_.DrawElementRegion(0, surface, part, {x, y});
        }
    }
}

void CImageGraphics::DrawScaled(IDrawSurface& surface, const Core::C2DRectangle& area) {
    const IImage* image = catalog_.GetElementImage(0);
    if (!image) return;
    if (!scaled_ || scaled_->GetSize() != GetSize()) {
        scaled_ = std::make_unique<CDIBBitmap>(GetSize(), 32);
        if (const auto canvas = scaled_->CreateDrawSurface(CompatibleWithScreen))
            canvas->DrawImageStretched(*image, {{}, image->GetSize()}, {{}, GetSize()});
    }
    const Core::C2DPoint corner{area.x, area.y}; // the same in the picture and on the surface
    constexpr uint8_t opaque = 255;
    if (IsTransparent())
        surface.DrawBitmapBlended(*scaled_, corner, corner, area.GetSize(), opaque);
    else
        surface.DrawBitmap(*scaled_, corner, corner, area.GetSize());
    // The picture is only kept for the next call if it fits into the limited memory for cached pictures.
    const bool fits = scaledMemory_.Reserve(GetSize());
    if (!fits) scaled_.reset();
}

bool CImageGraphics::HitTest(const Core::C2DPoint& point) {
    if (mode_ == DrawStretched) return true;
    if (mode_ == DrawPlain) return catalog_.HitTestElement(0, point);
    const Core::C2DSize tile = GetImageSize();
    return tile.width > 0 && tile.height > 0 &&
           catalog_.HitTestElement(
               0, {GetPositionInTile(point.x, tile.width), GetPositionInTile(point.y, tile.height)});
}

} // namespace Ardel::Graphics
