#include "widgets/2DRectangleGraphics.h"

#include "graphics/DrawSurface.h"

namespace Ardel::Graphics {

void C2DRectangleGraphics::SetColor(const CColor& color) {
    if (color == color_) return;
    color_ = color;
    NotifyChanged();
}

void C2DRectangleGraphics::SetPenStyle(int style) {
    if (style == penStyle_) return;
    penStyle_ = style;
    NotifyChanged();
}

void C2DRectangleGraphics::Draw(IDrawSurface& surface, const ISimple2DRegion*) {
    if (GetSize() == Core::C2DSize{}) return;
    surface.SetTransparentBackground(true);
    surface.SetColor(color_);
    surface.SetLineStyle(penStyle_);
    surface.DrawRectangle({{}, GetSize()});
}

} // namespace Ardel::Graphics
