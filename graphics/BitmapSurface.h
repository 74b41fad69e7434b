// Surfaces for DIB sections. With 8 to 32 bits per pixel, they write lines and points directly into the
// pixels, which is much faster than the system's functions, and respects the alpha channel.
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

// Unlike in CDrawSurface, lines ignore the line style and include both end points.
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

    TDIBPixels<Iterator> pixels_; // none after DetachDC
    CColor color_;
};

// These functions return null if the bitmap isn't a DIB section.
std::unique_ptr<IAdaptedDrawSurface> CreateBitmapSurfaceForDC(HDC dc);
std::unique_ptr<IDrawSurface> CreateDrawSurfaceForBitmap(const IBitmap& bitmap,
                                                         const IDrawSurface* compatible);

} // namespace Ardel::Graphics
