/*
 * Samples the surface at a grid of positions and draws squares between neighbouring samples, with
 * a colour at each corner that depends on its height. DrawContent works through the grid column by
 * column and keeps no more than two columns at a time. The colour setters change the gradient that
 * the next drawing uses.
 */
#include "widgets/graphs3d/ColorSurface.h"

#include "platform/drawing/OpenGL.h"
#include "widgets/graphs3d/AxisSteps.h"

#include <cmath>
#include <vector>

namespace Ardel::DataModel::GUIWidgets {

void C3DColorSurface::SetLowColor(const Graphics::CColor& color) {
    gradient_.SetLowColor(color);
    NotifyIfVisible();
}

void C3DColorSurface::SetHighColor(const Graphics::CColor& color) {
    gradient_.SetHighColor(color);
    NotifyIfVisible();
}

void C3DColorSurface::DrawContent() {
    constexpr int countIfContinuous = 128;
    const CAxisSteps x(viewer_.GetXConfig(), countIfContinuous);
    const CAxisSteps y(viewer_.GetYConfig(), countIfContinuous);
    // A square needs two positions on each axis. With a single one, the step may also be infinite,
    // as it is 1 / (count - 1).
    if (x.count < 2 || y.count < 2) return;

    struct CPoint {
        double x, y, height;
        std::array<double, 3> color;
    };
    using CColumn = std::vector<CPoint>;
    const auto getColumn = [&](int column) {
        CColumn points;
        for (int row = 0; row < y.count; ++row) {
            const double atX = x.first + column * x.step;
            const double atY = y.first + row * y.step;
            const double height = viewer_.GetPosition(atX, atY, Controls::Unclamped);
            points.push_back({atX, atY, height, gradient_.GetColorF(height)});
        }
        return points;
    };
    // The corners must be in order around the square, otherwise its edges would cross.
    const auto drawSquare = [&](std::initializer_list<const CPoint*> corners) {
        for (const CPoint* corner : corners)
            if (!std::isfinite(corner->height)) return; // leaves a hole where the surface has no value
        for (const CPoint* corner : corners) {
            const auto [red, green, blue] = corner->color;
            glColor4d(red, green, blue, static_cast<double>(GetOpacity()));
            glVertex3d(corner->x, corner->y, corner->height);
        }
    };

    // The squares are the same in each style: OpenGL draws their corners, their outlines or their
    // areas.
    glPolygonMode(GL_FRONT_AND_BACK, drawStyle_ == Points      ? GL_POINT
                                     : drawStyle_ == WireFrame ? GL_LINE
                                                               : GL_FILL);
    glBegin(GL_QUADS);
    CColumn left = getColumn(0);
    // For example, 128 positions on both axes give 127 * 127 = 16129 squares.
    for (int column = 1; column < x.count; ++column) {
        CColumn right = getColumn(column);
        for (size_t row = 1; row < left.size(); ++row)
            drawSquare({&left[row - 1], &right[row - 1], &right[row], &left[row]});
        // The right side of these squares is the left side of the next ones, so the surface is
        // evaluated only once per position.
        left.swap(right);
    }
    glEnd();
    glPolygonMode(GL_FRONT_AND_BACK, GL_FILL); // the default, which other objects rely on
}

} // namespace Ardel::DataModel::GUIWidgets
