#include "widgets/graphs/CurveHistory.h"

#include "widgets/Rounding.h"

#include <algorithm>

namespace Ardel::DataModel::GUIWidgets {

void CCurveHistory::Reset(int lines, int samples) {
    lines_ = lines;
    newest_ = -1;
    consumedMs_ = 0;
    current_.assign(std::max(samples, 0), 0);
    previous_ = blended_ = current_;
}

void CCurveHistory::Advance(double timeMs, double durationMs, const Controls::ICurveViewer& curve,
                            const CPaintLine& paint) {
    if (lines_ < 2 || current_.size() < 2 || !(durationMs > 0)) return;
    newest_ = std::max(newest_, 0);

    // The rest that makes no whole line is left for the next time.
    const double due = RoundPosition((timeMs - consumedMs_) / durationMs * lines_);
    consumedMs_ += due * durationMs / lines_;
    const int end = static_cast<int>(std::fmod(newest_ + due, lines_));
    if (due < 1 || end == newest_) return;

    previous_.swap(current_);
    const double last = static_cast<double>(current_.size() - 1);
    for (size_t i = 0; i < current_.size(); ++i)
        current_[i] = curve.GetPosition(static_cast<double>(i) / last, true);

    // After a long pause more lines are due than there are.
    for (int back = static_cast<int>(std::min<double>(due, lines_)) - 1; back > 0; --back) {
        const double weight = (due - back) / due;
        for (size_t i = 0; i < current_.size(); ++i)
            blended_[i] = previous_[i] + (current_[i] - previous_[i]) * weight;
        paint((end + lines_ - back) % lines_, blended_);
    }
    paint(end, current_);
    newest_ = end;
}

} // namespace Ardel::DataModel::GUIWidgets
