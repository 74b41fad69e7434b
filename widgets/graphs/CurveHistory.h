// Which lines of a scrolling picture of a curve are due, and what they show.
#pragma once

#include "widgets/controls/CurveViewer.h"

#include <functional>
#include <vector>

namespace Ardel::DataModel::GUIWidgets {

// The picture is a ring of lines, each a sampling of the whole curve. Lines that the curve was
// not sampled for are blended from the samplings around them.
class CCurveHistory {
public:
    // Gets the index of a line and its samples, 0 to 1 each, from the beginning of the x axis on.
    using CPaintLine = std::function<void(int line, const std::vector<double>& samples)>;

    void Reset(int lines, int samples); // and starts at the time 0

    // Paints what is due at a time since the last reset; durationMs is that of the whole ring.
    void Advance(double timeMs, double durationMs, const Controls::ICurveViewer& curve,
                 const CPaintLine& paint);

    // The newest line; the oldest follows it. -1 before the first.
    int GetNewestLine() const { return newest_; }

private:
    int lines_ = 0;
    int newest_ = -1;
    double consumedMs_ = 0; // what the lines so far stand for
    std::vector<double> previous_;
    std::vector<double> current_;
    std::vector<double> blended_;
};

} // namespace Ardel::DataModel::GUIWidgets
