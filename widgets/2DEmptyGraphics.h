// Draws nothing, but can receive mouse events: for widgets whose picture is part of what is behind them.
#pragma once

#include "graphics/2DGraphics.h"

namespace Ardel::Graphics {

class C2DEmptyGraphics : public C2DGraphicsBase {
public:
    explicit C2DEmptyGraphics(bool isTransparent = true, bool takesMouse = true)
        : isTransparent_(isTransparent), takesMouse_(takesMouse) {}
    void Draw(IDrawSurface&, const ISimple2DRegion*) override {}
    bool HitTest(const Core::C2DPoint& point) override {
        return takesMouse_ && Core::C2DRectangle({}, GetSize()).Contains(point);
    }
    bool IsTransparent() const override { return isTransparent_; }

private:
    bool isTransparent_;
    bool takesMouse_;
};

} // namespace Ardel::Graphics
