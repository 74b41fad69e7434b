/*
 * Tests the widget apart from painting and input: its state with and without a native window, its
 * change events, native messages and their results, and its lifetime. Most tests change a widget
 * through its own methods or through the Win32 functions, and check that both sides agree
 * afterwards. Listeners play a large part: they count events, try to alter results, or destroy the
 * widget or its window while it is notifying them. Work from other threads, posted commands and
 * timers needs `Run` before its effect can be seen.
 */
#include "gui/Win32Event.h"
#include "gui/widget/WidgetAdapter.h"
#include "tests/gui/widget/Stage.h"

#include "platform/drawing/Icons.h"
#include "platform/window/Input.h"

#include <thread>

namespace Ardel::GUI {
namespace {

// Counts how often an event fires during the counter's lifetime. The event must outlive it, so
// counters are declared after their widget. The command holds `this`, so a counter must not be
// copied.
class CCounter {
public:
    explicit CCounter(Core::IEventProvider& event) : event_(event) { event_.AddListener(command_); }
    ~CCounter() { event_.RemoveListener(&command_); }
    int count = 0;

private:
    Core::IEventProvider& event_;
    Core::CFunctionCommand command_{[this] { ++count; }};
};

// Adds nothing to the fixture and only gives these tests a name of their own.
class Widget : public Stage {};

TEST_F(Widget, KeepsItsStateWhileThereIsNoWindow) {
    CIsolationWidget widget;
    EXPECT_EQ(widget.GetSize(), Core::C2DSize());
    EXPECT_EQ(widget.GetParent(), nullptr);
    widget.SetPosition({10, 20});
    // Adds to the position: (10, 20) becomes (11, 21), before there is any window to move.
    widget.Move({1, 1});
    widget.SetSize({30, 40});
    widget.SetVisible(false);
    widget.SetEnabled(false);
    // The second round calls `CreateUnder` on a widget that already has a window. This must
    // succeed and change nothing.
    for (int i = 0; i < 2; ++i) {
        ASSERT_TRUE(widget.CreateUnder(stage_));
        EXPECT_EQ(widget.GetPosition(), (Core::C2DPoint{11, 21}));
        EXPECT_EQ(widget.GetScreenPosition(), (Core::C2DPoint{Left + 11, Top + 21}));
        EXPECT_EQ(widget.GetSize(), (Core::C2DSize{30, 40}));
        EXPECT_FALSE(widget.IsShown());
        EXPECT_FALSE(IsWindowEnabled(widget.GetHandle()));
    }
    const HWND window = widget.GetHandle();
    widget.Destroy();
    EXPECT_FALSE(IsWindow(window));
    EXPECT_FALSE(widget.IsCreated());
    // The size is still known after the window is gone.
    EXPECT_EQ(widget.GetSize(), (Core::C2DSize{30, 40}));
}

TEST_F(Widget, NotifiesOfEachChangeOnce) {
    CIsolationWidget widget;
    widget.SetSize({30, 40});
    widget.CreateUnder(stage_);
    Run();
    // Created after the first `Run`, so events from creating the window aren't counted.
    const CCounter opacity(widget.GetOpacityChangeEvent()), enabled(widget.GetEnableChangedEvent()),
        visible(widget.GetVisibilityChangeEvent()), size(widget.GetSizeChangedEvent()),
        moved(widget.GetMoveEvent());
    // The second round sets the same values again and must not fire any event.
    for (int i = 0; i < 2; ++i) {
        // Out of range and limited to 0. In the second round it is 0 again, so this isn't a change
        // either.
        widget.SetOpacity(-1);
        widget.SetEnabled(false);
        widget.SetVisible(false);
        widget.SetSize({31, 40});
        widget.SetPosition({5, 5});
    }
    Run();
    EXPECT_EQ(widget.GetOpacity(), 0);
    EXPECT_FALSE(widget.IsShown());
    for (const CCounter* counter : {&opacity, &enabled, &visible, &size, &moved})
        EXPECT_EQ(counter->count, 1);
    EnableWindow(widget.GetHandle(), TRUE); // the widget also follows changes of its native window
    EXPECT_TRUE(widget.IsEnabled());
    EXPECT_EQ(enabled.count, 2);
}

TEST_F(Widget, ListenersCannotChangeAMessagesResult) {
    CIsolationWidget widget;
    widget.SetSize({30, 40});
    widget.CreateUnder(stage_);
    struct CMeddler : Core::TIArgCommand<const IEvent&> {
        // Tries to replace the result of each message with 99. The results below must not show it.
        void Execute(const IEvent& event) override { event.GetNativeEvent().SetResult(99); }
    } meddler;
    widget.GetNativeEventsProvider().AddListener(meddler);
    EXPECT_EQ(SendMessageA(widget.GetHandle(), WM_APP, 0, 0), 0);
    // 1 means that the widget has set the cursor itself, which is the arrow by default.
    EXPECT_EQ(SendMessageA(widget.GetHandle(), WM_SETCURSOR, 0, HTCLIENT), 1);
    EXPECT_EQ(GetCursor(), LoadCursorA(nullptr, IDC_ARROW));
    widget.SetCursor(nullptr);
    // Without a cursor of its own, the widget returns 0 and leaves the choice to others.
    EXPECT_EQ(SendMessageA(widget.GetHandle(), WM_SETCURSOR, 0, HTCLIENT), 0);
}

TEST_F(Widget, OnCreateMayRefuseTheWindow) {
    class CRefusing : public CIsolationWidget, public CWidgetEventsTarget {
    public:
        // The qualified call fetches the target of the base class. An unqualified one would reach
        // the override below and return this object itself.
        CRefusing() : CWidgetEventsTarget(CWidget::GetEventsTarget()) {}
        IWidgetEventsTarget* GetEventsTarget() override { return this; }
        bool OnCreate(const IWindowCreateEvent&) override { return false; }
    } widget;
    EXPECT_FALSE(widget.CreateUnder(stage_));
    EXPECT_FALSE(widget.IsCreated());
}

TEST_F(Widget, ControlsReceiveTheirOwnNotifications) {
    class CControl : public CWidget {
    public:
        bool Create(IWidget* parent) override {
            return CreateNativeControl(0, "Edit", "text", WS_CHILD, parent);
        }
        void ProcessNativeEvent(INativeEvent& event) override {
            // An edit control sends WM_COMMAND to its parent. The parent returns it to the control
            // with `ReflectedMessage` added to the number, which tells it from a command meant for
            // the control's own children.
            commands += event.GetMessage() == ReflectedMessage + WM_COMMAND;
            CWidget::ProcessNativeEvent(event);
        }
        int commands = 0;
    } control;
    CIsolationWidget parent;
    parent.SetSize({100, 100});
    parent.CreateUnder(stage_);
    control.SetSize({60, 20});
    ASSERT_TRUE(control.Create(&parent));
    Run();
    // Changing the text makes the edit control notify its parent.
    SetWindowTextA(control.GetHandle(), "a");
    EXPECT_GT(control.commands, 0);
    // By default, a control has the background colour of the system.
    EXPECT_EQ(platform::headless::Screenshot(control.GetHandle()).At(50, 10), 0xFFFFFFu);
}

TEST_F(Widget, WrapsWindowsThatItDidNotCreate) {
    const HWND foreign = CreateWindowExA(0, "Stage", "", WS_CHILD | WS_VISIBLE, 5, 6, 50, 50, stage_, nullptr,
                                         nullptr, nullptr);
    // Wrapping the window replaces its window procedure. The old one is remembered to check that
    // `Detach` puts it back.
    const auto before = GetWindowLongA(foreign, GWL_WNDPROC);
    CIsolationWidget widget;
    widget.SetSize({10, 10});
    widget.CreateUnder(foreign);
    IWidget* const parent = widget.GetParent();
    ASSERT_NE(parent, nullptr);
    // Asking again must return the same object, not a second wrapper for the same window.
    EXPECT_EQ(parent, widget.GetParent());
    EXPECT_EQ(parent->GetPosition(), (Core::C2DPoint{5, 6}));
    const auto children = parent->CreateChildrenIterator();
    children->First();
    EXPECT_EQ(&children->GetCurrent(), &widget);
    children->Next();
    EXPECT_TRUE(children->IsDone());

    // The foreign window can't run our commands. They run by way of a hidden window.
    bool ran = false;
    // The command comes from `new` and isn't deleted here, so `true` hands it over. The local
    // command in a later test is posted with `false`.
    parent->GetThreadInvoker().Post(new Core::CFunctionCommand([&] { ran = true; }), true);
    Run();
    EXPECT_TRUE(ran);

    dynamic_cast<CWidgetAdapter&>(*parent).Detach();
    EXPECT_EQ(GetWindowLongA(foreign, GWL_WNDPROC), before);
    // Once detached, the wrapper no longer belongs to the window, and the test has to delete it.
    delete parent;

    // The first wrapper is gone, so `GetParent` makes a new one. The token tells whether that one
    // still exists.
    const Core::CLifeToken life = widget.GetParent()->GetLifeToken();
    // Destroys the window while it handles another message.
    struct CEnd : Core::TIArgCommand<const IEvent&> {
        void Execute(const IEvent& event) override {
            // Destroying the window sends it further messages, which come to this listener too and
            // must not destroy it again.
            if (event.GetNativeEvent().GetMessage() != WM_APP) return;
            DestroyWindow(event.GetNativeEvent().GetHandle());
            // The wrapper is still in the middle of handling WM_APP, so it has to survive until
            // that call has returned.
            wasAlive = life.IsAlive();
        }
        Core::CLifeToken life;
        bool wasAlive = false;
    } end;
    end.life = life;
    widget.GetParent()->GetNativeEventsProvider().AddListener(end);
    SendMessageA(foreign, WM_APP, 0, 0);
    EXPECT_TRUE(end.wasAlive);
    EXPECT_FALSE(life.IsAlive());
    // The widget's window was a child of the foreign one and was destroyed with it.
    EXPECT_FALSE(widget.IsCreated());
}

TEST_F(Widget, MayBeDestroyedInAnyNotification) {
    using Event = Core::IEventProvider& (*)(CWidget&);
    // Each function picks one event of a widget. The conversion to `Event` gives the lambdas a
    // common type, which the list needs.
    for (const Event event : {Event([](CWidget & w) -> auto& { return w.GetSizeChangedEvent(); }),
                              Event([](CWidget & w) -> auto& { return w.GetMoveEvent(); }),
                              Event([](CWidget & w) -> auto& { return w.GetFocusChangeEvent(); }),
                              Event([](CWidget & w) -> auto& { return w.GetEnableChangedEvent(); }),
                              Event([](CWidget & w) -> auto& { return w.GetVisibilityChangeEvent(); }),
                              Event([](CWidget & w) -> auto& { return w.GetOpacityChangeEvent(); }),
                              Event([](CWidget & w) -> auto& { return w.GetDestroyEvent(); }),
                              Event([](CWidget & w) -> auto& { return w.GetTopLevelChangeEvent(); })}) {
        auto widget =
            std::make_unique<CBoxWidget>(stage_, Core::C2DRectangle(0, 0, 50, 50), Graphics::CColor());
        Run();
        // Destroys the widget from inside the event that it is just firing.
        Core::CFunctionCommand end([&] { widget.reset(); });
        event(*widget).AddListener(end);
        const std::function<void()> steps[] = {
            [&] {
                widget->SetSize({60, 60});
            },
            [&] {
                widget->SetPosition({9, 9});
            },
            [&] { widget->SetFocus(true); },
            [&] { widget->SetEnabled(false); },
            [&] { widget->SetVisible(false); },
            [&] { widget->SetOpacity(0.5f); },
            [&] { ::SetParent(widget->GetHandle(), nullptr), SetWindowTextA(widget->GetHandle(), ""); },
            [&] { widget->Destroy(); }};
        // The steps run until one of them fires the chosen event. The widget is gone from then on,
        // so the remaining steps are skipped.
        for (const auto& step : steps)
            if (widget) step();
        // Also proves that the event was fired at all.
        EXPECT_EQ(widget, nullptr);
    }
    for (const bool timer : {false, true}) {
        auto widget =
            std::make_unique<CBoxWidget>(stage_, Core::C2DRectangle(0, 0, 50, 50), Graphics::CColor());
        Core::CFunctionCommand end([&] { widget.reset(); });
        if (timer)
            widget->GetTimerProvider().AddTimer(10, &end);
        else
            widget->GetThreadInvoker().Post(&end, false);
        // Exactly the interval of the timer, so it is due in the following `Run`.
        platform::headless::AdvanceClock(10);
        Run();
        EXPECT_EQ(widget, nullptr);
    }
}

TEST_F(Widget, CanBeChangedFromOtherThreads) {
    CIsolationWidget widget;
    widget.SetSize({10, 10});
    widget.CreateUnder(stage_);
    // This thread handles no messages while it waits in join. So the other one must not wait for an answer.
    std::thread([&] {
        widget.SetEnabled(false);
        widget.SetVisible(false);
    }).join();
    // The other thread has finished, but its changes are only queued. They take effect when this
    // thread handles its messages.
    EXPECT_TRUE(IsWindowEnabled(widget.GetHandle()));
    Run();
    EXPECT_FALSE(IsWindowEnabled(widget.GetHandle()));
    EXPECT_FALSE(widget.IsShown());
}

} // namespace
} // namespace Ardel::GUI
