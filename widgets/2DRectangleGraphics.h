// Draws the outline of a rectangle. Mouse events go to whatever is behind it.
#pragma once

#include "graphics/2DGraphics.h"

namespace Ardel::Graphics {

class C2DRectangleGraphics : public C2DGraphicsBase {
public:
    void SetColor(const CColor& color) { Change(color_, color); }
    void SetPenStyle(int style) { Change(penStyle_, style); } // see IDrawSurface::SetLineStyle
    void Draw(IDrawSurface& surface, const ISimple2DRegion* clip) override;
    bool HitTest(const Core::C2DPoint&) override { return false; }
    bool IsTransparent() const override { return true; }

private:
    CColor color_{255, 255, 255};
    int penStyle_ = 0;
};

} // namespace Ardel::Graphics
