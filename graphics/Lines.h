// Draws lines and points, with or without anti-aliasing, by calling a plotter that sets single pixels:
//
//     void Set(int x, int y);                 // to the colour of the line
//     void Blend(int x, int y, int coverage); // 1 to 255
//
// The plotter's coordinates are relative to the top left corner of the bitmap or window. Lines can come from
// formulas, so their coordinates may be huge, infinite or NaN.
#pragma once

#include "graphics/DrawSurface.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <cstdlib>
#include <optional>
#include <utility>
#include <vector>

namespace Ardel::Graphics {

// The origin and the clip region of a device context. Before a line is drawn, it is cut at the region's
// bounding box, or slightly outside if it is anti-aliased.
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
    int left = 0, top = 0, right = -1, bottom = -1; // the bounding box, including its last column and row
    std::vector<Core::C2DRectangle> parts;          // empty if the region is the whole box
};

template <typename Number>
struct TSegment {
    Number x0, y0, x1, y1;

    // Shortens the line to its part inside the clip's box, which must not be empty. Returns false if there is
    // no such part. This is the algorithm of Cohen and Sutherland.
    bool Clip(const CDeviceClip& clip) {
        constexpr int Below = 1, Above = 2, Right = 4, Left = 8;
        const auto getOutsideBits = [&](Number x, Number y) {
            const int vertical = y > clip.bottom ? Below : y < clip.top ? Above : 0;
            const int horizontal = x > clip.right ? Right : x < clip.left ? Left : 0;
            return vertical | horizontal;
        };
        // Apart from rounding errors, each end needs at most two cuts, one in x and one in y. The fifth pass
        // checks the fourth cut. Without a limit, rounding errors at a corner could cause an endless loop.
        for (int cuts = 0; cuts <= 4; cuts++) {
            const int first = getOutsideBits(x0, y0), second = getOutsideBits(x1, y1);
            if (!(first | second)) return true;
            if (first & second) return false; // both ends are outside on the same side
            const int outside = first ? first : second;
            Number x, y;
            if (outside & (Below | Above)) {
                y = outside & Below ? clip.bottom : clip.top;
                x = x0 + (y - y0) * (x1 - x0) / (y1 - y0);
            } else {
                x = outside & Right ? clip.right : clip.left;
                y = y0 + (x - x0) * (y1 - y0) / (x1 - x0);
            }
            if (first)
                x0 = x, y0 = y;
            else
                x1 = x, y1 = y;
        }
        return false;
    }
};

// Bresenham's algorithm. The line is one pixel wide, and includes both end points.
template <typename Plotter>
void PlotLine(Plotter&& plotter, const CDeviceClip& clip, const Core::C2DPoint& from,
              const Core::C2DPoint& to) {
    static constexpr int64_t limit = 1 << 30; // so that Clip can multiply two distances
    const auto toDevice = [](int64_t position, int origin) {
        return std::clamp(position + origin, -limit, limit);
    };
    TSegment<int64_t> line{toDevice(from.x, clip.originX), toDevice(from.y, clip.originY),
                           toDevice(to.x, clip.originX), toDevice(to.y, clip.originY)};
    if (clip.IsEmpty() || !line.Clip(clip)) return;
    int x = static_cast<int>(line.x0), y = static_cast<int>(line.y0);
    int lastX = static_cast<int>(line.x1), lastY = static_cast<int>(line.y1);
    // The loop goes to the next x in each step. For a steep line, x and y are therefore exchanged here, and
    // exchanged back whenever a pixel is set.
    const bool steep = std::abs(lastY - y) > std::abs(lastX - x);
    if (steep) std::swap(x, y), std::swap(lastX, lastY);
    if (x > lastX) std::swap(x, lastX), std::swap(y, lastY);
    const int length = lastX - x, rise = std::abs(lastY - y), step = lastY > y ? 1 : -1;
    // `error` spreads the steps in y evenly. For example, for a line from (0, 0) to (10, 3), `length` is 10,
    // `rise` is 3, and y changes after columns 1, 5 and 8.
    for (int error = length / 2; x <= lastX; x++) {
        const int pixelX = steep ? y : x, pixelY = steep ? x : y;
        if (clip.Contains(pixelX, pixelY)) plotter.Set(pixelX, pixelY);
        error -= rise;
        if (error < 0) y += step, error += length;
    }
}

namespace Smooth {

constexpr int Full = 255;

// Beyond any bitmap, yet small enough for a float to hold fractions of a pixel.
constexpr float MaxCoordinate = 1e6f;

template <typename Number>
struct TPixelPosition {
    explicit TPixelPosition(Number position) : pixel(static_cast<int>(position)) {
        if (position < static_cast<Number>(pixel)) pixel--; // static_cast rounds negative positions up
        fraction = position - static_cast<Number>(pixel);
    }
    int pixel;
    Number fraction; // of the distance to the next pixel
};

template <typename Plotter>
void Plot(Plotter& plotter, const CDeviceClip& clip, int x, int y, int coverage) {
    if (coverage > 0 && clip.Contains(x, y)) plotter.Blend(x, y, std::min(coverage, Full));
}

// Returns the visible part of the line in the plotter's coordinates, or nothing. The line is cut a little
// outside the clip, because its ends are drawn paler than the rest.
inline std::optional<TSegment<float>> CutLine(const CDeviceClip& clip, const C2DFloatPoint& from,
                                              const C2DFloatPoint& to) {
    if (clip.IsEmpty() || std::isnan(from.x) || std::isnan(from.y) || std::isnan(to.x) || std::isnan(to.y))
        return {};
    const auto toDevice = [](float position, int origin) {
        return static_cast<double>(
            std::clamp(position + static_cast<float>(origin), -MaxCoordinate, MaxCoordinate));
    };
    TSegment<double> line{toDevice(from.x, clip.originX), toDevice(from.y, clip.originY),
                          toDevice(to.x, clip.originX), toDevice(to.y, clip.originY)};
    if (!line.Clip({clip.left - 2, clip.top - 2, clip.right + 2, clip.bottom + 2})) return {};
    return TSegment<float>{static_cast<float>(line.x0), static_cast<float>(line.y0),
                           static_cast<float>(line.x1), static_cast<float>(line.y1)};
}

// Draws a line from left to right that isn't steep. In each column, up to two pixels share its colour.
// `blend` and `set` are called with the column and the row of a pixel, and `blend` also with its coverage.
template <typename Blend, typename Set>
inline void PlotFlatLine(const TSegment<float>& line, Blend blend, Set set) {
    const float dx = line.x1 - line.x0, dy = line.y1 - line.y0;
    const float gradient = dx == 0 ? 0 : dy / dx;

    // The line may cover only a part of the first and the last column. For example, from x = 0.2 to x = 9.7,
    // it covers 0.3 of column 0, which ends at 0.5, and 0.2 of column 10, which begins at 9.5.
    const TPixelPosition<float> first(line.x0 + 0.5f), last(line.x1 + 0.5f);
    const auto plotEnd = [&](int column, float y, float covered) {
        const TPixelPosition<float> row(y);
        blend(column, row.pixel, static_cast<int>(Full * (1 - row.fraction) * covered));
        blend(column, row.pixel + 1, static_cast<int>(Full * row.fraction * covered));
    };
    const float firstY = (static_cast<float>(first.pixel) - line.x0) * gradient + line.y0;
    const float lastY = (static_cast<float>(last.pixel) - line.x1) * gradient + line.y1;
    plotEnd(first.pixel, firstY, 1 - first.fraction);
    plotEnd(last.pixel, lastY, last.fraction);

    constexpr float negligible = 1.0f / Full; // smaller differences don't change the coverage of a pixel
    const bool isLevel = std::abs(dy) < negligible;
    if (isLevel) {
        const int row = TPixelPosition<float>(line.y0 + 0.5f).pixel;
        const bool coversOnlyThisRow = std::abs(line.y0 - static_cast<float>(row)) < negligible;
        if (coversOnlyThisRow) {
            for (int column = first.pixel + 1; column < last.pixel; column++)
                set(column, row);
            return;
        }
    }
    // A line that is almost level is drawn as if it were exactly level.
    const double step = isLevel ? 0 : static_cast<double>(gradient);
    double y = static_cast<double>(isLevel ? line.y0 : firstY) + step;
    for (int column = first.pixel + 1; column < last.pixel; column++, y += step) {
        const TPixelPosition<double> row(y);
        const int below = static_cast<int>(Full * row.fraction);
        blend(column, row.pixel + 1, below);
        blend(column, row.pixel, Full - below);
    }
}

} // namespace Smooth

// Xiaolin Wu's algorithm: in each column (or each row of a steep line), two pixels share the line's colour.
template <typename Plotter>
void PlotSmoothLine(Plotter&& plotter, const CDeviceClip& clip, const C2DFloatPoint& from,
                    const C2DFloatPoint& to) {
    const auto visible = Smooth::CutLine(clip, from, to);
    if (!visible) return;
    float x0 = visible->x0, y0 = visible->y0, x1 = visible->x1, y1 = visible->y1;
    // A steep line is drawn like a flat one, with x and y exchanged.
    const bool steep = std::abs(y1 - y0) > std::abs(x1 - x0);
    if (steep) std::swap(x0, y0), std::swap(x1, y1);
    if (x0 > x1) std::swap(x0, x1), std::swap(y0, y1);
    const auto blend = [&](int x, int y, int coverage) {
        Smooth::Plot(plotter, clip, steep ? y : x, steep ? x : y, coverage);
    };
    const auto set = [&](int x, int y) {
        if (steep) std::swap(x, y);
        if (clip.Contains(x, y)) plotter.Set(x, y);
    };
    Smooth::PlotFlatLine({x0, y0, x1, y1}, blend, set);
}

// Divides the colour among four pixels. Unlike in PlotSmoothLine, the pixel that is farther from the point
// gets the larger share: at x = 5.25, column 5 gets a quarter, and column 6 the rest. So the point (5, 7)
// colours only the pixel (6, 8).
template <typename Plotter>
void PlotSmoothPoint(Plotter&& plotter, const CDeviceClip& clip, const C2DFloatPoint& point) {
    using namespace Smooth;
    const float x = point.x + static_cast<float>(clip.originX);
    const float y = point.y + static_cast<float>(clip.originY);
    if (!(std::abs(x) < MaxCoordinate && std::abs(y) < MaxCoordinate)) return;
    const TPixelPosition<float> column(x), row(y);
    const float leftShare = column.fraction, rightShare = 1 - leftShare;
    const float upperShare = row.fraction, lowerShare = 1 - upperShare;
    const auto plot = [&](int dx, int dy, float share) {
        Plot(plotter, clip, column.pixel + dx, row.pixel + dy, static_cast<int>(share));
    };
    // Float products are rounded, so another order of the factors could change a pixel's coverage by 1.
    plot(0, 0, Full * upperShare * leftShare);
    plot(1, 0, rightShare * Full * upperShare);
    plot(0, 1, lowerShare * Full * leftShare);
    plot(1, 1, lowerShare * rightShare * Full);
}

} // namespace Ardel::Graphics
