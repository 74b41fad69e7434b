#include "graphics/ImageGraphics.h"

#include "graphics/DrawSurface.h"

#include <algorithm>

namespace Ardel::Graphics {

namespace {

// Where a pixel lies in the tile that covers it; the first tile begins at 0.
int InTile(int position, int length) {
    const int rest = position % length;
    return rest < 0 ? rest + length : rest;
}

// Stretching is slow, so its results are kept; but all of them together only up to a size.
class CKeptBitmap final : public CDIBBitmap {
public:
    explicit CKeptBitmap(const Core::C2DSize& size)
        : CDIBBitmap(size, 32), pixels_(int64_t{size.width} * size.height) {
        allPixels_ += pixels_;
    }
    CKeptBitmap(const CKeptBitmap&) = delete;
    CKeptBitmap& operator=(const CKeptBitmap&) = delete;
    ~CKeptBitmap() override { allPixels_ -= pixels_; }

    static bool AreTooMany() { return allPixels_ > int64_t{1} << 26; } // 256 MB

private:
    static inline int64_t allPixels_ = 0;
    const int64_t pixels_;
};

} // namespace

void CImageGraphics::SetNormalImage(const ISharedImage& image, const ISharedBitmap* mask) {
    catalog_.SetNormalImage(0, image, mask);
    scaled_.reset();
    NotifyChanged();
}

void CImageGraphics::SetAlphaImage(const ISharedImage& image, const ISharedBitmap* mask, uint8_t alpha) {
    catalog_.SetAlphaImage(0, image, mask, alpha);
    scaled_.reset();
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
    Core::C2DRectangle part;
    for (int y = area.y; y < area.y + area.height; y += part.height) {
        part.y = InTile(y, tile.height);
        part.height = std::min(area.y + area.height - y, tile.height - part.y);
        for (int x = area.x; x < area.x + area.width; x += part.width) {
            part.x = InTile(x, tile.width);
            part.width = std::min(area.x + area.width - x, tile.width - part.x);
            catalog_.DrawElementRegion(0, surface, part, {x, y});
        }
    }
}

void CImageGraphics::DrawScaled(IDrawSurface& surface, const Core::C2DRectangle& area) {
    const IImage* image = catalog_.GetElementImage(0);
    if (!image) return;
    if (!scaled_ || scaled_->GetSize() != GetSize()) {
        scaled_ = std::make_unique<CKeptBitmap>(GetSize());
        if (const auto canvas = scaled_->CreateDrawSurface(nullptr))
            canvas->DrawImageStretched(*image, {{}, image->GetSize()}, {{}, GetSize()});
    }
    const Core::C2DPoint corner{area.x, area.y};
    if (IsTransparent())
        surface.DrawBitmapBlended(*scaled_, corner, corner, area.GetSize(), 255);
    else
        surface.DrawBitmap(*scaled_, corner, corner, area.GetSize());
    if (CKeptBitmap::AreTooMany()) scaled_.reset();
}

bool CImageGraphics::HitTest(const Core::C2DPoint& point) {
    if (mode_ == DrawStretched) return true;
    if (mode_ == DrawPlain) return catalog_.HitTestElement(0, point);
    const Core::C2DSize tile = GetImageSize();
    return tile.width > 0 && tile.height > 0 &&
           catalog_.HitTestElement(0, {InTile(point.x, tile.width), InTile(point.y, tile.height)});
}

} // namespace Ardel::Graphics
