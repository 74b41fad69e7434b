#pragma once

#include <cmath>

namespace Ardel::DataModel::GUIWidgets {

// The pixel, the frame or the step on which a position falls. Everything that is drawn side by
// side rounds alike, so that curves meet their grids. From -1.5 on it is still 0.
inline double RoundPosition(double position) { return std::trunc(position + 0.5); }

// The same for the part of a bar that a fraction fills. In single precision, so that the thumb
// stands where the filled part ends.
inline int RoundFilledLength(int length, float fraction) {
    return static_cast<int>(static_cast<float>(length) * fraction + 0.5f);
}

} // namespace Ardel::DataModel::GUIWidgets
