// Text on bitmaps with alpha. The desktop's text knows nothing of alpha: it leaves 0 in every
// pixel that it touches.
#pragma once

#include "graphics/DibPixel.h"
#include "graphics/DrawSurface.h"

#include <functional>

namespace Ardel::Graphics {

class CAlphaTextPainter {
public:
    // Draws text, with the coordinates of the surface, into the context that it is given.
    using Draw = std::function<void(HDC)>;

    // Nothing appears outside the area.
    CAlphaTextPainter(const IDrawSurface& surface, IBitmap& target, const Core::C2DRectangle& area);
    void Paint(const Draw& draw);

private:
    void PaintOpaque(const Draw& draw);
    void PaintMixed(const Draw& draw);
    template <typename Change>
    void ForEachRow(Change change);

    const HDC dc_;
    const Core::C2DPoint origin_;
    const Core::C2DRectangle area_; // what of it can be seen
    const TDIBPixels<CDIB32BGRIterator> pixels_;
};

} // namespace Ardel::Graphics
