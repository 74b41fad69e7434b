#include "widgets/graphs/CurvePlot.h"

#include "foundation/core/Text.h"
#include "widgets/Rounding.h"

#include <algorithm>

namespace Ardel::DataModel::GUIWidgets {

using Controls::ICurveViewer;
using Core::C2DPoint;
using Graphics::C2DFloatPoint;

namespace {

constexpr int maxSamplesPerPixel = 16;
constexpr int maxXYPoints = 1000000;

// Far outside every graph, and still a coordinate that can be drawn to.
constexpr double farAway = 1e6;

double ToPixels(double position, int length) {
    const double pixels = position * (length - 1);
    return std::isnan(pixels) ? pixels : std::clamp(pixels, -farAway, farAway);
}

// Where a curve is evaluated: at so many samples, one step of pixels apart.
struct CSampling {
    int count = 0;
    double step = 0;

    CSampling(const ICurveViewer& curve, int length, float perPixel) {
        const int limit = Core::ToInt32(static_cast<double>(maxSamplesPerPixel) * length);
        const int positions = Core::ToInt32(curve.GetXConfig().GetVisiblePositionsCount());
        if (length < 2) return;
        if (positions != -1) {
            count = std::min(positions, limit);
            step = static_cast<double>(length - 1) / (count - 1);
        } else if (perPixel > 0) {
            perPixel = std::min<float>(perPixel, maxSamplesPerPixel);
            count = Core::ToInt32(static_cast<float>(length) * perPixel + 0.5f);
            step = 1.0 / perPixel;
        }
        if (count < 2) count = 0;
    }
};

void Append(CPlotRuns& runs, const CPlotPoint& point) {
    if (std::isnan(point.along) || std::isnan(point.level))
        runs.emplace_back();
    else
        runs.back().push_back(point);
}

// Without the empty runs that gaps leave.
CPlotRuns Finish(CPlotRuns runs) {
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
        Append(runs, {along, ToPixels(curve.GetPosition(along / end, false), area.GetHeight())});
    };
    for (int i = 0; i < sampling.count; ++i)
        append(i * sampling.step);
    // Samples further apart than the pixels may stop short of the last one.
    constexpr double inexact = 1e-6;
    if (sampling.count > 0 && (sampling.count - 1) * sampling.step < end - inexact) append(end);
    return Finish(std::move(runs));
}

std::vector<CPlotBar> GetCurveBars(const ICurveViewer& curve, const CPlotArea& area, float samplesPerPixel,
                                   bool smooth) {
    std::vector<CPlotBar> bars;
    const int length = area.GetLength();
    const CSampling sampling(curve, length, samplesPerPixel);
    const auto differ = [&](double a, double b) {
        return smooth ? a != b : RoundPosition(a) != RoundPosition(b);
    };
    const double base = ToPixels(curve.GetYConfig().GetDefaultPosition(false), area.GetHeight());
    if (sampling.count == 0 || std::isnan(base)) return bars;
    for (int i = 0; i * sampling.step < length; ++i) {
        const double along =
            smooth ? static_cast<float>(i * sampling.step) : RoundPosition(i * sampling.step);
        const double level = ToPixels(curve.GetPosition(along / (length - 1), false), area.GetHeight());
        if (!std::isnan(level) && differ(level, base)) bars.push_back({{along, base}, {along, level}});
    }
    return bars;
}

bool IsOnCurve(const ICurveViewer& curve, const CPlotArea& area, bool bars, const C2DPoint& pixel) {
    if (area.GetLength() < 2) return false;
    const double along = area.vertical ? pixel.y : pixel.x;
    const double across = area.vertical ? pixel.x : pixel.y;
    const auto toPixel = [&](double position) {
        return RoundPosition((area.vertical ? position : 1 - position) * (area.GetHeight() - 1));
    };
    const double at = toPixel(curve.GetPosition(along / (area.GetLength() - 1), false));
    if (!bars) return at - 2 <= across && across < at + 2;
    const double base = toPixel(curve.GetYConfig().GetDefaultPosition(false));
    return across < base ? across >= at : across <= at;
}

CPlotRuns GetXYLine(const ICurveViewer& x, const ICurveViewer& y, const Core::C2DSize& size, int count) {
    CPlotRuns runs(1);
    count = std::min(count, maxXYPoints);
    for (int i = 0; count > 1 && i < count; ++i) {
        const double t = static_cast<double>(i) / (count - 1);
        Append(runs, {ToPixels(x.GetPosition(t, false), size.width),
                      ToPixels(y.GetPosition(t, false), size.height)});
    }
    return Finish(std::move(runs));
}

} // namespace Ardel::DataModel::GUIWidgets
