// Tests random input, and controls that are destroyed while they send a notification.
#include "tests/platform/controls/Desktop.h"
#include "tests/platform/demo/DemoWindow.h"

#include <random>

namespace {

namespace headless = platform::headless;

// The fixed seed gives the same random numbers in each run, so a failure can be repeated. The test
// expects no particular picture or text, only that the window survives and is usable at the end.
TEST(ControlStress, RandomInputOnTheDemonstrationWindow) {
    headless::Start(640, 480);
    HWND window = demo::CreateDemoWindow();
    ASSERT_TRUE(window);
    std::minstd_rand random(4711);
    // Returns 0 to limit - 1. The limit must be positive, since a limit of 0 would divide by zero.
    const auto below = [&](int limit) { return static_cast<int>(random() % static_cast<unsigned>(limit)); };
    const int keys[] = {VK_TAB, VK_RETURN, VK_ESCAPE, VK_SPACE, VK_UP,   VK_DOWN, VK_LEFT, VK_RIGHT, VK_F4,
                        VK_END, VK_BACK,   VK_DELETE, 'A',      VK_HOME, VK_NEXT, 'V',     VK_PRIOR};
    for (int i = 0; i < 3000; ++i) {
        // The values 6 and 7 both reach the default, so the mouse moves twice as often as any
        // other single action happens.
        switch (below(8)) {
        case 0:
            // Three of the four values are not 0, so the left button is used three times as often
            // as the right one.
            headless::PressButton(below(4) ? headless::Button::Left : headless::Button::Right);
            break;
        case 1:
            headless::ReleaseButton(below(4) ? headless::Button::Left : headless::Button::Right);
            break;
        case 2:
            headless::TurnWheel(below(2) ? 1 : -1);
            break;
        case 3:
            headless::TypeKey(keys[below(std::size(keys))]);
            break;
        case 4:
            headless::TypeText("ü日");
            break;
        case 5:
            headless::Then([&] { headless::AdvanceClock(300); });
            break;
        default:
            headless::MoveMouse(below(640), below(480));
            break;
        }
    }
    // Closes all menus and dialogs that are still open.
    for (int i = 0; i < 40; ++i)
        headless::TypeKey(VK_ESCAPE);
    // Handles what the input has left in the queue before the window's state is checked.
    MSG message;
    while (PeekMessageA(&message, nullptr, 0, 0, PM_REMOVE)) {
        TranslateMessage(&message);
        DispatchMessageA(&message);
    }
    EXPECT_TRUE(IsWindow(window));
    // A modal dialog disables its owner, so a window that is still disabled would mean that a
    // dialog did not close properly.
    EXPECT_TRUE(IsWindowEnabled(window));
    DestroyWindow(window);
    // Destroying the window posts a quit message. It is removed here so that it can't end a
    // message loop of a later test.
    while (PeekMessageA(&message, nullptr, 0, 0, PM_REMOVE)) {
    }
}

using DestroyedControls = DesktopTest;

// The handler of a notification may destroy the control or its parent.
TEST_F(DestroyedControls, SendNoFurtherNotifications) {
    // Each case types its keys and destroys the control as soon as the log text in destroyedAt
    // arrives. That text must then remain the last one in the log.
    const struct {
        const char* className;
        DWORD style;
        std::vector<int> keys;
        const char* destroyedAt;
    } cases[] = {
        {"Button", BS_AUTOCHECKBOX, {VK_SPACE}, "CLICKED"},
        {"ComboBox", CBS_DROPDOWNLIST, {VK_DOWN}, "SELCHANGE"},
        {"ComboBox", CBS_DROPDOWNLIST, {VK_F4, VK_DOWN, VK_RETURN}, "SELENDOK"},
        {"ComboBox", CBS_DROPDOWNLIST, {VK_F4, VK_DOWN, VK_RETURN}, "CLOSEUP"},
        {"ComboBox", CBS_DROPDOWNLIST, {VK_F4, VK_ESCAPE}, "SELENDCANCEL"},
        {"Edit", 0, {'A'}, "UPDATE"},
        {"SysTabControl32", 0, {VK_RIGHT}, "SELCHANGING 0"},
        {"SysTabControl32", 0, {VK_RIGHT}, "SELCHANGE 1"},
    };
    for (const auto& test : cases)
        for (const bool withParent : {false, true}) {
            // The previous case ended by destroying the parent, so a new one is needed before a
            // control can be added.
            if (!IsWindow(window)) SetUp();
            HWND control = Add(test.className, test.style, {10, 10, 200, 100});
            char text[] = "item";
            TCITEMA tab{TCIF_TEXT, 0, 0, text, 0, -1, 0};
            for (int i = 0; i < 3; ++i) {
                // Every control gets both messages, though only combo boxes know the first and
                // only tab controls the second. This saves a separate setup for each class.
                SendMessageA(control, CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(text));
                SendMessageA(control, TCM_INSERTITEMA, i, reinterpret_cast<LPARAM>(&tab));
            }
            SetFocus(control);
            // Forgets what the setup and the focus have logged, so that only the keys can fill the
            // log.
            log.clear();
            onMessage = [&](const std::string& what) {
                if (what == test.destroyedAt) DestroyWindow(withParent ? window : control);
                return 0;
            };
            for (int key : test.keys)
                Type(key);
            // The handler refers to variables of this pass of the loop, so it must be gone before
            // they are.
            onMessage = nullptr;
            EXPECT_FALSE(IsWindow(control)) << test.className << " at " << test.destroyedAt;
            ASSERT_FALSE(log.empty());
            EXPECT_EQ(log.back(), test.destroyedAt) << "no notifications after the control's destruction";
        }
}

// The open list holds the mouse capture, which is how the test finds its window. Destroying the
// combo box must remove that window and release the capture, or later clicks would go to a window
// without an owner.
TEST_F(DestroyedControls, CloseTheirOpenList) {
    HWND list = Add("ComboBox", CBS_DROPDOWNLIST, {10, 10, 200, 100});
    SetFocus(list);
    Type(VK_F4);
    HWND popup = GetCapture();
    ASSERT_TRUE(popup);
    DestroyWindow(list);
    EXPECT_FALSE(IsWindow(popup));
    EXPECT_EQ(GetCapture(), nullptr);
}

} // namespace
