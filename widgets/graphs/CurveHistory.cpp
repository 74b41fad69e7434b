#include "widgets/graphs/CurveHistory.h"

#include "widgets/Rounding.h"

#include <algorithm>

namespace Ardel::DataModel::GUIWidgets {

void CCurveHistory::Reset(int lines, int samples) {
    lines_ = lines;
    newest_ = -1;
    consumedMs_ = 0;
    current_.assign(std::max(samples, 0), 0);
    previous_ = interpolated_ = current_;
}

void CCurveHistory::Advance(double timeMs, double durationMs, const Controls::ICurveViewer& curve,
                            const CPaintLine& paint) {
    if (lines_ < 2 || current_.size() < 2 || !(durationMs > 0)) return;
    newest_ = std::max(newest_, 0); // it is -1 after Reset

    // The number of lines is rounded. The next call makes up for the difference, because consumedMs_ only
    // grows by the time that the new lines cover.
    const double uncoveredMs = timeMs - consumedMs_;
    const double dueLines = RoundPosition(uncoveredMs / durationMs * lines_);
    consumedMs_ += dueLines * durationMs / lines_;
    if (dueLines < 1) return;

    // The picture is a ring buffer: line 0 follows the last line.
    const int nextNewest = static_cast<int>(std::fmod(newest_ + dueLines, lines_));
    // After a long pause, `dueLines` may be a multiple of `lines_`. The newest line then has the same index
    // as before. In this rare case, the old picture stays until the next line is due.
    if (nextNewest == newest_) return;

    previous_.swap(current_);
    const double lastIndex = static_cast<double>(current_.size() - 1);
    for (size_t i = 0; i < current_.size(); ++i)
        current_[i] = curve.GetPosition(static_cast<double>(i) / lastIndex, Controls::Clamped);

    // The newest line gets the current samples. The other new lines are interpolated between the previous and
    // the current samples: if four lines are due, the shares of the current ones are 1/4, 2/4 and 3/4.
    const int newLines = static_cast<int>(std::min<double>(dueLines, lines_)); // all, after a long pause
    for (int linesToNewest = newLines - 1; linesToNewest > 0; --linesToNewest) {
        const double currentShare = (dueLines - linesToNewest) / dueLines;
        for (size_t i = 0; i < current_.size(); ++i)
            interpolated_[i] = previous_[i] + (current_[i] - previous_[i]) * currentShare;
        const int line = (nextNewest + lines_ - linesToNewest) % lines_;
        paint(line, interpolated_);
    }
    paint(nextNewest, current_);
    newest_ = nextNewest;
}

} // namespace Ardel::DataModel::GUIWidgets
