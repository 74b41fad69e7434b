// Where the lines of a grid and the labels of a ruler stand along one axis. They are counted
// from the default value of the parameter, not from an edge.
#pragma once

#include "widgets/controls/ParamViewerConfig.h"

#include <optional>
#include <vector>

namespace Ardel::DataModel::GUIWidgets {

// Places are pixels from the axis's beginning, all of them inside the widget.
struct CGridLine {
    int place;
    bool isSubdivision;
    bool operator==(const CGridLine&) const = default;
};
struct CGridLines {
    std::vector<CGridLine> lines; // to be drawn in this order
    std::optional<int> origin;    // the default value
};

// There are never more lines than pixels, whatever a skin asks for. An axis without a positions
// count has a line on each pixel; where the default value has no place, there are none.
CGridLines GetGridLines(const Controls::IParamViewerConfig& axis, int length, int subdivisions);

// The positions that get a label on a ruler of that many pixels, the default value's first.
// Those just outside are among them: their texts may reach in.
std::vector<double> GetLabelPositions(const Controls::IParamViewerConfig& axis, int length);

} // namespace Ardel::DataModel::GUIWidgets
