// Lines and points, plain and smooth, on whatever sets single pixels:
//
//     void Set(int x, int y);                 // to the colour of the line
//     void Blend(int x, int y, int coverage); // 1 to 255
//
// All coordinates count from the top left corner of the bitmap or window. What comes from curves
// and formulas may be far off, infinite or not a number.
#pragma once

#include "graphics/DrawSurface.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <cstdlib>
#include <utility>
#include <vector>

namespace Ardel::Graphics {

// Where a device context lets one draw, and where its origin lies. Lines take their shape from the box
// around it.
struct CDeviceClip {
    explicit CDeviceClip(HDC dc);
    CDeviceClip(int left, int top, int right, int bottom)
        : left(left), top(top), right(right), bottom(bottom) {}

    bool IsEmpty() const { return left > right || top > bottom; }
    bool Contains(int x, int y) const {
        if (x < left || x > right || y < top || y > bottom) return false;
        return parts.empty() ||
               std::any_of(parts.begin(), parts.end(), [x, y](const Core::C2DRectangle& part) {
                   return part.Contains({x, y});
               });
    }

    int originX = 0, originY = 0;
    int left = 0, top = 0, right = -1, bottom = -1; // the last column and row are inside
    std::vector<Core::C2DRectangle> parts;          // none: the whole box
};

template <typename Number>
struct TSegment {
    Number x0, y0, x1, y1;

    // Cuts off what lies outside; false when nothing is left. The clip must not be empty.
    bool Clip(const CDeviceClip& clip) {
        const auto code = [&](Number x, Number y) {
            return (y > clip.bottom ? 1
                    : y < clip.top  ? 2
                                    : 0) |
                   (x > clip.right  ? 4
                    : x < clip.left ? 8
                                    : 0);
        };
        // Four cuts are enough; rounding at a corner could go on for ever.
        for (int cuts = 0; cuts <= 4; cuts++) {
            const int first = code(x0, y0), second = code(x1, y1);
            if (!(first | second)) return true;
            if (first & second) return false;
            const int outside = first ? first : second;
            Number x, y;
            if (outside & 3) {
                y = outside & 1 ? clip.bottom : clip.top;
                x = x0 + (y - y0) * (x1 - x0) / (y1 - y0);
            } else {
                x = outside & 4 ? clip.right : clip.left;
                y = y0 + (x - x0) * (y1 - y0) / (x1 - x0);
            }
            (first ? x0 : x1) = x;
            (first ? y0 : y1) = y;
        }
        return false;
    }
};

// One pixel wide, both ends included.
template <typename Plotter>
void PlotLine(Plotter&& plotter, const CDeviceClip& clip, const Core::C2DPoint& from,
              const Core::C2DPoint& to) {
    static constexpr int64_t most = 1 << 30; // products of two distances fit
    const auto device = [](int64_t place, int origin) { return std::clamp(place + origin, -most, most); };
    TSegment<int64_t> line{device(from.x, clip.originX), device(from.y, clip.originY),
                           device(to.x, clip.originX), device(to.y, clip.originY)};
    if (clip.IsEmpty() || !line.Clip(clip)) return;
    int x = static_cast<int>(line.x0), y = static_cast<int>(line.y0);
    int lastX = static_cast<int>(line.x1), lastY = static_cast<int>(line.y1);
    const bool steep = std::abs(lastY - y) > std::abs(lastX - x);
    if (steep) std::swap(x, y), std::swap(lastX, lastY);
    if (x > lastX) std::swap(x, lastX), std::swap(y, lastY);
    const int length = lastX - x, rise = std::abs(lastY - y), step = lastY > y ? 1 : -1;
    for (int error = length / 2; x <= lastX; x++) {
        if (steep ? clip.Contains(y, x) : clip.Contains(x, y)) steep ? plotter.Set(y, x) : plotter.Set(x, y);
        error -= rise;
        if (error < 0) y += step, error += length;
    }
}

namespace Smooth {

constexpr int Full = 255;

// Far beyond any bitmap, yet with a fraction left.
constexpr float MostDistance = 1e6f;

// A place as a pixel and the way to the next one.
template <typename Number>
struct TPlace {
    explicit TPlace(Number place) : pixel(static_cast<int>(place)) {
        if (place < static_cast<Number>(pixel)) pixel--;
        fraction = place - static_cast<Number>(pixel);
    }
    int pixel;
    Number fraction;
};

template <typename Plotter>
void Plot(Plotter& plotter, const CDeviceClip& clip, int x, int y, int coverage) {
    if (coverage > 0 && clip.Contains(x, y)) plotter.Blend(x, y, std::min(coverage, Full));
}

} // namespace Smooth

// Xiaolin Wu's algorithm: each column (row, when steep) shares its colour between two pixels.
template <typename Plotter>
void PlotSmoothLine(Plotter&& plotter, const CDeviceClip& clip, const C2DFloatPoint& from,
                    const C2DFloatPoint& to) {
    using namespace Smooth;
    if (clip.IsEmpty() || std::isnan(from.x) || std::isnan(from.y) || std::isnan(to.x) || std::isnan(to.y))
        return;
    const auto device = [](float place, int origin) {
        return static_cast<double>(
            std::clamp(place + static_cast<float>(origin), -MostDistance, MostDistance));
    };
    TSegment<double> line{device(from.x, clip.originX), device(from.y, clip.originY),
                          device(to.x, clip.originX), device(to.y, clip.originY)};
    // A little outside, so that the cut is not drawn as an end.
    if (!line.Clip({clip.left - 2, clip.top - 2, clip.right + 2, clip.bottom + 2})) return;
    float x0 = static_cast<float>(line.x0), y0 = static_cast<float>(line.y0);
    float x1 = static_cast<float>(line.x1), y1 = static_cast<float>(line.y1);
    const bool steep = std::abs(y1 - y0) > std::abs(x1 - x0);
    if (steep) std::swap(x0, y0), std::swap(x1, y1);
    if (x0 > x1) std::swap(x0, x1), std::swap(y0, y1);
    const float dx = x1 - x0, dy = y1 - y0;
    const float gradient = dx == 0 ? 0 : dy / dx;

    const auto plot = [&](int x, int y, int coverage) {
        steep ? Plot(plotter, clip, y, x, coverage) : Plot(plotter, clip, x, y, coverage);
    };
    // An end covers its pixel as far as the line reaches into it.
    const auto plotEnd = [&](int x, float y, float reach) {
        const TPlace<float> place(y);
        plot(x, place.pixel, static_cast<int>(Full * (1 - place.fraction) * reach));
        plot(x, place.pixel + 1, static_cast<int>(Full * place.fraction * reach));
    };
    const TPlace<float> first(x0 + 0.5f), last(x1 + 0.5f);
    const float firstY = (static_cast<float>(first.pixel) - x0) * gradient + y0;
    plotEnd(first.pixel, firstY, 1 - first.fraction);
    plotEnd(last.pixel, (static_cast<float>(last.pixel) - x1) * gradient + y1, last.fraction);

    const auto plotMiddle = [&](int x, double y) {
        const TPlace<double> place(y);
        const int below = static_cast<int>(Full * place.fraction);
        plot(x, place.pixel + 1, below);
        plot(x, place.pixel, Full - below);
    };
    constexpr float level = 1.0f / Full;
    if (std::abs(dy) >= level) {
        double y = static_cast<double>(firstY) + static_cast<double>(gradient);
        for (int x = first.pixel + 1; x < last.pixel; x++, y += static_cast<double>(gradient))
            plotMiddle(x, y);
        return;
    }
    const int row = TPlace<float>(y0 + 0.5f).pixel;
    const bool inOneRow = std::abs(y0 - static_cast<float>(row)) < level;
    for (int x = first.pixel + 1; x < last.pixel; x++) {
        if (!inOneRow)
            plotMiddle(x, static_cast<double>(y0));
        else if (steep ? clip.Contains(row, x) : clip.Contains(x, row))
            steep ? plotter.Set(row, x) : plotter.Set(x, row);
    }
}

template <typename Plotter>
void PlotSmoothPoint(Plotter&& plotter, const CDeviceClip& clip, const C2DFloatPoint& point) {
    using namespace Smooth;
    const float x = point.x + static_cast<float>(clip.originX);
    const float y = point.y + static_cast<float>(clip.originY);
    if (!(std::abs(x) < MostDistance && std::abs(y) < MostDistance)) return;
    const TPlace<float> column(x), row(y);
    const float right = 1 - column.fraction, below = 1 - row.fraction;
    const auto plot = [&](int dx, int dy, float share) {
        Plot(plotter, clip, column.pixel + dx, row.pixel + dy, static_cast<int>(share));
    };
    plot(0, 0, Full * row.fraction * column.fraction);
    plot(1, 0, right * Full * row.fraction);
    plot(0, 1, below * Full * column.fraction);
    plot(1, 1, below * right * Full);
}

} // namespace Ardel::Graphics
