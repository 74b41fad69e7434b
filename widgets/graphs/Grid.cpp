/*
 * Draws the grid from scratch on each call: both axes supply pixel distances for their lines and
 * origin, and Draw turns these into columns over the full height and rows over the full width.
 * Nothing is cached, so the present size, mapping and settings apply each time. The constructor
 * has the graphics redrawn when the mapping of either axis changes.
 */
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
    const int width = GetSize().width, height = GetSize().height;
    if (width < 1 || height < 1) return;
    const auto selectPen = [&surface](const CPenSettings& pen) {
        surface.SetColor(pen.color);
        surface.SetLineStyle(pen.style);
    };
    const auto drawLines = [&](const CGridLines& grid, const auto& drawAt) {
        for (const CGridLine& line : grid.lines) {
            selectPen(line.isSubdivision ? subdivision_ : main_);
            drawAt(line.pixel);
        }
    };
    const auto drawColumn = [&](int x) { surface.DrawLine({x, 0}, {x, height}); };
    const auto drawRow = [&](int distanceFromBottom) {
        // Rows are counted from the bottom, but the surface counts from the top: with a height of
        // 100, distance 0 is y = 99 and distance 99 is y = 0.
        const int y = height - 1 - distanceFromBottom;
        surface.DrawLine({0, y}, {width, y});
    };

    surface.SaveState();
    surface.SetTransparentBackground(true);
    CGridLines columns, rows;
    if (showXLines_) columns = GetGridLines(GetXAxis(), width, xSubdivisions_);
    if (showYLines_) rows = GetGridLines(GetYAxis(), height, ySubdivisions_);
    // Later lines cover earlier ones: other columns, the origin's row, other rows, the origin's column.
    drawLines(columns, drawColumn);
    selectPen(origin_);
    // Unlike its x counterpart, this line is omitted if the axis has only one position.
    if (rows.origin && GetYAxis().GetVisiblePositionsCount() != 1) drawRow(*rows.origin);
    drawLines(rows, drawRow);
    // Selected again, because drawing the rows may have left another pen set.
    selectPen(origin_);
    if (columns.origin) drawColumn(*columns.origin);
    surface.RestoreState();
}

} // namespace Ardel::DataModel::GUIWidgets
