/*
 * Sends mouse, wheel and key input to a pad that edits three parameters, and checks both the
 * values and the order of the edit events. In the logs "(" marks the beginning of an edit, "v" a
 * change of the value and ")" the end. Take also empties a log, so each expectation covers only
 * what happened since the previous one. Dragging changes x and y, the wheel and "+" change z, and
 * a double click lets the user type z.
 */
#include "widgets/ScratchPad.h"

#include "tests/datamodel/EventLog.h"
#include "tests/datamodel/links/TestParam.h"
#include "tests/widgets/SkinWindow.h"

namespace Ardel::DataModel::GUIWidgets {
namespace {

using Objects::CTestParam;
using platform::headless::Button;

class ScratchPad : public SkinWindow {
protected:
    ScratchPad() {
        pad.SetSize({200, 200});
        Show(pad);
    }
    void Expect(double ex, double ey, double ez) {
        EXPECT_NEAR(x.GetValue(), ex, 1e-9);
        EXPECT_NEAR(y.GetValue(), ey, 1e-9);
        EXPECT_NEAR(z.GetValue(), ez, 1e-9);
    }

    // The logs and the pad refer to the parameters, which therefore have to be declared first.
    CTestParam x{0.25}, y{0.25}, z{0.25};
    CEventLog xLog{x}, yLog{y}, zLog{z};
    CParamScratchPad pad{x, y, z};
};

TEST_F(ScratchPad, DraggingChangesXAndY) {
    Press(100, 100);
    Move(110, 80);
    // A full range takes 40 pixels here: 10 to the right add 0.25 to x, and 20 upwards add 0.5 to
    // y.
    Expect(0.5, 0.75, 0.25);
    PressKey(VK_SHIFT);
    Move(130, 80);
    // Shift makes the drag ten times finer: 20 pixels add 0.05 instead of 0.5.
    Expect(0.55, 0.75, 0.25);
    ReleaseKey(VK_SHIFT);
    Move(140, 90);
    Expect(0.8, 0.5, 0.25);
    Release();
    EXPECT_EQ(xLog.Take(), "(vvv)");
    EXPECT_EQ(yLog.Take(), "(vv)");
    EXPECT_EQ(zLog.Take(), "");

    pad.SetPixelRange(PadX, 80);
    EXPECT_EQ(pad.GetPixelRange(PadX), 80);
    Press(100, 100);
    pad.Move({20, 10});
    // The pad itself has moved by (20, 10), so on the screen the pointer is 40 pixels left of the
    // press and at the same height. With a range of 80, x falls by 0.5 to 0.3 and y stays.
    Move(40, 90);
    Expect(0.3, 0.5, 0.25);
    // Connecting the control to another parameter ends the drag, so the next move changes neither
    // x nor y.
    pad.GetControl(PadX).Connect(y); // as a skin may do at any time
    Move(0, 90);
    Release();
    Expect(0.3, 0.5, 0.25);
    EXPECT_EQ(xLog.Take(), "(v)");
}

TEST_F(ScratchPad, ResetsAllThreeParameters) {
    // Puts 0.25 back after the check, so that the next reset is a real change. This adds the last
    // "v" to each expected string.
    const auto expectReset = [&](const char* events) {
        Expect(0, 0, 0);
        for (CTestParam* param : {&x, &y, &z})
            param->SetValue(0.25);
        for (CEventLog* log : {&xLog, &yLog, &zLog})
            EXPECT_EQ(log->Take(), events);
    };
    Press(100, 100, Button::Right);
    expectReset("(vv");
    Release(Button::Right);
    for (CEventLog* log : {&xLog, &yLog, &zLog})
        EXPECT_EQ(log->Take(), ")");
    PressKey(VK_MENU);
    Click(100, 100);
    ReleaseKey(VK_MENU);
    expectReset("(v)v");
    Type("D");
    expectReset("(v)v");
}

TEST_F(ScratchPad, StepsByWheelAndKeys) {
    Click(100, 100);
    TurnWheel(2);
    // Each notch adds 1/40 of the range, and both notches arrive as one change.
    Expect(0.25, 0.25, 0.3);
    EXPECT_EQ(zLog.Take(), "(v)");
    pad.GetControl(PadZ).SetReverse(true);
    Type("+");
    // "+" raises the parameter even though the control is reversed, whereas the wheel below
    // follows the reversed direction.
    Expect(0.25, 0.25, 0.325);
    xLog.Take(), yLog.Take();
    PressKey(VK_UP);
    PressKey(VK_RIGHT);
    ReleaseKey(VK_UP);
    Expect(0.275, 0.275, 0.325);
    EXPECT_EQ(yLog.Take(), "(v)");
    EXPECT_EQ(xLog.Take(), "(v") << "its key is still down";
    pad.SetFocus(false);
    EXPECT_EQ(xLog.Take(), ")");
    ReleaseKey(VK_RIGHT);
    pad.SetFocus(true);
    PressKey(VK_PRIOR);
    ReleaseKey(VK_PRIOR);
    // Page Up moves y by 0.125, five times as far as an arrow key.
    Expect(0.275, 0.4, 0.325);
    pad.GetControl(PadZ).SetPositionsCount(5);
    z.SetValue(0.5);
    TurnWheel(1);
    // Five positions are 0.25 apart, and one notch goes a whole position down.
    Expect(0.275, 0.4, 0.25);
}

TEST_F(ScratchPad, LetsTheUserTypeTheValueOfZ) {
    pad.SetZEnabled(false);
    DoubleClick(100, 100);
    Type("e");
    EXPECT_EQ(zLog.Take(), "");
    pad.SetZEnabled(true);
    DoubleClick(100, 100);
    Type("0.5\r");
    EXPECT_EQ(z.GetValue(), 0.5);
    EXPECT_EQ(zLog.Take(), "(v)");
}

TEST_F(ScratchPad, CanBeDraggedInQuickShortSteps) {
    const auto drag = [&](int fromX, int toX) {
        Move(fromX, 100);
        // Press would advance the clock by two seconds and rule out a double click, which is the
        // very case to test here.
        platform::headless::PressButton(); // without advancing the clock
        platform::headless::RunUntilIdle();
        Move(toX, 100);
        Release();
    };
    for (const bool canTypeZ : {true, false}) {
        pad.SetZEnabled(canTypeZ);
        x.SetValue(0.25);
        platform::headless::AdvanceClock(2000);
        drag(100, 102);
        drag(102, 104);
        // Each drag of 2 pixels adds 2 / 40 = 0.05, so the second press isn't lost to the double
        // click.
        Expect(0.35, 0.25, 0.25);
        EXPECT_EQ(zLog.Take(), "") << "the presses aren't a double click";
    }
    pad.SetZEnabled(true);
    platform::headless::AdvanceClock(2000);
    drag(100, 101);
    drag(101, 101);
    EXPECT_EQ(zLog.Take(), "(") << "a real double click with a trembling hand";
    Type("0.5\r");
    EXPECT_EQ(z.GetValue(), 0.5);
}

} // namespace
} // namespace Ardel::DataModel::GUIWidgets
