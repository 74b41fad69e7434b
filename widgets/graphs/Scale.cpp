#include "widgets/graphs/Scale.h"

#include "widgets/Rounding.h"

#include <algorithm>

namespace Ardel::DataModel::GUIWidgets {

namespace {

double GetVisibleCount(const Controls::IParamViewerConfig& axis, int length) {
    const double count = axis.GetVisiblePositionsCount();
    return count == -1 ? length : std::min<double>(count, length);
}

// The lines on one side of the origin: direction is 1 towards the end of the axis, -1 towards
// its beginning.
class CGridSide {
public:
    CGridSide(double origin, double steps, int length, int subdivisions, int direction)
        : origin_(origin), steps_(steps), length_(length), direction_(direction),
          // More of them than pixels would look the same.
          subdivisions_(std::min<double>(subdivisions, std::ceil((length - 1) / steps))) {}

    void AppendTo(std::vector<CGridLine>& lines) const {
        // The origin may be far away from the window.
        const double distance = direction_ > 0 ? -origin_ : origin_ - 1;
        const double first = std::max(1.0, std::floor(distance * steps_) - 2);
        // Steps are a pixel long or longer.
        for (int i = 0; i < length_ + 8; ++i) {
            const double place = RoundPosition((origin_ + direction_ * (first + i) / steps_) * (length_ - 1));
            if (direction_ > 0 ? place < 0 : place >= length_) continue;
            AppendSubdivisions(place, lines);
            if (!IsInside(place)) break;
            lines.push_back({static_cast<int>(place), false});
        }
    }

private:
    bool IsInside(double place) const { return place >= 0 && place < length_; }

    // Those between a line and the one before it.
    void AppendSubdivisions(double place, std::vector<CGridLine>& lines) const {
        const double spacing = (length_ - 1) / steps_ / (subdivisions_ + 1);
        const double outside = direction_ > 0 ? place - length_ : -place;
        const double first = std::max(1.0, std::floor(outside / spacing) - 1);
        for (double i = first; i <= subdivisions_; ++i) {
            const double at =
                place - direction_ * RoundPosition(i / steps_ / (subdivisions_ + 1) * (length_ - 1));
            if (IsInside(at))
                lines.push_back({static_cast<int>(at), true});
            else if (direction_ > 0 ? at < 0 : at >= length_)
                break;
        }
    }

    double origin_;
    double steps_; // from one end of the axis to the other
    int length_;
    int direction_;
    double subdivisions_;
};

} // namespace

CGridLines GetGridLines(const Controls::IParamViewerConfig& axis, int length, int subdivisions) {
    CGridLines grid;
    const double origin = axis.GetDefaultPosition(false);
    if (length < 1 || !std::isfinite(origin)) return grid;
    const double place = RoundPosition(origin * (length - 1));
    if (place >= 0 && place < length) grid.origin = static_cast<int>(place);

    const double steps = GetVisibleCount(axis, length) - 1;
    if (!(steps > 0)) return grid;
    for (const int direction : {1, -1})
        CGridSide(origin, steps, length, std::max(subdivisions, 0), direction).AppendTo(grid.lines);
    return grid;
}

std::vector<double> GetLabelPositions(const Controls::IParamViewerConfig& axis, int length) {
    std::vector<double> positions;
    const double origin = axis.GetDefaultPosition(false);
    const double steps = GetVisibleCount(axis, length) - 1;
    if (!(steps > 0) || !std::isfinite(origin)) return positions;

    // The half step makes up for inexact sums at the far end.
    const double step = 1 / steps;
    if (origin > -step && origin < 1 + step) positions.push_back(origin);
    const double firstUp = std::max(1.0, std::floor(-origin * steps));
    for (int i = 0; i < length + 8; ++i)
        if (const double p = origin + (firstUp + i) * step; p > -step && p <= 1 + step / 2)
            positions.push_back(p);
    const double firstDown = std::max(1.0, std::floor((origin - 1) * steps));
    for (int i = 0; i < length + 8; ++i)
        if (const double p = origin - (firstDown + i) * step; p < 1 + step && p >= -step / 2)
            positions.push_back(p);
    return positions;
}

} // namespace Ardel::DataModel::GUIWidgets
