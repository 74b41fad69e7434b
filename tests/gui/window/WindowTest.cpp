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
    void SetDefault(bool isDefault) override { looks += isDefault ? "+" : "-"; }
    void Click() override {
        ++clicks;
        if (onClick) onClick();
    }

    std::string looks;
    int clicks = 0;
    std::function<void()> onClick;
};

// Writes down which of its events came, in order.
class Listener {
public:
    void Hear(const std::string& name, Core::IEventProvider& event) {
        commands_.push_back(std::make_unique<Core::CFunctionCommand>([this, name] { heard += name + " "; }));
        event.AddListener(commands_.back().get());
    }
    std::string heard;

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

    Listener listener_;
    std::unique_ptr<CFrameWindow> window_ = std::make_unique<CFrameWindow>();
};

TEST_F(Window, KeepsItsStateWithoutANativeWindow) {
    listener_.Hear("visibility", window_->GetVisibilityChangeEvent());
    listener_.Hear("enable", window_->GetEnableChangedEvent());
    listener_.Hear("opacity", window_->GetOpacityChangeEvent());
    for (int i = 0; i < 2; ++i) {
        window_->SetTitle("Title");
        window_->SetVisible(false);
        window_->SetEnabled(false);
        window_->SetOpacity(0.5F);
    }
    EXPECT_EQ(listener_.heard, "visibility enable opacity ");

    for (int i = 0; i < 2; ++i) { // once more in a second native window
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
    EXPECT_FALSE(window_->IsShown()); // that comes with the window's next messages
    RunUntilIdle();
    EXPECT_TRUE(window_->IsShown());
    EXPECT_TRUE(IsWindowEnabled(window_->GetHandle()));
    EXPECT_FALSE(window_->IsTransparent());
    EXPECT_EQ(listener_.heard, "visibility enable opacity visibility enable opacity ");
}

TEST_F(Window, TellsWhetherThePersonClosedIt) {
    listener_.Hear("closed", window_->GetClosedByUserEvent());
    listener_.Hear("destroyed", window_->GetDestroyEvent());
    const auto heardWhen = [&](const std::function<void()>& act) {
        EXPECT_TRUE(window_->Create(nullptr));
        listener_.heard.clear();
        act();
        RunUntilIdle();
        return listener_.heard;
    };
    EXPECT_EQ(heardWhen([&] { window_->Destroy(); }), "destroyed ");
    EXPECT_EQ(heardWhen([&] { CloseBox(window_->GetHandle()); }), "closed destroyed destroyed ");
    EXPECT_EQ(heardWhen([&] { TypeKey(VK_ESCAPE); }), "");
    window_->Destroy();
    window_->SetCloseOnEscape(true);
    EXPECT_EQ(heardWhen([&] { TypeKey(VK_ESCAPE); }), "closed destroyed ");
    EXPECT_FALSE(window_->IsCreated());
}

TEST_F(Window, FollowsTheSizeOfItsContent) {
    window_->Create(nullptr);
    const IWidget* self = window_->GetContent();
    ASSERT_TRUE(self);
    EXPECT_EQ(self->GetHandle(), window_->GetHandle());

    auto content = std::make_unique<CCustomWidget>(false);
    ASSERT_TRUE(content->CreateIn(*window_));
    EXPECT_EQ(window_->GetContent(), content.get());
    content->SetSize({320, 240});
    EXPECT_EQ(window_->GetClientSize(), (Core::C2DSize{320, 240}));
    content.reset();
    EXPECT_EQ(window_->GetContent(), nullptr);

    auto* owned = new CCustomWidget(false);
    window_->SetContent(owned, true);
    window_->Create(nullptr);
    EXPECT_EQ(window_->GetContent(), owned); // it outlives the native window
    owned->Create(Win32Widget::GetOrCreateObject(window_->GetHandle()));
    owned->SetSize({100, 80});
    EXPECT_EQ(window_->GetClientSize(), (Core::C2DSize{100, 80}));
}

TEST_F(Window, CentersOnItsOwnerOrTheScreen) {
    window_->Create(nullptr);
    CenterWindow(*window_);
    EXPECT_EQ(window_->GetPosition(), (Core::C2DPoint{412, 309}));
    CFrameWindow dialog;
    dialog.SetSize({100, 51});
    dialog.CreateIn(*window_);
    CenterWindow(dialog);
    EXPECT_EQ(dialog.GetPosition(), (Core::C2DPoint{462, 358}));
    dialog.SetSize({2000, 100});
    CenterWindow(dialog);
    EXPECT_EQ(dialog.GetPosition().x, 0);
}

TEST_F(Window, CentersWholeOnTheMonitorOfItsOwner) {
    SetMonitors({{0, 0, 1024, 768}, {-1366, -100, 0, 668}});
    window_->SetSize({400, 300});
    window_->Create(nullptr);
    CFrameWindow dialog;
    CenterWindow(dialog); // has no size yet
    dialog.SetSize({700, 600});
    dialog.CreateIn(*window_);
    const std::tuple<Core::C2DPoint, Core::C2DPoint> places[] = {
        {{-1000, 100}, {-1150, -50}}, // in the middle
        {{-400, 350}, {-700, 68}},    // its lower edge, too
        {{-1366, -100}, {-1366, -100}},
        {{900, 0}, {324, 0}},
    };
    for (const auto& [owner, expected] : places) {
        window_->SetPosition(owner);
        CenterWindow(dialog);
        EXPECT_EQ(dialog.GetPosition(), expected) << owner.x;
    }
}

// Three tab stops from left to right, made in this order, the second one on a page of its own.
class WindowKeys : public Window {
protected:
    WindowKeys() {
        window_->Create(nullptr);
        page_.SetSize({90, 20});
        for (int i = 0; i < 3; ++i) {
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
        for (int i = 0; i < 3; ++i)
            if (buttons_[i].HasFocus()) return i;
        return -1;
    }

    Button page_, buttons_[3];
};

TEST_F(WindowKeys, TabGoesWhereTheEyeGoes) {
    EXPECT_EQ(PressTab(), 0);
    EXPECT_EQ(PressTab(), 1);
    EXPECT_EQ(PressTab(), 2);
    EXPECT_EQ(PressTab(), 0);
    page_.SetEnabled(false);
    EXPECT_EQ(PressTab(), 2);
    PressKey(VK_SHIFT);
    EXPECT_EQ(PressTab(), 0);
    EXPECT_EQ(PressTab(), 2);
    window_->SetFocus(true);
    EXPECT_EQ(PressTab(), 2);
    ReleaseKey(VK_SHIFT);
    for (Button& button : buttons_)
        button.SetTabStop(false);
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
    manager.Register(&buttons_[1]);
    EXPECT_EQ(pressReturn(), (std::array{1, 0, 0}));
    PressTab(), PressTab(); // the focus makes a registered button the default one
    EXPECT_EQ(pressReturn(), (std::array{1, 1, 0}));
    EXPECT_EQ(buttons_[0].looks.back(), '-');
    EXPECT_EQ(buttons_[1].looks.back(), '+');
    buttons_[1].SetEnabled(false);
    EXPECT_EQ(pressReturn(), (std::array{1, 1, 0}));
    manager.Clear();
}

// ---- modal windows

TEST_F(WindowKeys, ModalWindowGivesTheFocusBack) {
    buttons_[1].SetFocus(true);
    CFrameWindow dialog;
    dialog.SetCloseOnEscape(true);
    dialog.CreateIn(*window_);
    EXPECT_TRUE(dialog.HasFocus());
    bool ownerEnabled = true;
    Then([&] { ownerEnabled = IsWindowEnabled(window_->GetHandle()); });
    TypeKey(VK_ESCAPE);
    dialog.RunModal(true);
    EXPECT_FALSE(ownerEnabled);
    EXPECT_TRUE(IsWindowEnabled(window_->GetHandle()));
    EXPECT_TRUE(buttons_[1].HasFocus());
    dialog.RunModal(true); // there is no window: returns
}

TEST_F(WindowKeys, ModalWindowBringsUpNobodyElse) {
    CFrameWindow other, dialog;
    other.Create(nullptr);
    dialog.CreateIn(*window_);
    bool otherCame = false;
    Core::CFunctionCommand onFocus([&] { otherCame = true; });
    other.GetFocusChangeEvent().AddListener(onFocus);
    bool over = false;
    dialog.ShowModal([&] { over = true; });
    EXPECT_FALSE(window_->IsEnabled());
    CloseBox(dialog.GetHandle());
    RunUntilIdle();
    EXPECT_EQ(GetActiveWindow(), window_->GetHandle());
    EXPECT_TRUE(window_->IsEnabled());
    EXPECT_FALSE(otherCame);
    EXPECT_TRUE(over);
}

TEST_F(Window, ModalWindowLeavesTheQuitToTheHost) {
    window_->Create(nullptr);
    PostQuitMessage(7);
    window_->RunModal(true);
    MSG message;
    EXPECT_FALSE(GetMessageA(&message, nullptr, 0, 0));
    EXPECT_EQ(message.wParam, 7U);
}

// ---- whoever hears of something may delete the window

struct Ending {
    const char* name;
    std::function<void(CWindow&, Core::ICommand&)> listen;
    std::function<void(CWindow&)> cause;
};

class WindowEnds : public Window, public testing::WithParamInterface<Ending> {};

TEST_P(WindowEnds, WithinItsOwnNotification) {
    CFrameWindow other;
    other.SetPosition({500, 500});
    window_->Create(nullptr);
    RunUntilIdle();
    Core::CFunctionCommand end([&] { window_.reset(); });
    GetParam().listen(*window_, end);
    GetParam().cause(*window_);
    if (window_) other.Create(nullptr); // takes the focus
    RunUntilIdle();
    EXPECT_FALSE(window_);
}

void Nothing(CWindow&) {}

INSTANTIATE_TEST_SUITE_P(
    All, WindowEnds,
    testing::Values(
        Ending{"focus", [](CWindow& w, Core::ICommand& end) { w.GetFocusChangeEvent().AddListener(end); },
               Nothing},
        Ending{"move", [](CWindow& w, Core::ICommand& end) { w.GetMoveEvent().AddListener(end); },
               [](CWindow& w) {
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

TEST_F(Window, EndsWithinTheClickOfItsDefaultButton) {
    window_->Create(nullptr);
    Button button;
    button.Create(window_->GetContent());
    button.onClick = [&] {
        window_->GetDefaultButtonManager().Clear();
        window_.reset();
    };
    window_->GetDefaultButtonManager().SetDefault(&button);
    button.SetFocus(true);
    TypeKey(VK_RETURN);
    RunUntilIdle();
    EXPECT_FALSE(window_);
    EXPECT_FALSE(button.IsCreated());
}

} // namespace
