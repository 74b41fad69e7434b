#include "widgets/graphs/CurvePlot.h"

#include "foundation/core/Text.h"
#include "widgets/Rounding.h"

#include <algorithm>

namespace Ardel::DataModel::GUIWidgets {

using Controls::ICurveViewer;
using Controls::Unclamped;
using Core::C2DPoint;
using Graphics::C2DFloatPoint;

namespace {

constexpr int maxSamplesPerPixel = 16;
constexpr int maxXYPoints = 1000000;

// Coordinates are clamped to this: it is far outside every graph, but small enough for the drawing functions.
constexpr double maxDistance = 1e6;

double ToPixels(double position, int length) {
    const double pixels = position * (length - 1);
    return std::isnan(pixels) ? pixels : std::clamp(pixels, -maxDistance, maxDistance);
}

// One sample for each position on the x axis or, if it is continuous, `perPixel` samples for each pixel.
struct CSampling {
    int count = 0;
    double step = 0; // distance between two samples in pixels

    CSampling(const ICurveViewer& curve, int length, float perPixel) {
        const int limit = Core::ToInt32(static_cast<double>(maxSamplesPerPixel) * length);
        const int positions = Core::ToInt32(curve.GetXConfig().GetVisiblePositionsCount());
        const bool isContinuous = positions == -1;
        if (length < 2) return;
        if (!isContinuous) {
            count = std::min(positions, limit);
            step = static_cast<double>(length - 1) / (count - 1);
        } else if (perPixel > 0) {
            perPixel = std::min<float>(perPixel, maxSamplesPerPixel);
            count = Core::ToInt32(static_cast<float>(length) * perPixel + 0.5f);
            step = 1.0 / perPixel;
        }
        if (count < 2) count = 0; // a single sample isn't drawn
    }
};

void AppendPoint(CPlotRuns& runs, const CPlotPoint& point) {
    const bool isGap = std::isnan(point.along) || std::isnan(point.level);
    if (isGap)
        runs.emplace_back();
    else
        runs.back().push_back(point);
}

CPlotRuns RemoveEmptyRuns(CPlotRuns runs) {
    std::erase_if(runs, [](const auto& run) { return run.empty(); });
    return runs;
}

} // namespace

C2DPoint CPlotArea::GetPixel(const CPlotPoint& point) const {
    const int along = static_cast<int>(RoundPosition(point.along));
    const int level = static_cast<int>(RoundPosition(point.level));
    return vertical ? C2DPoint{level, along} : C2DPoint{along, size.height - 1 - level};
}

C2DFloatPoint CPlotArea::GetSmoothPoint(const CPlotPoint& point) const {
    const double x = vertical ? point.level : point.along;
    const double y = vertical ? point.along : size.height - 1 - point.level;
    return {static_cast<float>(x), static_cast<float>(y)};
}

CPlotRuns GetCurveLine(const ICurveViewer& curve, const CPlotArea& area, float samplesPerPixel) {
    CPlotRuns runs(1);
    const double end = area.GetLength() - 1;
    const CSampling sampling(curve, area.GetLength(), samplesPerPixel);
    const auto append = [&](double along) {
        AppendPoint(runs, {along, ToPixels(curve.GetPosition(along / end, Unclamped), area.GetHeight())});
    };
    for (int i = 0; i < sampling.count; ++i)
        append(i * sampling.step);
    // Depending on the distance between the samples, the last one may not reach the end of the graph. For
    // example, with 10 pixels and a sample every 2 pixels, the last sample is at 8, but the end is at 9.
    constexpr double roundingError = 1e-6;
    const double lastSample = (sampling.count - 1) * sampling.step;
    if (sampling.count > 0 && lastSample < end - roundingError) append(end);
    return RemoveEmptyRuns(std::move(runs));
}

std::vector<CPlotBar> GetCurveBars(const ICurveViewer& curve, const CPlotArea& area, float samplesPerPixel,
                                   bool smooth) {
    std::vector<CPlotBar> bars;
    const int length = area.GetLength();
    const CSampling sampling(curve, length, samplesPerPixel);
    const auto differWhenDrawn = [&](double a, double b) {
        return smooth ? a != b : RoundPosition(a) != RoundPosition(b);
    };
    const double base = ToPixels(curve.GetYConfig().GetDefaultPosition(Unclamped), area.GetHeight());
    if (sampling.count == 0 || std::isnan(base)) return bars;
    for (int i = 0; i * sampling.step < length; ++i) {
        // Rounded like the coordinates of the drawn bar (to a float if smooth, otherwise to a whole pixel),
        // so that the curve is evaluated exactly there.
        const double along =
            smooth ? static_cast<float>(i * sampling.step) : RoundPosition(i * sampling.step);
        const double level = ToPixels(curve.GetPosition(along / (length - 1), Unclamped), area.GetHeight());
        if (!std::isnan(level) && differWhenDrawn(level, base))
            bars.push_back({{along, base}, {along, level}});
    }
    return bars;
}

bool IsOnCurve(const ICurveViewer& curve, const CPlotArea& area, bool bars, const C2DPoint& pixel) {
    if (area.GetLength() < 2) return false;
    const double along = area.vertical ? pixel.y : pixel.x;
    const double across = area.vertical ? pixel.x : pixel.y;
    const auto toPixel = [&](double position) { // counted from the top or from the left, like `across`
        return RoundPosition((area.vertical ? position : 1 - position) * (area.GetHeight() - 1));
    };
    const double linePixel = toPixel(curve.GetPosition(along / (area.GetLength() - 1), Unclamped));
    constexpr int toleranceBefore = 2; // above the line or to its left
    constexpr int toleranceAfter = 1;  // intentionally different
    if (!bars) return linePixel - toleranceBefore <= across && across <= linePixel + toleranceAfter;
    // A bar extends from its base to the place where the line would be, which may be on either side.
    const double basePixel = toPixel(curve.GetYConfig().GetDefaultPosition(Unclamped));
    const bool isBeforeBase = across < basePixel;
    return isBeforeBase ? linePixel <= across : across <= linePixel;
}

CPlotRuns GetXYLine(const ICurveViewer& x, const ICurveViewer& y, const Core::C2DSize& size, int count) {
    count = std::min(count, maxXYPoints);
    if (count < 2) return {};
    CPlotRuns runs(1);
    for (int i = 0; i < count; ++i) {
        const double t = static_cast<double>(i) / (count - 1);
        AppendPoint(runs, {ToPixels(x.GetPosition(t, Unclamped), size.width),
                           ToPixels(y.GetPosition(t, Unclamped), size.height)});
    }
    return RemoveEmptyRuns(std::move(runs));
}

} // namespace Ardel::DataModel::GUIWidgets
