// Draws a curve as a line, or as bars that start at the default value.
#pragma once

#include "widgets/graphs/GraphWidget.h"
#include "widgets/graphs/PlotGraphics.h"

namespace Ardel::DataModel::GUIWidgets {

class CCurveGraphics final : public CPlotGraphics {
public:
    explicit CCurveGraphics(Controls::ICurveViewer& curve);

    void SetBarGraph(bool bars) { Change(bars_, bars); }
    void SetSampleRate(float samplesPerPixel) { Change(samplesPerPixel_, samplesPerPixel); }

    bool HitTest(const Core::C2DPoint& point) override;

private:
    void Plot(Graphics::IDrawSurface& surface) override;
    CPlotArea GetArea() const { return {GetSize(), curve_.IsVertical()}; }

    Controls::ICurveViewer& curve_;
    bool bars_ = false;
    float samplesPerPixel_ = 1;
};

using CGUICurveViewer = TGraphWidget<Controls::CCurveViewer, CCurveGraphics>;

} // namespace Ardel::DataModel::GUIWidgets
