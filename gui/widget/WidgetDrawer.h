// Draws a widget on any surface, by sending WM_PRINT to its native window.
#pragma once

#include "gui/Object.h"

namespace Ardel::GUI {

class CWidgetDrawer : public virtual Graphics::I2DDrawer {
public:
    explicit CWidgetDrawer(IWidget& widget, bool printChildren = false)
        : widget_(widget), printChildren_(printChildren) {}

    void Draw(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion* clip) override;
    bool HitTest(const Core::C2DPoint& point) override;

private:
    void Print(const Graphics::IDrawSurface& surface) const;
    // Draws a part of the widget into a picture first, and then blends the picture with the surface.
    void DrawFaded(Graphics::IDrawSurface& surface, const Core::C2DRectangle& part, uint8_t alpha) const;

    IWidget& widget_;
    const bool printChildren_;
};

} // namespace Ardel::GUI
