#include "widgets/ColorGradient.h"

#include <algorithm>

namespace Ardel::DataModel::GUIWidgets {

using Graphics::CColor;

std::array<double, 3> HSVToRGB(const CHSVColor& color) {
    const auto [h, s, v] = color;
    if (s == 0) return {v, v, v};
    const double min = (1 - s) * v;
    const double range = v - min;
    switch (static_cast<int>(h)) { // the sixth of the colour circle that contains the hue
    case 0:
        return {v, min + range * h, min};
    case 1:
        return {min + range * (2 - h), v, min};
    case 2:
        return {min, v, min + range * (h - 2)};
    case 3:
        return {min, min + range * (4 - h), v};
    case 4:
        return {min + range * (h - 4), min, v};
    case 5:
        return {v, min, min + range * (6 - h)};
    default:
        return {};
    }
}

CHSVColor RGBToHSV(const CColor& color) {
    const double r = color.red;
    const double g = color.green;
    const double b = color.blue;
    const double max = std::max({r, g, b});
    const double range = max - std::min({r, g, b});
    if (range == 0) return {0, 0, max};
    // In sixths of the colour circle: 0 is red, 2 is green and 4 is blue.
    double hue = max == r ? (g - b) / range : max == g ? (b - r) / range + 2 : (r - g) / range + 4;
    if (hue < 0) hue += 6;
    return {hue, range / max, max};
}

CHSVColor CColorGradient::Interpolate(double t) const {
    t = std::max(0.0, std::min(t, 1.0)); // unlike std::clamp, also turns NaN into 0
    const auto between = [t](double low, double high) { return low + (high - low) * t; };
    return {between(low_.hue, high_.hue), between(low_.saturation, high_.saturation),
            between(low_.value, high_.value)};
}

CColor CColorGradient::GetColor(double t) const {
    const auto [r, g, b] = HSVToRGB(Interpolate(t));
    return {static_cast<uint8_t>(r), static_cast<uint8_t>(g), static_cast<uint8_t>(b)};
}

std::array<double, 3> CColorGradient::GetColorF(double t) const {
    CHSVColor color = Interpolate(t);
    color.value /= 255;
    return HSVToRGB(color);
}

} // namespace Ardel::DataModel::GUIWidgets
