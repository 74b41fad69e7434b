/*
 * Outlines the whole area of the widget in the chosen colour and line style, or draws nothing at
 * size zero.
 */
#include "widgets/2DRectangleGraphics.h"

#include "graphics/DrawSurface.h"

namespace Ardel::Graphics {

void C2DRectangleGraphics::Draw(IDrawSurface& surface, const ISimple2DRegion*) {
    if (GetSize() == Core::C2DSize{}) return;
    surface.SetTransparentBackground(true);
    surface.SetColor(color_);
    surface.SetLineStyle(penStyle_);
    surface.DrawRectangle({{}, GetSize()});
}

} // namespace Ardel::Graphics
