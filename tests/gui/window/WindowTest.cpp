/*
 * Checks the life of a frame window: the state it keeps without a native window, its events,
 * content, placement, keyboard handling, modal loops and destruction. Input is queued with
 * functions such as TypeKey and CloseBox and takes effect once RunUntilIdle or a modal loop
 * handles the messages. The fixture sets only position and size, so a test calls Create itself
 * when it needs a native window. Later tests delete the window from within its own callbacks,
 * which means that its code must not use the object after a listener returns.
 */
#include "gui/window/Window.h"

#include "gui/widget/CustomWidget.h"
#include "gui/window/WindowLayer.h"
#include "platform/display/Headless.h"
#include "platform/window/Input.h"

#include <gtest/gtest.h>

using namespace Ardel;
using namespace Ardel::GUI;
using namespace platform::headless;

namespace {

class Button : public CWidget, public virtual IButton {
public:
    bool Create(IWidget* parent) override { return CreateNativeChild(parent, false, false); }
    // Appends a sign for each call, so the last character shows the present look.
    void SetDefault(bool isDefault) override { looks += isDefault ? "+" : "-"; }
    void Click() override {
        // Counted before onClick is called, because that may destroy the window.
        ++clicks;
        if (onClick) onClick();
    }

    std::string looks;
    int clicks = 0;
    std::function<void()> onClick;
};

// Logs the names of events in the order in which they occur.
class Listener {
public:
    void ListenTo(const std::string& name, Core::IEventProvider& event) {
        // The event receives a bare pointer to the command, and commands_ keeps the command alive.
        // A listener must therefore outlive the events it listens to.
        commands_.push_back(std::make_unique<Core::CFunctionCommand>([this, name] { events += name + " "; }));
        event.AddListener(commands_.back().get());
    }
    std::string events;

private:
    std::list<std::unique_ptr<Core::ICommand>> commands_;
};

class Window : public testing::Test {
protected:
    Window() {
        Start();
        window_->SetPosition({100, 50});
        window_->SetSize({200, 150});
    }

    // Declared before window_, so that the window is destroyed first, while the commands
    // registered with its events still exist.
    Listener listener_;
    std::unique_ptr<CFrameWindow> window_ = std::make_unique<CFrameWindow>();
};

TEST_F(Window, KeepsItsStateWithoutANativeWindow) {
    listener_.ListenTo("visibility", window_->GetVisibilityChangeEvent());
    listener_.ListenTo("enable", window_->GetEnableChangedEvent());
    listener_.ListenTo("opacity", window_->GetOpacityChangeEvent());
    // The second round sets the same values again and must not raise any event.
    for (int i = 0; i < 2; ++i) {
        window_->SetTitle("Title");
        window_->SetVisible(false);
        window_->SetEnabled(false);
        window_->SetOpacity(0.5F);
    }
    EXPECT_EQ(listener_.events, "visibility enable opacity ");

    for (int i = 0; i < 2; ++i) { // the second time, a new native window replaces the first one
        // Create has to apply the stored title, position, size, visibility, enabled state and
        // opacity to each new native window.
        ASSERT_TRUE(window_->Create(nullptr));
        const HWND handle = window_->GetHandle();
        EXPECT_EQ(GetWindowTextString(handle), "Title");
        EXPECT_EQ(Win32Window::GetScreenPosition(handle), (Core::C2DPoint{100, 50}));
        EXPECT_EQ(Win32Window::GetSize(handle), (Core::C2DSize{200, 150}));
        EXPECT_FALSE(IsWindowVisible(handle));
        EXPECT_FALSE(IsWindowEnabled(handle));
        EXPECT_TRUE(window_->IsTransparent());
    }
    window_->SetVisible(true);
    window_->SetEnabled(true);
    window_->SetOpacity(1);
    EXPECT_FALSE(window_->IsShown()); // the window appears only when its messages are handled
    RunUntilIdle();
    EXPECT_TRUE(window_->IsShown());
    EXPECT_TRUE(IsWindowEnabled(window_->GetHandle()));
    EXPECT_FALSE(window_->IsTransparent());
    // Only the three real changes added events; creating the native window twice added none.
    EXPECT_EQ(listener_.events, "visibility enable opacity visibility enable opacity ");
}

TEST_F(Window, ReportsWhetherTheUserClosedIt) {
    listener_.ListenTo("closed", window_->GetClosedByUserEvent());
    listener_.ListenTo("destroyed", window_->GetDestroyEvent());
    const auto eventsAfter = [&](const std::function<void()>& act) {
        EXPECT_TRUE(window_->Create(nullptr));
        // Drops whatever the creation logged, including the "destroyed" of a native window that it
        // replaced.
        listener_.events.clear();
        act();
        RunUntilIdle();
        return listener_.events;
    };
    EXPECT_EQ(eventsAfter([&] { window_->Destroy(); }), "destroyed ");
    EXPECT_EQ(eventsAfter([&] { CloseBox(window_->GetHandle()); }), "closed destroyed destroyed ");
    EXPECT_EQ(eventsAfter([&] { TypeKey(VK_ESCAPE); }), "");
    // By default Escape leaves the window open, so it is destroyed here before the next round
    // creates it anew.
    window_->Destroy();
    window_->SetCloseOnEscape(true);
    EXPECT_EQ(eventsAfter([&] { TypeKey(VK_ESCAPE); }), "closed destroyed ");
    EXPECT_FALSE(window_->IsCreated());
}

TEST_F(Window, FollowsTheSizeOfItsContent) {
    window_->Create(nullptr);
    // A window without separate content offers itself as the parent for widgets: the returned
    // widget has the window's own handle.
    const IWidget* self = window_->GetContent();
    ASSERT_TRUE(self);
    EXPECT_EQ(self->GetHandle(), window_->GetHandle());

    auto content = std::make_unique<CCustomWidget>(false);
    ASSERT_TRUE(content->CreateIn(*window_));
    EXPECT_EQ(window_->GetContent(), content.get());
    content->SetSize({320, 240});
    EXPECT_EQ(window_->GetClientSize(), (Core::C2DSize{320, 240}));
    // The window must forget content that is deleted from outside, or it would keep a dangling
    // pointer.
    content.reset();
    EXPECT_EQ(window_->GetContent(), nullptr);

    auto* owned = new CCustomWidget(false);
    // True makes the window the owner, so the test doesn't delete this widget.
    window_->SetContent(owned, true);
    window_->Create(nullptr);
    EXPECT_EQ(window_->GetContent(), owned); // the content is kept even if the native window is replaced
    // The content object was kept, but it still needs a native child in the new window before its
    // size can count.
    owned->Create(Win32Widget::GetOrCreateObject(window_->GetHandle()));
    owned->SetSize({100, 80});
    EXPECT_EQ(window_->GetClientSize(), (Core::C2DSize{100, 80}));
}

TEST_F(Window, CentersOnItsOwnerOrTheScreen) {
    window_->Create(nullptr);
    CenterWindow(*window_);
    // (1024 - 200) / 2 = 412 and (768 - 150) / 2 = 309.
    EXPECT_EQ(window_->GetPosition(), (Core::C2DPoint{412, 309}));
    CFrameWindow dialog;
    // The odd height shows the rounding: 309 + (150 - 51) / 2 is 358.5, and 358 is expected.
    // Horizontally it is 412 + (200 - 100) / 2 = 462.
    dialog.SetSize({100, 51});
    dialog.CreateIn(*window_);
    CenterWindow(dialog);
    EXPECT_EQ(dialog.GetPosition(), (Core::C2DPoint{462, 358}));
    // Centred, this dialog would begin at 512 - 1000 = -488. If it can't fit, its left edge has to
    // stay on the screen.
    dialog.SetSize({2000, 100});
    CenterWindow(dialog);
    EXPECT_EQ(dialog.GetPosition().x, 0);
}

TEST_F(Window, CentersDialogsInsideTheMonitorOfTheirOwner) {
    // The second monitor lies to the left of the first one and a little higher, so its coordinates
    // are partly negative.
    SetMonitors({{0, 0, 1024, 768}, {-1366, -100, 0, 668}});
    window_->SetSize({400, 300});
    window_->Create(nullptr);
    CFrameWindow dialog;
    CenterWindow(dialog); // must not fail, although the dialog has neither a window nor a size yet
    dialog.SetSize({700, 600});
    dialog.CreateIn(*window_);
    // Each pair holds the owner's position and the one expected for the dialog. The dialog is 300
    // larger in both directions, so centring puts it 150 to the left of and above its owner, and
    // then it is moved into the monitor. For the owner at (-400, 350), this gives (-550, 200),
    // limited to 0 - 700 = -700 and 668 - 600 = 68.
    const std::tuple<Core::C2DPoint, Core::C2DPoint> places[] = {
        {{-1000, 100}, {-1150, -50}}, // in the middle of the owner
        {{-400, 350}, {-700, 68}},    // in the monitor's lower right corner
        {{-1366, -100}, {-1366, -100}},
        {{900, 0}, {324, 0}},
    };
    for (const auto& [owner, expected] : places) {
        window_->SetPosition(owner);
        CenterWindow(dialog);
        EXPECT_EQ(dialog.GetPosition(), expected) << owner.x;
    }
}

// A window with three tab stops from left to right. The second one is on a page inside the window.
class WindowKeys : public Window {
protected:
    WindowKeys() {
        window_->Create(nullptr);
        page_.SetSize({90, 20});
        for (int i = 0; i < 3; ++i) {
            // The page is created between the first and the third button, so that the order of
            // creation matches the order from left to right.
            if (i == 1) page_.Create(window_->GetContent());
            buttons_[i].SetPosition({i * 50, 0});
            buttons_[i].SetSize({40, 20});
            buttons_[i].Create(i == 1 ? &page_ : window_->GetContent());
            buttons_[i].SetTabStop(true);
        }
        RunUntilIdle();
    }

    int PressTab() {
        TypeKey(VK_TAB);
        RunUntilIdle();
        // Returns the index of the button that has the focus, or -1 if none has it.
        for (int i = 0; i < 3; ++i)
            if (buttons_[i].HasFocus()) return i;
        return -1;
    }

    Button page_, buttons_[3];
};

TEST_F(WindowKeys, TabMovesThroughTheEnabledTabStops) {
    EXPECT_EQ(PressTab(), 0);
    EXPECT_EQ(PressTab(), 1);
    EXPECT_EQ(PressTab(), 2);
    EXPECT_EQ(PressTab(), 0);
    // Disabling the page also takes the button on it out of the tab order, though the button
    // itself isn't changed.
    page_.SetEnabled(false);
    EXPECT_EQ(PressTab(), 2);
    // With Shift held, Tab goes backwards: from 2 past the disabled 1 to 0, and from there round
    // to 2.
    PressKey(VK_SHIFT);
    EXPECT_EQ(PressTab(), 0);
    EXPECT_EQ(PressTab(), 2);
    // With the focus on the window itself, going backwards begins at the last tab stop.
    window_->SetFocus(true);
    EXPECT_EQ(PressTab(), 2);
    ReleaseKey(VK_SHIFT);
    for (Button& button : buttons_)
        button.SetTabStop(false);
    // Without any tab stop, the focus stays where it was.
    EXPECT_EQ(PressTab(), 2);
}

TEST_F(WindowKeys, ReturnClicksTheDefaultButton) {
    const auto pressReturn = [&] {
        TypeKey(VK_RETURN);
        RunUntilIdle();
        return std::array{buttons_[0].clicks, buttons_[1].clicks, buttons_[2].clicks};
    };
    CDefaultButtonManager& manager = window_->GetDefaultButtonManager();
    EXPECT_EQ(pressReturn(), (std::array{0, 0, 0}));
    manager.SetDefault(&buttons_[0]);
    // Registering alone changes nothing: the next Return still clicks button 0.
    manager.Register(&buttons_[1]);
    EXPECT_EQ(pressReturn(), (std::array{1, 0, 0}));
    PressTab(), PressTab(); // a registered button becomes the default button when it gets the focus
    EXPECT_EQ(pressReturn(), (std::array{1, 1, 0}));
    EXPECT_EQ(buttons_[0].looks.back(), '-');
    EXPECT_EQ(buttons_[1].looks.back(), '+');
    // Button 0 becomes the default again when it gets the focus, so its count rises to 2.
    buttons_[0].SetFocus(true);
    EXPECT_EQ(pressReturn(), (std::array{2, 1, 0}));
    buttons_[1].SetFocus(true);
    // A disabled default button must not be clicked, and Return must not fall back to another one.
    buttons_[1].SetEnabled(false);
    EXPECT_EQ(pressReturn(), (std::array{2, 1, 0}));
    // The manager was given bare pointers, and the buttons, as members of the derived fixture, are
    // destroyed before the window.
    manager.Clear();
}

TEST_F(WindowKeys, ModalWindowReturnsTheFocus) {
    buttons_[1].SetFocus(true);
    CFrameWindow dialog;
    dialog.SetCloseOnEscape(true);
    dialog.CreateIn(*window_);
    EXPECT_TRUE(dialog.HasFocus());
    // Starts as true, so that false proves that the check ran while the modal loop had the owner
    // disabled.
    bool ownerEnabled = true;
    // The check and the key are queued beforehand, because RunModal doesn't return until the
    // dialog is closed.
    Then([&] { ownerEnabled = IsWindowEnabled(window_->GetHandle()); });
    TypeKey(VK_ESCAPE);
    dialog.RunModal(true);
    EXPECT_FALSE(ownerEnabled);
    EXPECT_TRUE(IsWindowEnabled(window_->GetHandle()));
    EXPECT_TRUE(buttons_[1].HasFocus());
    dialog.RunModal(true); // returns immediately, because the dialog's window has been destroyed
}

TEST_F(WindowKeys, ClosingAModalWindowActivatesOnlyItsOwner) {
    CFrameWindow other, dialog;
    other.Create(nullptr);
    dialog.CreateIn(*window_);
    bool otherCame = false;
    Core::CFunctionCommand onFocus([&] { otherCame = true; });
    // Added after `other` has been created, so the focus it got at that time doesn't count.
    other.GetFocusChangeEvent().AddListener(onFocus);
    bool over = false;
    // Unlike RunModal, this returns at once and reports the end through the callback. The owner
    // must be enabled before the dialog disappears, since Windows would otherwise activate another
    // window, here `other`.
    dialog.ShowModal([&] { over = true; });
    EXPECT_FALSE(window_->IsEnabled());
    CloseBox(dialog.GetHandle());
    RunUntilIdle();
    EXPECT_EQ(GetActiveWindow(), window_->GetHandle());
    EXPECT_TRUE(window_->IsEnabled());
    EXPECT_FALSE(otherCame);
    EXPECT_TRUE(over);
}

TEST_F(Window, ModalLoopLeavesTheQuitMessageToTheHost) {
    window_->Create(nullptr);
    PostQuitMessage(7);
    // Returns although the window is still open. The quit message has to be posted again with its
    // exit code, or the host's own loop would never end.
    window_->RunModal(true);
    MSG message;
    EXPECT_FALSE(GetMessageA(&message, nullptr, 0, 0));
    EXPECT_EQ(message.wParam, 7U);
}

// A notification whose listener destroys the window.
struct Ending {
    const char* name;
    std::function<void(CWindow&, Core::ICommand&)> listen;
    std::function<void(CWindow&)> cause;
};

class WindowDestruction : public Window, public testing::WithParamInterface<Ending> {};

TEST_P(WindowDestruction, IsPossibleInItsOwnNotifications) {
    CFrameWindow other;
    other.SetPosition({500, 500});
    window_->Create(nullptr);
    RunUntilIdle();
    // Lives on the stack of the test, so it survives the window that it deletes while running.
    Core::CFunctionCommand end([&] { window_.reset(); });
    GetParam().listen(*window_, end);
    GetParam().cause(*window_);
    // Some causes notify at once, and then the window is already gone here.
    if (window_) other.Create(nullptr); // takes the focus away from the window
    RunUntilIdle();
    EXPECT_FALSE(window_);
}

// For cases that need no cause of their own: the focus is taken by `other`, and a posted command
// runs when messages are handled.
void Nothing(CWindow&) {}

INSTANTIATE_TEST_SUITE_P(
    All, WindowDestruction,
    testing::Values(
        Ending{"focus", [](CWindow& w, Core::ICommand& end) { w.GetFocusChangeEvent().AddListener(end); },
               Nothing},
        Ending{"move", [](CWindow& w, Core::ICommand& end) { w.GetMoveEvent().AddListener(end); },
               [](CWindow& w) {
                   // Differs from the fixture's (100, 50), so that the window really moves.
                   w.SetPosition({1, 2});
               }},
        Ending{"size", [](CWindow& w, Core::ICommand& end) { w.GetSizeChangedEvent().AddListener(end); },
               [](CWindow& w) {
                   w.SetSize({33, 44});
               }},
        Ending{"destroy", [](CWindow& w, Core::ICommand& end) { w.GetDestroyEvent().AddListener(end); },
               [](CWindow& w) { w.Destroy(); }},
        Ending{"close", [](CWindow& w, Core::ICommand& end) { w.GetClosedByUserEvent().AddListener(end); },
               [](CWindow& w) { CloseBox(w.GetHandle()); }},
        Ending{"enable", [](CWindow& w, Core::ICommand& end) { w.GetEnableChangedEvent().AddListener(end); },
               [](CWindow& w) { EnableWindow(w.GetHandle(), FALSE); }},
        Ending{"timer", [](CWindow& w, Core::ICommand& end) { w.GetTimerProvider().AddTimer(10, &end); },
               [](CWindow&) { AdvanceClock(20); }},
        Ending{"posted", [](CWindow& w, Core::ICommand& end) { w.GetThreadInvoker().Post(&end, false); },
               Nothing}),
    [](const auto& info) { return std::string(info.param.name); });

TEST_F(Window, MayBeDestroyedByItsDefaultButton) {
    window_->Create(nullptr);
    Button button;
    button.Create(window_->GetContent());
    button.onClick = [&] {
        // Clears the manager while it is carrying out the click, so it may not rely on its button
        // afterwards.
        window_->GetDefaultButtonManager().Clear();
        window_.reset();
    };
    window_->GetDefaultButtonManager().SetDefault(&button);
    button.SetFocus(true);
    TypeKey(VK_RETURN);
    RunUntilIdle();
    EXPECT_FALSE(window_);
    // The native button went with its parent window, while the object on the stack remains and
    // must know it.
    EXPECT_FALSE(button.IsCreated());
}

} // namespace
