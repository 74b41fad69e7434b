/*
 * Keeps a drawable object's size, tells listeners about size changes and needed redraws, and fills
 * the painted area with one colour.
 */
#include "graphics/2DGraphics.h"

#include "graphics/DrawSurface.h"
#include "graphics/Region.h"

#include <algorithm>

namespace Ardel::Graphics {

using Core::C2DRectangle;

void C2DGraphicsBase::SetSize(const Core::C2DSize& size) {
    if (size == size_) return;
    // A size of (-5, 20) is stored as (0, 20).
    size_ = {std::max(size.width, 0), std::max(size.height, 0)};
    sizeChanged_.Notify();
}

void C2DGraphicsBase::NotifyChanged() { redraw_.Notify(C2DRectangle({}, GetSize())); }

// The clip's bounding box isn't cut to the object's size, so it may extend beyond it.
C2DRectangle C2DGraphicsBase::GetPaintedArea(const ISimple2DRegion* clip) const {
    return clip ? clip->GetBoundingBox() : C2DRectangle({}, GetSize());
}

void CColorDrawer::Draw(IDrawSurface& surface, const ISimple2DRegion* clip) {
    surface.SetFillColor(color_);
    surface.FillRectangle(GetPaintedArea(clip));
}

} // namespace Ardel::Graphics
