/*
 * Creates and replaces GDI bitmaps for drawing off the screen, and wraps them in draw surfaces
 * through a memory device context.
 */
#include "graphics/Offscreen.h"

#include "graphics/Bitmap.h"
#include "graphics/DrawSurface.h"
#include "platform/drawing/Gdi.h"

namespace Ardel::Graphics {

using Core::C2DSize;

namespace {

HDC GetDCOf(const IDrawSurface* surface) { return surface ? surface->GetHDC() : nullptr; }

HBITMAP MakeBitmap(const C2DSize& size, const IDrawSurface* compatible) {
    return CreateCompatibleBitmap(GetDCOf(compatible), size.width, size.height);
}

} // namespace

C2DSize COffscreen::GetSize() const { return GetBitmapSize(GetHandle()); }

std::unique_ptr<IDrawSurface> COffscreen::CreateDrawSurface(const IDrawSurface* compatible) const {
    if (!GetHandle()) return nullptr;
    const HDC dc = CreateCompatibleDC(GetDCOf(compatible));
    // Drawing reaches the bitmap only once it is selected, and GDI allows a bitmap in only one
    // device context at a time.
    SelectObject(dc, GetHandle());
    return Graphics::CreateDrawSurface(dc);
}

CDDBOffscreen::CDDBOffscreen(const C2DSize& size, const IDrawSurface* compatible)
    : COffscreen(MakeBitmap(size, compatible)) {}

void CDDBOffscreen::Resize(const C2DSize& size, const IDrawSurface& compatible) {
    // An equal size keeps the bitmap and its pixels. Otherwise this object gets a new bitmap,
    // while its copies keep the old one.
    if (size != GetSize()) SetHandle(MakeBitmap(size, &compatible));
}

} // namespace Ardel::Graphics
