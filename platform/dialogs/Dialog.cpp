/*
 * Runs modal dialogs and gives their windows keyboard handling. Run creates a hidden "#32770"
 * window, connects its DialogWindow object to the ModalDialog through a procedure, lets Build add
 * the controls, and then stays in a message loop until End sets the flag or the window disappears.
 * In that loop a key press goes to TakesKey first, then to IsDialogMessageA, which moves the
 * focus, turns keys into WM_COMMAND or dispatches the message. The commands come back through the
 * procedure to OnMessage, which can call End.
 */
#include "platform/dialogs/Dialog.h"

#include "platform/Rect.h"
#include "platform/controls/Control.h"
#include "platform/dialogs/DialogWindow.h"
#include "platform/window/Input.h"
#include "platform/window/System.h"

#include <algorithm>
#include <utility>

namespace platform {
namespace {

LRESULT DialogCode(HWND control, WPARAM key = 0) { return SendMessageA(control, WM_GETDLGCODE, key, 0); }
bool IsPushButton(HWND control) {
    return control && DialogCode(control) & (DLGC_DEFPUSHBUTTON | DLGC_UNDEFPUSHBUTTON);
}

// Looks only at direct children, in sibling order, and takes the first that reports itself as the
// default. Null if none does.
HWND DefaultButton(HWND dialog) {
    HWND child = GetWindow(dialog, GW_CHILD);
    while (child && !(DialogCode(child) & DLGC_DEFPUSHBUTTON))
        child = GetWindow(child, GW_HWNDNEXT);
    return child;
}

void MoveFocus(HWND dialog, HWND from, bool backwards) {
    if (HWND to = NextTabStop(dialog, from, backwards)) SetFocus(to);
}

const SystemClassRegistration registration({.name = "#32770",
                                            .style = CS_DBLCLKS,
                                            .create = [](HWND window) -> std::unique_ptr<WindowObject> {
                                                return std::make_unique<DialogWindow>(window);
                                            },
                                            .background = COLOR_BTNFACE});

} // namespace

// The procedure is asked first. An empty answer from it lets the handling below run, so a dialog
// can replace even the reactions to WM_SETFOCUS and WM_CLOSE.
LRESULT DialogWindow::OnMessage(HWND, UINT message, WPARAM wParam, LPARAM lParam) {
    // A copy: the message may end what the procedure belongs to.
    if (const auto handler = procedure)
        if (const auto answer = handler(message, wParam, lParam)) return *answer;
    switch (message) {
    case WM_SETFOCUS: // no control has had it yet, or that one can't have it now
        MoveFocus(window, nullptr, false);
        return 0;
    case WM_CLOSE:
        // Closing counts as cancelling. The window isn't destroyed here, so whoever handles the
        // command decides whether the dialog ends.
        SendMessageA(window, WM_COMMAND, IDCANCEL, 0);
        return 0;
    }
    return DefWindowProcA(window, message, wParam, lParam);
}

// WS_VISIBLE is removed so that the window stays hidden until its controls exist and the caller
// shows it.
HWND CreateDialogWindow(const char* title, DWORD style, DWORD exStyle, const RECT& place, HWND owner) {
    return CreateWindowExA(exStyle, "#32770", title, style & ~WS_VISIBLE, place.left, place.top,
                           place.right - place.left, place.bottom - place.top, owner, nullptr, nullptr,
                           nullptr);
}

// Wraps around once and returns null on reaching the end a second time, which keeps the loop
// finite when nothing can take the focus. With children A, B, C and C as the start, going forwards
// continues at A. A null start uses up the wrap at once and begins at the first or last child. The
// start itself can be returned if it is the sole tab stop.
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

RECT PlaceOver(HWND owner, SIZE size) {
    if (!IsWindowVisible(owner)) owner = GetActiveWindow(); // a hidden window may lie anywhere
    POINT middle{};
    RECT over{};
    if (GetWindowRect(owner, &over))
        middle = Middle(over);
    else
        GetCursorPos(&middle);
    const RECT work = GetWorkArea(middle);
    // Without an owner, the pointer has only selected the monitor, and the dialog goes to the
    // middle of its work area.
    if (!IsWindow(owner)) middle = Middle(work);
    // Must come before the clamping, which needs a lower bound that isn't above the upper one. In
    // a work area from 0 to 1920, a width of 400 around a middle of 100 gives -100, which becomes
    // 0.
    size = {std::min(size.cx, Width(work)), std::min(size.cy, Height(work))};
    const LONG x = std::clamp(middle.x - size.cx / 2, work.left, work.right - size.cx);
    const LONG y = std::clamp(middle.y - size.cy / 2, work.top, work.bottom - size.cy);
    return {x, y, x + size.cx, y + size.cy};
}

int ModalDialog::Run(HWND owner, const char* title, SIZE size, bool resizable) {
    // Climbs from a control to its top-level window, because that is the one to disable.
    while (owner && GetWindowLongA(owner, GWL_STYLE) & WS_CHILD)
        owner = GetParent(owner);
    const DWORD style =
        WS_POPUP | WS_CAPTION | WS_SYSMENU | WS_CLIPCHILDREN | (resizable ? WS_THICKFRAME : 0);
    window = CreateDialogWindow(title, style, WS_EX_DLGMODALFRAME, PlaceOver(owner, size), owner);
    auto* object = static_cast<DialogWindow*>(GetWindowObject(window));
    if (!object) return -1;
    object->procedure = [this](UINT message, WPARAM wParam, LPARAM lParam) {
        return OnMessage(message, wParam, lParam);
    };
    Build();
    // An owner that was already disabled, for example by another dialog, must stay so afterwards.
    const bool disabled = owner && IsWindowEnabled(owner);
    if (disabled) EnableWindow(owner, FALSE);
    ShowWindow(window, SW_SHOWNORMAL);
    RunModalLoop([this] { return done || !IsWindow(window); },
                 [this](const MSG& message) {
                     if (message.message == WM_KEYDOWN && TakesKey(static_cast<int>(message.wParam)))
                         return true;
                     MSG copy = message;
                     return IsDialogMessageA(window, &copy) != 0;
                 });
    // The owner first, so that the keyboard goes back to it.
    if (disabled) EnableWindow(owner, TRUE);
    // Looked up again, since the window may have gone during the loop. The procedure holds this
    // object, so it is cleared before the destruction sends further messages.
    if (auto* left = static_cast<DialogWindow*>(GetWindowObject(window))) left->procedure = nullptr;
    DestroyWindow(window);
    return result;
}

// Only records the result. The window still exists on return, and Run destroys it after the loop.
void ModalDialog::End(int with) {
    result = with;
    done = true;
    PostMessageA(window, WM_NULL, 0, 0); // wakes the loop
}

// The control has no size yet, so the dialog must place it. The id returns in the low word of
// WM_COMMAND.
HWND ModalDialog::Add(const char* className, const char* text, DWORD style, int id, DWORD exStyle) {
    return CreateWindowExA(exStyle, className, text, WS_CHILD | WS_VISIBLE | style, 0, 0, 0, 0, window,
                           reinterpret_cast<HMENU>(static_cast<UINT_PTR>(id)), nullptr, nullptr);
}

} // namespace platform

using namespace platform;

// Also returns TRUE for messages it merely dispatches, so the caller must not dispatch them again.
BOOL IsDialogMessageA(HWND dialog, MSG* message) {
    if (!message || !IsWindow(dialog) || (message->hwnd != dialog && !IsChild(dialog, message->hwnd)))
        return FALSE;
    HWND focus = message->hwnd == dialog ? nullptr : message->hwnd;
    if (message->message == WM_KEYDOWN) {
        const int key = static_cast<int>(message->wParam);
        // The key is passed along so that a control can answer for this key alone.
        const LRESULT code = focus ? DialogCode(focus, message->wParam) : 0;
        const bool isArrow = key >= VK_LEFT && key <= VK_DOWN;
        if (!(code & DLGC_WANTALLKEYS)) {
            if (key == VK_TAB && !(code & DLGC_WANTTAB)) {
                MoveFocus(dialog, focus, GetKeyState(VK_SHIFT) < 0);
                return TRUE;
            }
            if (isArrow && !(code & DLGC_WANTARROWS)) {
                MoveFocus(dialog, focus, key == VK_LEFT || key == VK_UP);
                return TRUE;
            }
            if (key == VK_RETURN) {
                // The focus stays where it is.
                HWND button = IsPushButton(focus) ? focus : DefaultButton(dialog);
                // With no enabled button, Return does nothing but is still used up.
                if (button && IsWindowEnabled(button))
                    SendMessageA(dialog, WM_COMMAND, MAKEWPARAM(GetWindowLongA(button, GWL_ID), BN_CLICKED),
                                 reinterpret_cast<LPARAM>(button));
                return TRUE;
            }
            if (key == VK_ESCAPE) {
                SendMessageA(dialog, WM_COMMAND, IDCANCEL, 0);
                return TRUE;
            }
        }
    }
    TranslateMessage(message);
    DispatchMessageA(message);
    return TRUE;
}
