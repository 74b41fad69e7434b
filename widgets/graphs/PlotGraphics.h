// Base class of the graphs that draw curves with a pen.
#pragma once

#include "widgets/graphs/CurvePlot.h"
#include "widgets/graphs/GraphGraphics.h"

namespace Ardel::DataModel::GUIWidgets {

class CPlotGraphics : public CZoomedGraphics {
public:
    void SetColor(const Graphics::CColor& color) { Change(color_, color); }
    void SetPenStyle(int style) { Change(penStyle_, style); } // see IDrawSurface::SetLineStyle
    void SetAntiAlias(bool on) { Change(antiAlias_, on); }
    bool IsAntiAlias() const { return antiAlias_; }

    void Draw(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion* clip) override;
    bool IsTransparent() const override { return true; }

protected:
    using CZoomedGraphics::CZoomedGraphics;

    virtual void Plot(Graphics::IDrawSurface& surface) = 0; // called with the pen's colour and style set
    void PlotRuns(Graphics::IDrawSurface& surface, const CPlotRuns& runs, const CPlotArea& area,
                  bool connectPoints) const;

private:
    void PlotWithPen(Graphics::IDrawSurface& surface);

    Graphics::CColor color_;
    int penStyle_ = 0;
    bool antiAlias_ = false;
};

} // namespace Ardel::DataModel::GUIWidgets
