/*
 * Builds draw surfaces for bitmaps and plots their lines and points. CreateDrawSurfaceForBitmap
 * puts a bitmap into a new memory context, and CreateBitmapSurfaceForDC picks the surface class by
 * the depth of the bitmap selected in a context. The calls for a single line or point forward to
 * those for arrays, which hand a plotter with the current colour and the context's clip to the
 * Plot functions.
 */
#include "graphics/BitmapSurface.h"

#include "graphics/Lines.h"
#include "graphics/Pen.h"
#include "platform/drawing/Gdi.h"

namespace Ardel::Graphics {

using Core::C2DPoint;

template <typename Iterator>
TDIBSurface<Iterator>::TDIBSurface(HBITMAP bitmap, HDC dc)
    : CBitmapSurface(bitmap, dc),
      pixels_(GetBitmapBits(bitmap), GetBitmapSize(bitmap).width, GetBitmapSize(bitmap).height) {}

template <typename Iterator>
HDC TDIBSurface<Iterator>::DetachDC() {
    // Whoever gets the context may delete the bitmap afterwards, so the pointer is dropped and
    // later line and point calls return early.
    pixels_ = {nullptr, 0, 0};
    return CBitmapSurface::DetachDC();
}

template <typename Iterator>
void TDIBSurface<Iterator>::SetColor(const CColor& color) {
    CBitmapSurface::SetColor(color);
    // The plotter needs its own copy, as it writes pixels without the system's pen.
    color_ = color;
}

template <typename Iterator>
void TDIBSurface<Iterator>::RestoreState() {
    CBitmapSurface::RestoreState();
    // Restoring the context doesn't change color_, so it is read from the pen again.
    color_ = GetPen().GetColor();
}

template <typename Iterator>
void TDIBSurface<Iterator>::DrawSmoothLine(const C2DFloatPoint& from, const C2DFloatPoint& to) {
    const C2DFloatPoint points[]{from, to};
    DrawSmoothPolyline(points, 2);
}

template <typename Iterator>
void TDIBSurface<Iterator>::DrawLine(const C2DPoint& from, const C2DPoint& to) {
    const C2DPoint points[]{from, to};
    DrawPolyline(points, 2);
}

template <typename Iterator>
void TDIBSurface<Iterator>::DrawSmoothPolyline(const C2DFloatPoint* points, int count) {
    if (!pixels_) return;
    const CDeviceClip clip(GetHDC());
    // Each segment joins a point to its predecessor, so fewer than two points draw nothing.
    for (int i = 1; i < count; i++)
        PlotSmoothLine(CPlotter{pixels_, color_}, clip, points[i - 1], points[i]);
}

template <typename Iterator>
void TDIBSurface<Iterator>::DrawPolyline(const C2DPoint* points, int count) {
    if (!pixels_) return;
    const CDeviceClip clip(GetHDC());
    for (int i = 1; i < count; i++)
        PlotLine(CPlotter{pixels_, color_}, clip, points[i - 1], points[i]);
}

template <typename Iterator>
void TDIBSurface<Iterator>::DrawSmoothPoint(const C2DFloatPoint& point) {
    DrawSmoothPoints(&point, 1);
}

template <typename Iterator>
void TDIBSurface<Iterator>::DrawPoint(const C2DPoint& point) {
    DrawPoints(&point, 1);
}

template <typename Iterator>
void TDIBSurface<Iterator>::DrawSmoothPoints(const C2DFloatPoint* points, int count) {
    if (!pixels_) return;
    const CDeviceClip clip(GetHDC());
    for (int i = 0; i < count; i++)
        PlotSmoothPoint(CPlotter{pixels_, color_}, clip, points[i]);
}

template <typename Iterator>
void TDIBSurface<Iterator>::DrawPoints(const C2DPoint* points, int count) {
    if (!pixels_) return;
    const CDeviceClip clip(GetHDC());
    // Lines include both end points, so a line from a point to itself sets that one pixel.
    for (int i = 0; i < count; i++)
        PlotLine(CPlotter{pixels_, color_}, clip, points[i], points[i]);
}

std::unique_ptr<IAdaptedDrawSurface> CreateBitmapSurfaceForDC(HDC dc) {
    const HBITMAP bitmap = GetDIBOfDC(dc);
    if (!bitmap) return nullptr;
    std::unique_ptr<IAdaptedDrawSurface> surface =
        ForDIBDepth(GetBitmapBitsPerPixel(bitmap), [&]<typename Iterator>(Iterator) {
            return std::unique_ptr<IAdaptedDrawSurface>(std::make_unique<TDIBSurface<Iterator>>(bitmap, dc));
        });
    return surface ? std::move(surface) : std::make_unique<CBitmapSurface>(bitmap, dc);
}

std::unique_ptr<IDrawSurface> CreateDrawSurfaceForBitmap(const IBitmap& bitmap,
                                                         const IDrawSurface* compatible) {
    const HDC dc = CreateCompatibleDC(compatible ? compatible->GetHDC() : nullptr);
    // If the system refuses the bitmap, for example because it is selected into another context,
    // the new context keeps its default bitmap, which is no DIB section. The surface is then null,
    // and the context is deleted here because no surface owns it.
    SelectObject(dc, bitmap.GetHandle());
    std::unique_ptr<IDrawSurface> surface = CreateBitmapSurfaceForDC(dc);
    if (!surface) DeleteDC(dc);
    return surface;
}

} // namespace Ardel::Graphics
