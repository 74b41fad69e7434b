/*
 * Simulates mouse and keyboard input on the stage and compares the order in which widgets report
 * it. Input is queued by the headless functions, delivered by `Run`, and written by the handlers
 * of `CInputWidget` as words into one log, which `Take` returns and empties. The same handlers
 * call `onNote`, by which a test can interfere in the middle of a notification, for example by
 * destroying the widget. The fixture clears the log before a test and removes the function after
 * it. The last tests use plain boxes to check hit testing and focus instead.
 */
#include "gui/Win32Event.h"
#include "tests/gui/widget/Stage.h"

#include "platform/window/Input.h"

namespace Ardel::GUI {
namespace {

using namespace platform::headless;

// Logs the input that it receives, and calls `onNote` for each entry.
class CInputWidget : public CCustomWidget, public IMouseTarget, public IKeyboardTarget {
public:
    CInputWidget(HWND parent, const Core::C2DRectangle& place) : CCustomWidget(true) {
        SetPosition(place.GetCorner());
        SetSize(place.GetSize());
        Create(Win32Widget::GetOrCreateObject(parent));
    }
    IMouseTarget* GetMouseTarget() override { return this; }
    IKeyboardTarget* GetKeyboardTarget() override { return this; }

    void OnLeftButtonDown(const IMouseEvent&) override { Note("down"); }
    void OnLeftButtonUp(const IMouseEvent&) override { Note("up"); }
    void OnLeftClick(const IMouseEvent&) override { Note("click"); }
    void OnLeftDoubleClick(const IMouseEvent&) override { Note("double"); }
    void OnRightButtonDown(const IMouseEvent&) override { Note("rdown"); }
    void OnRightButtonUp(const IMouseEvent&) override { Note("rup"); }
    void OnRightClick(const IMouseEvent&) override { Note("rclick"); }
    void OnRightDoubleClick(const IMouseEvent&) override { Note("rdouble"); }
    void OnMouseEnter(const IMouseEvent&) override { Note("enter"); }
    void OnMouseMove(const IMouseEvent&) override { Note("move"); }
    void OnMouseHover(const IMouseEvent&) override { Note("hover"); }
    void OnMouseLeave(const IEvent&) override { Note("leave"); }
    void OnMouseDrag(const IMouseEvent&) override { Note("drag"); }
    void OnMouseWheel(const IMouseWheelEvent&) override { Note("wheel"); }

    // A typed character arrives here as well, as an event without a key. So 'A' gives both "key"
    // and "char".
    void OnKeyDown(const IKeyEvent& event) override { Note(event.GetKey() == NoKey ? "char" : "key"); }
    void OnKeyUp(const IKeyEvent&) override { Note("keyup"); }
    void OnHotKey(const IHotKeyEvent&) override { Note("hotkey"); }
    bool AcceptsKey(const IKeyEvent& event) override {
        // The answer is worked out before `Note`, because `onNote` may destroy the widget during
        // that call.
        const bool accepts = event.GetKey() != TabKey;
        Note("ask");
        return accepts;
    }
    void OnFocusGained(const IEvent&) override { Note("focus"); }
    void OnFocusLost(const IEvent&) override { Note("blur"); }

    static std::string Take() { return std::exchange(log, {}); }

    // Shared by all widgets of a test, so entries of two widgets appear in the order in which they
    // happened. It also outlives a widget that is destroyed in a handler.
    static inline std::string log;
    static inline std::function<void(const std::string&)> onNote;

private:
    static void Note(const std::string& what) {
        // The entry is written before the function runs, so it is kept even if the function
        // destroys the widget.
        log += (log.empty() ? "" : " ") + what;
        const auto act = onNote; // a copy, because the function may replace `onNote`
        if (act) act(what);
    }
};

class WidgetInput : public Stage {
protected:
    WidgetInput() { CInputWidget::log.clear(); }
    // The function refers to local variables of the test, which no longer exist here.
    ~WidgetInput() override { CInputWidget::onNote = nullptr; }
};

TEST_F(WidgetInput, ReportsClicksAndDrags) {
    CInputWidget widget(stage_, {10, 10, 50, 50});
    Run();
    MoveMouse(20, 20);
    Run();
    EXPECT_EQ(widget.Take(), "enter move");
    EXPECT_TRUE(widget.IsMouseInside());
    PressButton();
    Run();
    EXPECT_EQ(widget.Take(), "focus down");
    // This point is outside the widget, which ends at (60, 60). The widget still receives the
    // input because it has captured the mouse since the press.
    MoveMouse(200, 150);
    PressButton(Button::Right);
    ReleaseButton();
    Run();
    // The click is reported although the button is released outside.
    EXPECT_EQ(widget.Take(), "move drag rdown up click");
    // The right button is still down, so the capture must outlast the release of the left one.
    EXPECT_EQ(GetCapture(), widget.GetHandle());
    ReleaseButton(Button::Right);
    Run();
    // The mouse left long ago, but "leave" is only reported when the last button is up and the
    // capture ends.
    EXPECT_EQ(widget.Take(), "rup rclick leave");
    EXPECT_EQ(GetCapture(), nullptr);
    EXPECT_FALSE(widget.IsMouseInside());

    Click(20, 20);
    widget.Take();
    // The second press at the same place, with no time passed on the clock, is logged as "double"
    // in place of "down", and no "click" follows its release.
    Click(20, 20);
    EXPECT_EQ(widget.Take(), "double up");
}

TEST_F(WidgetInput, EndsAPressWhoseReleaseAMenuHasSwallowed) {
    CInputWidget widget(stage_, {10, 10, 50, 50}), other(stage_, {100, 10, 50, 50});
    Run();
    CInputWidget::onNote = [&](const std::string& what) {
        // `Click` has queued press and release before anything is handled, so the release is still
        // waiting in the queue when "down" is noted.
        if (what != "down") return;
        CInputWidget::onNote = nullptr;
        MSG message; // like the message loop of a menu, this loop removes the button's release
        while (PeekMessageA(&message, nullptr, WM_MOUSEFIRST, WM_MOUSELAST, PM_REMOVE))
            ;
    };
    Click(20, 20);
    EXPECT_EQ(widget.Take(), "enter move focus down");
    MoveMouse(30, 30);
    Run();
    // The next move shows that no button is held any more. The widget then ends the press with
    // "leave" and "up", but without a click, and enters again.
    EXPECT_EQ(widget.Take(), "leave up enter move");
    EXPECT_EQ(GetCapture(), nullptr);
    Click(110, 20);
    // The log mixes both widgets: "leave" and "blur" come from the first, the other entries from
    // `other`.
    EXPECT_EQ(widget.Take(), "leave enter move blur focus down up click");
}

// Without the capture, a widget may never learn that the buttons have been released.
TEST_F(WidgetInput, EndsAllPressesWhenItLosesTheCapture) {
    CInputWidget widget(stage_, {10, 10, 50, 50}), other(stage_, {100, 10, 50, 50});
    Run();
    // Three ways to lose the capture: another window takes it, the widget is hidden, or the window
    // around it is hidden.
    const std::function<void()> losses[] = {
        [&] { SetCapture(other.GetHandle()); },
        [&] { widget.SetVisible(false); },
        [&] { ShowWindow(stage_, SW_HIDE); },
    };
    for (const auto& lose : losses) {
        MoveMouse(20, 20);
        PressButton();
        PressButton(Button::Right);
        MoveMouse(30, 30);
        Run();
        widget.Take();
        lose();
        Run();
        // Compares only the 12 characters of "leave up rup", so entries that may follow are
        // ignored.
        EXPECT_EQ(widget.Take().substr(0, 12), "leave up rup");
        // Restores the starting state for the next way: no capture, no pressed buttons, everything
        // visible.
        ReleaseCapture();
        ReleaseButton();
        ReleaseButton(Button::Right);
        widget.SetVisible(true);
        ShowWindow(stage_, SW_SHOW);
        Run();
    }
}

TEST_F(WidgetInput, PassesRefusedKeysToItsParent) {
    CInputWidget widget(stage_, {10, 10, 50, 50});
    Run();
    widget.SetFocus(true);
    widget.Take();
    TypeKey(VK_TAB);
    Run();
    // `AcceptsKey` refuses the tab key, so the key press ends up in the window procedure of the
    // stage.
    EXPECT_EQ(keys, "\t");
    widget.Take();
    TypeKey('A');
    Run();
    // The widget is asked anew for the key press, the character and the release.
    EXPECT_EQ(widget.Take(), "ask key ask char ask keyup");
    EXPECT_EQ(keys, "\t");

    CIsolationWidget plain; // accepts no keys
    plain.SetSize({10, 10});
    plain.CreateUnder(stage_);
    plain.SetFocus(true);
    TypeKey('B');
    Run();
    EXPECT_EQ(keys, "\tB");
}

// A handler may destroy the widget, or only its native window. The rest of the input must not crash.
TEST_F(WidgetInput, WidgetMayBeDestroyedInAnyHandler) {
    for (const std::string destroyingAt : {"enter", "move", "down", "focus", "drag", "up", "click", "ask",
                                           "key", "blur", "wheel", "hover", "leave", "double"}) {
        // In one case the C++ object stays and loses its window, in the other the object goes as
        // well.
        for (const bool onlyTheWindow : {false, true}) {
            auto widget = std::make_unique<CInputWidget>(stage_, Core::C2DRectangle(10, 10, 50, 50));
            Run();
            bool done = false;
            CInputWidget::onNote = [&](const std::string& what) {
                // Acts only on the first matching entry. `done` isn't touched by other entries,
                // because the comparison comes first.
                if (what != destroyingAt || std::exchange(done, true)) return;
                if (onlyTheWindow)
                    widget->Destroy();
                else
                    widget.reset();
            };
            // The steps together cause every entry of the list at least once: the second press
            // gives "double", the waiting time "hover", the move to (200, 100) "leave" and the
            // change of focus "blur".
            MoveMouse(20, 20);
            PressButton();
            MoveMouse(22, 22);
            ReleaseButton();
            PressButton();
            ReleaseButton();
            TypeKey('A');
            TurnWheel(1);
            Run();
            AdvanceClock(1000);
            Run();
            MoveMouse(200, 100);
            Run();
            SetFocus(stage_);
            // Without this check, a case would pass even if its notification never came.
            EXPECT_TRUE(done) << destroyingAt;
            AdvanceClock(1000);
        }
    }
}

TEST_F(WidgetInput, TransparentPartsLetTheMouseThrough) {
    CBoxWidget below(stage_, {0, 0, 100, 100}, {}), frame(stage_, {10, 10, 50, 50}, {}, true);
    Run();
    const auto hit = [&](int x, int y) {
        MoveMouse(x, y);
        Run();
        return below.IsMouseInside() ? "below" : frame.IsMouseInside() ? "frame" : "";
    };
    // (11, 30) is (1, 20) inside the frame widget and so on its left edge. (30, 30) is (20, 20)
    // there, in the transparent part.
    EXPECT_STREQ(hit(11, 30), "frame");
    EXPECT_STREQ(hit(30, 30), "below");
    // With the mouse disabled, even the edge lets the mouse through.
    frame.SetMouseEnabled(false);
    EXPECT_STREQ(hit(11, 30), "below");
    EXPECT_FALSE(frame.HitTest({1, 20}));
    frame.SetMouseEnabled(true);
    EXPECT_TRUE(frame.HitTest({1, 20}));
    EXPECT_FALSE(frame.HitTest({20, 20}));
}

TEST_F(WidgetInput, FocusFollowsTheMouseExceptFromATextBox) {
    CBoxWidget widget(stage_, {0, 0, 50, 50}, {});
    widget.SetFocusOnMouseOver(true);
    const HWND edit = CreateWindowExA(0, "Edit", "", WS_CHILD | WS_VISIBLE, 100, 0, 50, 20, stage_, nullptr,
                                      nullptr, nullptr);
    Run();
    ::SetFocus(edit);
    MoveMouse(20, 20);
    Run();
    // The mouse is over the widget, but the text box keeps the focus.
    EXPECT_EQ(GetFocus(), edit);
    ::SetFocus(stage_);
    // One pixel further, so that the widget gets another mouse move now that the text box has lost
    // the focus.
    MoveMouse(21, 20);
    Run();
    EXPECT_TRUE(widget.HasFocus());
}

} // namespace
} // namespace Ardel::GUI
