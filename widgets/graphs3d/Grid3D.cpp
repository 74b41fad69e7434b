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
    std::vector<double> lines; // positions at whole steps from the origin

    explicit CAxis(const Controls::IParamViewerConfig& axis)
        : first(axis.GetMinPosition(Controls::Unclamped)), last(axis.GetMaxPosition(Controls::Unclamped)),
          origin(axis.GetDefaultPosition(Controls::Unclamped)) {
        constexpr int countIfContinuous = 11;
        const CAxisSteps steps(axis, countIfContinuous);
        if (steps.count < 2 || !std::isfinite(first + last + origin)) return;
        // A continuous axis that is zoomed in far would otherwise get thousands of lines.
        const double step = std::max(steps.step, (last - first) / (CAxisSteps::MaxCount - 1));
        // Without the quarter of a step, rounding errors could omit the lines at the ends of the axis.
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
    // At each grid position of an axis, one line is drawn parallel to each of the other two axes.
    for (int axis = 0; axis < 3; ++axis)
        for (const int parallelAxis : {(axis + 1) % 3, (axis + 2) % 3})
            for (const double position : axes[axis].lines) {
                double point[]{axes[0].origin, axes[1].origin, axes[2].origin};
                point[axis] = position;
                point[parallelAxis] = axes[parallelAxis].first;
                glVertex3dv(point);
                point[parallelAxis] = axes[parallelAxis].last;
                glVertex3dv(point);
            }
    glEnd();
}

} // namespace Ardel::DataModel::GUIWidgets
