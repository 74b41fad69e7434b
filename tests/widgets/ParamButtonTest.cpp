/*
 * Checks buttons that step their parameter on release and a toggle switch that is on just while it
 * is pressed. Mouse and keys work alike: pressing opens a gesture, releasing makes the step and
 * ends it, and leaving or losing the focus ends it without a step. The switch instead changes its
 * value at both ends of a press, so an interruption has to turn it off again. The log shows this
 * as "(", "v" and ")".
 */
#include "widgets/ParamButton.h"

#include "tests/datamodel/EventLog.h"
#include "tests/datamodel/links/TestParam.h"
#include "tests/widgets/Pictures.h"
#include "tests/widgets/SkinWindow.h"
#include "widgets/ParamToggleSwitch.h"

namespace Ardel::DataModel::GUIWidgets {
namespace {

using Objects::CTestParam;
using platform::headless::Button;

class ParamButton : public SkinWindow {
protected:
    template <class Widget>
    void ShowInvisible(Widget& widget) {
        // Without images, the widget has no size to take over, so it gets one that covers the
        // points clicked here.
        widget.SetSize({40, 20});
        Show(widget);
    }

    CTestParam param;
    CEventLog log{param};
};

TEST_F(ParamButton, StepsWhenItIsReleased) {
    CGUIInvisibleParamButton button(param);
    button.GetControl().SetPositionsCount(4);
    ShowInvisible(button);
    param.SetValue(1 / 3.0);
    log.Take();
    Press(20, 10);
    EXPECT_EQ(log.Take(), "(");
    EXPECT_EQ(button.GetState().GetValue(), PushableWidget::kPushed);
    Release();
    EXPECT_EQ(log.Take(), "v)");
    // Four positions are 1/3 apart, so the step goes from 1/3 to 2/3.
    EXPECT_DOUBLE_EQ(param.GetValue(), 2 / 3.0);
    EXPECT_EQ(button.GetState().GetValue(), PushableWidget::kHover);

    Press(20, 10);
    Move(200, 10);
    EXPECT_EQ(log.Take(), "()") << "the gesture ends as soon as the pointer leaves";
    EXPECT_FALSE(button.GetState().IsPushed());
    Move(20, 10);
    EXPECT_TRUE(button.GetState().IsPushed());
    Release();
    // Coming back with the button held has opened a second gesture, and the release then steps
    // from 2/3 to 1.
    EXPECT_EQ(log.Take(), "(v)");
    EXPECT_EQ(param.GetValue(), 1);
    Press(20, 10);
    Move(200, 10);
    Release();
    EXPECT_EQ(log.Take(), "()");

    button.SetLoop(false);
    Click(20, 10);
    EXPECT_EQ(param.GetValue(), 1);
    button.SetLoop(true);
    DoubleClick(20, 10);
    // With looping, the first click goes from 1 to 0 and the second from 0 to 1/3.
    EXPECT_DOUBLE_EQ(param.GetValue(), 1 / 3.0) << "a double-click counts as two clicks";
}

TEST_F(ParamButton, ResetsAndFollowsKeys) {
    param.GetInfo().SetDefaultValue(0.5);
    CGUIInvisibleParamButton button(param);
    button.GetControl().SetPositionsCount(2);
    ShowInvisible(button);
    Press(20, 10, Button::Right);
    EXPECT_EQ(param.GetValue(), 0.5);
    Release(Button::Right);
    EXPECT_EQ(log.Take(), "(v)");

    param.SetValue(0);
    log.Take();
    PressKey(VK_MENU);
    Press(20, 10);
    EXPECT_EQ(log.Take(), "(v)");
    // The reset is finished with the press, so the release below must not step as well.
    EXPECT_FALSE(button.GetState().IsPushed());
    Release();
    ReleaseKey(VK_MENU);
    EXPECT_EQ(log.Take(), "");
    param.SetValue(0);
    log.Take();
    Type("dD");
    EXPECT_EQ(log.Take(), "(v)") << "only the lower-case letter resets the button";

    param.SetValue(0);
    log.Take();
    PressKey(VK_LEFT);
    PressKey(VK_LEFT); // repeated, as by a key that is held down
    EXPECT_EQ(log.Take(), "(");
    Press(20, 10);
    Release();
    EXPECT_EQ(log.Take(), "") << "the gesture continues while the key is down";
    // The mouse release made no step because the key was still down; this release does.
    ReleaseKey(VK_LEFT);
    EXPECT_EQ(log.Take(), "v)");
    PressKey(VK_RETURN);
    button.SetFocus(false);
    EXPECT_EQ(log.Take(), "()") << "the button won't receive the release of the key";
    EXPECT_FALSE(button.GetState().IsPushed());
    ReleaseKey(VK_RETURN);

    // Gives the button the focus back that it lost above, so that the key reaches it.
    Click(20, 10);
    PressKey(VK_RETURN);
    button.SetEnabled(false); // for example, by a link
    log.Take();
    ReleaseKey(VK_RETURN);
    // A disabled button still ends the gesture, but makes no step.
    EXPECT_EQ(log.Take(), ")");
    button.SetEnabled(true);
    EXPECT_FALSE(button.GetState().IsPushed());
}

TEST_F(ParamButton, ShiftMakesTheStepFiner) {
    CGUIInvisibleParamButton button(param);
    button.GetControl().SetPositionsCount(2);
    ShowInvisible(button);
    PressKey(VK_SHIFT);
    Click(20, 10);
    ReleaseKey(VK_SHIFT);
    // Two positions are 1 apart, and Shift makes a tenth of that.
    EXPECT_NEAR(param.GetValue(), 0.1, 1e-6);
    button.GetControl().SetFineMode(false);
    button.GetControl().SetPositionsCount(-1);
    log.Take();
    Click(20, 10);
    EXPECT_EQ(log.Take(), "()") << "there are no positions to step to";
}

TEST_F(ParamButton, ShowsPositionAndState) {
    constexpr Graphics::CColor Red{255, 0, 0}, Green{0, 255, 0}, Blue{0, 0, 255}, White{255, 255, 255};
    CGUIImageParamButton button(param);
    button.GetGraphics()->SetImagesCount(2);
    for (int state = 0; state < PushableWidget::StatesCount; ++state)
        button.GetGraphics()->GetCatalog().SetNormalImage(state, *Graphics::MakeBands({40, 20}, {Red, Green}),
                                                          nullptr);
    button.GetGraphics()->GetCatalog().SetNormalImage(PushableWidget::kPushed,
                                                      *Graphics::MakeBands({40, 20}, {Blue, White}), nullptr);
    button.GetGraphics()->FitToFrames();
    Show(button);
    EXPECT_EQ(PixelAt(5, 5), 0xFF0000u);
    Press(20, 10);
    // Blue is the pushed picture of position 0; white would mean that the press had already
    // stepped.
    EXPECT_EQ(PixelAt(5, 5), 0x0000FFu);
    Release();
    EXPECT_EQ(PixelAt(5, 5), 0x00FF00u);
}

TEST_F(ParamButton, ToggleSwitchIsOnWhileItIsPressed) {
    auto toggle = std::make_unique<CGUIInvisibleParamToggleSwitch>(param);
    ShowInvisible(*toggle);
    Press(20, 10);
    EXPECT_EQ(param.GetValue(), 1);
    EXPECT_EQ(log.Take(), "(v");
    Move(200, 10);
    EXPECT_EQ(param.GetValue(), 0);
    EXPECT_EQ(log.Take(), "v)");
    Move(20, 10);
    EXPECT_EQ(param.GetValue(), 1);
    Release();
    EXPECT_EQ(log.Take(), "(vv)");
    Click(20, 10, Button::Right);
    // Unlike the button above, the switch has no reset by the right button.
    EXPECT_EQ(log.Take(), "");
    PressKey(VK_NEXT);
    PressKey(VK_NEXT);
    EXPECT_EQ(log.Take(), "(v");
    toggle->SetFocus(false);
    EXPECT_EQ(log.Take(), "v)");
    ReleaseKey(VK_NEXT);

    Press(20, 10);
    CTestParam other;
    toggle->GetControl().Connect(other);
    // The switch is turned off on the old parameter when it leaves it, and the release below must
    // not turn on the new one.
    EXPECT_EQ(log.Take(), "(vv)") << "it must not stay on";
    Release();
    EXPECT_EQ(other.GetValue(), 0);
    toggle->GetControl().SetReverse(true);
    Press(20, 10);
    EXPECT_EQ(other.GetValue(), 0);
    CEventLog otherLog(other);
    toggle.reset();
    // Reversed, pressed is 0 and released is 1, so destroying the switch sets 1. The log began
    // after the press and lacks the "(".
    EXPECT_EQ(otherLog.Take(), "v)");
    EXPECT_EQ(other.GetValue(), 1);
    Release();
}

} // namespace
} // namespace Ardel::DataModel::GUIWidgets
