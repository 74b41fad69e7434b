/*
 * Shows message boxes and checks their answers, timeout, copied text, owner and scrolling. Keys
 * and the steps given to Then are queued before the box opens and take effect while it is open. An
 * answer is the index of a button, or -1 after a timeout. Escape also gives -1 if buttons were
 * listed, but 0 if the list was empty.
 */
#include "gui/dialogs/MessageBox.h"

#include "gui/window/Window.h"
#include "platform/Clipboard.h"
#include "platform/display/Headless.h"
#include "platform/window/Input.h"
#include "platform/window/ScrollBars.h"

#include <gtest/gtest.h>

using namespace Ardel::GUI;
using namespace platform::headless;

namespace {

class MessageBox : public testing::Test {
protected:
    MessageBox() { Start(); }
};

// Differs from the button indices and from -1, so a callback that never ran is noticed.
constexpr int unanswered = -2;

int Ask(std::vector<std::string> buttons, std::initializer_list<int> keys, int timeoutSeconds = 0) {
    for (const int key : keys)
        TypeKey(key);
    int answer = unanswered;
    ShowMessage({.owner = nullptr,
                 .text = "Line",
                 .caption = "Hi",
                 .buttons = std::move(buttons),
                 .timeoutSeconds = timeoutSeconds,
                 .kind = WarningMessage},
                [&answer](int pressed) { answer = pressed; });
    RunUntilIdle();
    // The cast comes first so that the product is calculated with 64 bits.
    AdvanceClock(static_cast<uint64_t>(timeoutSeconds) * 1000);
    RunUntilIdle();
    return answer;
}

TEST_F(MessageBox, ReportsThePressedButton) {
    EXPECT_EQ(Ask({"Yes", "No"}, {VK_RETURN}), 0);
    EXPECT_EQ(Ask({"Yes", "No"}, {VK_TAB, VK_RETURN}), 1);
    EXPECT_EQ(Ask({"Yes", "No"}, {VK_ESCAPE}), -1);
    // Four Tabs would reach index 4 if there were five buttons. Getting 0 shows that the focus
    // went round a smaller number of them.
    EXPECT_EQ(Ask({"1", "2", "3", "4", "5"}, {VK_TAB, VK_TAB, VK_TAB, VK_TAB, VK_RETURN}), 0);
    EXPECT_EQ(Ask({}, {VK_RETURN}), 0);
    EXPECT_EQ(Ask({}, {VK_ESCAPE}), 0);
}

TEST_F(MessageBox, ClosesAfterItsTimeout) {
    // These 999 ms pass while the box is open and must not close it. Ask then adds 1000 ms, which
    // takes the total past the limit of one second.
    Then([] { AdvanceClock(999); });
    Then([] { EXPECT_TRUE(GetActiveWindow()); });
    EXPECT_EQ(Ask({"Yes", "No"}, {}, 1), -1);
    EXPECT_EQ(Ask({}, {}, 1), -1);
}

TEST_F(MessageBox, CopiesItsTexts) {
    PressKey(VK_CONTROL);
    TypeKey('C');
    ReleaseKey(VK_CONTROL);
    EXPECT_EQ(Ask({"&Yes", "No\nway"}, {VK_ESCAPE}), -1);
    ASSERT_TRUE(OpenClipboard(nullptr));
    // The clipboard keeps the ownership of the block, so it is unlocked below but not freed.
    const HGLOBAL block = GetClipboardData(CF_TEXT);
    ASSERT_TRUE(block);
    EXPECT_STREQ(static_cast<const char*>(GlobalLock(block)),
                 "---------------------------\r\nHi\r\n"
                 "---------------------------\r\nLine\r\n"
                 "---------------------------\r\nYes   No way   \r\n"
                 "---------------------------\r\n");
    GlobalUnlock(block);
    CloseClipboard();
}

TEST_F(MessageBox, BelongsToTheWindowInFront) {
    CFrameWindow window;
    window.Create(nullptr);
    // Starts as true, so the later check fails if the step never runs.
    bool enabled = true;
    Then([&] { enabled = IsWindowEnabled(window.GetHandle()); });
    EXPECT_EQ(Ask({}, {VK_ESCAPE}), 0);
    EXPECT_FALSE(enabled);
    EXPECT_TRUE(IsWindowEnabled(window.GetHandle()));
    EXPECT_TRUE(window.HasFocus());
}

TEST_F(MessageBox, ScrollsLongTexts) {
    std::string text = std::string(1000, 'w') + "\n";
    for (int i = 0; i < 200; ++i)
        text += "Another line\n";
    HWND bar = nullptr;
    RECT box{}, place{};
    std::vector<int> positions;
    const auto look = [&] {
        SCROLLINFO info{};
        info.fMask = SIF_ALL;
        GetScrollInfo(bar, SB_VERT, &info);
        positions.push_back(info.nPos);
        return info;
    };
    Then([&] {
        GetWindowRect(GetActiveWindow(), &box);
        for (HWND child = GetWindow(GetActiveWindow(), GW_CHILD); child;
             child = GetWindow(child, GW_HWNDNEXT))
            if (GetWindowLongA(child, GWL_STYLE) & WS_VSCROLL) bar = child;
        GetWindowRect(bar, &place);
        look();
        Click(place.right - 8, place.bottom - 8);
        // Each look is queued behind an input, so it sees the position that this input has caused.
        Then(look);
        TurnWheel(-1);
        Then(look);
        TypeKey(VK_NEXT);
        Then(look);
        TypeKey(VK_END);
        Then([&] {
            const SCROLLINFO info = look();
            // The last scroll position is nMax - nPage + 1. With nMax = 99 and nPage = 20 it is
            // 80, and 80 + 20 = 100.
            EXPECT_EQ(info.nPos + static_cast<int>(info.nPage), info.nMax + 1);
        });
        TypeKey(VK_RETURN);
    });
    ShowInformationMessage(nullptr, text.c_str(), "Long");
    RunUntilIdle();
    EXPECT_GE(box.left, 0);
    EXPECT_GE(box.top, 0);
    EXPECT_LE(box.right, 1024);
    EXPECT_LE(box.bottom, 768);
    ASSERT_EQ(positions.size(), 5U);
    EXPECT_EQ(positions[0], 0);
    for (size_t i = 1; i < positions.size(); ++i)
        EXPECT_GT(positions[i], positions[i - 1]) << i;
}

} // namespace
