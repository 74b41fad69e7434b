// Filled rectangles, lines and single pixels.
#include "platform/drawing/DeviceContext.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <span>

using drawing::DeviceContext;
using drawing::FindDC;
using drawing::FromColorRef;

namespace {

void Fill(DeviceContext& context, const RECT& device, uint32_t color) {
    const Region region = context.Touch(device);
    const drawing::Raster pixels = context.Pixels();
    for (const RECT& part : region.Rectangles())
        pixels.Fill(part, color);
}

// The lengths of a pen's strokes and gaps in turn; empty for a solid line.
std::span<const int> Dashes(UINT style) {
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

class LinePainter {
public:
    explicit LinePainter(DeviceContext& context)
        : context_(context), pen_(context.state.pen->about), dashes_(Dashes(pen_.lopnStyle)),
          color_(FromColorRef(pen_.lopnColor)), gapColor_(FromColorRef(context.state.backColor)),
          paintsGaps_(context.state.backMode == OPAQUE) {
        for (const int length : dashes_)
            period_ += length;
    }

    // From one device point up to the pixel before the other.
    void Draw(POINT from, POINT to) {
        const int64_t dx = static_cast<int64_t>(to.x) - from.x, dy = static_cast<int64_t>(to.y) - from.y;
        const bool steep = std::abs(dy) > std::abs(dx);
        const int64_t length = steep ? std::abs(dy) : std::abs(dx);
        if (length == 0) return;
        // Both directions paint the same pixels, hence the walk always goes up the longer axis.
        const bool backward = (steep ? dy : dx) < 0;
        const POINT start = backward ? to : from;
        const int64_t rise = (steep ? dx : dy) * (backward ? -1 : 1);
        const int64_t major = steep ? start.y : start.x, minor = steep ? start.x : start.y;

        const RECT box{std::min(from.x, to.x), std::min(from.y, to.y), std::max(from.x, to.x) + 1,
                       std::max(from.y, to.y) + 1};
        const Region region = context_.Touch(box);
        const drawing::Raster pixels = context_.Pixels();
        for (const RECT& part : region.Rectangles()) {
            const int64_t first = std::max<int64_t>((steep ? part.top : part.left) - major, backward ? 1 : 0);
            const int64_t end =
                std::min<int64_t>((steep ? part.bottom : part.right) - major, length + (backward ? 1 : 0));
            for (int64_t step = first; step < end; step++) {
                const int64_t side = (step * std::abs(rise) + length - 1 - length / 2) / length;
                const int along = static_cast<int>(major + step);
                const int across = static_cast<int>(minor + (rise < 0 ? -side : side));
                const int x = steep ? across : along, y = steep ? along : across;
                if (x < part.left || x >= part.right || y < part.top || y >= part.bottom) continue;
                if (IsStroke(drawn_ + (backward ? length - step : step)))
                    pixels.Fill({x, y, x + 1, y + 1}, color_);
                else if (paintsGaps_)
                    pixels.Fill({x, y, x + 1, y + 1}, gapColor_);
            }
        }
        drawn_ += length;
    }

private:
    bool IsStroke(int64_t position) const {
        if (dashes_.empty()) return true;
        int rest = static_cast<int>(position % period_);
        size_t i = 0;
        while (rest >= dashes_[i])
            rest -= dashes_[i++];
        return i % 2 == 0;
    }

    DeviceContext& context_;
    const LOGPEN pen_;
    const std::span<const int> dashes_;
    const uint32_t color_, gapColor_;
    const bool paintsGaps_;
    int period_ = 0;
    int64_t drawn_ = 0; // the pattern runs on around the corners
};

} // namespace

int FillRect(HDC dc, const RECT* area, HBRUSH handle) {
    const auto context = FindDC(dc);
    const auto brush = drawing::Find<drawing::Brush>(handle);
    if (!context || !brush || !area) return FALSE;
    if (brush->about.lbStyle == BS_SOLID)
        Fill(*context, context->Device(*area), FromColorRef(brush->about.lbColor));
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
    LinePainter(*context).Draw({context->X(from.x), context->Y(from.y)}, {context->X(x), context->Y(y)});
    context->state.position = {x, y};
    return TRUE;
}

BOOL Polyline(HDC dc, const POINT* points, int count) {
    const auto context = FindDC(dc);
    if (!context || !points || count < 2) return FALSE;
    LinePainter painter(*context);
    for (int i = 1; i < count; i++)
        painter.Draw({context->X(points[i - 1].x), context->Y(points[i - 1].y)},
                     {context->X(points[i].x), context->Y(points[i].y)});
    return TRUE;
}

BOOL Rectangle(HDC dc, int left, int top, int right, int bottom) {
    const auto context = FindDC(dc);
    if (!context) return FALSE;
    RECT box = context->Device(
        {std::min(left, right), std::min(top, bottom), std::max(left, right), std::max(top, bottom)});
    // An outline without width or height is still a line.
    box.right = std::max(box.right - 1, box.left);
    box.bottom = std::max(box.bottom - 1, box.top);

    const LOGBRUSH& brush = context->state.brush->about;
    if (brush.lbStyle == BS_SOLID)
        Fill(*context, {box.left + 1, box.top + 1, box.right, box.bottom}, FromColorRef(brush.lbColor));

    LinePainter painter(*context);
    if (box.left == box.right || box.top == box.bottom) {
        const bool upright = box.left == box.right && box.top != box.bottom;
        painter.Draw({box.left, box.top},
                     {upright ? box.left : box.right + 1, upright ? box.bottom + 1 : box.top});
        return TRUE;
    }
    const POINT corners[]{{box.left, box.top},
                          {box.right, box.top},
                          {box.right, box.bottom},
                          {box.left, box.bottom},
                          {box.left, box.top}};
    for (size_t i = 1; i < std::size(corners); i++)
        painter.Draw(corners[i - 1], corners[i]);
    return TRUE;
}

COLORREF GetPixel(HDC dc, int x, int y) {
    const auto context = FindDC(dc);
    if (!context) return CLR_INVALID;
    const int deviceX = context->X(x), deviceY = context->Y(y);
    if (context->Drawable({deviceX, deviceY, deviceX + 1, deviceY + 1}).IsEmpty()) return CLR_INVALID;
    uint32_t color = 0;
    context->Pixels().Read(deviceX, deviceY, 1, &color);
    return drawing::ToColorRef(color);
}

COLORREF SetPixel(HDC dc, int x, int y, COLORREF color) {
    const auto context = FindDC(dc);
    if (!context) return CLR_INVALID;
    const RECT pixel{context->X(x), context->Y(y), context->X(x) + 1, context->Y(y) + 1};
    if (context->Touch(pixel).IsEmpty()) return CLR_INVALID;
    context->Pixels().Fill(pixel, FromColorRef(color));
    return color & 0xFFFFFF;
}
