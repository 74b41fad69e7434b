/*
 * Sends simulated clicks, wheel turns, keys and pointer moves to a window and checks which light
 * widget reacts to them. Each test builds boxes, wraps the outermost one in an adapter, creates
 * the adapter under a parent widget and then installs targets or listeners that record what
 * arrives. Input has to be processed by Run before a result is read. Most coordinates rely on a
 * smaller box lying over the left part of a larger one.
 */
#include "gui/light/BasicLightWidgets.h"
#include "gui/light/LightWidgetAdapter.h"
#include "gui/widget/ScrollablePane.h"
#include "tests/gui/widget/Stage.h"

namespace Ardel::GUI {
namespace {

// Writes one word per event into a single string, so a test can check the order of events as well
// as their number.
struct CInputLog : CMouseTarget, CKeyboardTarget {
    void OnLeftClick(const IMouseEvent&) override { text += "click "; }
    void OnKeyDown(const IKeyEvent&) override { text += "key "; }
    bool AcceptsKey(const IKeyEvent&) override { return true; }
    std::string text;
};

// Nothing here deletes the returned box. Callers pass it on to an adapter or a parent box with
// true, whereas objects on the stack are passed with false in the painting tests.
LightWidgets::CGraphicsLightWidget* MakeBox(int width, int height) {
    auto* const box =
        new LightWidgets::CGraphicsLightWidget(new Graphics::CColorDrawer({255, 0, 0}, true), true);
    box->SetSize({width, height});
    return box;
}

struct LightWidgetInput : Stage {
    LightWidgetInput() {
        parent.SetSize({100, 100});
        parent.CreateUnder(stage_);
    }

    // As a member of the fixture, it outlives the adapters that the tests create under it as local
    // variables.
    CIsolationWidget parent;
};

TEST_F(LightWidgetInput, GoesToTheTargetThatHasBeenSet) {
    auto* const widget = MakeBox(50, 50);
    CLightWidgetAdapter adapter(widget, true);
    adapter.Create(&parent);
    Run();
    CInputLog log;
    // The last round checks that a target can be removed again, not just that a widget without one
    // ignores input.
    for (const bool wanted : {false, true, false}) {
        widget->SetUserMouseTarget(wanted ? &log : nullptr);
        widget->SetUserKeyboardTarget(wanted ? &log : nullptr);
        platform::headless::AdvanceClock(2000); // so that the next click isn't a double-click
        Click(20, 20);
        platform::headless::TypeKey('A');
        Run();
        // The text has to start with the click, followed by the key. Without a target, the log
        // stays empty and the search finds nothing.
        EXPECT_EQ(log.text.find("click key"), wanted ? 0 : std::string::npos);
        EXPECT_EQ(keys, wanted ? "" : "A") << "the host gets the keys that the widget doesn't use";
        log.text.clear();
        keys.clear();
    }
    // The target is set again, so the only reason left for ignoring the key is that the widget is
    // hidden.
    widget->SetUserKeyboardTarget(&log);
    widget->SetVisible(false);
    platform::headless::TypeKey('A');
    Run();
    EXPECT_EQ(log.text, "") << "hidden widgets ignore keys";
    // The log is declared after the adapter and therefore destroyed before it. The widget must not
    // keep a pointer to it.
    widget->SetUserKeyboardTarget(nullptr);
}

// A click must go to the widget under the pointer even if another mouse button is held at the same time.
TEST_F(LightWidgetInput, EachClickGoesToTheWidgetUnderThePointer) {
    // Both boxes start at the left edge, so the button covers x = 0 to 49 and x = 80 hits the page
    // alone.
    auto *const page = MakeBox(100, 50), *const button = MakeBox(50, 50);
    page->AddChild(button, true);
    // Declared before the adapter, so that the logs still exist while the adapter and its widgets
    // are destroyed.
    CInputLog pageLog, buttonLog;
    page->SetUserMouseTarget(&pageLog);
    button->SetUserMouseTarget(&buttonLog);
    CLightWidgetAdapter adapter(page, true);
    adapter.Create(&parent);
    Run();
    MoveMouse(20, 20);
    // The middle button stays down during the whole first click and is released before the second
    // one.
    platform::headless::PressButton(platform::headless::Button::Middle);
    Click(20, 20);
    platform::headless::ReleaseButton(platform::headless::Button::Middle);
    Run();
    platform::headless::AdvanceClock(2000); // so that the next click isn't a double-click
    Click(80, 20);
    EXPECT_EQ(buttonLog.text, "click ");
    EXPECT_EQ(pageLog.text, "click ");
}

// For example, a skin may open a menu when the pointer leaves a widget. The pointer can move on meanwhile.
TEST_F(LightWidgetInput, EntersAWidgetOnceIfTheLastOneIsLeftSlowly) {
    auto *const page = MakeBox(100, 50), *const button = MakeBox(50, 50);
    page->AddChild(button, true);
    // Handles the leave event by moving the pointer again and processing that move at once. So the
    // move to 81 is handled while the move to 80 is still in progress, and both could enter the
    // page.
    struct CSlow : CMouseTarget {
        void OnMouseLeave(const IEvent&) override {
            MoveMouse(81, 20);
            Run();
        }
    } slow;
    struct CCounter : CMouseTarget {
        void OnMouseEnter(const IMouseEvent&) override { ++entered; }
        int entered = 0;
    } counter;
    CLightWidgetAdapter adapter(page, true);
    adapter.Create(&parent);
    MoveMouse(20, 20);
    Run();
    // The targets are set when the pointer already rests on the button, so nothing that happened
    // on the way there is counted.
    button->SetUserMouseTarget(&slow);
    page->SetUserMouseTarget(&counter);
    MoveMouse(80, 20);
    Run();
    EXPECT_EQ(counter.entered, 1);
}

// Sets a result on the native event, as a widget does that uses the wheel itself, and adds up the
// notches. Turning back by two gives -2.
struct CWheel : CMouseTarget {
    void OnMouseWheel(const IMouseWheelEvent& event) override {
        event.GetNativeEvent().SetResult(1);
        turned += event.GetWheelDelta();
    }
    int turned = 0;
};

// The page scrolls only if the widget under the pointer, such as a picture, doesn't use the wheel.
TEST_F(LightWidgetInput, WheelGoesToTheWidgetUnderThePointerOrScrollsThePage) {
    Widgets::CScrollablePane pane;
    pane.SetSize({100, 100});
    // Two notches move the page by 2 * 10 = 20 pixels.
    pane.SetLineStepY(10);
    pane.Create(&parent);
    // The page is 400 pixels higher than the pane, so it can scroll. The knob covers only its top
    // 50 pixels.
    auto* const page = MakeBox(50, 500);
    auto* const knob = MakeBox(50, 50);
    CWheel wheel;
    knob->SetUserMouseTarget(&wheel);
    page->AddChild(knob, true);
    CLightWidgetAdapter adapter(page, true);
    adapter.Create(&pane);
    pane.SetContent(&adapter, false);
    Run();
    ::SetFocus(stage_);
    const auto turnAt = [](int y) {
        MoveMouse(20, y);
        platform::headless::TurnWheel(-2);
        Run();
    };
    turnAt(20);
    EXPECT_EQ(wheel.turned, -2);
    EXPECT_EQ(adapter.GetPosition().y, 0);
    // Here the pointer is below the knob. The knob's sum stays at -2, and the page moves up by 20
    // pixels instead.
    turnAt(80);
    EXPECT_EQ(wheel.turned, -2);
    EXPECT_EQ(adapter.GetPosition().y, -20);
    // The wheel has worked without moving the focus into the pane.
    EXPECT_EQ(GetFocus(), stage_);
    // The adapter is destroyed before the pane, which must not refer to it any longer by then.
    pane.SetContent(nullptr, false);
}

TEST_F(LightWidgetInput, ReportsItsStateAndWhereThePointerRests) {
    // The knob is moved to x = 10 to 59. The cover is added after it and so lies above it at x = 0
    // to 49, but is hidden at first.
    auto *const page = MakeBox(100, 100), *const knob = MakeBox(50, 50), *const cover = MakeBox(50, 50);
    page->AddChild(knob, true);
    page->AddChild(cover, true);
    knob->SetPosition({10, 0});
    cover->SetVisible(false);
    CLightWidgetAdapter adapter(page, true);
    adapter.Create(&parent);
    struct CHover : Core::TIArgCommand<const Core::C2DPoint&> {
        void Execute(const Core::C2DPoint& point) override { rested = point; }
        Core::C2DPoint rested;
    } hover, coverHover;
    knob->GetMouseHoverEvent().AddListener(hover);
    cover->GetMouseHoverEvent().AddListener(coverHover);
    // Returns the state of the knob, even if the pointer is moved to a place outside it.
    const auto getStateAt = [&](int x) {
        MoveMouse(x, 20);
        Run();
        return knob->GetWidgetState().GetValue();
    };
    EXPECT_EQ(getStateAt(80), IWidgetBase::Normal);
    EXPECT_EQ(getStateAt(30), IWidgetBase::MouseOver);
    // The pointer has to rest for a while before the hover event comes. Advancing the clock
    // replaces the waiting.
    platform::headless::AdvanceClock(1000);
    Run();
    // The point is relative to the widget: the pointer is at x = 30 and the knob starts at 10,
    // which gives 20.
    EXPECT_EQ(hover.rested, (Core::C2DPoint{20, 20}));

    // If another widget appears under the pointer, the pointer rests on that one.
    hover.rested = {};
    MoveMouse(31, 20);
    Run();
    cover->SetVisible(true);
    platform::headless::AdvanceClock(1000);
    Run();
    // The cover starts at 0, so its x is 31. Relative to the knob, it would have been 21.
    EXPECT_EQ(coverHover.rested, (Core::C2DPoint{31, 20}));
    EXPECT_EQ(hover.rested, Core::C2DPoint());
    cover->SetVisible(false);
    Click(30, 20);
    // The click has given the knob the focus, which shows in its state once the pointer is
    // elsewhere.
    EXPECT_EQ(getStateAt(80), IWidgetBase::Focused);
    knob->SetEnabled(false);
    // Being disabled takes precedence over both the focus and the pointer above the widget.
    EXPECT_EQ(getStateAt(30), IWidgetBase::Disabled);
    knob->SetEnabled(true);
    EXPECT_EQ(getStateAt(80), IWidgetBase::Focused);
}

// During a drag, the pointer can leave the pressed widget and return to it, but it enters no other widget.
TEST_F(LightWidgetInput, OnlyThePressedWidgetIsEnteredDuringADrag) {
    struct CSquare : Graphics::CColorDrawer {
        CSquare() : CColorDrawer({255, 0, 0}, true) {}
        // Compares the point with the size only, so it doesn't matter what has been drawn there.
        bool HitTest(const Core::C2DPoint& point) override {
            return Core::C2DRectangle({}, GetSize()).Contains(point);
        }
    };
    auto* const page = new LightWidgets::CGraphicsLightWidget(new CSquare, true);
    auto* const knob = new LightWidgets::CGraphicsLightWidget(new CSquare, true);
    page->SetSize({100, 100});
    knob->SetSize({50, 50});
    page->AddChild(knob, true);
    CLightWidgetAdapter adapter(page, true);
    adapter.Create(&parent);
    const auto moveTo = [](int x) {
        MoveMouse(x, 20);
        Run();
    };
    moveTo(20);
    platform::headless::PressButton();
    // The second round checks that the knob can be left and entered again more than once in the
    // same drag.
    for (int round = 0; round < 2; round++) {
        moveTo(80);
        EXPECT_FALSE(knob->IsMouseInside());
        EXPECT_FALSE(page->IsMouseInside());
        moveTo(20);
        EXPECT_TRUE(knob->IsMouseInside());
    }
    moveTo(80);
    platform::headless::ReleaseButton();
    // The button is up now, so the next move enters the page in the usual way.
    moveTo(81);
    EXPECT_FALSE(knob->IsMouseInside());
    EXPECT_TRUE(page->IsMouseInside());
}

// Otherwise, moving the mouse over the editor would take the keyboard from another window.
TEST_F(LightWidgetInput, FocusFollowsTheMouseOnlyInTheActiveWindow) {
    auto* const box = MakeBox(50, 50);
    box->SetFocusOnMouseOver(true);
    CLightWidgetAdapter adapter(box, true);
    adapter.Create(&parent);
    // Lies far from the points used below, so the pointer is never above it.
    const HWND other =
        CreateWindowExA(0, "Stage", "", WS_VISIBLE, 600, 400, 100, 100, nullptr, nullptr, nullptr, nullptr);
    for (const HWND active : {other, stage_}) {
        SetForegroundWindow(active);
        // Leaves the box first, so that the next move enters it anew in each round.
        MoveMouse(80, 80);
        MoveMouse(20, 20);
        Run();
        EXPECT_EQ(GetActiveWindow(), active);
        EXPECT_EQ(box->HasFocus(), active == stage_);
    }
    // The window loses and regains activation while the pointer stays at (20, 20). No mouse move
    // is needed for the box to get the focus back.
    SetForegroundWindow(other);
    SetForegroundWindow(stage_);
    Run();
    EXPECT_TRUE(box->HasFocus()) << "the pointer has stayed on the widget";
    DestroyWindow(other);

    MoveMouse(80, 80);
    // A child of the same window, so the window remains active. What keeps the box from taking the
    // focus is that the text box has it.
    const HWND textBox = CreateWindowExA(0, "Edit", "", WS_CHILD | WS_VISIBLE, 0, 150, 50, 20, stage_,
                                         nullptr, nullptr, nullptr);
    ::SetFocus(textBox);
    MoveMouse(20, 20);
    Run();
    EXPECT_EQ(GetFocus(), textBox) << "the user may be typing";
}

TEST_F(LightWidgetInput, EachWidgetShowsItsCursorAtTheFirstMove) {
    auto* const page = MakeBox(100, 100);
    auto* const link = MakeBox(50, 50);
    link->SetCursor(CreateSystemCursor(HandCursor).get());
    page->AddChild(link, true);
    CLightWidgetAdapter adapter(page, true);
    adapter.Create(&parent);
    // Goes to the page, the link and back to the page. Each time, a single move must be enough to
    // change the cursor.
    for (const int x : {80, 20, 80}) {
        MoveMouse(x, 20);
        Run();
        // This comparison relies on two system cursors of the same kind having the same handle.
        EXPECT_EQ(GetCursorHandle(), CreateSystemCursor(x == 20 ? HandCursor : NormalCursor)->GetHandle());
    }
}

} // namespace
} // namespace Ardel::GUI
