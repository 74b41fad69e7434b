// A walk from one colour to another through the hues between them.
#pragma once

#include "graphics/Color.h"

#include <array>

namespace Ardel::DataModel::GUIWidgets {

// Hue from 0 to below 6 (0 red, 2 green, 4 blue), saturation from 0 to 1.
struct CHSVColor {
    double hue = 0;
    double saturation = 0;
    double value = 0;
};

// Red, green and blue in the scale of the value; black for a hue out of range.
std::array<double, 3> HSVToRGB(const CHSVColor& color);
CHSVColor RGBToHSV(const Graphics::CColor& color); // with a value from 0 to 255

class CColorGradient {
public:
    void SetLowColor(const Graphics::CColor& color) { low_ = RGBToHSV(color); }
    void SetHighColor(const Graphics::CColor& color) { high_ = RGBToHSV(color); }

    // The low colour at 0, the high one at 1 and beyond.
    Graphics::CColor GetColor(double t) const;
    std::array<double, 3> GetColorF(double t) const; // from 0 to 1 each

private:
    CHSVColor Interpolate(double t) const;

    CHSVColor low_;
    CHSVColor high_{0, 0, 255};
};

} // namespace Ardel::DataModel::GUIWidgets
