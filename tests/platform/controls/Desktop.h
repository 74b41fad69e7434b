// A window on the headless display that logs the notifications of its controls.
#pragma once

#include "platform/Clipboard.h"
#include "platform/controls/Controls.h"
#include "platform/display/Headless.h"
#include "platform/window/Input.h"
#include "platform/window/System.h"

#include <functional>
#include <gtest/gtest.h>
#include <map>
#include <string>
#include <vector>

// Creates a visible window for each test and records what its controls send to it. A test adds
// controls with Add, simulates input with Click and Type, which return after the resulting
// messages have been handled, and then compares the log. The log and the callback are static,
// because the window procedure has no access to the test object. Therefore SetUp resets both
// before the window is created.
class DesktopTest : public testing::Test {
protected:
    void SetUp() override {
        platform::headless::Start(800, 600);
        WNDCLASSA windowClass{};
        windowClass.lpfnWndProc = &Procedure;
        windowClass.lpszClassName = "ControlsTest";
        windowClass.hbrBackground = GetSysColorBrush(COLOR_BTNFACE);
        RegisterClassA(&windowClass);
        log.clear();
        onMessage = nullptr;
        // A popup window without a frame begins exactly at (100, 100), which Click relies on.
        window = CreateWindowExA(0, "ControlsTest", "", WS_POPUP | WS_VISIBLE, 100, 100, 400, 300, nullptr,
                                 nullptr, nullptr, nullptr);
        platform::headless::RunUntilIdle();
    }
    void TearDown() override {
        // A test may have destroyed the window itself.
        if (IsWindow(window)) DestroyWindow(window);
        onMessage = nullptr;
        platform::headless::RunUntilIdle();
    }

    // Takes the edges of the control, not its size: {10, 10, 100, 30} is 90 wide and 20 high. The
    // log is cleared at the end, so that it holds only what happens after the control was added.
    HWND Add(const char* className, DWORD style, RECT place, const char* text = "", DWORD exStyle = 0) {
        HWND control = CreateWindowExA(exStyle, className, text, WS_CHILD | WS_VISIBLE | WS_TABSTOP | style,
                                       place.left, place.top, place.right - place.left,
                                       place.bottom - place.top, window, nullptr, nullptr, nullptr);
        platform::headless::RunUntilIdle();
        log.clear();
        return control;
    }
    // The position is relative to the window.
    void Click(int x, int y) {
        platform::headless::Click(100 + x, 100 + y);
        platform::headless::RunUntilIdle();
    }
    void Type(int key) {
        platform::headless::TypeKey(key);
        platform::headless::RunUntilIdle();
    }
    // Holds the modifier down while the key is typed, and releases it before the messages are
    // handled.
    void TypeWith(int modifier, int key) {
        platform::headless::PressKey(modifier);
        platform::headless::TypeKey(key);
        platform::headless::ReleaseKey(modifier);
        platform::headless::RunUntilIdle();
    }
    // Texts of more than 255 bytes are cut.
    static std::string Text(HWND control) {
        char text[256];
        GetWindowTextA(control, text, sizeof text);
        return text;
    }
    // Returns "(nothing)" if the clipboard can't be opened or holds no text. It is closed again in
    // either case, since an open clipboard would block later users.
    static std::string OnClipboard() {
        std::string text = "(nothing)";
        if (!OpenClipboard(nullptr)) return text;
        if (HGLOBAL block = GetClipboardData(CF_TEXT)) {
            // Another test may have left a text without a final zero.
            const auto* const bytes = static_cast<const char*>(GlobalLock(block));
            text.assign(bytes, strnlen(bytes, GlobalSize(block)));
        }
        CloseClipboard();
        return text;
    }

    using Log = std::vector<std::string>;
    inline static Log log;
    // Called after each notification has been logged. Its result is returned to the control.
    inline static std::function<LRESULT(const std::string&)> onMessage;
    HWND window = nullptr;

private:
    // Turns notifications and keys into log entries, and leaves all other messages to the default
    // procedure.
    static LRESULT Procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
        std::string entry;
        if (message == WM_COMMAND) {
            static const std::map<int, const char*> names{
                {CBN_SELCHANGE, "SELCHANGE"}, {CBN_CLOSEUP, "CLOSEUP"},           {CBN_SELENDOK, "SELENDOK"},
                {BN_CLICKED, "CLICKED"},      {CBN_SELENDCANCEL, "SELENDCANCEL"}, {EN_UPDATE, "UPDATE"}};
            // The high word is the notification code. at() throws for a code that is not in the
            // table, so a test that expects another notification must add it there.
            entry = names.at(HIWORD(wParam));
        } else if (message == WM_NOTIFY) {
            const auto& header = *reinterpret_cast<const NMHDR*>(lParam);
            entry = header.code == TCN_SELCHANGING ? "SELCHANGING" : "SELCHANGE";
            // The tab is asked for at the moment of the notification, so the entry shows which one
            // was current then.
            entry += " " + std::to_string(SendMessageA(header.hwndFrom, TCM_GETCURSEL, 0, 0));
        } else if (message == WM_MENUCOMMAND) {
            entry = "MENUCOMMAND " + std::to_string(wParam);
        } else if (message == WM_KEYDOWN || message == WM_CHAR) {
            entry = (message == WM_CHAR ? "CHAR " : "KEYDOWN ") + std::to_string(wParam);
        } else {
            return DefWindowProcA(window, message, wParam, lParam);
        }
        log.push_back(entry);
        // Without a callback the answer is 0, which lets a tab control go on with the change that
        // SELCHANGING announces.
        return onMessage ? onMessage(entry) : 0;
    }
};
