/*
 * Samples both curves at the same number of positions and plots the pairs of values, again
 * whenever one of the curves changes.
 */
#include "widgets/graphs/XYCurvesGraph.h"

namespace Ardel::DataModel::GUIWidgets {

// Both axes of the plot are y axes, because only the curves' values are shown.
CXYCurvesGraphics::CXYCurvesGraphics(Controls::ICurveViewer& x, Controls::ICurveViewer& y)
    : CPlotGraphics(x.GetYConfig(), y.GetYConfig()), xCurve_(x), yCurve_(y) {
    RedrawOn(x.GetChangedEvent());
    RedrawOn(y.GetChangedEvent());
}

void CXYCurvesGraphics::Plot(Graphics::IDrawSurface& surface) {
    const CPlotArea area{.size = GetSize()};
    const bool connectPoints = style_ == Curve;
    PlotRuns(surface, GetXYLine(xCurve_, yCurve_, area.size, positionsCount_), area, connectPoints);
}

} // namespace Ardel::DataModel::GUIWidgets
