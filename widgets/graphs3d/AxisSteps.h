// How finely an axis of a 3D object is divided.
#pragma once

#include "widgets/controls/ParamViewerConfig.h"

#include <algorithm>

namespace Ardel::DataModel::GUIWidgets {

struct CAxisSteps {
    static constexpr int Most = 1024; // of the points on a side; more would only take time

    int count;
    double first;
    double step; // from one point to the next

    CAxisSteps(const Controls::IParamViewerConfig& axis, int countIfContinuous)
        : count(axis.GetZoomedPositionsCount()), first(axis.GetMinPosition(false)) {
        if (count == -1) count = countIfContinuous;
        const double visible = axis.GetVisiblePositionsCount();
        step = 1 / ((visible > 1 ? visible : count) - 1);
        if (count <= Most) return;
        step *= static_cast<double>(count - 1) / (Most - 1);
        count = Most;
    }
};

} // namespace Ardel::DataModel::GUIWidgets
