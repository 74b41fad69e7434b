#pragma once

#include <cmath>

namespace Ardel::DataModel::GUIWidgets {

// Rounds to the nearest pixel, film-strip frame or step. Use it for all things that must line up, such as a
// curve and its grid. Negative numbers may become too high: -1.4 is rounded to 0, and -2 to -1.
inline double RoundPosition(double position) { return std::trunc(position + 0.5); }

// Returns the length of the filled part of a bar. The thumb's position is calculated with this function, too,
// so that the rounding errors are the same, and the filled part ends at the thumb.
inline int RoundFilledLength(int length, float fraction) {
    return static_cast<int>(static_cast<float>(length) * fraction + 0.5f);
}

} // namespace Ardel::DataModel::GUIWidgets
