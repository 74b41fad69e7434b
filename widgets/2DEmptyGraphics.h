// Draws nothing, but has a size and takes the mouse: for widgets whose artwork others draw.
#pragma once

#include "graphics/2DGraphics.h"

namespace Ardel::Graphics {

class C2DEmptyGraphics : public C2DGraphicsBase {
public:
    C2DEmptyGraphics(bool transparent, bool hitInside) : transparent_(transparent), hitInside_(hitInside) {}
    void Draw(IDrawSurface&, const ISimple2DRegion*) override {}
    bool HitTest(const Core::C2DPoint& point) override {
        return hitInside_ && Core::C2DRectangle({}, GetSize()).Contains(point);
    }
    bool IsTransparent() const override { return transparent_; }

private:
    bool transparent_;
    bool hitInside_;
};

} // namespace Ardel::Graphics
