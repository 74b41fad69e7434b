#include "widgets/graphs/Grid.h"

#include "graphics/DrawSurface.h"
#include "widgets/graphs/Scale.h"

namespace Ardel::DataModel::GUIWidgets {

CGridGraphics::CGridGraphics(Controls::IParamViewerConfig& x, Controls::IParamViewerConfig& y)
    : CZoomedGraphics(x, y) {
    RedrawOn(x.GetMappingChangedEvent());
    RedrawOn(y.GetMappingChangedEvent());
}

void CGridGraphics::Draw(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion*) {
    const auto [width, height] = GetSize();
    if (width < 1 || height < 1) return;
    const auto use = [&surface](const CPenSettings& pen) {
        surface.SetColor(pen.color);
        surface.SetLineStyle(pen.style);
    };
    const auto drawColumn = [&, height = height](int x) { surface.DrawLine({x, 0}, {x, height}); };
    const auto drawRow = [&, width = width, bottom = height - 1](int place) {
        surface.DrawLine({0, bottom - place}, {width, bottom - place});
    };

    surface.SaveState();
    surface.SetTransparentBackground(true);
    CGridLines columns;
    if (showXLines_) columns = GetGridLines(GetXAxis(), width, xSubdivisions_);
    for (const CGridLine& line : columns.lines) {
        use(line.isSubdivision ? subdivision_ : main_);
        drawColumn(line.place);
    }
    if (showYLines_) {
        const CGridLines rows = GetGridLines(GetYAxis(), height, ySubdivisions_);
        use(origin_);
        if (rows.origin && GetYAxis().GetVisiblePositionsCount() != 1) drawRow(*rows.origin);
        for (const CGridLine& line : rows.lines) {
            use(line.isSubdivision ? subdivision_ : main_);
            drawRow(line.place);
        }
    }
    use(origin_);
    if (columns.origin) drawColumn(*columns.origin);
    surface.RestoreState();
}

} // namespace Ardel::DataModel::GUIWidgets
