#include "platform/dialogs/DialogWindow.h"

#include "platform/Rect.h"
#include "platform/controls/Control.h"
#include "platform/window/Input.h"
#include "platform/window/System.h"

#include <utility>

namespace platform {
namespace {

LRESULT GetDialogCode(HWND control, int key = 0) {
    return SendMessageA(control, WM_GETDLGCODE, static_cast<WPARAM>(key), 0);
}
bool IsPushButton(HWND control) {
    return control && GetDialogCode(control) & (DLGC_DEFPUSHBUTTON | DLGC_UNDEFPUSHBUTTON);
}

HWND FindDefaultButton(HWND dialog) {
    HWND child = GetWindow(dialog, GW_CHILD);
    while (child && !(GetDialogCode(child) & DLGC_DEFPUSHBUTTON))
        child = GetWindow(child, GW_HWNDNEXT);
    return child;
}

// Whether the Tab key can reach the control.
bool IsTabStop(HWND control) {
    const LONG_PTR style = GetWindowLongA(control, GWL_STYLE);
    return style & WS_TABSTOP && style & WS_VISIBLE && !(style & WS_DISABLED);
}

// Searches `start` and then its siblings. `next` is GW_HWNDNEXT or GW_HWNDPREV.
HWND FindTabStop(HWND start, UINT next) {
    HWND control = start;
    while (control && !IsTabStop(control))
        control = GetWindow(control, next);
    return control;
}

// The next or previous control that the Tab key can reach, or null. Continues at the other end of the dialog.
// Without `from`, the search begins at the first control, or at the last one if `backwards` is true.
HWND FindNextTabStop(HWND dialog, HWND from, bool backwards) {
    const UINT next = backwards ? GW_HWNDPREV : GW_HWNDNEXT;
    const HWND found = from ? FindTabStop(GetWindow(from, next), next) : nullptr;
    if (found) return found;
    const HWND first = GetWindow(dialog, GW_CHILD);
    return FindTabStop(backwards ? GetWindow(first, GW_HWNDLAST) : first, next);
}

void MoveFocus(HWND dialog, HWND from, bool backwards) {
    if (HWND to = FindNextTabStop(dialog, from, backwards)) SetFocus(to);
}

const SystemClassRegistration
    registration({.name = "#32770", .style = CS_DBLCLKS, .background = COLOR_BTNFACE});

} // namespace

LRESULT DialogWindow::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_SETFOCUS: { // no control has been focused yet, or the last focused control can't be focused now
        constexpr bool backwards = false;
        MoveFocus(window_, nullptr, backwards); // to the first control that can have it
        return 0;
    }
    case WM_CLOSE:
        SendMessageA(window_, WM_COMMAND, IDCANCEL, 0);
        return 0;
    case WM_NCDESTROY:
        OnClosed(result_);
        break;
    }
    return WindowObject::OnMessage(message, wParam, lParam);
}

bool DialogWindow::PreprocessKey(HWND target, int key) {
    const HWND control = target == window_ ? nullptr : target; // the one that has the focus
    const LRESULT keysForControl = control ? GetDialogCode(control, key) : 0;
    const bool isArrow = key >= VK_LEFT && key <= VK_DOWN;
    if (keysForControl & DLGC_WANTALLKEYS) return false;
    if (key == VK_TAB && !(keysForControl & DLGC_WANTTAB)) {
        const bool backwards = GetKeyState(VK_SHIFT) < 0;
        MoveFocus(window_, control, backwards);
    } else if (isArrow && !(keysForControl & DLGC_WANTARROWS)) {
        const bool backwards = key == VK_LEFT || key == VK_UP;
        MoveFocus(window_, control, backwards);
    } else if (key == VK_RETURN) {
        // The default button is pressed without getting the focus.
        HWND button = IsPushButton(control) ? control : FindDefaultButton(window_);
        if (button && IsWindowEnabled(button))
            SendMessageA(window_, WM_COMMAND, MAKEWPARAM(GetWindowLongA(button, GWL_ID), BN_CLICKED),
                         reinterpret_cast<LPARAM>(button));
    } else if (key == VK_ESCAPE) {
        SendMessageA(window_, WM_COMMAND, IDCANCEL, 0);
    } else {
        return false; // the control gets the key, for example a Tab or arrow key that it wants
    }
    return true;
}

RECT GetAreaToCenterOver(HWND owner) {
    if (!IsWindowVisible(owner)) owner = GetActiveWindow();
    RECT part{};
    if (GetWindowRect(owner, &part)) return part;
    POINT pointer{};
    GetCursorPos(&pointer);
    return GetWorkArea(pointer);
}

HWND DialogWindow::Open(std::unique_ptr<DialogWindow> shown, HWND owner) {
    DialogWindow& dialog = *shown;
    const DWORD style =
        WS_POPUP | WS_CAPTION | WS_SYSMENU | WS_CLIPCHILDREN | (dialog.resizable_ ? WS_THICKFRAME : 0);
    const RECT place = CenterOver(GetAreaToCenterOver(owner), dialog.size_);
    const HWND window =
        CreateWindowExA(WS_EX_DLGMODALFRAME, "#32770", dialog.title_.c_str(), style, place.left, place.top,
                        Width(place), Height(place), owner, nullptr, nullptr, nullptr);
    if (!window) {
        constexpr int noResult = -1;
        dialog.OnClosed(noResult);
        return nullptr;
    }
    SetWindowObject(window, std::move(shown)); // from now on, the dialog belongs to its window
    dialog.CreateControls();
    DisableOwner(window);
    ShowWindow(window, SW_SHOWNORMAL);
    return window;
}

void DialogWindow::Close(int result) {
    result_ = result;
    DestroyWindow(window_); // may delete this object, unless it is handling a message
}

HWND DialogWindow::AddControl(const char* className, const char* text, DWORD style, int id, DWORD exStyle) {
    return CreateWindowExA(exStyle, className, text, WS_CHILD | WS_VISIBLE | style, 0, 0, 0, 0, window_,
                           reinterpret_cast<HMENU>(static_cast<UINT_PTR>(id)), nullptr, nullptr);
}

} // namespace platform
