#include "platform/controls/Theme.h"

#include "platform/Utf8.h"
#include "platform/drawing/Bitmap.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <string>
#include <vector>

namespace platform::theme {
namespace {

struct Shade {
    COLORREF color;
    double coverage; // the part of the pixel that is covered. Values below 0 count as 0, above 1 as 1
};

// Returns 0xAARRGGBB, with each part multiplied by the alpha, as BlendBitmap expects.
uint32_t Premultiply(COLORREF color, double alpha) {
    const uint32_t red = color & 0xFF, green = color >> 8 & 0xFF, blue = color >> 16 & 0xFF;
    const auto scale = [alpha](uint32_t part) { return static_cast<uint32_t>(std::lround(alpha * part)); };
    return drawing::MakeColor(scale(red), scale(green), scale(blue), scale(255));
}

// Draws a shape with smooth edges. `shade` is called for the centre of each pixel, relative to the upper left
// corner of `area`, and returns a Shade.
template <class Painter>
void DrawShape(HDC dc, const RECT& area, Painter shade) {
    const int width = area.right - area.left, height = area.bottom - area.top;
    if (width <= 0 || height <= 0) return;
    const drawing::Bitmap picture(width, height, drawing::withAlpha);
    if (!picture) return;
    auto* pixel = static_cast<uint32_t*>(picture.Bits());
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            const Shade here = shade(x + 0.5, y + 0.5);
            *pixel++ = Premultiply(here.color, std::clamp<double>(here.coverage, 0, 1));
        }
    drawing::BlendBitmap(dc, area.left, area.top, picture);
}

COLORREF Mix(COLORREF below, COLORREF above, double share) {
    share = std::clamp<double>(share, 0, 1);
    const auto mixComponent = [&](int shift) {
        const double from = below >> shift & 0xFF, to = above >> shift & 0xFF;
        return static_cast<COLORREF>(std::lround(from + share * (to - from))) << shift;
    };
    return mixComponent(0) | mixComponent(8) | mixComponent(16);
}

constexpr double noInset = 0;

// Negative inside the box, which has round corners and is smaller than the given size by `inset` on each
// side.
double DistanceFromBox(double x, double y, double width, double height, double inset, double radius) {
    radius = std::max(0.0, radius - inset);
    const double dx = std::abs(x - width / 2) - (width / 2 - inset - radius);
    const double dy = std::abs(y - height / 2) - (height / 2 - inset - radius);
    return std::hypot(std::max(dx, 0.0), std::max(dy, 0.0)) + std::min(std::max(dx, dy), 0.0) - radius;
}

struct Point2D {
    double x, y;
};

// Returns the distance from the edge of a balloon's tail. It is negative inside the tail. The tail is a
// triangle with its tip at `end`. The opposite side is horizontal, and `root` is its middle. Near the tip,
// the tail is one pixel wide, so that it can still be seen.
double DistanceFromTail(Point2D p, Point2D root, Point2D end, double halfRootWidth) {
    const double length = std::abs(root.y - end.y), fromEnd = std::abs(p.y - end.y);
    // The middle and the width of the tail at the height of `p`.
    const double part = fromEnd / length; // 0 at the end of the tail, 1 at its root
    const double middle = end.x + part * (root.x - end.x);
    const double halfWidth = std::max(0.5, part * halfRootWidth);
    const double horizontalDistance = std::abs(p.x - middle) - halfWidth;

    // The nearer side of the triangle leads from the end to this corner. The more it is slanted, the shorter
    // is the way to it, compared with the horizontal distance.
    const double cornerX = p.x < middle ? root.x - halfRootWidth : root.x + halfRootWidth;
    const double fromSide = horizontalDistance * length / std::hypot(cornerX - end.x, length);

    // The tail extends a little into the box, so that there is no gap between them.
    constexpr double overlap = 4;
    const double fromRoot = fromEnd - (length + overlap);
    return std::max(fromSide, fromRoot); // inside the tail, both are negative
}

// Returns the distance from the edge of a balloon. It is negative inside. A balloon is a box with a tail that
// points at something above or below it:
//
//     .--------------------.
//     |        box         |
//     '--+------+----------'   <- the tail's root, at the edge of the box
//         \   /
//          \ /
//           v                  <- the tail's end
double DistanceFromBalloon(Point2D p, const RECT& box, POINT tailEnd) {
    constexpr double radius = 7, halfRootWidth = 5;
    const double width = box.right - box.left, height = box.bottom - box.top;
    const double fromBox = DistanceFromBox(p.x - box.left, p.y - box.top, width, height, noInset, radius);

    // The tail ends in the middle of a column of pixels, but at the edge of a row.
    const Point2D end{tailEnd.x + 0.5, double(tailEnd.y)};
    // The root keeps away from the round corners, so the tail may be slanted.
    const Point2D root{
        std::clamp(end.x, box.left + radius + halfRootWidth, box.right - radius - halfRootWidth),
        double(tailEnd.y < box.top ? box.top : box.bottom)};
    // Inside the balloon, at least one distance is negative.
    return std::min(fromBox, DistanceFromTail(p, root, end, halfRootWidth));
}

double DistanceFromLine(Point2D p, Point2D a, Point2D b) {
    const double dx = b.x - a.x, dy = b.y - a.y;
    const double along = std::clamp(((p.x - a.x) * dx + (p.y - a.y) * dy) / (dx * dx + dy * dy), 0.0, 1.0);
    return std::hypot(p.x - a.x - along * dx, p.y - a.y - along * dy);
}

// Draws a line from `a` through `b` to `c`. The points are relative to the middle of the area.
void DrawBentLine(HDC dc, const RECT& area, COLORREF color, Point2D a, Point2D b, Point2D c, double width) {
    constexpr int size = 14;
    const int left = (area.left + area.right - size) / 2, top = (area.top + area.bottom - size) / 2;
    DrawShape(dc, {left, top, left + size, top + size}, [&](double x, double y) {
        const Point2D p{x - size / 2, y - size / 2};
        return Shade{color, width / 2 + 0.5 - std::min(DistanceFromLine(p, a, b), DistanceFromLine(p, b, c))};
    });
}

// Replaces the end or the beginning of the text by dots, so that it fits into the width. The dots remain even
// if they don't fit.
std::string ShortenText(HDC dc, const std::string& text, int width, Shorten shorten) {
    const bool keepsEnd = shorten == Shorten::Beginning;
    const auto cutAt = [&](size_t position) {
        const std::string dots = "…";
        return keepsEnd ? dots + text.substr(position) : text.substr(0, position) + dots;
    };
    // For the binary search, each cut must leave less of the text than the one before.
    std::vector<size_t> cuts = FindCharacterEdges(text);
    if (!keepsEnd) std::ranges::reverse(cuts);
    const auto isTooWide = [&](size_t cut) { return TextWidth(dc, cutAt(cut).c_str()) > width; };
    const auto onlyDots = cuts.end() - 1; // the result if all other cuts are too wide
    return cutAt(*std::partition_point(cuts.begin(), onlyDots, isTooWide));
}

} // namespace

void Fill(HDC dc, const RECT& area, COLORREF color) {
    HBRUSH brush = CreateSolidBrush(color);
    FillRect(dc, &area, brush);
    DeleteObject(brush);
}

void DrawBox(HDC dc, const RECT& area, COLORREF fill, COLORREF edgeColor, int edgeWidth) {
    const double width = area.right - area.left, height = area.bottom - area.top;
    DrawShape(dc, area, [&](double x, double y) {
        const double inside = 0.5 - DistanceFromBox(x, y, width, height, edgeWidth, cornerRadius);
        return Shade{Mix(edgeColor, fill, inside),
                     0.5 - DistanceFromBox(x, y, width, height, noInset, cornerRadius)};
    });
}

void DrawFocus(HDC dc, const RECT& area, COLORREF color) {
    const double width = area.right - area.left, height = area.bottom - area.top;
    DrawShape(dc, area, [&](double x, double y) {
        const double line = std::abs(DistanceFromBox(x, y, width, height, 2.5, cornerRadius));
        return Shade{color, 1 - line};
    });
}

Region BalloonShape(const RECT& box, POINT tailEnd) {
    Region shape;
    // Each row of pixels is searched from the left and the right edge of the box. The tail is between them.
    for (LONG y = std::min(box.top, tailEnd.y); y < std::max(box.bottom, tailEnd.y); ++y) {
        const auto isOutside = [&](LONG x) {
            const Point2D pixelCenter{x + 0.5, y + 0.5};
            return DistanceFromBalloon(pixelCenter, box, tailEnd) > 0;
        };
        LONG left = box.left, right = box.right;
        while (left < right && isOutside(left))
            ++left;
        while (left < right && isOutside(right - 1))
            --right;
        shape |= Region({left, y, right, y + 1});
    }
    return shape;
}

// The area outside the balloon is coloured, too, but stays invisible because the window has the same shape.
void DrawBalloonEdge(HDC dc, const RECT& box, POINT tailEnd, COLORREF color) {
    const RECT area{box.left, std::min(box.top, tailEnd.y), box.right, std::max(box.bottom, tailEnd.y)};
    DrawShape(dc, area, [&](double x, double y) {
        return Shade{color, 1.5 + DistanceFromBalloon({area.left + x, area.top + y}, box, tailEnd)};
    });
}

void DrawArrow(HDC dc, const RECT& area, Arrow direction, COLORREF color) {
    const auto turn = [&](Point2D p) -> Point2D {
        switch (direction) {
        case Arrow::Up:
            return {p.x, -p.y};
        case Arrow::Left:
            return {-p.y, p.x};
        case Arrow::Right:
            return {p.y, p.x};
        default: // the points below are those of an arrow that points down
            return p;
        }
    };
    constexpr double lineWidth = 1.5;
    DrawBentLine(dc, area, color, turn({-3.5, -1.75}), turn({0, 1.75}), turn({3.5, -1.75}), lineWidth);
}

void DrawCheckMark(HDC dc, const RECT& area, COLORREF color) {
    DrawBentLine(dc, area, color, {-3.5, 0.2}, {-1, 2.7}, {3.5, -2.5}, 1.8);
}

void DrawFolder(HDC dc, const RECT& area) {
    const int left = (area.left + area.right - 16) / 2, top = (area.top + area.bottom - 13) / 2;
    DrawShape(dc, {left, top, left + 16, top + 13}, [](double x, double y) {
        return Shade{folder, 0.5 - std::min(DistanceFromBox(x, y, 7, 8, 0, 1.5),
                                            DistanceFromBox(x, y - 2, 16, 11, 0, 1.5))};
    });
}

void DrawFile(HDC dc, const RECT& area) {
    const int left = (area.left + area.right - 11) / 2, top = (area.top + area.bottom - 14) / 2;
    DrawShape(dc, {left, top, left + 11, top + 14}, [](double x, double y) {
        const bool line = x > 3 && x < 8 && (std::abs(y - 5.5) < 0.5 || std::abs(y - 8.5) < 0.5);
        const double inside = line ? 0 : 0.5 - DistanceFromBox(x, y, 11, 14, 1, 1.5);
        return Shade{Mix(disabled, paper, inside), 0.5 - DistanceFromBox(x, y, 11, 14, 0, 1.5)};
    });
}

void DrawThumb(HDC dc, const RECT& area, bool isDragged) {
    const COLORREF color = isDragged ? mark : edge;
    DrawBox(dc, {area.left + 3, area.top + 3, area.right - 3, area.bottom - 3}, color, color);
}

int TextHeight(HDC dc) {
    SIZE size{};
    GetTextExtentPoint32A(dc, "Ag", 2, &size);
    return size.cy;
}

int TextWidth(HDC dc, const char* text, int length) {
    SIZE size{};
    GetTextExtentPoint32A(dc, text, length < 0 ? static_cast<int>(std::strlen(text)) : length, &size);
    return size.cx;
}

std::vector<size_t> FindCharacterEdges(const std::string& text) {
    std::vector<size_t> edges{0};
    while (edges.back() < text.size())
        edges.push_back(NextCharacter(text, edges.back()));
    return edges;
}

void DrawLabel(HDC dc, const char* text, const RECT& area, COLORREF color, UINT align, Shorten shorten) {
    const int width = area.right - area.left;
    const bool fits = TextWidth(dc, text) <= width;
    const std::string label = fits ? text : ShortenText(dc, text, width, shorten);
    if (!fits) align = DT_LEFT; // if a small gap remains, it is after the dots
    const COLORREF oldColor = SetTextColor(dc, color);
    const int oldMode = SetBkMode(dc, TRANSPARENT);
    RECT place = area;
    DrawTextA(dc, label.c_str(), -1, &place, DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | align);
    SetBkMode(dc, oldMode);
    SetTextColor(dc, oldColor);
}

} // namespace platform::theme
