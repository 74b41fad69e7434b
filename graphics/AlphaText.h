// Draws text on bitmaps with an alpha channel. The system's text functions set the alpha to 0 in each pixel
// that they change, so this class restores it.
#pragma once

#include "graphics/DibPixel.h"
#include "graphics/DrawSurface.h"

#include <functional>

namespace Ardel::Graphics {

class CAlphaTextPainter {
public:
    // Must draw the text into the given context, in the coordinates of the surface. May be called twice.
    using Draw = std::function<void(HDC)>;

    // Text outside `area` is cut off.
    CAlphaTextPainter(const IDrawSurface& surface, IBitmap& target, const Core::C2DRectangle& area);
    void Paint(const Draw& draw);

private:
    void PaintOpaque(const Draw& draw);
    void PaintMixed(const Draw& draw);
    void PrepareContext(HDC context) const;
    template <typename Change>
    void ForEachRow(Change change);

    const HDC dc_;
    const Core::C2DRectangle area_;       // without the parts outside the surface's clip box
    const Core::C2DPoint cornerInBitmap_; // where `area_` begins in the surface's bitmap
    const TDIBPixels<CDIB32BGRIterator> pixels_;
};

} // namespace Ardel::Graphics
