// Draws evenly spaced grid lines for one axis or for both. One line is at the parameter's default value.
#pragma once

#include "widgets/controls/CurveViewer.h"
#include "widgets/graphs/GraphGraphics.h"
#include "widgets/graphs/GraphWidget.h"

namespace Ardel::DataModel::GUIWidgets {

// Draws the grid of two axes with three pens: one for main lines, one for subdivisions and one for
// the origins. The axes are kept by reference and must outlive the graphics. They come either from
// CGUIGrid, which owns two separate configurations, or from a curve viewer, as in
// CGUICurveGridViewer. The setters only change what the next Draw reads, so they can be called in
// any order.
class CGridGraphics final : public CZoomedGraphics {
public:
    CGridGraphics(Controls::IParamViewerConfig& x, Controls::IParamViewerConfig& y);
    explicit CGridGraphics(Controls::ICurveViewer& curve)
        : CGridGraphics(curve.GetXConfig(), curve.GetYConfig()) {}

    void SetShowXLines(bool show) { Change(showXLines_, show); } // vertical lines, at positions on the x axis
    void SetShowYLines(bool show) { Change(showYLines_, show); }
    void SetColor(const Graphics::CColor& color) { Change(main_.color, color); }
    void SetPenStyle(int style) { Change(main_.style, style); }
    void SetOriginColor(const Graphics::CColor& color) { Change(origin_.color, color); }
    void SetOriginPenStyle(int style) { Change(origin_.style, style); }
    void SetSubdivColor(const Graphics::CColor& color) { Change(subdivision_.color, color); }
    void SetSubdivPenStyle(int style) { Change(subdivision_.style, style); }
    void SetXSubdivCount(int count) { Change(xSubdivisions_, count); } // between two main lines
    void SetYSubdivCount(int count) { Change(ySubdivisions_, count); }

    void Draw(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion* clip) override;
    bool IsTransparent() const override { return true; }

private:
    struct CPenSettings {
        Graphics::CColor color;
        int style = 0; // see IDrawSurface::SetLineStyle
    };

    bool showXLines_ = true;
    bool showYLines_ = true;
    CPenSettings main_;
    CPenSettings origin_; // for the lines at the default values
    CPenSettings subdivision_;
    int xSubdivisions_ = 0;
    int ySubdivisions_ = 0;
};

// A grid for two parameters that needs no curve. Each axis has its own configuration, which can be
// reached and changed separately.
class CGUIGrid final : public GUI::CLightWidget {
public:
    CGUIGrid(const Objects::IConstParamInfo& x, const Objects::IConstParamInfo& y) : x_(x), y_(y) {}

    Controls::CParamViewerConfig& GetXConfig() { return x_; }
    Controls::CParamViewerConfig& GetYConfig() { return y_; }
    CGridGraphics* GetGraphics() override { return &graphics_; }

private:
    Controls::CParamViewerConfig x_;
    Controls::CParamViewerConfig y_;
    // Must stay below x_ and y_: members are constructed in the order of their declaration, and
    // the constructor of the graphics already fetches events from both axes. In reverse, the
    // graphics stop listening before the axes are destroyed.
    CGridGraphics graphics_{x_, y_};
    CGraphicsConnection connection_{*this};
};

using CGUICurveGridViewer = TGraphWidget<Controls::CCurveViewer, CGridGraphics>;

} // namespace Ardel::DataModel::GUIWidgets
