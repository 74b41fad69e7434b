#include "platform/dialogs/DialogWindow.h"

#include "platform/Rect.h"
#include "platform/controls/Control.h"
#include "platform/window/Input.h"
#include "platform/window/System.h"

#include <utility>

namespace platform {
namespace {

LRESULT DialogCode(HWND control, int key = 0) {
    return SendMessageA(control, WM_GETDLGCODE, static_cast<WPARAM>(key), 0);
}
bool IsPushButton(HWND control) {
    return control && DialogCode(control) & (DLGC_DEFPUSHBUTTON | DLGC_UNDEFPUSHBUTTON);
}

HWND DefaultButton(HWND dialog) {
    HWND child = GetWindow(dialog, GW_CHILD);
    while (child && !(DialogCode(child) & DLGC_DEFPUSHBUTTON))
        child = GetWindow(child, GW_HWNDNEXT);
    return child;
}

// The first control in tab order after `from`, or before it; null for none.
HWND NextTabStop(HWND dialog, HWND from, bool backwards) {
    const HWND first = GetWindow(dialog, GW_CHILD);
    HWND at = from;
    for (bool wasAtEnd = false;;) {
        at = GetWindow(at, backwards ? GW_HWNDPREV : GW_HWNDNEXT);
        if (!at) {
            if (!first || std::exchange(wasAtEnd, true)) return nullptr;
            at = backwards ? GetWindow(first, GW_HWNDLAST) : first;
        }
        const LONG_PTR style = GetWindowLongA(at, GWL_STYLE);
        if (style & WS_TABSTOP && style & WS_VISIBLE && !(style & WS_DISABLED)) return at;
    }
}

void MoveFocus(HWND dialog, HWND from, bool backwards) {
    if (HWND to = NextTabStop(dialog, from, backwards)) SetFocus(to);
}

const SystemClassRegistration
    registration({.name = "#32770", .style = CS_DBLCLKS, .background = COLOR_BTNFACE});

} // namespace

LRESULT DialogWindow::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_SETFOCUS: // no control has had it yet, or that one can't have it now
        MoveFocus(window_, nullptr, false);
        return 0;
    case WM_CLOSE:
        SendMessageA(window_, WM_COMMAND, IDCANCEL, 0);
        return 0;
    case WM_NCDESTROY:
        OnEnd(result_);
        break;
    }
    return WindowObject::OnMessage(message, wParam, lParam);
}

bool DialogWindow::TakesKey(HWND target, int key) {
    const HWND focus = target == window_ ? nullptr : target;
    const LRESULT code = focus ? DialogCode(focus, key) : 0;
    const bool isArrow = key >= VK_LEFT && key <= VK_DOWN;
    if (code & DLGC_WANTALLKEYS) return false;
    if (key == VK_TAB && !(code & DLGC_WANTTAB)) {
        MoveFocus(window_, focus, GetKeyState(VK_SHIFT) < 0);
    } else if (isArrow && !(code & DLGC_WANTARROWS)) {
        MoveFocus(window_, focus, key == VK_LEFT || key == VK_UP);
    } else if (key == VK_RETURN) {
        // The focus stays where it is.
        HWND button = IsPushButton(focus) ? focus : DefaultButton(window_);
        if (button && IsWindowEnabled(button))
            SendMessageA(window_, WM_COMMAND, MAKEWPARAM(GetWindowLongA(button, GWL_ID), BN_CLICKED),
                         reinterpret_cast<LPARAM>(button));
    } else if (key == VK_ESCAPE) {
        SendMessageA(window_, WM_COMMAND, IDCANCEL, 0);
    } else {
        return false;
    }
    return true;
}

RECT PartBelow(HWND owner) {
    if (!IsWindowVisible(owner)) owner = GetActiveWindow(); // a hidden window may lie anywhere
    RECT part{};
    if (GetWindowRect(owner, &part)) return part;
    POINT pointer{};
    GetCursorPos(&pointer);
    return GetWorkArea(pointer);
}

HWND DialogWindow::Show(std::unique_ptr<DialogWindow> shown, HWND owner) {
    DialogWindow& dialog = *shown;
    const DWORD style =
        WS_POPUP | WS_CAPTION | WS_SYSMENU | WS_CLIPCHILDREN | (dialog.resizable_ ? WS_THICKFRAME : 0);
    const RECT place = PlaceOver(PartBelow(owner), dialog.size_);
    const HWND window =
        CreateWindowExA(WS_EX_DLGMODALFRAME, "#32770", dialog.title_.c_str(), style, place.left, place.top,
                        Width(place), Height(place), owner, nullptr, nullptr, nullptr);
    if (!window) {
        dialog.OnEnd(-1);
        return nullptr;
    }
    SetWindowObject(window, std::move(shown));
    dialog.Build();
    DisableOwner(window);
    ShowWindow(window, SW_SHOWNORMAL);
    return window;
}

// Within a message of the dialog's or of one that it owns: both are there until that is over.
void DialogWindow::End(int with) {
    result_ = with;
    DestroyWindow(window_);
}

HWND DialogWindow::Add(const char* className, const char* text, DWORD style, int id, DWORD exStyle) {
    return CreateWindowExA(exStyle, className, text, WS_CHILD | WS_VISIBLE | style, 0, 0, 0, 0, window_,
                           reinterpret_cast<HMENU>(static_cast<UINT_PTR>(id)), nullptr, nullptr);
}

} // namespace platform
