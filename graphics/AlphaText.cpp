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

// Returns the colour that text has given to a pixel, with the pixel's new alpha.
uint32_t AddAlpha(uint32_t color, uint32_t alphaBefore, uint32_t coverage) {
    const uint32_t alphaWithText = alphaBefore + coverage * (255 - alphaBefore) / 255;
    // Colours are stored multiplied by alpha, so the alpha must be at least as large as each of them.
    const uint32_t alpha = std::max({alphaWithText, color >> 16 & 0xFF, color >> 8 & 0xFF, color & 0xFF});
    return alpha << 24 | (color & 0xFFFFFF);
}

} // namespace

CAlphaTextPainter::CAlphaTextPainter(const IDrawSurface& surface, IBitmap& target, const C2DRectangle& area)
    : dc_(surface.GetHDC()), area_(C2DRectangle::Intersection(area, surface.GetClipBox())),
      cornerInBitmap_(area_.GetCorner() + Core::C2DVector(surface.GetOrigin())),
      pixels_(target.GetBits(), target.GetSize().width, target.GetSize().height) {}

void CAlphaTextPainter::Paint(const Draw& draw) {
    if (area_.IsEmpty()) return;
    uint32_t commonAlphaBits = Opaque;
    ForEachRow([&](uint32_t* row, int) {
        for (int x = 0; x < area_.width; x++)
            commonAlphaBits &= row[x];
    });
    const bool isOpaque = commonAlphaBits == Opaque;
    if (isOpaque)
        PaintOpaque(draw);
    else
        PaintMixed(draw);
}

// The usual and faster case: all pixels were opaque before, and become opaque again.
void CAlphaTextPainter::PaintOpaque(const Draw& draw) {
    SaveDC(dc_);
    IntersectClipRect(dc_, area_.x, area_.y, area_.x + area_.width, area_.y + area_.height);
    draw(dc_);
    constexpr int lastSaved = -1;
    RestoreDC(dc_, lastSaved);
    ForEachRow([&](uint32_t* row, int) {
        for (int x = 0; x < area_.width; x++)
            row[x] |= Opaque; // drawing text has set the alpha to 0
    });
}

// The context belongs to a bitmap of the size of `area_`. Afterwards, the text can be drawn into it with the
// same coordinates, font and clip region as on the surface.
void CAlphaTextPainter::PrepareContext(HDC context) const {
    OffsetViewportOrgEx(context, -area_.x, -area_.y, nullptr);
    SelectObject(context, GetCurrentObject(dc_, OBJ_FONT));
    SetBkMode(context, GetBkMode(dc_));
    const HRGN clip = CreateRectRgn(0, 0, 0, 0);
    const bool hasClip = GetClipRgn(dc_, clip) == 1;
    if (hasClip) {
        // `clip` is relative to the corner of the surface's bitmap, not to the surface's origin. There, the
        // corner of `area_` is at `cornerInBitmap_`.
        OffsetRgn(clip, -cornerInBitmap_.x, -cornerInBitmap_.y);
        SelectClipRgn(context, clip);
    }
    DeleteObject(clip);
}

// Draws the text twice: into a copy of the background, to find out which pixels change and to what colour,
// and into a mask, to find out how much of each pixel is covered.
void CAlphaTextPainter::PaintMixed(const Draw& draw) {
    CDIBBitmap copy(area_.GetSize(), 32), mask(area_.GetSize(), 8);
    const auto copySurface = copy.CreateDrawSurface(CompatibleWithScreen);
    const auto maskSurface = mask.CreateDrawSurface(CompatibleWithScreen);
    if (!copySurface || !maskSurface) return;
    const HDC copyDC = copySurface->GetHDC(), maskDC = maskSurface->GetHDC();

    PrepareContext(copyDC);
    SetTextColor(copyDC, GetTextColor(dc_));
    SetBkColor(copyDC, GetBkColor(dc_));
    BitBlt(copyDC, area_.x, area_.y, area_.width, area_.height, dc_, area_.x, area_.y, SRCCOPY);
    // Drawing text sets the alpha to 0 in each pixel that it changes, so pixels that are still opaque
    // afterwards have not changed.
    for (uint32_t& pixel : GetBitmapPixels(copy.GetHandle()))
        pixel |= Opaque;
    draw(copyDC);

    PrepareContext(maskDC);
    SetTextColor(maskDC, RGB(255, 255, 255)); // white pixels of the mask are covered completely
    draw(maskDC);

    const TDIBPixels<CDIB32BGRIterator> drawn(copy.GetBits(), area_.width, area_.height);
    const TDIBPixels<CDIB8MonoIterator> covered(mask.GetBits(), area_.width, area_.height);
    ForEachRow([&](uint32_t* row, int y) {
        for (int x = 0; x < area_.width; x++) {
            const uint32_t color = drawn.At(x, y).GetWord();
            const bool isUnchanged = color >> 24 == 255;
            if (!isUnchanged) row[x] = AddAlpha(color, row[x] >> 24, *covered.At(x, y).at);
        }
    });
}

template <typename Change>
void CAlphaTextPainter::ForEachRow(Change change) {
    for (int y = 0; y < area_.height; y++)
        change(reinterpret_cast<uint32_t*>(pixels_.At(cornerInBitmap_.x, cornerInBitmap_.y + y).at), y);
}

} // namespace Ardel::Graphics
