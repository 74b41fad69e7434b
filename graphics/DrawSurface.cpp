/*
 * Implements a drawing surface on top of a device context, which it owns until DetachDC hands it
 * over. Lines and points go through a pen made on first use, bitmaps and images through a
 * temporary source context, and text through DrawKeepingAlpha, which treats 32-bit bitmaps
 * separately. Font, text colour, origin and clip live in the context, so they affect later calls
 * and are covered by SaveState and RestoreState. CreateDrawSurface chooses a surface for DIB
 * sections if the context has one selected, and a plain CDrawSurface otherwise.
 */
#include "graphics/DrawSurface.h"

#include "graphics/AlphaText.h"
#include "graphics/Bitmap.h"
#include "graphics/BitmapSurface.h"
#include "graphics/Font.h"
#include "graphics/Offscreen.h"
#include "graphics/Pen.h"
#include "platform/drawing/Gdi.h"
#include "platform/window/Painting.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <cstring>
#include <numbers>

namespace Ardel::Graphics {

using Core::C2DPoint;
using Core::C2DRectangle;
using Core::C2DSize;
using Core::C2DVector;

namespace {

// The system copies pixels only between device contexts, so a bitmap is selected into a temporary one.
class CSource {
public:
    // The bitmap must not be selected into another context at this time, since the system allows
    // only one.
    CSource(HBITMAP bitmap, HDC compatible) : dc_(CreateCompatibleDC(compatible)) {
        SelectObject(dc_, bitmap);
    }
    CSource(const CSource&) = delete;
    CSource& operator=(const CSource&) = delete;
    // Deleting the context also releases the bitmap, which still belongs to the caller.
    ~CSource() { DeleteDC(dc_); }
    operator HDC() const { return dc_; }

private:
    HDC dc_;
};

RECT ToRect(const C2DRectangle& rectangle) {
    // The right and bottom edges lie just outside: x = 10 and width = 5 give right = 15, but the
    // last column is 14.
    return {rectangle.x, rectangle.y, rectangle.x + rectangle.width, rectangle.y + rectangle.height};
}

UINT GetTextFlags(const CTextFormat& format) {
    // Without DT_NOPREFIX, an ampersand would underline the next character. Left and top alignment
    // need no case because their flags are 0.
    UINT flags = DT_NOPREFIX;
    if (format.flags & CTextFormat::SingleLine) flags |= DT_SINGLELINE;
    if (format.flags & CTextFormat::WordBreak) flags |= DT_WORDBREAK;
    if (format.horizontal == Core::Align::HCenter) flags |= DT_CENTER;
    if (format.horizontal == Core::Align::HRight) flags |= DT_RIGHT;
    // The system applies vertical alignment only together with DT_SINGLELINE.
    if (format.vertical == Core::Align::VCenter) flags |= DT_VCENTER;
    if (format.vertical == Core::Align::VBottom) flags |= DT_BOTTOM;
    return flags;
}

// Returns the angle of the context's font in tenths of a degree.
int GetEscapement(HDC dc) {
    LOGFONTA font{};
    GetObjectA(GetCurrentObject(dc, OBJ_FONT), sizeof font, &font);
    return font.lfEscapement;
}

class CRotatedTextMetrics {
public:
    CRotatedTextMetrics(HDC dc, const char* text) {
        // The system measures the text as if it were horizontal, so GetSize and GetStart have to
        // account for the rotation.
        GetTextExtentPoint32A(dc, text, static_cast<int>(std::strlen(text)), &size_);
        const int escapement = GetEscapement(dc);
        if (escapement == 0) return;
        // 1800 tenths of a degree are pi, so an escapement of 900 gives sine 1 and cosine 0.
        const float angle = static_cast<float>(escapement) * (std::numbers::pi_v<float> / 1800);
        sine_ = std::sin(angle);
        cosine_ = std::cos(angle);
    }

    // The size of the upright rectangle that contains the rotated text.
    C2DSize GetSize() const {
        // Text of 100 x 20 pixels turned by 90 degrees needs 20 x 100.
        return {Round(Height() * std::abs(sine_) + Width() * std::abs(cosine_)),
                Round(Width() * std::abs(sine_) + Height() * std::abs(cosine_))};
    }
    // The distance from the top left corner of that rectangle to the start of the text.
    C2DVector GetStart() const {
        // Angles run counterclockwise while y grows downwards. The same text at 90 degrees runs
        // upwards and starts at (0, 100); at 180 degrees it starts at (100, 20).
        return {Round(std::max(-cosine_, 0.0f) * Width() + std::max(-sine_, 0.0f) * Height()),
                Round(std::max(sine_, 0.0f) * Width() + std::max(-cosine_, 0.0f) * Height())};
    }

private:
    // Adding 0.5 and truncating rounds properly only if the value isn't negative, which the
    // absolute values and maxima above ensure.
    static int Round(float value) { return static_cast<int>(value + 0.5f); }
    float Width() const { return static_cast<float>(size_.cx); }
    float Height() const { return static_cast<float>(size_.cy); }

    SIZE size_{};
    float sine_ = 0, cosine_ = 1;
};

void OutputText(HDC dc, const char* text, const C2DPoint& start) {
    TextOutA(dc, start.x, start.y, text, static_cast<int>(std::strlen(text)));
}

// The system's text functions don't maintain the alpha byte of 32-bit pixels, so such bitmaps go
// through CAlphaTextPainter. The callback must draw into the context it receives and not assume
// that it is the surface's own.
template <typename Draw>
void DrawKeepingAlpha(IDrawSurface& surface, const C2DRectangle& area, Draw draw) {
    IBitmap* const bitmap = surface.GetBitmap();
    if (bitmap && bitmap->GetBitsPerPixel() == 32)
        CAlphaTextPainter(surface, *bitmap, area).Paint(draw);
    else
        draw(surface.GetHDC());
}

} // namespace

CDrawSurface::CDrawSurface(HDC dc) : dc_(dc) {}
// Virtual calls in a destructor don't reach derived classes, so ReleaseDC uses this class's
// DetachDC here and not an override.
CDrawSurface::~CDrawSurface() { ReleaseDC(); }

HDC CDrawSurface::DetachDC() {
    const HDC dc = dc_;
    pen_.reset(); // restores the context's original pen
    // The caller owns the context from now on. ReleaseDC finds null and frees no context.
    dc_ = nullptr;
    return dc;
}

void CDrawSurface::ReleaseDC() {
    if (fillBrush_) DeleteObject(fillBrush_);
    const HDC dc = DetachDC();
    if (!dc) return;
    // A context obtained from a window must be given back to it, while a memory context, for which
    // WindowFromDC returns null, must be deleted.
    if (const HWND window = WindowFromDC(dc))
        ::ReleaseDC(window, dc);
    else
        DeleteDC(dc);
}

CPen& CDrawSurface::GetPen() {
    // Created late, so that surfaces which draw no lines leave the context's pen alone.
    if (!pen_) pen_ = std::make_unique<CPen>(dc_);
    return *pen_;
}

void CDrawSurface::SetColor(const CColor& color) {
    GetPen().SetColor(color);
    // Text takes its colour from the context and not from the pen, so both are set.
    SetTextColor(dc_, color.GetColorRef());
}

void CDrawSurface::SetLineStyle(int style) { GetPen().SetStyle(style); }

void CDrawSurface::DrawSmoothLine(const C2DFloatPoint& from, const C2DFloatPoint& to) {
    GetPen().DrawSmoothLine(from, to);
}

void CDrawSurface::DrawLine(const C2DPoint& from, const C2DPoint& to) { GetPen().DrawLine(from, to); }

void CDrawSurface::DrawSmoothPolyline(const C2DFloatPoint* points, int count) {
    GetPen().DrawSmoothPolyline(points, count);
}

void CDrawSurface::DrawPolyline(const C2DPoint* points, int count) { GetPen().DrawPolyline(points, count); }
void CDrawSurface::DrawSmoothPoint(const C2DFloatPoint& point) { GetPen().DrawSmoothPoints(&point, 1); }
void CDrawSurface::DrawPoint(const C2DPoint& point) { GetPen().DrawPoint(point); }

void CDrawSurface::DrawSmoothPoints(const C2DFloatPoint* points, int count) {
    GetPen().DrawSmoothPoints(points, count);
}

void CDrawSurface::DrawPoints(const C2DPoint* points, int count) {
    for (int i = 0; i < count; i++)
        GetPen().DrawPoint(points[i]);
}

void CDrawSurface::DrawRectangle(const C2DRectangle& rectangle) { GetPen().DrawRectangle(rectangle); }

void CDrawSurface::SetFillColor(const CColor& color) {
    // FillRectangle passes the brush directly instead of selecting it into the context, so the old
    // one can be deleted at once.
    if (fillBrush_) DeleteObject(fillBrush_);
    fillBrush_ = CreateSolidBrush(color.GetColorRef());
    // This colour also fills the background of text unless SetTransparentBackground turned that
    // off.
    SetBkColor(dc_, color.GetColorRef());
}

void CDrawSurface::FillRectangle(const C2DRectangle& rectangle) {
    const RECT area = ToRect(rectangle);
    FillRect(dc_, &area, fillBrush_);
}

void CDrawSurface::Copy(HBITMAP bitmap, const C2DPoint& source, const C2DPoint& destination,
                        const C2DSize& size) {
    // The temporary source context exists until BitBlt has returned. After DetachDC, nothing is
    // copied.
    if (dc_)
        BitBlt(dc_, destination.x, destination.y, size.width, size.height, CSource(bitmap, dc_), source.x,
               source.y, SRCCOPY);
}

void CDrawSurface::Blend(HBITMAP bitmap, const C2DPoint& source, const C2DPoint& destination,
                         const C2DSize& size, uint8_t alpha) {
    // With AC_SRC_ALPHA, the system expects colours already multiplied by alpha, as 32-bit bitmaps
    // store them. Both alphas then combine: a pixel with 128 drawn with alpha 128 covers about a
    // quarter. Other depths use only the alpha passed in.
    const BYTE format = GetBitmapBitsPerPixel(bitmap) == 32 ? AC_SRC_ALPHA : 0;
    if (dc_)
        AlphaBlend(dc_, destination.x, destination.y, size.width, size.height, CSource(bitmap, dc_), source.x,
                   source.y, size.width, size.height, {AC_SRC_OVER, 0, alpha, format});
}

void CDrawSurface::Stretch(HBITMAP bitmap, const C2DRectangle& source, const C2DRectangle& destination) {
    if (!dc_) return;
    // HALFTONE averages source pixels when shrinking instead of dropping some. The mode belongs to
    // the context, so the old one is put back afterwards.
    const int mode = SetStretchBltMode(dc_, HALFTONE);
    StretchBlt(dc_, destination.x, destination.y, destination.width, destination.height, CSource(bitmap, dc_),
               source.x, source.y, source.width, source.height, SRCCOPY);
    SetStretchBltMode(dc_, mode);
}

void CDrawSurface::DrawImage(const IImage& image, const C2DPoint& source, const C2DPoint& destination,
                             const C2DSize& size) {
    Copy(image.GetHandle(), source, destination, size);
}

void CDrawSurface::DrawImageBlended(const IImage& image, const C2DPoint& source, const C2DPoint& destination,
                                    const C2DSize& size, uint8_t alpha) {
    Blend(image.GetHandle(), source, destination, size, alpha);
}

void CDrawSurface::DrawImageStretched(const IImage& image, const C2DRectangle& source,
                                      const C2DRectangle& destination) {
    Stretch(image.GetHandle(), source, destination);
}

void CDrawSurface::DrawBitmap(const IBitmap& bitmap, const C2DPoint& source, const C2DPoint& destination,
                              const C2DSize& size) {
    Copy(bitmap.GetHandle(), source, destination, size);
}

void CDrawSurface::DrawBitmapBlended(const IBitmap& bitmap, const C2DPoint& source,
                                     const C2DPoint& destination, const C2DSize& size, uint8_t alpha) {
    Blend(bitmap.GetHandle(), source, destination, size, alpha);
}

void CDrawSurface::DrawBitmapStretched(const IBitmap& bitmap, const C2DRectangle& source,
                                       const C2DRectangle& destination) {
    Stretch(bitmap.GetHandle(), source, destination);
}

void CDrawSurface::DrawOffscreen(const IOffscreen& offscreen, const C2DPoint& destination) {
    Copy(offscreen.GetHandle(), {}, destination, offscreen.GetSize());
}

void CDrawSurface::DrawOffscreenBlended(const IOffscreen& offscreen, const C2DPoint& destination,
                                        uint8_t alpha) {
    Blend(offscreen.GetHandle(), {}, destination, offscreen.GetSize(), alpha);
}

void CDrawSurface::DrawOffscreenStretched(const IOffscreen& offscreen, const C2DRectangle& destination) {
    Stretch(offscreen.GetHandle(), {{}, offscreen.GetSize()}, destination);
}

void CDrawSurface::CopyFrom(const IDrawSurface& source, const C2DPoint& sourcePoint,
                            const C2DPoint& destination, const C2DSize& size) {
    // The source already has a context, so no CSource is needed, and the source point is relative
    // to that context's origin.
    BitBlt(dc_, destination.x, destination.y, size.width, size.height, source.GetHDC(), sourcePoint.x,
           sourcePoint.y, SRCCOPY);
}

void CDrawSurface::DrawText(const char* text, const C2DPoint& position) {
    if (!text) return;
    const CRotatedTextMetrics metrics(dc_, text);
    const C2DVector start = metrics.GetStart();
    // The text rotates around its start, so the covered area is found by going back from there:
    // text of 100 x 20 at 90 degrees, drawn at (50, 200), covers 20 x 100 pixels from (50, 100).
    DrawKeepingAlpha(*this, {{position.x - start.dx, position.y - start.dy}, metrics.GetSize()},
                     [&](HDC dc) { OutputText(dc, text, position); });
}

void CDrawSurface::DrawTextInRectangle(const char* text, const C2DRectangle& rectangle,
                                       const CTextFormat& format) {
    if (!text) return;
    DrawKeepingAlpha(*this, rectangle, [&](HDC dc) {
        if (GetEscapement(dc) != 0) { // rotated text ignores the format
            // Adding the start offset puts the bounds of the rotated text into the top left corner
            // of the rectangle.
            OutputText(dc, text, rectangle.GetCorner() + CRotatedTextMetrics(dc, text).GetStart());
        } else {
            RECT area = ToRect(rectangle);
            constexpr int wholeText = -1;
            DrawTextA(dc, text, wholeText, &area, GetTextFlags(format));
        }
    });
}

// The context only refers to the font, which must therefore exist for as long as it is selected.
void CDrawSurface::SelectFont(const IFont& font) { SelectObject(dc_, font.GetFontHandle()); }
void CDrawSurface::SetTransparentBackground(bool transparent) {
    SetBkMode(dc_, transparent ? TRANSPARENT : OPAQUE);
}

C2DSize CDrawSurface::MeasureText(const char* text) {
    return text ? CRotatedTextMetrics(dc_, text).GetSize() : C2DSize();
}

C2DSize CDrawSurface::MeasureFormattedText(const char* text, const CTextFormat& format, int maximumWidth) {
    if (!text) return {};
    // DrawTextInRectangle draws rotated text as a single line too, so the maximum width doesn't
    // matter for it.
    if (format.flags & CTextFormat::SingleLine || GetEscapement(dc_) != 0) return MeasureText(text);
    RECT area{0, 0, maximumWidth, 0};
    // DT_CALCRECT computes the rectangle without drawing. Since it starts at (0, 0), its right and
    // bottom edges are taken as width and height.
    DrawTextA(dc_, text, -1, &area, GetTextFlags(format) | DT_CALCRECT);
    return {area.right, area.bottom};
}

void CDrawSurface::OffsetOrigin(const C2DVector& offset) {
    // Adds to the current origin, so the opposite offset undoes it.
    OffsetViewportOrgEx(dc_, offset.dx, offset.dy, nullptr);
}

C2DPoint CDrawSurface::GetOrigin() const {
    POINT origin{};
    GetViewportOrgEx(dc_, &origin);
    return {origin.x, origin.y};
}

C2DRectangle CDrawSurface::GetClipBox() const {
    RECT box{};
    ::GetClipBox(dc_, &box);
    return {box.left, box.top, box.right - box.left, box.bottom - box.top};
}

void CDrawSurface::IntersectClip(const C2DRectangle& rectangle) {
    const RECT area = ToRect(rectangle);
    // The clip can only shrink this way. To widen it again, call SaveState before and RestoreState
    // afterwards.
    IntersectClipRect(dc_, area.left, area.top, area.right, area.bottom);
}

void CDrawSurface::SaveState() { savedLevel_ = SaveDC(dc_); }

void CDrawSurface::RestoreState() {
    RestoreDC(dc_, savedLevel_);
    // Levels nest: two saves on a fresh context give 1 and 2, so after 2 is restored, the next
    // call restores 1. The limit of 0 matters because RestoreDC takes negative levels as relative
    // ones.
    savedLevel_ = std::max(savedLevel_ - 1, 0);
}

std::unique_ptr<IAdaptedDrawSurface> CreateDrawSurface(HDC dc) {
    if (!dc) return nullptr;
    // Either surface takes over the context and frees it in its destructor, so the caller must not
    // do so.
    std::unique_ptr<IAdaptedDrawSurface> surface = CreateBitmapSurfaceForDC(dc);
    return surface ? std::move(surface) : std::make_unique<CDrawSurface>(dc);
}

} // namespace Ardel::Graphics
