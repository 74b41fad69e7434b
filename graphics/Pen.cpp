/*
 * Draws lines with the pen that is selected in a device context, and reads colour and style back
 * from that pen instead of storing them. A change copies the pen's data, alters one value and
 * selects a new pen, so that the other values survive. Whole-pixel shapes go to GDI with the pen
 * itself, while smooth ones take only its colour and set or blend single pixels.
 */
#include "graphics/Pen.h"

#include "graphics/DibPixel.h"
#include "graphics/Lines.h"
#include "platform/drawing/Gdi.h"

#include <vector>

namespace Ardel::Graphics {

using Core::C2DPoint;

namespace {

LOGPEN GetPenOf(HDC dc) {
    LOGPEN pen{};
    GetObjectA(GetCurrentObject(dc, OBJ_PEN), sizeof pen, &pen);
    return pen;
}

class CPixelPlotter {
public:
    CPixelPlotter(HDC dc, const CDeviceClip& clip, const CColor& color)
        : dc_(dc), clip_(clip), color_(color) {}

    void Set(int x, int y) { SetPixel(dc_, x - clip_.originX, y - clip_.originY, color_.GetColorRef()); }
    void Blend(int x, int y, int coverage) {
        // Subtracts the clip's origin to get the context's own coordinates: with originX 20, x 25
        // becomes 5.
        x -= clip_.originX, y -= clip_.originY;
        const COLORREF below = GetPixel(dc_, x, y);
        // GetPixel fails outside the clipping region, where there is no colour to blend with.
        if (below == CLR_INVALID) return;
        // A COLORREF has red in its lowest byte, then green, then blue: 0x302010 is split into
        // 0x10, 0x20 and 0x30.
        SetPixel(dc_, x, y,
                 RGB(Blended(below & 0xFF, color_.red, coverage),
                     Blended(below >> 8 & 0xFF, color_.green, coverage),
                     Blended(below >> 16 & 0xFF, color_.blue, coverage)));
    }

private:
    HDC dc_;
    const CDeviceClip& clip_;
    CColor color_;
};

} // namespace

CPen::CPen(HDC dc) : dc_(dc), originalPen_(GetCurrentObject(dc, OBJ_PEN)) {}

CPen::~CPen() {
    if (!createdPen_) return;
    // The original pen must be back in the context before the deletion, since a selected pen can't
    // be deleted.
    SelectObject(dc_, originalPen_);
    DeleteObject(createdPen_);
}

CColor CPen::GetColor() const { return CColor::FromColorRef(GetPenOf(dc_).lopnColor); }

void CPen::SetColor(const CColor& color) {
    LOGPEN pen = GetPenOf(dc_);
    if (pen.lopnColor == color.GetColorRef()) return;
    pen.lopnColor = color.GetColorRef();
    Select(pen);
}

void CPen::SetStyle(int style) {
    LOGPEN pen = GetPenOf(dc_);
    if (pen.lopnStyle == static_cast<UINT>(style)) return;
    pen.lopnStyle = static_cast<UINT>(style);
    Select(pen);
}

void CPen::Select(const LOGPEN& pen) {
    const HPEN made = CreatePenIndirect(&pen);
    // On failure the current pen stays selected, and createdPen_ still owns it if it was made
    // here.
    if (!made) return;
    SelectObject(dc_, made);
    // If a saved state of the context still contains the old pen, the system deletes the pen only later.
    if (createdPen_) DeleteObject(createdPen_);
    createdPen_ = made;
}

void CPen::DrawSmoothLine(const C2DFloatPoint& from, const C2DFloatPoint& to) {
    const C2DFloatPoint points[]{from, to};
    DrawSmoothPolyline(points, 2);
}

void CPen::DrawLine(const C2DPoint& from, const C2DPoint& to) {
    MoveToEx(dc_, from.x, from.y, nullptr);
    LineTo(dc_, to.x, to.y);
}

void CPen::DrawSmoothPolyline(const C2DFloatPoint* points, int count) {
    const CDeviceClip clip(dc_);
    CPixelPlotter plotter(dc_, clip, GetColor());
    // Starts at 1 because each step joins a point to the one before it, so fewer than two points
    // draw nothing.
    for (int i = 1; i < count; i++)
        PlotSmoothLine(plotter, clip, points[i - 1], points[i]);
}

void CPen::DrawPolyline(const C2DPoint* points, int count) {
    std::vector<POINT> corners; // drawn with one call, so that dashes continue around the corners
    for (int i = 0; i < count; i++)
        corners.push_back({points[i].x, points[i].y});
    Polyline(dc_, corners.data(), count);
}

void CPen::DrawSmoothPoints(const C2DFloatPoint* points, int count) {
    const CDeviceClip clip(dc_);
    CPixelPlotter plotter(dc_, clip, GetColor());
    for (int i = 0; i < count; i++)
        PlotSmoothPoint(plotter, clip, points[i]);
}

// LineTo leaves out the end point, so a line from (5, 7) to (5, 8) sets only (5, 7) with a pen one
// pixel wide.
void CPen::DrawPoint(const C2DPoint& point) { DrawLine(point, {point.x, point.y + 1}); }

void CPen::DrawRectangle(const Core::C2DRectangle& rectangle) {
    // Rectangle also fills the inside with the current brush, so an empty one is selected to keep
    // what is there.
    const HGDIOBJ brush = SelectObject(dc_, GetStockObject(NULL_BRUSH));
    Rectangle(dc_, rectangle.x, rectangle.y, rectangle.x + rectangle.width, rectangle.y + rectangle.height);
    SelectObject(dc_, brush);
}

} // namespace Ardel::Graphics
