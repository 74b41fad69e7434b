// The base class of the platform's own modal dialogs.
#pragma once

#include "platform/window/SystemClass.h"

#include <string>

namespace platform {

// The object exists as long as the dialog's window. Open returns immediately, and OnClosed gets the result
// later. Tab and the arrow keys move the focus. Return presses the push button that has the focus, or else
// the default button. Escape sends WM_COMMAND with IDCANCEL.
class DialogWindow : public WindowObject {
public:
    // Returns the window. If it can't be created, calls OnClosed(-1) and returns null.
    static HWND Open(std::unique_ptr<DialogWindow> dialog, HWND owner);

    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    bool PreprocessKey(HWND target, int key) override;

protected:
    void Close(int result);

    virtual void CreateControls() = 0;
    virtual void OnClosed(int result) = 0; // called while the window is being destroyed
    HWND AddControl(const char* className, const char* text, DWORD style, int id, DWORD exStyle = 0);
    static constexpr int noId = -1; // for controls that don't send WM_COMMAND

    // These members must be set before Open is called.
    std::string title_;
    SIZE size_{};
    bool resizable_ = false;

private:
    int result_ = -1; // for a window that is destroyed without Close, for example together with its owner
};

constexpr int IDOK = 1;
constexpr int IDCANCEL = 2;

// The part of the screen over which a dialog is centred: its owner, or the active window if there is no
// visible owner. If there is neither, it is the monitor with the pointer.
RECT GetAreaToCenterOver(HWND owner);

} // namespace platform
