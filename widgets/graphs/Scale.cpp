#include "widgets/graphs/Scale.h"

#include "widgets/Rounding.h"

#include <algorithm>

namespace Ardel::DataModel::GUIWidgets {

namespace {

// Main lines and labels are at least one pixel apart, so at most `length` of them fit in a widget of `length`
// pixels. A few more steps are needed, because the loops below begin a little before the widget.
constexpr int CountStepsToTry(int length) { return length + 8; }

// Returns the position of the default value or, if it has none, that of the nearest value in the range. A
// parameter without a default value has the default value 0, which has no position on a logarithmic scale.
double GetOrigin(const Controls::IParamViewerConfig& axis) {
    const double position = axis.GetDefaultPosition(Controls::Unclamped);
    if (std::isfinite(position)) return position;
    const Objects::IConstParamInfo& info = axis.GetParamInfo();
    const double nearest = std::max(info.GetMin(), std::min(info.GetDefaultValue(), info.GetMax()));
    return axis.ValueToPosition(nearest, Controls::Unclamped);
}

// Limits the number to one position per pixel. On a continuous axis, every pixel is a position.
double CountVisiblePositions(const Controls::IParamViewerConfig& axis, int length) {
    const double count = axis.GetVisiblePositionsCount();
    return count == -1 ? length : std::min<double>(count, length);
}

// If the origin is outside the widget and `direction` (1 or -1) leads to the widget, returns the number of
// steps between them, most of which needn't be considered. Otherwise, the result isn't positive.
double CountStepsToWidget(double origin, double steps, int direction) {
    const double distance = direction > 0 ? -origin : origin - 1; // 1 is the widget's length
    return std::floor(distance * steps);
}

// Computes the grid lines on one side of the origin. `direction` is 1 for the lines towards the end of the
// axis, and -1 for those towards its beginning. This class counts the pixels in that direction, too: 0 is the
// widget's first pixel in that direction, and `length - 1` the last one.
class CGridSide {
public:
    CGridSide(double origin, double steps, int length, int subdivisions, int direction)
        : origin_(origin), steps_(steps), length_(length), direction_(direction),
          // More subdivisions than there are pixels between two lines would look the same.
          subdivisions_(std::min<double>(subdivisions, std::ceil((length - 1) / steps))) {}

    void AppendLines(std::vector<CGridLine>& lines) const {
        // Begins a little before the widget, because rounding may move a line into it.
        const double firstStep = std::max(1.0, CountStepsToWidget(origin_, steps_, direction_) - 2);
        for (int i = 0; i < CountStepsToTry(length_); ++i) {
            const double position = origin_ + direction_ * (firstStep + i) / steps_;
            const double pixel = MirrorIfBackwards(RoundPosition(position * (length_ - 1)));
            const bool isBeforeWidget = pixel < 0;
            if (isBeforeWidget) continue;
            AppendSubdivisions(pixel, lines); // they may be inside even if this line is beyond the widget
            if (pixel >= length_) break;
            lines.push_back({.pixel = ToAxisPixel(pixel), .isSubdivision = false});
        }
    }

private:
    double MirrorIfBackwards(double pixel) const { return direction_ > 0 ? pixel : length_ - 1 - pixel; }
    int ToAxisPixel(double pixel) const { return static_cast<int>(MirrorIfBackwards(pixel)); }

    // Appends the visible subdivisions between a main line and the previous one, from the main line back
    // towards the origin. The number of a pixel is higher the further it is from the origin, on both sides.
    void AppendSubdivisions(double mainLine, std::vector<CGridLine>& lines) const {
        const double spacing = (length_ - 1) / steps_ / (subdivisions_ + 1); // in pixels
        // If the main line is far beyond the widget, there may be millions of invisible subdivisions between
        // them. Most are skipped, but not the last ones, because rounding may move them into the widget.
        const double invisible = std::floor((mainLine - length_) / spacing);
        for (double i = std::max(1.0, invisible - 1); i <= subdivisions_; ++i) {
            const double pixel = mainLine - RoundPosition(i / steps_ / (subdivisions_ + 1) * (length_ - 1));
            if (pixel < 0) break; // the others are even closer to the origin
            if (pixel < length_) lines.push_back({.pixel = ToAxisPixel(pixel), .isSubdivision = true});
        }
    }

    double origin_; // 0: at the beginning of the axis; 1: at its end
    double steps_;  // number of steps from one end of the axis to the other
    int length_;
    int direction_;
    double subdivisions_;
};

} // namespace

CGridLines GetGridLines(const Controls::IParamViewerConfig& axis, int length, int subdivisions) {
    CGridLines grid;
    const double originPosition = GetOrigin(axis); // 0: at the beginning of the axis; 1: at its end
    if (length < 1 || !std::isfinite(originPosition)) return grid;
    const double originPixel = RoundPosition(originPosition * (length - 1));
    if (originPixel >= 0 && originPixel < length) grid.origin = static_cast<int>(originPixel);

    const double steps = CountVisiblePositions(axis, length) - 1; // from one end of the axis to the other
    if (!(steps > 0)) return grid;
    for (const int direction : {1, -1})
        CGridSide(originPosition, steps, length, std::max(subdivisions, 0), direction)
            .AppendLines(grid.lines);
    return grid;
}

std::vector<double> GetLabelPositions(const Controls::IParamViewerConfig& axis, int length) {
    std::vector<double> positions;
    const double origin = GetOrigin(axis);
    const double steps = CountVisiblePositions(axis, length) - 1;
    if (!(steps > 0) || !std::isfinite(origin)) return positions;

    // For example, if there are 5 positions and the origin is in the middle, the labels are at 0.5, then at
    // 0.75 and 1, then at 0.25 and 0.
    const double step = 1 / steps;
    positions.push_back(origin);
    for (const int direction : {1, -1}) {
        // If the origin is outside the ruler, the steps between them are skipped.
        const double firstStep = std::max(1.0, CountStepsToWidget(origin, steps, direction));
        for (int i = 0; i < CountStepsToTry(length); ++i) {
            const double position = origin + direction * (firstStep + i) * step;
            // The limit is half a step beyond the end: rounding errors must not remove the label there.
            const bool isBeyondRuler = direction > 0 ? position > 1 + step / 2 : position < -step / 2;
            if (isBeyondRuler) break;
            positions.push_back(position);
        }
    }
    // Labels that are a step or more outside the ruler are omitted, such as that of a distant origin.
    std::erase_if(positions, [step](double position) { return position <= -step || position >= 1 + step; });
    return positions;
}

} // namespace Ardel::DataModel::GUIWidgets
