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

void Emit(const CPoint& point) { glVertex3d(point.x, point.y, point.z); }

} // namespace

void C3DXYZCurves::DrawContent() {
    const int count = std::min(pointsCount_, maxPoints);
    if (count < 2) return;
    const auto getInput = [count](const Controls::CCurveViewer& curve, int i) {
        const double first = curve.GetXConfig().GetMinPosition(false);
        return first + (curve.GetXConfig().GetMaxPosition(false) - first) * i / (count - 1);
    };
    std::vector<CPoint> points;
    for (int i = 0; i < count; ++i) {
        const double x = getInput(x_, i);
        const double y = getInput(y_, i);
        points.push_back({x_.GetPosition(x, false), y_.GetPosition(y, false), (x + y) / 2});
    }
    // Where a curve has no value the line is interrupted.
    const auto forEachPiece = [&points](auto draw) {
        for (size_t i = 1; i < points.size(); ++i)
            if (points[i - 1].IsFinite() && points[i].IsFinite()) draw(points[i - 1], points[i]);
    };
    const auto setColor = [this](float opacity) {
        glColor4f(color_.red / 255.0f, color_.green / 255.0f, color_.blue / 255.0f, opacity);
    };

    setColor(GetOpacity());
    glBegin(GL_LINES);
    forEachPiece([](const CPoint& from, const CPoint& to) { Emit(from), Emit(to); });
    glEnd();

    const double x = x_.GetYConfig().GetDefaultPosition(false);
    const double y = y_.GetYConfig().GetDefaultPosition(false);
    if (!std::isfinite(x) || !std::isfinite(y)) return;
    setColor(GetOpacity() / 2);
    glBegin(GL_QUADS);
    forEachPiece([x, y](const CPoint& from, const CPoint& to) {
        Emit({x, y, from.z}), Emit(from), Emit(to), Emit({x, y, to.z});
    });
    glEnd();
}

} // namespace Ardel::DataModel::GUIWidgets
