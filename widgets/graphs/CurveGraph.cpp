#include "widgets/graphs/CurveGraph.h"

namespace Ardel::DataModel::GUIWidgets {

CCurveGraphics::CCurveGraphics(Controls::ICurveViewer& curve)
    : CPlotGraphics(curve.GetXConfig(), curve.GetYConfig()), curve_(curve) {
    RedrawOn(curve.GetChangedEvent());
}

void CCurveGraphics::Plot(Graphics::IDrawSurface& surface) {
    const CPlotArea area = GetArea();
    if (!bars_) {
        constexpr bool connectPoints = true;
        PlotRuns(surface, GetCurveLine(curve_, area, samplesPerPixel_), area, connectPoints);
        return;
    }
    for (const CPlotBar& bar : GetCurveBars(curve_, area, samplesPerPixel_, IsAntiAlias()))
        if (IsAntiAlias())
            surface.DrawSmoothLine(area.GetSmoothPoint(bar.from), area.GetSmoothPoint(bar.to));
        else
            surface.DrawLine(area.GetPixel(bar.from), area.GetPixel(bar.to));
}

bool CCurveGraphics::HitTest(const Core::C2DPoint& point) {
    return IsOnCurve(curve_, GetArea(), bars_, point);
}

} // namespace Ardel::DataModel::GUIWidgets
