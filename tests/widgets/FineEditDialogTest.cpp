/*
 * Drives the small edit box that opens over a knob for typing an exact value. An event log records
 * what reaches the parameter: "(" begins a gesture, "v" is a new value and ")" ends the gesture. A
 * dialog opened by a double click holds a gesture open, so closing it has to end that gesture
 * whether the text is applied or discarded. Later tests reconnect or destroy the control under an
 * open dialog, edit a text instead of a number, and check that tooltips stay away.
 */
#include "widgets/FineEditDialog.h"

#include "datamodel/CaptureString.h"
#include "gui/controls/Tooltip.h"
#include "tests/datamodel/EventLog.h"
#include "tests/datamodel/links/TestParam.h"
#include "tests/widgets/Pictures.h"
#include "tests/widgets/SkinWindow.h"
#include "widgets/ImageParamKnob.h"

namespace Ardel::DataModel::GUIWidgets {
namespace {

using Objects::CTestParam;

class FineEditDialog : public SkinWindow {
protected:
    FineEditDialog() {
        param.GetInfo().SetName("Depth");
        CParamKnobGraphics& strip = *knob->GetGraphics();
        for (int state = 0; state < PushableWidget::StatesCount; ++state)
            strip.GetCatalog().SetNormalImage(state, *Graphics::MakePicture({40, 80}, {255, 0, 0}), nullptr);
        strip.FitToFrames();
        Show(*knob);
    }
    // Opens the dialog by a double click and drops the "()(" that this logs, so the events that a
    // test then expects start inside the dialog's gesture.
    void Open() {
        DoubleClick(20, 20);
        log.Take();
        ASSERT_NE(GetDialog(), nullptr);
    }
    // Finds the dialog through the keyboard focus: its top-level window has an owner, the main
    // window has none. Null therefore means that the focus isn't in a dialog.
    static HWND GetDialog() {
        const HWND window = GUI::Win32Window::GetTopLevelHandle(GetFocus());
        return window && GetWindow(window, GW_OWNER) ? window : nullptr;
    }

    CTestParam param{0.5};
    CEventLog log{param};
    // Held by pointer so that a test can destroy the knob while its dialog is open.
    std::unique_ptr<CGUIImageParamKnob> knob = std::make_unique<CGUIImageParamKnob>(param);
};

TEST_F(FineEditDialog, TypedValueIsOneGesture) {
    DoubleClick(20, 20);
    EXPECT_EQ(log.Take(), "()(") << "the first click makes a gesture, and the open dialog another one";
    const HWND dialog = GetDialog();
    ASSERT_NE(dialog, nullptr);
    EXPECT_EQ(GUI::GetWindowTextString(dialog), "Depth");
    const Core::C2DPoint corner = GUI::Win32Window::GetScreenPosition(dialog);
    // The corner is where the double click was: the fixture's mouse positions count from the knob,
    // and (20, 20) there is (40, 30) in the host window.
    EXPECT_EQ(corner, GUI::Win32Window::ClientToScreen(host_.GetHandle(), {40, 30}));
    Type("0.875");
    EXPECT_EQ(log.Take(), "");
    Type("\r");
    EXPECT_EQ(param.GetValue(), 0.875) << "the exact value, although the edit box displays fewer digits";
    EXPECT_EQ(log.Take(), "v)");
    EXPECT_FALSE(IsWindow(dialog));
    Type("d");
    EXPECT_EQ(param.GetValue(), 0) << "the knob has the keyboard focus again";
}

TEST_F(FineEditDialog, ClosingItWithoutEscapeAppliesTheTypedValue) {
    const auto expect = [&](double value, const char* events) {
        EXPECT_EQ(param.GetValue(), value);
        EXPECT_EQ(log.Take(), events);
        EXPECT_EQ(GetDialog(), nullptr);
    };
    Open();
    Type("0.25");
    Click(300, 200);
    expect(0.25, "v)");
    Open();
    Type("0.75");
    platform::headless::CloseBox(GetDialog());
    platform::headless::RunUntilIdle();
    expect(0.75, "v)");
    Open();
    Type("1.5");
    DoubleClick(10, 10); // outside the dialog
    EXPECT_EQ(param.GetValue(), 1);
    EXPECT_EQ(log.Take(), "v)()(") << "a new dialog replaces the old one";
    Type("no number\r");
    expect(1, ")");

    Open();
    Type("0.375");
    PressKey(VK_TAB);
    ReleaseKey(VK_TAB);
    expect(0.375, "v)");

    param.SetValue(0.123);
    Open();
    Type("\r");
    // Untouched text must not be applied, since it may show fewer digits than the value has; hence
    // no "v".
    expect(0.123, ")");
}

TEST_F(FineEditDialog, EscapeDiscardsTheTypedValue) {
    Open();
    EXPECT_FALSE(GUI::HasStyleBits(GetDialog(), WS_OVERLAPPEDWINDOW))
        << "a window frame would be larger than the edit box";
    Type("0.25");
    PressKey(VK_ESCAPE);
    EXPECT_EQ(param.GetValue(), 0.5);
    EXPECT_EQ(log.Take(), ")");
    EXPECT_EQ(GetDialog(), nullptr);
    Type("d");
    EXPECT_EQ(param.GetValue(), 0) << "the knob has the keyboard focus again";
}

TEST_F(FineEditDialog, ClosesWhenTheWheelIsTurned) {
    for (const int y : {10, 30}) { // outside the dialog and inside
        // The second pass would otherwise start at 0, and applying the typed 0 would change
        // nothing.
        param.SetValue(0.5);
        Open();
        Type("0");
        Move(25, y);
        TurnWheel(1);
        EXPECT_EQ(param.GetValue(), 1 / 60.0) << "one step more than the typed value";
        // Closing applies 0 with "v)", then the wheel makes its own gesture "(v)" from 0 to 1/60.
        EXPECT_EQ(log.Take(), "v)(v)");
        EXPECT_EQ(GetDialog(), nullptr);
        Type("d");
        EXPECT_EQ(param.GetValue(), 0) << "the knob has the keyboard focus again";
    }
}

TEST_F(FineEditDialog, FollowsItsControlAndIsDestroyedWithIt) {
    CTestParam other{0.5};
    CEventLog otherLog{other};
    Move(20, 20);
    Click(20, 20);
    Type("e");
    log.Take();
    ASSERT_NE(GetDialog(), nullptr);
    knob->GetControl().Connect(other);
    EXPECT_EQ(log.Take(), ")");
    Type("0.25\r");
    EXPECT_EQ(otherLog.Take(), "(v)");
    EXPECT_EQ(other.GetValue(), 0.25);

    Open();
    Type("0.5");
    knob.reset();
    // Open() empties just the first log, so this one still holds the double click's events before
    // the "v)" of the closing dialog.
    EXPECT_EQ(otherLog.Take(), "()(v)") << "the typed value is applied nevertheless";
    EXPECT_EQ(GetDialog(), nullptr);
}

TEST_F(FineEditDialog, EditsTexts) {
    Objects::CCaptureString text("old"), other("other");
    text.GetInfo().SetName("Name");
    CEventLog textLog(text);
    Controls::CStringControl control(text);
    CGUISysStringFineEditDialog dialog(control);
    dialog.ShowAt(*knob, {5, 5});
    platform::headless::RunUntilIdle();
    Type("new\r");
    EXPECT_STREQ(text.GetValue(), "new");
    EXPECT_EQ(textLog.Take(), "(v)");
    EXPECT_FALSE(dialog.IsCreated());

    dialog.ShowAt(*knob, {5, 5});
    Type("for the first");
    // Text typed for one parameter must not reach another, so connecting the control elsewhere
    // discards it.
    control.Connect(other);
    Type("\r");
    EXPECT_STREQ(text.GetValue(), "new");
    EXPECT_STREQ(other.GetValue(), "other");
}

TEST_F(FineEditDialog, KeepsTheTypedTextWhenItsParameterChanges) {
    Open();
    param.SetValue(0.6);
    Type("0.");
    // The parameter changes in the middle of typing "0.25"; refreshing the box now would break the
    // number.
    param.SetValue(0.7);
    Type("25\r");
    EXPECT_EQ(param.GetValue(), 0.25);

    CTestParam other{0.5};
    Open();
    Type("0.9");
    knob->GetControl().Connect(other);
    other.SetValue(0.6);
    Type("0.125\r");
    EXPECT_EQ(other.GetValue(), 0.125);
    EXPECT_EQ(param.GetValue(), 0.25);
    // The knob is still connected to the local parameter, which goes out of scope before the
    // fixture's members do.
    knob.reset();
}

TEST_F(FineEditDialog, IsNotCoveredByTooltips) {
    GUI::Widgets::CTooltip tip(false);
    tip.SetText("Tip");
    ASSERT_TRUE(tip.CreateAt(*knob));
    // All points are on the knob, but below the dialog.
    const auto isTipShownAfterMoveTo = [&](int x) {
        Move(x, 35);
        platform::headless::AdvanceClock(600);
        platform::headless::RunUntilIdle();
        return IsWindowVisible(tip.GetHandle()) != 0;
    };
    ASSERT_TRUE(isTipShownAfterMoveTo(10));
    Type("e");
    ASSERT_NE(GetDialog(), nullptr);
    EXPECT_FALSE(isTipShownAfterMoveTo(10)) << "it was visible when the dialog opened";
    EXPECT_FALSE(isTipShownAfterMoveTo(11));
    Type("1\r");
    ASSERT_EQ(GetDialog(), nullptr);
    EXPECT_TRUE(isTipShownAfterMoveTo(12));

    // Leaving the knob and coming back starts the waiting time again; the dialog then opens
    // halfway through the 600 that the tip is given to appear.
    Move(-10, 35);
    Move(10, 35);
    platform::headless::AdvanceClock(300);
    Type("e");
    EXPECT_FALSE(isTipShownAfterMoveTo(10)) << "it would have appeared soon";
}

} // namespace
} // namespace Ardel::DataModel::GUIWidgets
