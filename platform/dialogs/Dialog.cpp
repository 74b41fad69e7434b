#include "platform/dialogs/Dialog.h"

#include "platform/Text.h"
#include "platform/controls/Control.h"
#include "platform/dialogs/DialogWindow.h"
#include "platform/window/Input.h"
#include "platform/window/System.h"

#include <algorithm>
#include <string>

namespace platform {
namespace {

LRESULT DialogCode(HWND control, WPARAM key = 0) { return SendMessageA(control, WM_GETDLGCODE, key, 0); }
bool IsPushButton(HWND control) {
    return control && DialogCode(control) & (DLGC_DEFPUSHBUTTON | DLGC_UNDEFPUSHBUTTON);
}

HWND DefaultButton(HWND dialog) {
    HWND child = GetWindow(dialog, GW_CHILD);
    while (child && !(DialogCode(child) & DLGC_DEFPUSHBUTTON))
        child = GetWindow(child, GW_HWNDNEXT);
    return child;
}

void MoveFocus(HWND dialog, HWND from, bool backwards) {
    if (HWND to = NextTabStop(dialog, from, backwards)) SetFocus(to);
}

// Reads a template that lies in memory.
class Reader {
public:
    explicit Reader(const DLGTEMPLATE* start) : at(reinterpret_cast<const char*>(start)) {}

    template <class Type>
    Type Read() {
        Type value;
        std::memcpy(&value, at, sizeof value);
        at += sizeof value;
        return value;
    }
    // 0xFFFF and a number, or text up to its end zero.
    WORD ReadName(std::string& text) {
        std::u16string units;
        WORD unit = Read<WORD>();
        if (unit == 0xFFFF) return Read<WORD>();
        for (; unit; unit = Read<WORD>())
            units += static_cast<char16_t>(unit);
        text = WideCharToMultiByte(units.c_str());
        return 0;
    }
    void Align() { at += -reinterpret_cast<uintptr_t>(at) & 3; }

private:
    const char* at;
};

RECT ToPixels(int x, int y, int width, int height) {
    const int unitX = LOWORD(static_cast<DWORD_PTR>(GetDialogBaseUnits())),
              unitY = HIWORD(static_cast<DWORD_PTR>(GetDialogBaseUnits()));
    return {MulDiv(x, unitX, 4), MulDiv(y, unitY, 8), MulDiv(x + width, unitX, 4),
            MulDiv(y + height, unitY, 8)};
}

bool CreateItems(HWND dialog, Reader& reader, int count) {
    std::string text, className;
    for (int i = 0; i < count; ++i) {
        reader.Align();
        const auto item = reader.Read<DLGITEMTEMPLATE>();
        const WORD ordinal = reader.ReadName(className);
        reader.ReadName(text);
        if (reader.Read<WORD>() != 0) return false;
        if (ordinal == 0x80) className = "Button";
        if (ordinal == 0x82) className = "Static";
        const RECT place = ToPixels(item.x, item.y, item.cx, item.cy);
        if (!CreateWindowExA(item.dwExtendedStyle, className.c_str(), text.c_str(), item.style | WS_CHILD,
                             place.left, place.top, place.right - place.left, place.bottom - place.top,
                             dialog, reinterpret_cast<HMENU>(UINT_PTR{item.id}), nullptr, nullptr))
            return false;
    }
    return true;
}

const SystemClassRegistration registration({.name = "#32770",
                                            .style = CS_DBLCLKS,
                                            .create = [](HWND window) -> std::unique_ptr<WindowObject> {
                                                return std::make_unique<DialogWindow>(window);
                                            },
                                            .background = COLOR_BTNFACE});

} // namespace

LRESULT DialogWindow::OnMessage(HWND, UINT message, WPARAM wParam, LPARAM lParam) {
    // A copy: the message may end what the procedure belongs to.
    if (const auto handler = procedure)
        if (const auto answer = handler(message, wParam, lParam)) return *answer;
    switch (message) {
    case WM_ACTIVATE:
        if (LOWORD(wParam) == WA_INACTIVE) {
            if (HWND focus = GetFocus(); IsChild(window, focus)) lastFocus = focus;
        } else if (!IsChild(window, GetFocus())) {
            GiveFocusToChild();
        }
        return 0;
    case WM_SETFOCUS:
        GiveFocusToChild();
        return 0;
    case WM_CLOSE:
        SendMessageA(window, WM_COMMAND, IDCANCEL, 0);
        return 0;
    }
    return DefWindowProcA(window, message, wParam, lParam);
}

void DialogWindow::GiveFocusToChild() {
    HWND child =
        IsWindow(lastFocus) && IsWindowEnabled(lastFocus) ? lastFocus : NextTabStop(window, nullptr, false);
    if (child) SetFocus(child);
}

HWND CreateDialogWindow(const char* title, DWORD style, DWORD exStyle, const RECT& place, HWND owner) {
    return CreateWindowExA(exStyle, "#32770", title, style & ~WS_VISIBLE, place.left, place.top,
                           place.right - place.left, place.bottom - place.top, owner, nullptr, nullptr,
                           nullptr);
}

HWND NextTabStop(HWND dialog, HWND from, bool backwards) {
    HWND first = GetWindow(dialog, GW_CHILD);
    if (!first) return nullptr;
    HWND at = from;
    do {
        at = at ? GetWindow(at, backwards ? GW_HWNDPREV : GW_HWNDNEXT) : nullptr;
        if (!at) at = backwards ? GetWindow(first, GW_HWNDLAST) : first;
        const LONG_PTR style = GetWindowLongA(at, GWL_STYLE);
        if (style & WS_TABSTOP && style & WS_VISIBLE && !(style & WS_DISABLED)) return at;
    } while (at != (from ? from : backwards ? first : GetWindow(first, GW_HWNDLAST)));
    return nullptr;
}

RECT PlaceOver(HWND owner, SIZE size) {
    POINT middle{};
    RECT over{};
    if (GetWindowRect(owner, &over))
        middle = {(over.left + over.right) / 2, (over.top + over.bottom) / 2};
    else
        GetCursorPos(&middle);
    const RECT work = GetWorkArea(middle);
    if (!IsWindow(owner)) middle = {(work.left + work.right) / 2, (work.top + work.bottom) / 2};
    const LONG x = std::clamp(middle.x - size.cx / 2, work.left, std::max(work.left, work.right - size.cx));
    const LONG y = std::clamp(middle.y - size.cy / 2, work.top, std::max(work.top, work.bottom - size.cy));
    return {x, y, x + size.cx, y + size.cy};
}

int ModalDialog::Run(HWND owner, const char* title, SIZE size, bool resizable) {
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
    const bool disabled = owner && IsWindowEnabled(owner);
    if (disabled) EnableWindow(owner, FALSE);
    ShowWindow(window, SW_SHOWNORMAL);
    SetForegroundWindow(window);
    RunModalLoop([this] { return done || !IsWindow(window); },
                 [this](const MSG& message) {
                     if (message.message == WM_KEYDOWN && TakesKey(static_cast<int>(message.wParam)))
                         return true;
                     MSG copy = message;
                     return IsDialogMessageA(window, &copy) != 0;
                 });
    // The owner first, so that the keyboard goes back to it.
    if (disabled) EnableWindow(owner, TRUE);
    if (auto* left = static_cast<DialogWindow*>(GetWindowObject(window))) left->procedure = nullptr;
    DestroyWindow(window);
    return result;
}

void ModalDialog::End(int with) {
    result = with;
    done = true;
    PostMessageA(window, WM_NULL, 0, 0); // wakes the loop
}

HWND ModalDialog::Add(const char* className, const char* text, DWORD style, int id, DWORD exStyle) {
    return CreateWindowExA(exStyle, className, text, WS_CHILD | WS_VISIBLE | style, 0, 0, 0, 0, window,
                           reinterpret_cast<HMENU>(static_cast<UINT_PTR>(id)), nullptr, nullptr);
}

} // namespace platform

using namespace platform;

HWND CreateDialogIndirectParamA(HINSTANCE, const DLGTEMPLATE* start, HWND owner, DLGPROC procedure,
                                LPARAM parameter) {
    if (!start || !procedure) return nullptr;
    Reader reader(start);
    const auto dialog = reader.Read<DLGTEMPLATE>();
    std::string menu, className, title, face;
    reader.ReadName(menu);
    reader.ReadName(className);
    reader.ReadName(title);
    if (dialog.style & DS_SETFONT) {
        reader.Read<WORD>();
        reader.ReadName(face);
    }
    RECT place = ToPixels(dialog.x, dialog.y, dialog.cx, dialog.cy);
    if (dialog.style & DS_CENTER)
        place = PlaceOver(owner, {place.right - place.left, place.bottom - place.top});
    HWND window = CreateDialogWindow(title.c_str(), dialog.style, dialog.dwExtendedStyle, place, owner);
    auto* object = static_cast<DialogWindow*>(GetWindowObject(window));
    if (!object) return nullptr;
    if (!CreateItems(window, reader, dialog.cdit)) {
        DestroyWindow(window);
        return nullptr;
    }
    object->procedure = [=](UINT message, WPARAM wParam, LPARAM lParam) -> std::optional<LRESULT> {
        const LRESULT answer = procedure(window, message, wParam, lParam);
        if (!answer) return std::nullopt;
        const bool asksColors = message >= WM_CTLCOLORMSGBOX && message <= WM_CTLCOLORSTATIC;
        return asksColors || message == WM_ERASEBKGND ? answer : 0;
    };
    HWND first = NextTabStop(window, nullptr, false);
    if (procedure(window, WM_INITDIALOG, reinterpret_cast<WPARAM>(first), parameter) && IsWindow(first))
        SetFocus(first);
    if (!IsWindow(window)) return nullptr;
    if (dialog.style & WS_VISIBLE) ShowWindow(window, SW_SHOWNORMAL);
    return window;
}

BOOL IsDialogMessageA(HWND dialog, MSG* message) {
    if (!message || !IsWindow(dialog) || (message->hwnd != dialog && !IsChild(dialog, message->hwnd)))
        return FALSE;
    HWND focus = message->hwnd == dialog ? nullptr : message->hwnd;
    if (message->message == WM_KEYDOWN) {
        const int key = static_cast<int>(message->wParam);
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
