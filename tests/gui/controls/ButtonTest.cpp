/*
 * Clicks and types at a push button and a check box in a headless window, and checks that each
 * click is reported once and with the right state. Events go to a log of letters, while the check
 * box also writes its state to a string. The helpers run the message loop until it is idle, so
 * that a test sees the result of its input.
 */
#include "gui/controls/Button.h"

#include "gui/window/Window.h"
#include "gui/window/WindowLayer.h"
#include "platform/controls/Controls.h"
#include "platform/display/Headless.h"
#include "platform/window/Input.h"
#include "tests/datamodel/EventLog.h"

#include <gtest/gtest.h>

namespace Ardel::GUI::Widgets {
namespace {

using namespace platform::headless;

// Handles its own events and notes the state it finds in OnClick, which shows that the box toggles
// first.
class CheckBox : public CCheckBoxBase, private IButtonEventsHandler {
public:
    explicit CheckBox(std::string& log) : log_(log) {}

private:
    IButtonEventsHandler& GetEventsHandler() override { return *this; }
    void OnClick() override { log_ += IsChecked() ? "on " : "off "; }

    std::string& log_;
};

class Button : public testing::Test {
protected:
    Button() {
        Start();
        window.SetSize({300, 200});
        window.CreateNativeWindow(nullptr);
        button->Create(window.GetContent());
        checkBox->SetPosition({0, 100});
        checkBox->Create(window.GetContent());
        RunUntilIdle();
        log.Listen(button->GetClickEvent(), 'b');
        log.Listen(checkBox->GetClickEvent(), 'c');
    }
    void ClickOn(const IWidget& widget) {
        const Core::C2DPoint corner = widget.GetScreenPosition();
        Click(corner.x + 5, corner.y + 5);
        RunUntilIdle();
    }
    void Press(int key) {
        TypeKey(key);
        RunUntilIdle();
    }

    CFrameWindow window;
    // Declared before checkBox, which keeps a reference to it and so must be destroyed first.
    std::string states;
    std::unique_ptr<CButton> button = std::make_unique<CButton>();
    std::unique_ptr<CheckBox> checkBox = std::make_unique<CheckBox>(states);
    CEventLog log;
};

TEST_F(Button, ReportsEachClickOnce) {
    ClickOn(*button);
    EXPECT_EQ(log.Take(), "b");
    ClickOn(*button); // soon enough to be a double-click
    EXPECT_EQ(log.Take(), "b");
    Press(VK_RETURN);
    EXPECT_EQ(log.Take(), "b");
    Press(VK_SPACE);
    EXPECT_EQ(log.Take(), "b");
    button->SetEnabled(false);
    ClickOn(*button);
    EXPECT_EQ(log.Take(), "");
}

TEST_F(Button, LooksLikeTheDefaultButtonOnceItHasHadTheFocus) {
    EXPECT_FALSE(HasStyleBits(button->GetHandle(), BS_DEFPUSHBUTTON));
    button->SetFocus(true);
    EXPECT_TRUE(HasStyleBits(button->GetHandle(), BS_DEFPUSHBUTTON));
    checkBox->SetFocus(true);
    // The style stays although the focus has moved on.
    EXPECT_TRUE(HasStyleBits(button->GetHandle(), BS_DEFPUSHBUTTON));
}

TEST_F(Button, CheckBoxTogglesBeforeItsClickEvent) {
    ClickOn(*checkBox);
    EXPECT_TRUE(checkBox->IsChecked());
    // Return now has two possible targets: the focused check box and the default button.
    window.GetDefaultButtonManager().SetDefault(button.get());
    Press(VK_RETURN);
    EXPECT_FALSE(checkBox->IsChecked());
    EXPECT_EQ(states, "on off ");
    EXPECT_EQ(log.Take(), "cc") << "Return clicks one of them, and not the default button as well";
    checkBox->SetChecked(true);
    EXPECT_TRUE(checkBox->IsChecked());
    EXPECT_EQ(log.Take(), "") << "only the user's clicks are reported";
    // The button is destroyed before the window, so the window's manager must let go of it now.
    window.GetDefaultButtonManager().Clear();
}

TEST_F(Button, KeepsSettingsMadeBeforeItsCreation) {
    CheckBox early(states);
    // There is no native window yet, so the settings must be kept and applied when it is created.
    early.SetText("Caption");
    early.SetPushLike(true);
    EXPECT_EQ(early.GetText(), "Caption");
    ASSERT_TRUE(early.Create(window.GetContent()));
    EXPECT_EQ(GetWindowTextString(early.GetHandle()), "Caption");
    EXPECT_TRUE(HasStyleBits(early.GetHandle(), BS_PUSHLIKE));
}

TEST_F(Button, MayBeDestroyedInItsClickEvent) {
    Core::CFunctionCommand end([this] { button.reset(); });
    button->GetClickEvent().AddListener(end);
    button->SetFocus(true);
    Press(VK_RETURN);
    EXPECT_FALSE(button);
    Core::CFunctionCommand endBox([this] { checkBox.reset(); });
    checkBox->GetClickEvent().AddListener(endBox);
    // ClickOn reads the widget's position before it clicks, and does not use the reference again.
    ClickOn(*checkBox);
    EXPECT_FALSE(checkBox);
}

} // namespace
} // namespace Ardel::GUI::Widgets
