// Modal dialogs written in C++.
#pragma once

#include "platform/window/SystemClass.h"

#include <string>

namespace platform {

// Lives as long as its window. Nobody waits for it: it tells how it ended. The keyboard works as everywhere:
// Tab and arrows move the focus, Return presses the push button that has it, else the default one, Escape
// sends WM_COMMAND with IDCANCEL.
class DialogWindow : public WindowObject {
public:
    // Answers the window; null when it can't be made, and then it has ended, too.
    static HWND Show(std::unique_ptr<DialogWindow> dialog, HWND owner);

    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    bool TakesKey(HWND target, int key) override;

protected:
    void End(int result);

    virtual void Build() = 0;
    virtual void OnEnd(int result) = 0; // the window is as good as gone
    HWND Add(const char* className, const char* text, DWORD style, int id, DWORD exStyle = 0);

    std::string title_; // this and what follows it are set before it is shown
    SIZE size_{};
    bool resizable_ = false;

private:
    int result_ = -1; // without an answer
};

constexpr int IDOK = 1;
constexpr int IDCANCEL = 2;

// What a dialog lies over: its owner, the active window if the owner can't be seen, or else the monitor that
// the pointer is on.
RECT PartBelow(HWND owner);

} // namespace platform
