#include "widgets/ActionButton.h"

#include "tests/datamodel/EventLog.h"
#include "tests/datamodel/links/TestParam.h"
#include "tests/widgets/SkinWindow.h"
#include "widgets/ParamMenuButton.h"

namespace Ardel::DataModel::GUIWidgets {
namespace {

using platform::headless::Button;

class ActionButton : public SkinWindow {
protected:
    ActionButton() {
        button->SetSize({40, 20});
        Show(*button);
    }
    int TakeRuns() { return std::exchange(runs, 0); }

    int runs = 0;
    std::function<void()> onRun = [] {};
    Core::CFunctionCommand command{[this] {
        ++runs;
        onRun();
    }};
    Objects::CAction action{&command};
    std::unique_ptr<CGUIInvisibleActionButton> button = std::make_unique<CGUIInvisibleActionButton>(action);
};

TEST_F(ActionButton, RunsOnceForEachClick) {
    Press(20, 10);
    EXPECT_EQ(TakeRuns(), 0);
    Release();
    EXPECT_EQ(TakeRuns(), 1);
    Press(20, 10);
    Move(200, 10);
    EXPECT_FALSE(button->GetState().IsPushed());
    Move(20, 10);
    EXPECT_TRUE(button->GetState().IsPushed());
    Move(200, 10);
    Release();
    EXPECT_EQ(TakeRuns(), 0);
    DoubleClick(20, 10);
    EXPECT_EQ(TakeRuns(), 2);
    PressKey(VK_RETURN);
    EXPECT_EQ(TakeRuns(), 0);
    ReleaseKey(VK_RETURN);
    EXPECT_EQ(TakeRuns(), 1);

    button->SetExecuteOnMouseDown(true);
    Press(20, 10);
    EXPECT_EQ(TakeRuns(), 1);
    Move(200, 10);
    Move(20, 10);
    Release();
    EXPECT_EQ(TakeRuns(), 0);
    PressKey(VK_RETURN);
    PressKey(VK_RETURN); // repeated, as by a key that is held down
    EXPECT_EQ(TakeRuns(), 1);
    ReleaseKey(VK_RETURN);
    EXPECT_EQ(TakeRuns(), 0);
}

// While the button is pressed, another window takes the mouse, or its own window is destroyed.
TEST_F(ActionButton, LosingTheMouseIsNoClick) {
    background_.RemoveChild(button.get());
    Move(20, 10);
    Show(*button); // appears under the resting pointer
    Press(20, 10);
    EXPECT_TRUE(button->GetState().IsPushed());
    SetCapture(window_.GetHandle());
    platform::headless::RunUntilIdle();
    EXPECT_FALSE(button->GetState().IsPushed());
    EXPECT_EQ(TakeRuns(), 0);
    ReleaseCapture();
    Release();
    Press(20, 10);
    window_.Destroy();
    EXPECT_EQ(TakeRuns(), 0);
}

TEST_F(ActionButton, IsEnabledWhileItsActionIs) {
    action.SetEnabled(false);
    EXPECT_EQ(button->GetState().GetValue(), PushableWidget::kDisabled);
    Click(20, 10);
    EXPECT_EQ(runs, 0);
    action.SetEnabled(true);
    EXPECT_EQ(button->GetState().GetValue(), PushableWidget::kNormal);
    Objects::CAction other;
    other.SetEnabled(false);
    button->GetControl().Connect(other);
    EXPECT_FALSE(button->IsEnabled());
    button->GetControl().Connect(action);
}

// For example, the action may load another skin.
TEST_F(ActionButton, ActionMayDestroyTheButton) {
    onRun = [this] { button.reset(); };
    Click(20, 10);
    EXPECT_EQ(runs, 1);
    button = std::make_unique<CGUIInvisibleActionButton>(action);
    button->SetSize({40, 20});
    button->SetExecuteOnMouseDown(true);
    Show(*button);
    DoubleClick(20, 10);
    EXPECT_EQ(runs, 2);
}

class ParamMenuButton : public SkinWindow {
protected:
    ParamMenuButton() {
        button->SetSize({40, 20});
        Show(*button);
        Move(20, 10);
    }
    // Clicks the button, and presses these keys while its menu is open.
    void Choose(std::initializer_list<int> keys) {
        platform::headless::AdvanceClock(2000);
        platform::headless::PressButton();
        platform::headless::ReleaseButton();
        for (const int key : keys)
            platform::headless::TypeKey(key);
        platform::headless::RunUntilIdle();
    }

    Objects::CTestParam param{6, 0, 10};
    CEventLog log{param};
    std::unique_ptr<CGUIInvisibleParamDropDownList> button =
        std::make_unique<CGUIInvisibleParamDropDownList>(param);
};

TEST_F(ParamMenuButton, OffersEveryPosition) {
    Choose({});
    EXPECT_EQ(log.Take(), "") << "a continuous parameter has no positions to choose from";
    Controls::CParamControl& control = button->GetMenu().GetControl();
    control.SetPositionsCount(3);
    Choose({VK_UP, VK_RETURN});
    EXPECT_EQ(param.GetValue(), 10);
    EXPECT_EQ(log.Take(), "(v)");
    Choose({VK_DOWN, VK_DOWN, VK_RETURN});
    EXPECT_EQ(param.GetValue(), 5);
    Choose({VK_DOWN, VK_ESCAPE});
    EXPECT_EQ(log.Take(), "(v)()");
    control.SetPositionsCount(1);
    Choose({VK_DOWN, VK_RETURN});
    EXPECT_EQ(param.GetValue(), 0);
    control.SetPositionsCount(2147483647);
    log.Take();
    Choose({});
    EXPECT_EQ(log.Take(), "");
}

TEST_F(ParamMenuButton, SetsTheDefaultValue) {
    param.GetInfo().SetDefaultValue(3);
    for (const char* key : {"", "d", "D"}) {
        param.SetValue(6);
        log.Take();
        if (*key)
            Type(key);
        else
            Click(20, 10, Button::Right);
        EXPECT_EQ(param.GetValue(), 3);
        EXPECT_EQ(log.Take(), "(v)");
    }
}

TEST_F(ParamMenuButton, MayBeReconnectedOrDestroyedWhileItsMenuIsOpen) {
    Objects::CTestParam other{6, 0, 10};
    button->GetMenu().GetControl().SetPositionsCount(3);
    const auto chooseAfter = [](std::function<void()> action) {
        platform::headless::PressButton();
        platform::headless::ReleaseButton();
        platform::headless::Then(std::move(action));
        for (const int key : {VK_DOWN, VK_RETURN, VK_ESCAPE})
            platform::headless::TypeKey(key);
        platform::headless::RunUntilIdle();
    };
    chooseAfter([&] { button->GetMenu().GetControl().Connect(other); });
    EXPECT_EQ(log.Take(), "()");
    EXPECT_EQ(other.GetValue(), 6);
    button->GetMenu().GetControl().Connect(param);
    platform::headless::AdvanceClock(2000);
    chooseAfter([&] { button.reset(); });
    EXPECT_EQ(log.Take(), "()");
}

} // namespace
} // namespace Ardel::DataModel::GUIWidgets
