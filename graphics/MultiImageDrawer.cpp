/*
 * Draws the selected catalog image, with the painted area as both source part and target position.
 */
#include "graphics/MultiImageDrawer.h"

namespace Ardel::Graphics {

void CMultiImageDrawer::Draw(IDrawSurface& surface, const ISimple2DRegion* clip) {
    const Core::C2DRectangle area = GetPaintedArea(clip);
    catalog_.DrawElementRegion(index_, surface, area, {area.x, area.y});
}

} // namespace Ardel::Graphics
