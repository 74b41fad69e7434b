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
        // Four cuts are enough, and the fifth pass checks the last one. Without a limit, rounding errors at a
        // corner could cause an endless loop.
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

} // namespace Smooth

// Xiaolin Wu's algorithm: in each column (or each row of a steep line), two pixels share the line's colour.
template <typename Plotter>
void PlotSmoothLine(Plotter&& plotter, const CDeviceClip& clip, const C2DFloatPoint& from,
                    const C2DFloatPoint& to) {
    using namespace Smooth;
    if (clip.IsEmpty() || std::isnan(from.x) || std::isnan(from.y) || std::isnan(to.x) || std::isnan(to.y))
        return;
    const auto toDevice = [](float position, int origin) {
        return static_cast<double>(
            std::clamp(position + static_cast<float>(origin), -MaxCoordinate, MaxCoordinate));
    };
    TSegment<double> line{toDevice(from.x, clip.originX), toDevice(from.y, clip.originY),
                          toDevice(to.x, clip.originX), toDevice(to.y, clip.originY)};
    // The line is cut a little outside the clip, since its ends are drawn paler than the rest.
    if (!line.Clip({clip.left - 2, clip.top - 2, clip.right + 2, clip.bottom + 2})) return;
    float x0 = static_cast<float>(line.x0), y0 = static_cast<float>(line.y0);
    float x1 = static_cast<float>(line.x1), y1 = static_cast<float>(line.y1);
    const bool steep = std::abs(y1 - y0) > std::abs(x1 - x0);
    if (steep) std::swap(x0, y0), std::swap(x1, y1); // as in PlotLine
    if (x0 > x1) std::swap(x0, x1), std::swap(y0, y1);
    const float dx = x1 - x0, dy = y1 - y0;
    const float gradient = dx == 0 ? 0 : dy / dx;

    const auto plot = [&](int x, int y, int coverage) {
        Plot(plotter, clip, steep ? y : x, steep ? x : y, coverage);
    };
    // `reach` is how far the line extends into the end pixel, from 0 to 1.
    const auto plotEnd = [&](int x, float y, float reach) {
        const TPixelPosition<float> position(y);
        plot(x, position.pixel, static_cast<int>(Full * (1 - position.fraction) * reach));
        plot(x, position.pixel + 1, static_cast<int>(Full * position.fraction * reach));
    };
    const TPixelPosition<float> first(x0 + 0.5f), last(x1 + 0.5f); // the nearest pixels
    const float firstY = (static_cast<float>(first.pixel) - x0) * gradient + y0;
    plotEnd(first.pixel, firstY, 1 - first.fraction);
    plotEnd(last.pixel, (static_cast<float>(last.pixel) - x1) * gradient + y1, last.fraction);

    const auto plotMiddle = [&](int x, double y) {
        const TPixelPosition<double> position(y);
        const int below = static_cast<int>(Full * position.fraction);
        plot(x, position.pixel + 1, below);
        plot(x, position.pixel, Full - below);
    };
    constexpr float level = 1.0f / Full; // smaller differences don't change the coverage of a pixel
    if (std::abs(dy) >= level) {
        double y = static_cast<double>(firstY) + static_cast<double>(gradient);
        for (int x = first.pixel + 1; x < last.pixel; x++, y += static_cast<double>(gradient))
            plotMiddle(x, y);
        return;
    }
    // The line is almost parallel to an axis, so all pixels between its ends are drawn at y0. If y0 is almost
    // a whole number, the line covers only one row.
    const int row = TPixelPosition<float>(y0 + 0.5f).pixel;
    const bool inOneRow = std::abs(y0 - static_cast<float>(row)) < level;
    for (int x = first.pixel + 1; x < last.pixel; x++) {
        const int pixelX = steep ? row : x, pixelY = steep ? x : row;
        if (!inOneRow)
            plotMiddle(x, static_cast<double>(y0));
        else if (clip.Contains(pixelX, pixelY))
            plotter.Set(pixelX, pixelY);
    }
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
    plot(0, 0, Full * upperShare * leftShare);
    plot(1, 0, rightShare * Full * upperShare);
    plot(0, 1, lowerShare * Full * leftShare);
    plot(1, 1, lowerShare * rightShare * Full);
}

} // namespace Ardel::Graphics
