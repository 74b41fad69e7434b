#include "widgets/graphs3d/XYZCurves.h"

#include "platform/drawing/OpenGL.h"

#include <algorithm>
#include <cmath>
#include <vector>

namespace Ardel::DataModel::GUIWidgets {

namespace {

constexpr int maxPoints = 1000000;

struct CPoint {
    double x, y, z;
    bool IsFinite() const { return std::isfinite(x) && std::isfinite(y) && std::isfinite(z); }
};

void AddVertex(const CPoint& point) { glVertex3d(point.x, point.y, point.z); }

// In each point, x and y are the values of the two curves, as positions. z is the mean of their inputs.
std::vector<CPoint> SampleCurves(const Controls::CCurveViewer& x, const Controls::CCurveViewer& y,
                                 int count) {
    const auto getInput = [count](const Controls::CCurveViewer& curve, int i) {
        const double first = curve.GetXConfig().GetMinPosition(Controls::Unclamped);
        return first + (curve.GetXConfig().GetMaxPosition(Controls::Unclamped) - first) * i / (count - 1);
    };
    std::vector<CPoint> points;
    for (int i = 0; i < count; ++i) {
        const double xInput = getInput(x, i);
        const double yInput = getInput(y, i);
        const double z = (xInput + yInput) / 2; // the inputs differ if the curves are zoomed differently
        points.push_back(
            {x.GetPosition(xInput, Controls::Unclamped), y.GetPosition(yInput, Controls::Unclamped), z});
    }
    return points;
}

} // namespace

void C3DXYZCurves::DrawContent() {
    const int count = std::min(pointsCount_, maxPoints);
    if (count < 2) return;
    const std::vector<CPoint> points = SampleCurves(x_, y_, count);
    // The line is interrupted where one of the curves has no value.
    const auto forEachPiece = [&points](auto draw) {
        for (size_t i = 1; i < points.size(); ++i)
            if (points[i - 1].IsFinite() && points[i].IsFinite()) draw(points[i - 1], points[i]);
    };
    const auto setColor = [this](float opacity) {
        glColor4f(color_.red / 255.0f, color_.green / 255.0f, color_.blue / 255.0f, opacity);
    };

    setColor(GetOpacity());
    glBegin(GL_LINES);
    forEachPiece([](const CPoint& from, const CPoint& to) { AddVertex(from), AddVertex(to); });
    glEnd();

    // A translucent surface connects the curve with the line where both values have their defaults.
    const double defaultX = x_.GetYConfig().GetDefaultPosition(Controls::Unclamped);
    const double defaultY = y_.GetYConfig().GetDefaultPosition(Controls::Unclamped);
    if (!std::isfinite(defaultX) || !std::isfinite(defaultY)) return;
    setColor(GetOpacity() / 2);
    glBegin(GL_QUADS);
    forEachPiece([defaultX, defaultY](const CPoint& from, const CPoint& to) {
        AddVertex({defaultX, defaultY, from.z});
        AddVertex(from);
        AddVertex(to);
        AddVertex({defaultX, defaultY, to.z});
    });
    glEnd();
}

} // namespace Ardel::DataModel::GUIWidgets
