#include "graphics/AlphaText.h"

#include "graphics/Bitmap.h"
#include "graphics/DibPixel.h"
#include "platform/drawing/Gdi.h"

#include <algorithm>

namespace Ardel::Graphics {

using Core::C2DPoint;
using Core::C2DRectangle;

namespace {

constexpr uint32_t Opaque = 0xFF000000;

// Sees a bitmap of its own as that part of a surface which the text may touch.
void Prepare(HDC scratch, HDC from, const C2DRectangle& area) {
    OffsetViewportOrgEx(scratch, -area.x, -area.y, nullptr);
    SelectObject(scratch, GetCurrentObject(from, OBJ_FONT));
    SetBkMode(scratch, GetBkMode(from));
}

} // namespace

CAlphaTextPainter::CAlphaTextPainter(const IDrawSurface& surface, IBitmap& target, const C2DRectangle& area)
    : dc_(surface.GetHDC()), origin_(surface.GetOrigin()),
      area_(C2DRectangle::Intersection(area, surface.GetClipBox())),
      pixels_(target.GetBits(), target.GetSize().width, target.GetSize().height) {}

void CAlphaTextPainter::Paint(const Draw& draw) {
    if (area_.IsEmpty()) return;
    uint32_t all = Opaque;
    ForEachRow([&](uint32_t* row, int) {
        for (int x = 0; x < area_.width; x++)
            all &= row[x];
    });
    all == Opaque ? PaintOpaque(draw) : PaintMixed(draw);
}

// What lies below is opaque, as nearly always: so it remains.
void CAlphaTextPainter::PaintOpaque(const Draw& draw) {
    SaveDC(dc_);
    IntersectClipRect(dc_, area_.x, area_.y, area_.x + area_.width, area_.y + area_.height);
    draw(dc_);
    RestoreDC(dc_, -1);
    ForEachRow([&](uint32_t* row, int) {
        for (int x = 0; x < area_.width; x++)
            row[x] |= Opaque;
    });
}

// Draws twice: over a copy, to see which pixels change and to what colour, and as a mask, to
// see how much of each is covered.
void CAlphaTextPainter::PaintMixed(const Draw& draw) {
    CDIBBitmap copy(area_.GetSize(), 32), mask(area_.GetSize(), 8);
    const auto copySurface = copy.CreateDrawSurface(nullptr), maskSurface = mask.CreateDrawSurface(nullptr);
    if (!copySurface || !maskSurface) return;
    const HDC copyDC = copySurface->GetHDC(), maskDC = maskSurface->GetHDC();

    Prepare(copyDC, dc_, area_);
    BitBlt(copyDC, area_.x, area_.y, area_.width, area_.height, dc_, area_.x, area_.y, SRCCOPY);
    const TDIBPixels<CDIB32BGRIterator> changed(copy.GetBits(), area_.width, area_.height);
    const TDIBPixels<CDIB8MonoIterator> covered(mask.GetBits(), area_.width, area_.height);
    for (int y = 0; y < area_.height; y++)
        for (int x = 0; x < area_.width; x++)
            changed.At(x, y).SetWord(changed.At(x, y).GetWord() | Opaque);
    SetTextColor(copyDC, GetTextColor(dc_));
    SetBkColor(copyDC, GetBkColor(dc_));
    const HRGN clip = CreateRectRgn(0, 0, 0, 0);
    if (GetClipRgn(dc_, clip) == 1) {
        OffsetRgn(clip, -area_.x - origin_.x, -area_.y - origin_.y);
        SelectClipRgn(copyDC, clip);
    }
    DeleteObject(clip);
    draw(copyDC);

    Prepare(maskDC, dc_, area_);
    SetTextColor(maskDC, RGB(255, 255, 255));
    draw(maskDC);

    ForEachRow([&](uint32_t* row, int y) {
        for (int x = 0; x < area_.width; x++) {
            const uint32_t color = changed.At(x, y).GetWord();
            if (color >> 24 == 255) continue; // no text here
            const uint32_t below = row[x] >> 24, coverage = *covered.At(x, y).at;
            // Colours are multiplied by alpha, hence never greater.
            const uint32_t alpha = std::max({(below * 255 + coverage * (255 - below)) / 255,
                                             color >> 16 & 0xFF, color >> 8 & 0xFF, color & 0xFF});
            row[x] = alpha << 24 | (color & 0xFFFFFF);
        }
    });
}

template <typename Change>
void CAlphaTextPainter::ForEachRow(Change change) {
    for (int y = 0; y < area_.height; y++)
        change(reinterpret_cast<uint32_t*>(pixels_.At(area_.x + origin_.x, area_.y + origin_.y + y).at), y);
}

} // namespace Ardel::Graphics
