#include "widgets/graphs/PlotGraphics.h"

#include "graphics/Bitmap.h"

#include <algorithm>
#include <cmath>

namespace Ardel::DataModel::GUIWidgets {

using Graphics::IDrawSurface;

namespace {

// DrawSmoothPoints mirrors each coordinate inside its pixel: it draws 5 at 6, 5.25 at 5.75, and 5.75 at 5.25.
// Here, the coordinates are mirrored before, so that each point is drawn at its own place.
void DrawSmoothPointsInPlace(IDrawSurface& surface, std::vector<Graphics::C2DFloatPoint> points) {
    const auto mirror = [](float coordinate) { return 2 * std::ceil(coordinate) - 1 - coordinate; };
    for (Graphics::C2DFloatPoint& point : points)
        point = {mirror(point.x), mirror(point.y)};
    surface.DrawSmoothPoints(points.data(), static_cast<int>(points.size()));
}

} // namespace

void CPlotGraphics::Draw(IDrawSurface& surface, const Graphics::ISimple2DRegion* clip) {
    if (GetSize().width < 1 || GetSize().height < 1) return;
    const Graphics::IBitmap* const target = surface.GetBitmap();
    if (target && target->GetBits()) {
        PlotWithPen(surface);
        return;
    }
    // Anti-aliased lines read the pixels below them. On a surface without direct access to its pixels, that
    // is slow, so the graph is drawn into a transparent bitmap first.
    const Graphics::CDIBBitmap bitmap(GetSize(), 32);
    const Core::C2DRectangle area = GetPaintedArea(clip);
    if (const auto canvas = bitmap.CreateDrawSurface(&surface)) {
        canvas->IntersectClip(area);
        PlotWithPen(*canvas);
    }
    constexpr uint8_t opaque = 255;
    surface.DrawBitmapBlended(bitmap, area.GetCorner(), area.GetCorner(), area.GetSize(), opaque);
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
                             bool connectPoints) const {
    for (const std::vector<CPlotPoint>& run : runs) {
        const int count = static_cast<int>(run.size());
        const bool isLine = connectPoints && count > 1;
        if (antiAlias_) {
            std::vector<Graphics::C2DFloatPoint> points;
            std::transform(run.begin(), run.end(), std::back_inserter(points),
                           [&area](const CPlotPoint& point) { return area.GetSmoothPoint(point); });
            if (isLine)
                surface.DrawSmoothPolyline(points.data(), count);
            else
                DrawSmoothPointsInPlace(surface, points);
        } else {
            std::vector<Core::C2DPoint> points;
            std::transform(run.begin(), run.end(), std::back_inserter(points),
                           [&area](const CPlotPoint& point) { return area.GetPixel(point); });
            if (isLine)
                surface.DrawPolyline(points.data(), count);
            else
                surface.DrawPoints(points.data(), count);
        }
    }
}

} // namespace Ardel::DataModel::GUIWidgets
