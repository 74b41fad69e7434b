// Surfaces on bitmaps whose pixels are in reach. Those of 8, 16, 24 and 32 bits draw lines and
// points right there: that is much faster, and keeps an alpha channel.
#pragma once

#include "graphics/Bitmap.h"
#include "graphics/DibPixel.h"
#include "graphics/DrawSurface.h"

namespace Ardel::Graphics {

class CBitmapSurface : public CDrawSurface {
public:
    CBitmapSurface(HBITMAP bitmap, HDC dc) : CDrawSurface(dc), bitmap_(bitmap) {}
    const IBitmap* GetBitmap() const override { return &bitmap_; }
    IBitmap* GetBitmap() override { return &bitmap_; }

private:
    CBitmapAdapter bitmap_;
};

// Lines are solid here whatever their style, include both ends and end at the clip box.
template <typename Iterator>
class TDIBSurface : public CBitmapSurface {
public:
    TDIBSurface(HBITMAP bitmap, HDC dc);
    HDC DetachDC() override;

    void SetColor(const CColor& color) override;
    void RestoreState() override;

    void DrawSmoothLine(const C2DFloatPoint& from, const C2DFloatPoint& to) override;
    void DrawLine(const Core::C2DPoint& from, const Core::C2DPoint& to) override;
    void DrawSmoothPolyline(const C2DFloatPoint* points, int count) override;
    void DrawPolyline(const Core::C2DPoint* points, int count) override;
    void DrawSmoothPoint(const C2DFloatPoint& point) override;
    void DrawPoint(const Core::C2DPoint& point) override;
    void DrawSmoothPoints(const C2DFloatPoint* points, int count) override;
    void DrawPoints(const Core::C2DPoint* points, int count) override;

private:
    struct CPlotter {
        const TDIBPixels<Iterator>& pixels;
        CColor color;
        void Set(int x, int y) const { pixels.At(x, y).Set(color); }
        void Blend(int x, int y, int coverage) const { pixels.At(x, y).Blend(color, coverage); }
    };

    TDIBPixels<Iterator> pixels_; // none once the device context is detached
    CColor color_;
};

// Null unless the pixels of the bitmap in the context are in reach.
std::unique_ptr<IAdaptedDrawSurface> CreateBitmapSurfaceForDC(HDC dc);
std::unique_ptr<IDrawSurface> CreateDrawSurfaceForBitmap(const IBitmap& bitmap,
                                                         const IDrawSurface* compatible);

} // namespace Ardel::Graphics
