// The lines and points of surfaces that draw with the desktop's own operations, which know no
// smooth ones: those are set pixel by pixel.
#pragma once

#include "graphics/DrawSurface.h"

struct LOGPEN;

namespace Ardel::Graphics {

class CPen {
public:
    explicit CPen(HDC dc);
    CPen(const CPen&) = delete;
    CPen& operator=(const CPen&) = delete;
    ~CPen(); // the device context gets back the pen that it came with

    // Both are those of the device context, and come and go with its saved states.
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
    HGDIOBJ found_;
    HPEN pen_ = nullptr; // the last one made here
};

} // namespace Ardel::Graphics
