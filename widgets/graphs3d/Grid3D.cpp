#include "widgets/graphs3d/Grid3D.h"

#include "platform/drawing/OpenGL.h"
#include "widgets/graphs3d/AxisSteps.h"

#include <cmath>
#include <vector>

namespace Ardel::DataModel::GUIWidgets {

namespace {

struct CAxis {
    double first, last;
    double origin;
    std::vector<double> lines; // in whole steps from the origin

    explicit CAxis(const Controls::IParamViewerConfig& axis)
        : first(axis.GetMinPosition(false)), last(axis.GetMaxPosition(false)),
          origin(axis.GetDefaultPosition(false)) {
        const CAxisSteps steps(axis, 11);
        if (steps.count < 2 || !std::isfinite(first + last + origin)) return;
        const double step = std::max(steps.step, (last - first) / (CAxisSteps::Most - 1));
        // A quarter of a step makes up for inexact sums.
        const double end = std::floor((last - origin) / step + 0.25);
        for (double i = std::ceil((first - origin) / step - 0.25); i <= end; ++i)
            lines.push_back(origin + i * step);
    }
};

} // namespace

void C3DGrid::DrawContent() {
    const CAxis axes[]{CAxis(x_), CAxis(y_), CAxis(z_)};
    for (const CAxis& axis : axes)
        if (axis.lines.empty()) return;

    glColor4f(color_.red / 255.0f, color_.green / 255.0f, color_.blue / 255.0f, GetOpacity());
    glBegin(GL_LINES);
    // Through each step of an axis goes one line along each of the two others.
    for (int axis = 0; axis < 3; ++axis)
        for (const int along : {(axis + 1) % 3, (axis + 2) % 3})
            for (const double line : axes[axis].lines) {
                double point[]{axes[0].origin, axes[1].origin, axes[2].origin};
                point[axis] = line;
                point[along] = axes[along].first;
                glVertex3dv(point);
                point[along] = axes[along].last;
                glVertex3dv(point);
            }
    glEnd();
}

} // namespace Ardel::DataModel::GUIWidgets
