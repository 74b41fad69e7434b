/*
 * Checks the color that a gradient between two end colors gives at a position, once in whole bytes
 * and once in fractions. A table supplies both ends, the position and the expected color, and each
 * case starts from a fresh gradient, so no setting carries over.
 */
#include "widgets/ColorGradient.h"

#include <gtest/gtest.h>

#include <cmath>

namespace Ardel::DataModel::GUIWidgets {
namespace {

using Graphics::CColor;

TEST(ColorGradient, PassesThroughTheHuesBetweenItsColors) {
    struct CCase {
        CColor low, high;
        double t;
        CColor color;
    };
    const CColor black{0, 0, 0}, white{255, 255, 255}, red{255, 0, 0}, blue{0, 0, 255}, yellow{255, 255, 0},
        green{0, 255, 0}, cyan{0, 255, 255};
    // From red to blue the hue runs from 0 to 240 degrees, so 0.25 is at 60 degrees, which is
    // yellow. A position of 3 gives the high color and NAN the low one.
    for (const CCase& test : {CCase{black, white, 0.5, {127, 127, 127}},
                              {white, red, 0.5, {255, 127, 127}},
                              {red, blue, 0, red},
                              {red, blue, 0.25, yellow},
                              {red, blue, 0.5, green},
                              {red, blue, 0.75, cyan},
                              {red, blue, 1, blue},
                              {red, blue, 3, blue},
                              {red, blue, NAN, red},
                              {{255, 0, 128}, {255, 0, 128}, 0.5, {255, 0, 128}},
                              {{30, 40, 20}, black, 0, {30, 40, 20}}}) {
        CColorGradient gradient;
        gradient.SetLowColor(test.low);
        gradient.SetHighColor(test.high);
        EXPECT_EQ(gradient.GetColor(test.t), test.color) << test.t;
        const auto exact = gradient.GetColorF(test.t);
        // The bytes are rounded down, 127.5 to 127, so the fractions may differ by up to one byte
        // step.
        EXPECT_NEAR(exact[0], test.color.red / 255., 1 / 255.);
        EXPECT_NEAR(exact[1], test.color.green / 255., 1 / 255.);
        EXPECT_NEAR(exact[2], test.color.blue / 255., 1 / 255.);
    }
    EXPECT_EQ(CColorGradient().GetColor(0.5), (CColor{127, 127, 127}))
        << "without settings, it goes from black to white";
}

} // namespace
} // namespace Ardel::DataModel::GUIWidgets
