/*
 * Drags the thumb of a two-way control and checks its place, its picture and the values that
 * follow from it. The pictures carry the state's number in red, so a pixel shows both where the
 * thumb is and which state it's in.
 */
#include "widgets/ImageParamJoystick.h"

#include "tests/datamodel/EventLog.h"
#include "tests/datamodel/links/TestParam.h"
#include "tests/widgets/Pictures.h"
#include "tests/widgets/SkinWindow.h"

namespace Ardel::DataModel::GUIWidgets {
namespace {

using Core::C2DPoint;
using ImageParamJoystick = SkinWindow;

TEST_F(ImageParamJoystick, ThumbFollowsThePointer) {
    Objects::CTestParam x(0.25), y(0.75), z;
    CGUIImageParamJoystick joystick(x, y, z);
    CImageJoystickGraphics& graphics = *joystick.GetGraphics();
    for (uint8_t state = 0; state < PushableWidget::StatesCount; ++state)
        graphics.GetThumbImages().SetNormalImage(state, *Graphics::MakePicture({20, 20}, {state, 0, 0}),
                                                 nullptr);
    joystick.SetSize({100, 100});
    graphics.SetHorizontalMargin(10);
    graphics.SetVerticalMargin(10);
    // The thumb's centre runs from margin to margin, 10 to 90, with vertical values growing
    // upwards: 10 + 0.25 * 80 and 90 - 0.75 * 80 are both 30, and half the thumb is 10.
    EXPECT_EQ(graphics.GetThumbPosition(), (C2DPoint{20, 20}));
    Show(joystick);
    EXPECT_EQ(PixelAt(39, 39), PushableWidget::kNormal << 16);
    EXPECT_EQ(PixelAt(40, 39), BackgroundPixel);

    CEventLog log(x);
    Press(60, 60);
    EXPECT_EQ(log.Take(), "") << "outside the thumb";
    Release();
    Press(30, 30);
    Move(70, 90);
    EXPECT_EQ(graphics.GetThumbPosition(), (C2DPoint{60, 80}));
    EXPECT_EQ(PixelAt(60, 80), PushableWidget::kPushed << 16);
    EXPECT_EQ(PixelAt(20, 20), BackgroundPixel);
    Release();
    EXPECT_EQ(x.GetValue(), 0.75);
    EXPECT_EQ(y.GetValue(), 0);
    EXPECT_EQ(log.Take(), "(v)");

    graphics.SetHorizontalMargin(30); // half the distance, so twice the speed
    EXPECT_EQ(graphics.GetThumbPosition(), (C2DPoint{50, 80}));
    Press(60, 85);
    // With margins of 30, 40 pixels are left, so 20 pixels to the left take 0.5 from 0.75.
    Move(40, 85);
    Release();
    EXPECT_EQ(x.GetValue(), 0.25);
}

} // namespace
} // namespace Ardel::DataModel::GUIWidgets
