// The evenly spaced positions on one axis at which a 3D object is drawn.
#pragma once

#include "widgets/controls/ParamViewerConfig.h"

#include <algorithm>

namespace Ardel::DataModel::GUIWidgets {

struct CAxisSteps {
    static constexpr int MaxCount = 1024; // more positions would make drawing slow, but look the same

    int count;
    double first;
    double step;

    CAxisSteps(const Controls::IParamViewerConfig& axis, int countIfContinuous)
        : count(axis.GetZoomedPositionsCount()), first(axis.GetMinPosition(Controls::Unclamped)) {
        const bool isContinuous = count == -1;
        if (isContinuous) count = countIfContinuous;
        // Positions 0 and 1 are the ends of the visible part, so zooming in makes the steps longer.
        const double visibleCount = axis.GetVisiblePositionsCount();
        const bool hasVisibleSteps = visibleCount > 1;
        step = 1 / ((hasVisibleSteps ? visibleCount : count) - 1);
        if (count <= MaxCount) return;
        // Fewer and longer steps cover the same length.
        step *= static_cast<double>(count - 1) / (MaxCount - 1);
        count = MaxCount;
    }
};

} // namespace Ardel::DataModel::GUIWidgets
