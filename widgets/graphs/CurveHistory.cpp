#include "widgets/graphs/CurveHistory.h"

#include "widgets/Rounding.h"

#include <algorithm>

namespace Ardel::DataModel::GUIWidgets {

void CCurveHistory::Reset(int lines, int samples) {
    lines_ = lines;
    newest_ = -1;
    current_.assign(std::max(samples, 0), 0);
    previous_ = interpolated_ = current_;
}

void CCurveHistory::Advance(double timeMs, double durationMs, const Controls::ICurveViewer& curve,
                            const CPaintLine& paint) {
    if (lines_ < 2 || current_.size() < 2 || !(durationMs > 0)) return;
    const int64_t previousLine = std::max<int64_t>(newest_, 0); // it is -1 after Reset
    newest_ = static_cast<int64_t>(RoundPosition(timeMs / durationMs * lines_));
    // Usually, the place only stays the same while no line is due. But a pause may be exactly as long as the
    // whole picture. In this rare case, the old picture stays until the next line is due.
    if (GetPlace(newest_) == GetPlace(previousLine)) return;

    previous_.swap(current_);
    const double lastIndex = static_cast<double>(current_.size() - 1);
    for (size_t i = 0; i < current_.size(); ++i)
        current_[i] = curve.GetPosition(static_cast<double>(i) / lastIndex, Controls::Clamped);

    // After a long pause, most of the new lines are already too old for the picture.
    const int64_t firstLine = std::max(previousLine, newest_ - lines_) + 1;
    for (int64_t line = firstLine; line < newest_; ++line) {
        const double currentShare =
            static_cast<double>(line - previousLine) / static_cast<double>(newest_ - previousLine);
        for (size_t i = 0; i < current_.size(); ++i)
            interpolated_[i] = previous_[i] + (current_[i] - previous_[i]) * currentShare;
        paint(GetPlace(line), interpolated_);
    }
    paint(GetPlace(newest_), current_);
}

} // namespace Ardel::DataModel::GUIWidgets
