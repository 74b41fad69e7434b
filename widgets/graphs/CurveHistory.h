// Computes a scrolling picture that shows how a curve changes over time.
#pragma once

#include "widgets/controls/CurveViewer.h"

#include <cstdint>
#include <functional>
#include <vector>

namespace Ardel::DataModel::GUIWidgets {

// The picture is a ring buffer of lines: a new line replaces the oldest one. Each line contains samples of
// the whole curve at one moment. If several lines are due at the same time, the curve is only sampled for the
// last of them; the others are interpolated.
class CCurveHistory {
public:
    // `samples` are positions on the curve's y axis, from 0 to 1, in the order of its x axis.
    using CPaintLine = std::function<void(int line, const std::vector<double>& samples)>;

    void Reset(int lines, int samples); // the time starts at 0 again

    // Paints the lines that have become due. `timeMs` is the time since the last reset. `durationMs`, the
    // time that the whole picture covers, must stay the same until the next reset.
    void Advance(double timeMs, double durationMs, const Controls::ICurveViewer& curve,
                 const CPaintLine& paint);

    // The oldest line comes directly after the newest one. Returns -1 until Advance has been called.
    int GetNewestLine() const { return newest_ < 0 ? -1 : GetPlace(newest_); }

private:
    // Lines are numbered from the last reset on. This is the place of a line in the picture.
    int GetPlace(int64_t line) const { return static_cast<int>(line % lines_); }

    int lines_ = 0;
    int64_t newest_ = -1;
    std::vector<double> previous_;
    std::vector<double> current_;
    std::vector<double> interpolated_;
};

} // namespace Ardel::DataModel::GUIWidgets
