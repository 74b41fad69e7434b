#include "platform/drawing/DeviceContext.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <span>

using drawing::DeviceContext;
using drawing::FindDC;
using drawing::FromColorRef;
using platform::Contains;

namespace {

void FillDeviceRect(DeviceContext& context, const RECT& area, uint32_t color) {
    const Region region = context.ClipAndMarkChanged(area);
    const drawing::Raster pixels = context.Pixels();
    for (const RECT& part : region.Rectangles())
        pixels.Fill(part, color);
}

// Returns the length of a dash, of the gap after it, of the next dash, and so on. Empty for a solid line.
std::span<const int> GetDashes(UINT style) {
    static constexpr std::array dash{18, 6}, dot{3, 3};
    static constexpr std::array dashDot{9, 6, 3, 6};
    static constexpr std::array dashDotDot{9, 3, 3, 3, 3, 3};
    switch (style) {
    case PS_DASH:
        return dash;
    case PS_DOT:
        return dot;
    case PS_DASHDOT:
        return dashDot;
    case PS_DASHDOTDOT:
        return dashDotDot;
    default:
        return {};
    }
}

// A straight line of pixels. Pixel 0 is at `from`, and pixel `length` is at `to`.
struct PixelLine {
    PixelLine(POINT from, POINT to)
        : from(from), to(to), isSteep(std::abs(to.y - from.y) > std::abs(to.x - from.x)),
          longSide(isSteep ? to.y - from.y : to.x - from.x),
          shortSide(isSteep ? to.x - from.x : to.y - from.y), length(std::abs(longSide)) {}

    RECT Box() const {
        return {std::min(from.x, to.x), std::min(from.y, to.y), std::max(from.x, to.x) + 1,
                std::max(from.y, to.y) + 1};
    }

    // From `from`, goes `index` pixels along the long side, and the same share of the short side.
    POINT PixelAt(int index) const {
        // Halves are rounded towards the left end or, if the line is steep, towards the upper end. So a line
        // covers the same pixels in both directions.
        const int64_t half = (longSide < 0 ? length : length - 1) / 2;
        const int offset = static_cast<int>((int64_t{index} * std::abs(shortSide) + half) / length);
        const int along = longSide < 0 ? -index : index;
        const int aside = shortSide < 0 ? -offset : offset;
        return isSteep ? POINT{from.x + aside, from.y + along} : POINT{from.x + along, from.y + aside};
    }

    // Returns the pixel in the same column as `point` or, if the line is steep, in the same row. The point
    // must be inside the line's box.
    int FindIndex(POINT point) const { return std::abs(isSteep ? point.y - from.y : point.x - from.x); }

    const POINT from, to;
    const bool isSteep;
    // The width and height of the line's box, the greater one first. A width is negative if the line goes to
    // the left, and a height is negative if the line goes upwards.
    const int longSide, shortSide;
    const int length;
};

class LinePainter {
public:
    explicit LinePainter(DeviceContext& context)
        : context_(context), pen_(context.state.pen->properties), dashes_(GetDashes(pen_.lopnStyle)),
          color_(FromColorRef(pen_.lopnColor)), gapColor_(FromColorRef(context.state.backColor)),
          paintsGaps_(context.state.backMode == OPAQUE) {
        for (const int length : dashes_)
            patternLength_ += length;
    }

    // Both points are in device pixels. The pixel at `to` is not drawn.
    void Draw(POINT from, POINT to) {
        const PixelLine line(from, to);
        if (line.length == 0) return;
        const Region region = context_.ClipAndMarkChanged(line.Box());
        const drawing::Raster pixels = context_.Pixels();
        for (const RECT& part : region.Rectangles()) {
            // Only the pixels from `first` to `last` can be inside the part.
            const auto [first, last] = std::minmax(
                {line.FindIndex({part.left, part.top}), line.FindIndex({part.right - 1, part.bottom - 1})});
            const int end = std::min(last + 1, line.length); // leaves out the pixel at `to`
            for (int i = first; i < end; i++) {
                const POINT pixel = line.PixelAt(i);
                if (Contains(part, pixel)) DrawPixel(pixels, pixel, drawnLength_ + i);
            }
        }
        drawnLength_ += line.length;
    }

private:
    // `position` is the distance from the start of the pattern of dashes.
    void DrawPixel(const drawing::Raster& pixels, POINT pixel, int64_t position) const {
        const RECT area{pixel.x, pixel.y, pixel.x + 1, pixel.y + 1};
        if (IsInDash(position))
            pixels.Fill(area, color_);
        else if (paintsGaps_)
            pixels.Fill(area, gapColor_);
    }

    bool IsInDash(int64_t position) const {
        if (dashes_.empty()) return true;
        int rest = static_cast<int>(position % patternLength_);
        size_t i = 0;
        while (rest >= dashes_[i])
            rest -= dashes_[i++];
        return i % 2 == 0; // the others are gaps
    }

    DeviceContext& context_;
    const LOGPEN pen_;
    const std::span<const int> dashes_;
    const uint32_t color_, gapColor_;
    const bool paintsGaps_;
    int patternLength_ = 0;
    int64_t drawnLength_ = 0; // so that the pattern of dashes continues after a corner
};

} // namespace

int FillRect(HDC dc, const RECT* area, HBRUSH handle) {
    const auto context = FindDC(dc);
    const auto brush = drawing::Find<drawing::Brush>(handle);
    if (!context || !brush || !area) return FALSE;
    if (brush->properties.lbStyle == BS_SOLID)
        FillDeviceRect(*context, context->ToDeviceRect(*area), FromColorRef(brush->properties.lbColor));
    return TRUE;
}

BOOL MoveToEx(HDC dc, int x, int y, POINT* previous) {
    const auto context = FindDC(dc);
    if (!context) return FALSE;
    if (previous) *previous = context->state.position;
    context->state.position = {x, y};
    return TRUE;
}

BOOL LineTo(HDC dc, int x, int y) {
    const auto context = FindDC(dc);
    if (!context) return FALSE;
    const POINT from = context->state.position;
    LinePainter(*context).Draw({context->ToDeviceX(from.x), context->ToDeviceY(from.y)},
                               {context->ToDeviceX(x), context->ToDeviceY(y)});
    context->state.position = {x, y};
    return TRUE;
}

BOOL Polyline(HDC dc, const POINT* points, int count) {
    const auto context = FindDC(dc);
    if (!context || !points || count < 2) return FALSE;
    LinePainter painter(*context);
    for (int i = 1; i < count; i++)
        painter.Draw({context->ToDeviceX(points[i - 1].x), context->ToDeviceY(points[i - 1].y)},
                     {context->ToDeviceX(points[i].x), context->ToDeviceY(points[i].y)});
    return TRUE;
}

BOOL Rectangle(HDC dc, int left, int top, int right, int bottom) {
    const auto context = FindDC(dc);
    if (!context) return FALSE;
    const RECT box = context->ToDeviceRect(
        {std::min(left, right), std::min(top, bottom), std::max(left, right), std::max(top, bottom)});
    // The outline's last column and row. A rectangle from x = 2 to x = 5 covers the columns 2 to 4. Without
    // width or height, it is drawn as a line: from x = 2 to x = 2, it covers column 2.
    const int lastX = std::max(box.right - 1, box.left);
    const int lastY = std::max(box.bottom - 1, box.top);

    const LOGBRUSH& brush = context->state.brush->properties;
    if (brush.lbStyle == BS_SOLID) // fills the area inside the outline
        FillDeviceRect(*context, {box.left + 1, box.top + 1, lastX, lastY}, FromColorRef(brush.lbColor));

    LinePainter painter(*context);
    const bool isHorizontalLine = box.top == lastY, isVerticalLine = box.left == lastX;
    if (isHorizontalLine || isVerticalLine) {
        // Draw leaves out the end, so it is one pixel further.
        const POINT end = isHorizontalLine ? POINT{lastX + 1, box.top} : POINT{box.left, lastY + 1};
        painter.Draw({box.left, box.top}, end);
        return TRUE;
    }
    const POINT corners[]{
        {box.left, box.top}, {lastX, box.top}, {lastX, lastY}, {box.left, lastY}, {box.left, box.top}};
    for (size_t i = 1; i < std::size(corners); i++)
        painter.Draw(corners[i - 1], corners[i]);
    return TRUE;
}

COLORREF GetPixel(HDC dc, int x, int y) {
    const auto context = FindDC(dc);
    if (!context) return CLR_INVALID;
    const int deviceX = context->ToDeviceX(x), deviceY = context->ToDeviceY(y);
    if (context->ClipToDrawable({deviceX, deviceY, deviceX + 1, deviceY + 1}).IsEmpty()) return CLR_INVALID;
    uint32_t color = 0;
    context->Pixels().Read(deviceX, deviceY, 1, &color);
    return drawing::ToColorRef(color);
}

COLORREF SetPixel(HDC dc, int x, int y, COLORREF color) {
    const auto context = FindDC(dc);
    if (!context) return CLR_INVALID;
    const RECT pixel{context->ToDeviceX(x), context->ToDeviceY(y), context->ToDeviceX(x) + 1,
                     context->ToDeviceY(y) + 1};
    if (context->ClipAndMarkChanged(pixel).IsEmpty()) return CLR_INVALID;
    context->Pixels().Fill(pixel, FromColorRef(color));
    return color & 0xFFFFFF;
}
