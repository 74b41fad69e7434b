// Converts curves to the points and bars that a graph draws.
#pragma once

#include "graphics/DrawSurface.h"
#include "widgets/controls/CurveViewer.h"

#include <vector>

namespace Ardel::DataModel::GUIWidgets {

// A point of a curve, in pixels. It isn't rounded, and may be outside the graph.
struct CPlotPoint {
    double along = 0; // distance from the beginning of the curve's x axis
    double level = 0; // distance from the beginning of its y axis, which shows the curve's value
};

// Places a curve on a widget: x runs to the right and y upwards or, if vertical, x down and y to the right.
struct CPlotArea {
    Core::C2DSize size;
    bool vertical = false;

    int GetLength() const { return vertical ? size.height : size.width; }
    int GetHeight() const { return vertical ? size.width : size.height; }
    Core::C2DPoint GetPixel(const CPlotPoint& point) const;
    Graphics::C2DFloatPoint GetSmoothPoint(const CPlotPoint& point) const;
};

// A run is an uninterrupted part of a line. The next one begins after a gap where the curve has no value.
using CPlotRuns = std::vector<std::vector<CPlotPoint>>;

// Evaluates the curve once for each position on its x axis or, if the axis is continuous, `samplesPerPixel`
// times for each pixel. There are at most 16 samples per pixel. With fewer than two samples in total, the
// result is empty.
CPlotRuns GetCurveLine(const Controls::ICurveViewer& curve, const CPlotArea& area, float samplesPerPixel);

// A bar from the default value to the curve. GetCurveBars omits bars without a length. If `smooth` is true,
// it doesn't align them to whole pixels.
struct CPlotBar {
    CPlotPoint from;
    CPlotPoint to;
};
std::vector<CPlotBar> GetCurveBars(const Controls::ICurveViewer& curve, const CPlotArea& area,
                                   float samplesPerPixel, bool smooth);

// Finds out whether the mouse is over the curve. A line only needs to be hit within about two pixels.
bool IsOnCurve(const Controls::ICurveViewer& curve, const CPlotArea& area, bool bars,
               const Core::C2DPoint& pixel);

// Plots the values of `y` against the values of `x`, at `count` points but not more than a million.
CPlotRuns GetXYLine(const Controls::ICurveViewer& x, const Controls::ICurveViewer& y,
                    const Core::C2DSize& size, int count);

} // namespace Ardel::DataModel::GUIWidgets
