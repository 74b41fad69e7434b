// Curves as points on the pixels of a graph, ready to be joined by lines.
#pragma once

#include "graphics/DrawSurface.h"
#include "widgets/controls/CurveViewer.h"

#include <vector>

namespace Ardel::DataModel::GUIWidgets {

// Pixels from the beginning of each axis; not rounded, and maybe outside the graph.
struct CPlotPoint {
    double along = 0; // the axis that the curve runs over
    double level = 0; // the axis of its values
};

// Where the axes lie on a widget: the curve runs to the right and its values upwards, or, when
// vertical, downwards and to the right.
struct CPlotArea {
    Core::C2DSize size;
    bool vertical = false;

    int GetLength() const { return vertical ? size.height : size.width; }
    int GetHeight() const { return vertical ? size.width : size.height; }
    Core::C2DPoint GetPixel(const CPlotPoint& point) const;
    Graphics::C2DFloatPoint GetSmoothPoint(const CPlotPoint& point) const;
};

// Lines through the points of one run each: a curve is interrupted where it has no value.
using CPlotRuns = std::vector<std::vector<CPlotPoint>>;

// One sample for each position of the x axis, or samplesPerPixel of them (16 at most) where it
// is continuous. Empty for fewer than two samples.
CPlotRuns GetCurveLine(const Controls::ICurveViewer& curve, const CPlotArea& area, float samplesPerPixel);

// Bars from the default value to the curve. Those without a length are left out. Smooth ones
// may stand between the pixels.
struct CPlotBar {
    CPlotPoint from;
    CPlotPoint to;
};
std::vector<CPlotBar> GetCurveBars(const Controls::ICurveViewer& curve, const CPlotArea& area,
                                   float samplesPerPixel, bool smooth);

// Whether a pixel belongs to the curve, with some room around a line.
bool IsOnCurve(const Controls::ICurveViewer& curve, const CPlotArea& area, bool bars,
               const Core::C2DPoint& pixel);

// One curve over another: along is the value of x. A million points at most.
CPlotRuns GetXYLine(const Controls::ICurveViewer& x, const Controls::ICurveViewer& y,
                    const Core::C2DSize& size, int count);

} // namespace Ardel::DataModel::GUIWidgets
