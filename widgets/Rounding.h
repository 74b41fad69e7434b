#pragma once

#include <cmath>

namespace Ardel::DataModel::GUIWidgets {

// The pixel, the frame or the step on which a position falls. Everything that is drawn side by
// side rounds alike, so that curves meet their grids. From -1.5 on it is still 0.
inline double RoundPosition(double position) { return std::trunc(position + 0.5); }

} // namespace Ardel::DataModel::GUIWidgets
