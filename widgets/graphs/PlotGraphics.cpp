#include "widgets/graphs/PlotGraphics.h"

#include "graphics/Bitmap.h"

#include <algorithm>

namespace Ardel::DataModel::GUIWidgets {

using Graphics::IDrawSurface;

// Lines are quick, and smooth, only on pixels in reach. For other surfaces they are plotted aside
// and laid over.
void CPlotGraphics::Draw(IDrawSurface& surface, const Graphics::ISimple2DRegion* clip) {
    if (GetSize().width < 1 || GetSize().height < 1) return;
    const Graphics::IBitmap* const target = surface.GetBitmap();
    if (target && target->GetBits()) {
        PlotWithPen(surface);
        return;
    }
    const Graphics::CDIBBitmap aside(GetSize(), 32);
    const Core::C2DRectangle area = GetPaintedArea(clip);
    if (const auto canvas = aside.CreateDrawSurface(&surface)) {
        canvas->IntersectClip(area);
        PlotWithPen(*canvas);
    }
    surface.DrawBitmapBlended(aside, area.GetCorner(), area.GetCorner(), area.GetSize(), 255);
}

void CPlotGraphics::PlotWithPen(IDrawSurface& surface) {
    surface.SaveState();
    surface.SetTransparentBackground(true);
    surface.SetColor(color_);
    surface.SetLineStyle(penStyle_);
    Plot(surface);
    surface.RestoreState();
}

void CPlotGraphics::PlotRuns(IDrawSurface& surface, const CPlotRuns& runs, const CPlotArea& area,
                             bool joined) const {
    for (const std::vector<CPlotPoint>& run : runs) {
        const int count = static_cast<int>(run.size());
        const bool line = joined && count > 1;
        if (antiAlias_) {
            std::vector<Graphics::C2DFloatPoint> points;
            std::transform(run.begin(), run.end(), std::back_inserter(points),
                           [&area](const CPlotPoint& point) { return area.GetSmoothPoint(point); });
            line ? surface.DrawSmoothPolyline(points.data(), count)
                 : surface.DrawSmoothPoints(points.data(), count);
        } else {
            std::vector<Core::C2DPoint> points;
            std::transform(run.begin(), run.end(), std::back_inserter(points),
                           [&area](const CPlotPoint& point) { return area.GetPixel(point); });
            line ? surface.DrawPolyline(points.data(), count) : surface.DrawPoints(points.data(), count);
        }
    }
}

} // namespace Ardel::DataModel::GUIWidgets
