#include "gui/widget/WidgetDrawer.h"

#include "graphics/Bitmap.h"
#include "graphics/DrawSurface.h"
#include "graphics/Region.h"
#include "platform/window/Messages.h"

#include <cmath>

namespace Ardel::GUI {

void CWidgetDrawer::Draw(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion* clip) {
    if (!widget_.IsShown()) return;
    const Core::C2DRectangle whole({}, widget_.GetSize());
    surface.SaveState();
    surface.IntersectClip(clip ? clip->GetBoundingBox() : whole);
    constexpr uint8_t opaque = 255;
    const auto alpha = static_cast<uint8_t>(std::lround(widget_.GetOpacity() * opaque));
    if (alpha == opaque)
        Print(surface);
    else if (alpha > 0)
        DrawFaded(surface, Core::C2DRectangle::Intersection(surface.GetClipBox(), whole), alpha);
    surface.RestoreState();
}

void CWidgetDrawer::Print(const Graphics::IDrawSurface& surface) const {
    const LPARAM parts =
        PRF_CHECKVISIBLE | PRF_NONCLIENT | PRF_CLIENT | PRF_ERASEBKGND | (printChildren_ ? PRF_CHILDREN : 0);
    SendMessageA(widget_.GetHandle(), WM_PRINT, reinterpret_cast<WPARAM>(surface.GetHDC()), parts);
}

void CWidgetDrawer::DrawFaded(Graphics::IDrawSurface& surface, const Core::C2DRectangle& part,
                              uint8_t alpha) const {
    Graphics::CDIBBitmap picture(part.GetSize(), 32);
    if (const auto pictureSurface = picture.CreateDrawSurface(&surface)) {
        pictureSurface->OffsetOrigin(-Core::C2DVector(part.GetCorner())); // the picture begins at the part
        // Starts with the background, for the parts of the widget that are transparent by themselves.
        pictureSurface->CopyFrom(surface, part.GetCorner(), part.GetCorner(), part.GetSize());
        Print(*pictureSurface);
    }
    // Drawing text has set the alpha of its pixels to 0. Blended like that, the text would be too bright.
    for (uint32_t& pixel : Graphics::GetBitmapPixels(picture.GetHandle()))
        pixel |= 0xFF000000;
    surface.DrawBitmapBlended(picture, {}, part.GetCorner(), part.GetSize(), alpha);
}

bool CWidgetDrawer::HitTest(const Core::C2DPoint& point) { return widget_.HitTest(point); }

} // namespace Ardel::GUI
