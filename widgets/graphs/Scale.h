// Computes where the lines of a grid and the labels of a ruler are drawn along one axis. The first line or
// label is at the parameter's default value; the others follow at equal distances on both sides. If the
// default value has no position, the nearest value in the parameter's range is used instead.
#pragma once

#include "widgets/controls/ParamViewerConfig.h"

#include <optional>
#include <vector>

namespace Ardel::DataModel::GUIWidgets {

struct CGridLine {
    int pixel; // distance from the beginning of the axis; always inside the widget
    bool isSubdivision;
    bool operator==(const CGridLine&) const = default;
};
struct CGridLines {
    std::vector<CGridLine> lines; // in drawing order: a line may cover an earlier one
    std::optional<int> origin;    // the pixel of the first line, if that is visible
};

// `length` is in pixels. It limits the number of lines, because skins may ask for millions. A continuous axis
// gets a line on each pixel.
CGridLines GetGridLines(const Controls::IParamViewerConfig& axis, int length, int subdivisions);

// Returns the positions of the labels for a ruler with a length in pixels. Positions just outside the ruler
// are included, because a part of their text may still be visible.
std::vector<double> GetLabelPositions(const Controls::IParamViewerConfig& axis, int length);

} // namespace Ardel::DataModel::GUIWidgets
