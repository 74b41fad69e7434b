// Plots two curves against each other: the value of one is the x coordinate, the value of the other is y.
#pragma once

#include "gui/light/LightWidget.h"
#include "widgets/graphs/PlotGraphics.h"

namespace Ardel::DataModel::GUIWidgets {

class CXYCurvesGraphics final : public CPlotGraphics {
public:
    enum EGraphStyle { Dots, Curve };

    CXYCurvesGraphics(Controls::ICurveViewer& x, Controls::ICurveViewer& y);

    void SetGraphStyle(EGraphStyle style) { Change(style_, style); }
    EGraphStyle GetGraphStyle() const { return style_; }
    void SetPositionsCount(int count) { Change(positionsCount_, count); } // number of points to plot
    int GetPositionsCount() const { return positionsCount_; }

private:
    void Plot(Graphics::IDrawSurface& surface) override;

    Controls::ICurveViewer& xCurve_;
    Controls::ICurveViewer& yCurve_;
    EGraphStyle style_ = Dots;
    int positionsCount_ = 1024;
};

class CXYCurvesViewer final : public GUI::CLightWidget {
public:
    CXYCurvesViewer(IConstCaptureCurve& x, IConstCaptureCurve& y) : x_(x), y_(y) {}

    Controls::CCurveViewer& GetXViewer() { return x_; }
    Controls::CCurveViewer& GetYViewer() { return y_; }
    CXYCurvesGraphics* GetGraphics() override { return &graphics_; }

private:
    Controls::CCurveViewer x_;
    Controls::CCurveViewer y_;
    CXYCurvesGraphics graphics_{x_, y_};
    CGraphicsConnection connection_{*this};
};

} // namespace Ardel::DataModel::GUIWidgets
