// The window of every dialog, and modal dialogs written in C++.
#pragma once

#include "platform/window/SystemClass.h"

#include <functional>
#include <optional>

namespace platform {

class DialogWindow final : public WindowObject {
public:
    explicit DialogWindow(HWND window) : window(window) {}
    LRESULT OnMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam) override;

    // Answers nothing for what it leaves to the dialog.
    std::function<std::optional<LRESULT>(UINT, WPARAM, LPARAM)> procedure;

private:
    const HWND window;
};

// A hidden dialog window; null when it can't be made.
HWND CreateDialogWindow(const char* title, DWORD style, DWORD exStyle, const RECT& place, HWND owner);
// The first control in tab order after `from`, or before it; null for none.
HWND NextTabStop(HWND dialog, HWND from, bool backwards);

// A place over the middle of the owner, of the active window if the owner can't be seen, or else of
// the monitor that the pointer is on; all of it on one monitor.
RECT PlaceOver(HWND owner, SIZE size);

class ModalDialog {
public:
    virtual ~ModalDialog() = default;

protected:
    // Runs until End or until the window is gone: then -1.
    int Run(HWND owner, const char* title, SIZE size, bool resizable = false);
    void End(int with);

    virtual void Build() = 0;
    virtual std::optional<LRESULT> OnMessage(UINT message, WPARAM wParam, LPARAM lParam) = 0;
    virtual bool TakesKey(int) { return false; } // before the control that has the focus

    HWND Add(const char* className, const char* text, DWORD style, int id, DWORD exStyle = 0);

    HWND window = nullptr;

private:
    bool done = false;
    int result = -1;
};

} // namespace platform
