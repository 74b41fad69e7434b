#include "widgets/graphs/XYCurvesGraph.h"

namespace Ardel::DataModel::GUIWidgets {

CXYCurvesGraphics::CXYCurvesGraphics(Controls::ICurveViewer& x, Controls::ICurveViewer& y)
    : CPlotGraphics(x.GetYConfig(), y.GetYConfig()), xCurve_(x), yCurve_(y) {
    RedrawOn(x.GetChangedEvent());
    RedrawOn(y.GetChangedEvent());
}

void CXYCurvesGraphics::Plot(Graphics::IDrawSurface& surface) {
    PlotRuns(surface, GetXYLine(xCurve_, yCurve_, GetSize(), positionsCount_), {GetSize(), false},
             style_ == Curve);
}

} // namespace Ardel::DataModel::GUIWidgets
