/*
 * Turns a knob by dragging, wheel and keys, and compares its parameter, the frame it shows and the
 * logged events. The log writes "(" and ")" around a gesture and "v" for a change. With 64 images
 * there are 63 steps, which is why many expected values are fractions of 63. When a drag or a held
 * key is interrupted, by a lost focus, a new connection or the end of the knob, the gesture still
 * has to be ended on the parameter where it began.
 */
#include "widgets/ImageParamKnob.h"

#include "tests/datamodel/EventLog.h"
#include "tests/datamodel/links/TestParam.h"
#include "tests/widgets/Pictures.h"
#include "tests/widgets/SkinWindow.h"

namespace Ardel::DataModel::GUIWidgets {
namespace {

using Objects::CTestParam;
using platform::headless::Button;

constexpr Graphics::CColor Red{255, 0, 0}, Green{0, 255, 0}, Blue{0, 0, 255};

class ImageParamKnob : public SkinWindow {
protected:
    ImageParamKnob() {
        knob->GetGraphics()->SetImagesCount(64);
        ShowKnob();
    }
    // Also called for a second knob that a test creates after destroying the first. The images
    // come before FitToFrames(), which takes the knob's size from them.
    void ShowKnob() {
        CParamKnobGraphics& strip = *knob->GetGraphics();
        for (int state = 0; state < PushableWidget::StatesCount; ++state) // needed to receive the mouse
            strip.GetCatalog().SetNormalImage(
                state, *Graphics::MakePicture({40, 40 * strip.GetFrameCount()}, Red), nullptr);
        strip.FitToFrames();
        Show(*knob);
    }

    // The log and the knob refer to this parameter, so it has to outlive them: members are
    // destroyed in reverse order.
    CTestParam param;
    CEventLog log{param};
    std::unique_ptr<CGUIImageParamKnob> knob = std::make_unique<CGUIImageParamKnob>(param);
};

TEST_F(ImageParamKnob, FollowsTheDraggedPointer) {
    Press(20, 20);
    Move(20, -10);
    // This fits a range of 60 pixels for the full turn: 30 / 60 * 63 = 31.5, which becomes frame
    // 32.
    EXPECT_DOUBLE_EQ(param.GetValue(), 32 / 63.0);
    EXPECT_EQ(knob->GetGraphics()->GetFrame(), 32);
    EXPECT_EQ(knob->GetState().GetValue(), PushableWidget::kPushed);
    PressKey(VK_SHIFT);
    Move(20, -34);
    // Shift makes the steps ten times finer: 24 pixels are 24 / 60 * 63 = 25.2 of them, and 320 +
    // 25 = 345.
    EXPECT_DOUBLE_EQ(param.GetValue(), 345 / 630.0);
    ReleaseKey(VK_SHIFT);
    EXPECT_EQ(log.Take(), "(vv") << "releasing Shift during the drag doesn't change the value";
    Move(20, -94);
    EXPECT_EQ(param.GetValue(), 1);
    Release();
    EXPECT_EQ(log.Take(), "v)");
    EXPECT_EQ(knob->GetState().GetValue(), PushableWidget::kFocus);
    Move(20, 20);
    EXPECT_EQ(log.Take(), "");

    knob->SetHorizontalDrag(true);
    knob->SetPixelRange(120);
    Press(20, 20);
    knob->Move({30, 0}); // like a knob next to a text that becomes wider
    // Positions count from the knob, which has moved by 30, so the pointer has really gone 90 - 30
    // = 60 pixels to the left, half the range of 120. The vertical distance doesn't count.
    Move(-70, 80);
    Release();
    // Half the range lies between frames 31 and 32, so either may be chosen.
    EXPECT_NEAR(param.GetValue(), 0.5, 0.5 / 63);
    knob->SetPixelRange(0);
    Press(20, 20);
    log.Take();
    Move(100, 20);
    Release();
    // A range of 0 gives no scale for the distance, so the gesture ends without a value.
    EXPECT_EQ(log.Take(), ")");
}

// Two presses in quick succession are a double click only if the first one hasn't turned the knob.
TEST_F(ImageParamKnob, CanBeTurnedInQuickShortDrags) {
    // Presses without advancing the clock, moves the pointer, and releases the button.
    const auto drag = [&](int fromY, int toY, int toX = 20) {
        Move(20, fromY);
        platform::headless::PressButton();
        platform::headless::RunUntilIdle();
        Move(toX, toY);
        Release();
    };
    const auto isEditorOpen = [&] {
        // The editor takes the keyboard focus to a top-level window of its own.
        return GUI::Win32Window::GetTopLevelHandle(GetFocus()) != window_.GetHandle();
    };
    for (int i = 0; i < 6; ++i) {
        // Each drag starts where the last one ended; 3 pixels are 3.15 steps, rounded to 3.
        drag(20 - 3 * i, 17 - 3 * i);
        EXPECT_DOUBLE_EQ(param.GetValue(), 3 * (i + 1) / 63.0);
        EXPECT_EQ(log.Take(), "(v)");
        EXPECT_FALSE(isEditorOpen());
    }

    // Lets the time for a double click run out, so the next press counts as a first one.
    platform::headless::AdvanceClock(2000);
    param.SetValue(61 / 63.0);
    drag(20, 17);
    drag(17, 14);
    EXPECT_FALSE(isEditorOpen()) << "the second drag could not turn the knob any further";

    platform::headless::AdvanceClock(2000);
    drag(20, 21);
    log.Take();
    drag(21, 21, 21);
    EXPECT_TRUE(isEditorOpen()) << "a real double click with a trembling hand";
    EXPECT_EQ(log.Take(), "()(");
    PressKey(VK_ESCAPE);

    knob->SetPixelRange(600);
    platform::headless::AdvanceClock(2000);
    drag(20, 21);
    // The first ")" comes from the editor that Escape has closed. One pixel of 600 is about 0.1
    // steps.
    EXPECT_EQ(log.Take(), ")()") << "the movement is too small to change the value";
    platform::headless::PressButton();
    platform::headless::RunUntilIdle();
    EXPECT_TRUE(isEditorOpen());
    Release();
}

TEST_F(ImageParamKnob, ResetsToTheDefaultValue) {
    param.GetInfo().SetDefaultValue(0.25);
    const auto expectReset = [&](const char* events) {
        EXPECT_EQ(param.GetValue(), 0.25);
        EXPECT_EQ(log.Take(), events);
        // Moves away from the default, so that the next reset is a change and logs a "v".
        param.SetValue(1);
        log.Take();
    };
    param.SetValue(1);
    log.Take();
    Press(20, 20, Button::Right);
    expectReset("(v");
    Release(Button::Right);
    EXPECT_EQ(log.Take(), ")");

    PressKey(VK_MENU);
    Press(20, 20);
    // The press with the key is complete in itself; a drag that went on from it would change the
    // value.
    Move(20, 0);
    expectReset("(v)");
    Release();
    ReleaseKey(VK_MENU);
    knob->SetResetModifierKey(GUI::CtrlModifier);
    PressKey(VK_CONTROL);
    Click(20, 20);
    ReleaseKey(VK_CONTROL);
    expectReset("(v)");
    Type("d");
    expectReset("(v)");
}

TEST_F(ImageParamKnob, StepsByWheelAndKeys) {
    Move(20, 20);
    TurnWheel(3);
    EXPECT_DOUBLE_EQ(param.GetValue(), 3 / 63.0) << "the wheel works without the keyboard focus";
    Press(20, 20);
    TurnWheel(6);
    // Moves sideways only, so the value would fall back to 3 / 63 if the drag still counted from
    // its start.
    Move(21, 20);
    EXPECT_DOUBLE_EQ(param.GetValue(), 9 / 63.0)
        << "the drag continues from the value that the wheel has set";
    Release();
    param.SetValue(0);
    Click(20, 20);
    log.Take();
    const auto expectFrame = [&](int frame, const char* events) {
        EXPECT_EQ(knob->GetGraphics()->GetFrame(), frame);
        EXPECT_DOUBLE_EQ(param.GetValue(), frame / 63.0);
        EXPECT_EQ(log.Take(), events);
    };
    TurnWheel(3);
    expectFrame(3, "(v)");
    PressKey(VK_UP);
    PressKey(VK_UP); // repeated, as by a key that is held down
    expectFrame(5, "(vv");
    ReleaseKey(VK_UP);
    EXPECT_EQ(log.Take(), ")");
    PressKey(VK_NEXT);
    ReleaseKey(VK_NEXT);
    expectFrame(0, "(v)");
    Type("+");
    expectFrame(1, "(v)");

    knob->GetControl().SetReverse(true);
    Type("+");
    EXPECT_DOUBLE_EQ(param.GetValue(), 2 / 63.0)
        << "\"+\" increases the value even if this lowers the position";
    knob->GetControl().SetReverse(false);
    param.SetValue(0);
    // With -1, there are no fixed positions, and a wheel step is 1/60 of the range.
    knob->GetControl().SetPositionsCount(-1);
    TurnWheel(1);
    EXPECT_DOUBLE_EQ(param.GetValue(), 1 / 60.0);
    knob->GetControl().SetPositionsCount(1);
    param.SetValue(0);
    log.Take();
    TurnWheel(1);
    Type("+");
    EXPECT_EQ(log.Take().find('v'), std::string::npos) << "there is no other position";
}

TEST_F(ImageParamKnob, EndsItsGestureEvenIfItIsInterrupted) {
    Press(20, 20);
    PressKey(VK_UP);
    ReleaseKey(VK_UP);
    TurnWheel(1);
    // One "(" and no ")": the key and the wheel join the gesture of the drag, so releasing the key
    // must not end it.
    EXPECT_EQ(log.Take(), "(vv") << "a key and the wheel during a drag";
    Release();
    EXPECT_EQ(log.Take(), ")");

    PressKey(VK_UP);
    PressKey(VK_SHIFT);
    ReleaseKey(VK_SHIFT);
    EXPECT_EQ(log.Take(), "(v");
    background_.SetFocus(true);
    EXPECT_EQ(log.Take(), ")") << "the knob has lost the focus while the key was down";
    ReleaseKey(VK_UP);

    CTestParam other(0.5);
    CEventLog otherLog(other);
    Press(20, 20);
    Move(20, 10);
    log.Take();
    knob->GetControl().Connect(other);
    Move(20, -30);
    Release();
    EXPECT_EQ(log.Take(), ")");
    EXPECT_EQ(otherLog.Take(), "") << "the drag has begun on the previous parameter";

    Press(20, 20);
    knob.reset();
    EXPECT_EQ(otherLog.Take(), "()");
    Release();

    knob = std::make_unique<CGUIImageParamKnob>(param);
    ShowKnob();
    Press(20, 20);
    EXPECT_EQ(log.Take(), "(");
    background_.RemoveChild(knob.get());
    EXPECT_EQ(log.Take(), ")") << "the knob was removed from its window";
    Release();
    Show(*knob);
    Press(20, 20);
    window_.Destroy();
    EXPECT_EQ(log.Take(), "()");
}

TEST_F(ImageParamKnob, ShowsTheFrameOfItsPositionAndTheStripOfItsState) {
    CParamKnobGraphics& strip = *knob->GetGraphics();
    strip.SetVertical(false);
    strip.SetImagesCount(3);
    strip.GetCatalog().SetNormalImage(PushableWidget::kNormal,
                                      *Graphics::MakeBands({10, 8}, {Red, Green, Blue}, false), nullptr);
    strip.GetCatalog().SetNormalImage(PushableWidget::kDisabled, *Graphics::MakePicture({30, 8}, {1, 2, 3}),
                                      nullptr);
    for (int state : {PushableWidget::kFocus, PushableWidget::kHover, PushableWidget::kPushed})
        strip.GetCatalog().SetNormalImage(state, *Graphics::MakePicture({30, 8}, Red), nullptr);
    strip.FitToFrames();
    EXPECT_EQ(knob->GetSize(), (Core::C2DSize{10, 8}));
    EXPECT_EQ(PixelAt(0, 0), 0xff0000u);
    // Three images stand for 0, 0.5 and 1, so this shows the middle, green frame.
    param.SetValue(0.5);
    EXPECT_EQ(PixelAt(9, 7), 0x00ff00u);
    param.SetValue(1);
    EXPECT_EQ(PixelAt(5, 5), 0x0000ffu);
    knob->SetEnabled(false);
    EXPECT_EQ(PixelAt(5, 5), 0x010203u);

    strip.SetImagesCount(0);
    // Even without images the count stays 1, so frame 0 is still valid.
    EXPECT_EQ(strip.GetFrameCount(), 1);
    EXPECT_EQ(strip.GetFrame(), 0);
}

} // namespace
} // namespace Ardel::DataModel::GUIWidgets
