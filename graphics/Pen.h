// Draws lines and points for CDrawSurface. Anti-aliased ones are drawn pixel by pixel.
#pragma once

#include "graphics/DrawSurface.h"

struct LOGPEN;

namespace Ardel::Graphics {

class CPen {
public:
    explicit CPen(HDC dc);
    CPen(const CPen&) = delete;
    CPen& operator=(const CPen&) = delete;
    ~CPen(); // restores the device context's original pen

    // Colour and style belong to the device context, whose saved states include them.
    CColor GetColor() const;
    void SetColor(const CColor& color);
    void SetStyle(int style);

    void DrawSmoothLine(const C2DFloatPoint& from, const C2DFloatPoint& to);
    void DrawLine(const Core::C2DPoint& from, const Core::C2DPoint& to);
    void DrawSmoothPolyline(const C2DFloatPoint* points, int count);
    void DrawPolyline(const Core::C2DPoint* points, int count);
    void DrawSmoothPoints(const C2DFloatPoint* points, int count);
    void DrawPoint(const Core::C2DPoint& point);
    void DrawRectangle(const Core::C2DRectangle& rectangle);

private:
    void Select(const LOGPEN& pen);

    HDC dc_;
    HGDIOBJ originalPen_;
    HPEN createdPen_ = nullptr;
};

} // namespace Ardel::Graphics
