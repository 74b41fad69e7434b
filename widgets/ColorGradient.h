// A gradient through the hues between two colours: from red to green, for example, it passes through yellow.
#pragma once

#include "graphics/Color.h"

#include <array>

namespace Ardel::DataModel::GUIWidgets {

// The hue is at least 0 and less than 6 (0 is red, 2 green, 4 blue). The saturation is 0 to 1.
struct CHSVColor {
    double hue = 0;
    double saturation = 0;
    double value = 0;
};

// Returns red, green and blue in the same scale as the colour's value, for example 0 to 255.
std::array<double, 3> HSVToRGB(const CHSVColor& color);
CHSVColor RGBToHSV(const Graphics::CColor& color); // the resulting value is 0 to 255

class CColorGradient {
public:
    void SetLowColor(const Graphics::CColor& color) { low_ = RGBToHSV(color); }
    void SetHighColor(const Graphics::CColor& color) { high_ = RGBToHSV(color); }

    // `t` is clamped: 0 or less gives the low colour, 1 or more the high colour.
    Graphics::CColor GetColor(double t) const;
    std::array<double, 3> GetColorF(double t) const; // red, green and blue, each 0 to 1

private:
    CHSVColor Interpolate(double t) const;

    CHSVColor low_;
    CHSVColor high_{0, 0, 255};
};

} // namespace Ardel::DataModel::GUIWidgets
