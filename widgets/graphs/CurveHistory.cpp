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
    newest_ = std::max(newest_, 0);

    // The number of lines is rounded. The next call makes up for the difference.
    const double dueLines = RoundPosition((timeMs - consumedMs_) / durationMs * lines_);
    consumedMs_ += dueLines * durationMs / lines_;
    if (dueLines < 1) return;
    const int nextNewest = static_cast<int>(std::fmod(newest_ + dueLines, lines_));
    if (nextNewest == newest_) return; // `dueLines` is a multiple of `lines_`: the old picture stays

    previous_.swap(current_);
    const double last = static_cast<double>(current_.size() - 1);
    for (size_t i = 0; i < current_.size(); ++i)
        current_[i] = curve.GetPosition(static_cast<double>(i) / last, true);

    // After a long pause, more lines may be due than the picture has.
    const int newLines = static_cast<int>(std::min<double>(dueLines, lines_));
    // Interpolates all new lines but the newest. `age` is the distance from the newest line.
    for (int age = newLines - 1; age > 0; --age) {
        const double weight = (dueLines - age) / dueLines; // of the current curve, not the previous one
        for (size_t i = 0; i < current_.size(); ++i)
            interpolated_[i] = previous_[i] + (current_[i] - previous_[i]) * weight;
        paint((nextNewest + lines_ - age) % lines_, interpolated_);
    }
    paint(nextNewest, current_);
    newest_ = nextNewest;
}

} // namespace Ardel::DataModel::GUIWidgets
