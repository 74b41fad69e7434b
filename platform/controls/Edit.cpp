// The edit box: one line of text with caret, selection, clipboard and undo.
#include "platform/Clipboard.h"
#include "platform/Utf8.h"
#include "platform/controls/Control.h"
#include "platform/controls/EditText.h"
#include "platform/controls/Theme.h"
#include "platform/dialogs/Menu.h"
#include "platform/drawing/Icons.h"
#include "platform/window/Input.h"
#include "platform/window/Painting.h"

#include <algorithm>
#include <cstring>
#include <functional>
#include <optional>
#include <utility>

namespace platform {
namespace {

constexpr int margin = theme::fieldPadding;
constexpr UINT_PTR caretTimer = 0xCA8E7;
constexpr UINT blinkMs = 530;

bool IsHeld(int key) { return GetKeyState(key) < 0; }

std::string ReadClipboard() {
    std::string text;
    if (!OpenClipboard(nullptr)) return text;
    if (HGLOBAL block = GetClipboardData(CF_TEXT)) {
        const auto* bytes = static_cast<const char*>(GlobalLock(block));
        if (bytes) text.assign(bytes, strnlen(bytes, GlobalSize(block)));
        GlobalUnlock(block);
    }
    CloseClipboard();
    return text.substr(0, text.find_first_of("\r\n"));
}

class Edit final : public Control {
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
        switch (message) {
        case WM_GETDLGCODE:
            return DLGC_WANTCHARS | DLGC_HASSETSEL | DLGC_WANTARROWS;
        case WM_CREATE: {
            const auto& made = *reinterpret_cast<const CREATESTRUCTA*>(lParam);
            edit_.Assign(made.lpszName ? made.lpszName : "");
            if (Style() & ES_PASSWORD) password_ = "•";
            return 0;
        }
        case WM_SETTEXT:
            edit_.Assign(lParam ? reinterpret_cast<const char*>(lParam) : "");
            Changed();
            return TRUE;
        case WM_GETTEXTLENGTH:
            return static_cast<LRESULT>(edit_.Text().size());
        case WM_GETTEXT:
            return static_cast<LRESULT>(CopyText(edit_.Text(), reinterpret_cast<char*>(lParam), wParam));

        case EM_SETSEL:
            SetSelection(static_cast<int>(wParam), static_cast<int>(lParam));
            return 0;
        case EM_GETSEL:
            if (wParam) *reinterpret_cast<DWORD*>(wParam) = static_cast<DWORD>(edit_.SelectionStart());
            if (lParam) *reinterpret_cast<DWORD*>(lParam) = static_cast<DWORD>(edit_.SelectionEnd());
            return MAKELONG(static_cast<LONG>(edit_.SelectionStart()),
                            static_cast<LONG>(edit_.SelectionEnd()));
        case EM_SETPASSWORDCHAR:
            password_ = wParam ? std::string(1, static_cast<char>(wParam)) : std::string();
            ShowCaret();
            return 0;
        case EM_SETREADONLY:
            SetWindowLongA(window_, GWL_STYLE, wParam ? Style() | ES_READONLY : Style() & ~ES_READONLY);
            Redraw();
            return TRUE;

        case WM_SETFOCUS:
            ShowCaret();
            // Who comes here by Tab writes something new.
            if (IsHeld(VK_TAB)) SetSelection(0, -1);
            break;
        case WM_KILLFOCUS:
            KillTimer(window_, caretTimer);
            break;
        case WM_TIMER:
            if (wParam != caretTimer) break;
            caretShown_ = !caretShown_;
            Redraw();
            return 0;
        case WM_SETCURSOR:
            if (LOWORD(static_cast<DWORD_PTR>(lParam)) != HTCLIENT) break;
            SetCursor(LoadCursorA(nullptr, IDC_IBEAM));
            return TRUE;

        case WM_LBUTTONDOWN:
            SetFocus(window_);
            if (doubled_ && GetDisplayTime() - *std::exchange(doubled_, {}) <= GetDoubleClickTime()) {
                SetSelection(0, -1); // the third click
                return 0;
            }
            SetCapture(window_);
            selecting_ = true;
            edit_.MoveTo(PositionAt(GET_X_LPARAM(lParam)), IsHeld(VK_SHIFT));
            ShowCaret();
            return 0;
        case WM_MOUSEMOVE:
            if (selecting_) {
                edit_.MoveTo(PositionAt(GET_X_LPARAM(lParam)), true);
                ShowCaret();
            }
            return 0;
        case WM_LBUTTONUP:
            if (std::exchange(selecting_, false)) ReleaseCapture();
            return 0;
        case WM_CAPTURECHANGED:
            selecting_ = false;
            return 0;
        case WM_LBUTTONDBLCLK:
            edit_.SelectWord(PositionAt(GET_X_LPARAM(lParam)));
            doubled_ = GetDisplayTime();
            ShowCaret();
            return 0;

        case WM_RBUTTONDOWN:
            SetFocus(window_);
            return 0;
        case WM_RBUTTONUP: {
            POINT at{GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)};
            ClientToScreen(window_, &at);
            ShowMenu(at);
            return 0;
        }

        case WM_KEYDOWN:
            KeyDown(static_cast<int>(wParam));
            return 0;
        case WM_CHAR:
            Type(wParam);
            return 0;
        case WM_COPY:
            Copy();
            return 0;
        case WM_CUT:
            Copy();
            if (IsWritable() && password_.empty()) Apply(edit_.EraseSelection());
            return 0;
        case WM_PASTE:
            if (IsWritable()) Insert(ReadClipboard());
            return 0;
        case WM_CLEAR:
            if (IsWritable()) Apply(edit_.EraseSelection());
            return 0;
        case WM_UNDO:
            if (IsWritable()) Apply(edit_.Undo());
            return TRUE;
        }
        return Control::OnMessage(message, wParam, lParam);
    }

    bool IsWritable() const { return !(Style() & ES_READONLY); }

    // An end of -1 is that of the text; a start of -1 only takes the selection away.
    void SetSelection(int start, int end) {
        const size_t length = edit_.Text().size();
        if (start < 0)
            edit_.Select(edit_.Caret(), edit_.Caret());
        else
            edit_.Select(std::min<size_t>(start, length), end < 0 ? length : std::min<size_t>(end, length));
        ShowCaret();
    }

    void KeyDown(int key) {
        const bool shift = IsHeld(VK_SHIFT), control = IsHeld(VK_CONTROL);
        const std::string& text = edit_.Text();
        const size_t caret = edit_.Caret();
        // An arrow without Shift leaves a selection at its end.
        const bool leaves = edit_.HasSelection() && !shift && !control;
        switch (key) {
        case VK_LEFT:
            edit_.MoveTo(leaves    ? edit_.SelectionStart()
                         : control ? edit_.WordLeft()
                                   : PreviousCharacter(text, caret),
                         shift);
            break;
        case VK_RIGHT:
            edit_.MoveTo(leaves    ? edit_.SelectionEnd()
                         : control ? edit_.WordRight()
                                   : NextCharacter(text, caret),
                         shift);
            break;
        case VK_HOME:
            edit_.MoveTo(0, shift);
            break;
        case VK_END:
            edit_.MoveTo(text.size(), shift);
            break;
        case VK_BACK:
            if (!IsWritable()) return;
            if (edit_.HasSelection())
                Apply(edit_.EraseSelection());
            else
                Apply(edit_.Erase(control ? edit_.WordLeft() : PreviousCharacter(text, caret), caret));
            return;
        case VK_DELETE:
            if (shift) return void(SendMessageA(window_, WM_CUT, 0, 0));
            if (!IsWritable()) return;
            if (edit_.HasSelection())
                Apply(edit_.EraseSelection());
            else
                Apply(edit_.Erase(caret, control ? edit_.WordRight() : NextCharacter(text, caret)));
            return;
        case VK_INSERT:
            if (shift)
                SendMessageA(window_, WM_PASTE, 0, 0);
            else if (control)
                SendMessageA(window_, WM_COPY, 0, 0);
            return;
        case VK_APPS: {
            HDC dc = Measure();
            POINT below{X(dc, caret), Client().bottom};
            DeleteDC(dc);
            ClientToScreen(window_, &below);
            return ShowMenu(below);
        }
        default:
            // With Alt it is a typed character on many keyboards.
            if (!control || IsHeld(VK_MENU)) return;
            if (key == 'A')
                edit_.Select(0, text.size());
            else if (key == 'C')
                return void(SendMessageA(window_, WM_COPY, 0, 0));
            else if (key == 'X')
                return void(SendMessageA(window_, WM_CUT, 0, 0));
            else if (key == 'V')
                return void(SendMessageA(window_, WM_PASTE, 0, 0));
            else if (key == 'Y' || (key == 'Z' && shift))
                return Redo();
            else if (key == 'Z')
                return void(SendMessageA(window_, WM_UNDO, 0, 0));
            else
                return;
        }
        ShowCaret();
    }

    void Redo() {
        if (IsWritable()) Apply(edit_.Redo());
    }

    void ShowMenu(POINT at) {
        const bool writable = IsWritable(), chosen = edit_.HasSelection(), open = password_.empty();
        const struct {
            const char* text; // null: a line
            bool enabled = false;
            std::function<void()> action = {};
        } items[] = {
            {"Undo", writable && edit_.CanUndo(), [this] { SendMessageA(window_, WM_UNDO, 0, 0); }},
            {"Redo", writable && edit_.CanRedo(), [this] { Redo(); }},
            {nullptr},
            {"Cut", writable && chosen && open, [this] { SendMessageA(window_, WM_CUT, 0, 0); }},
            {"Copy", chosen && open, [this] { SendMessageA(window_, WM_COPY, 0, 0); }},
            {"Paste", writable && IsClipboardFormatAvailable(CF_TEXT),
             [this] { SendMessageA(window_, WM_PASTE, 0, 0); }},
            {"Delete", writable && chosen, [this] { SendMessageA(window_, WM_CLEAR, 0, 0); }},
            {nullptr},
            {"Select all", !edit_.Text().empty(), [this] { SetSelection(0, -1); }},
        };
        HMENU menu = CreatePopupMenu();
        for (const auto& item : items) {
            MENUITEMINFOA info{};
            info.fMask = MIIM_FTYPE | MIIM_STRING | MIIM_STATE;
            info.fType = item.text ? MFT_STRING : MFT_SEPARATOR;
            info.fState = item.enabled ? 0 : MFS_DISABLED;
            info.dwTypeData = const_cast<char*>(item.text);
            InsertMenuItemA(menu, static_cast<UINT>(GetMenuItemCount(menu)), TRUE, &info);
        }
        TrackPopupMenu(menu, TPM_RIGHTBUTTON, at.x, at.y, 0, window_, nullptr);
        DestroyMenu(menu);
        // The window's own procedure may be a program's, which knows nothing of this menu.
        MSG choice;
        if (IsWindow(window_) && PeekMessageA(&choice, window_, WM_MENUCOMMAND, WM_MENUCOMMAND, PM_REMOVE))
            items[choice.wParam].action();
    }

    void Type(WPARAM byte) {
        if (!IsWritable()) return;
        if (byte < 0x20 || byte == 0x7F) return;
        Insert(CompleteTyped(typed_, static_cast<char>(byte)));
    }

    void Insert(std::string text) {
        if (text.empty()) return;
        if (Style() & ES_UPPERCASE) text = UpperCase(text);
        if (Style() & ES_LOWERCASE) text = LowerCase(text);
        Apply(edit_.Insert(text));
    }

    void Copy() const {
        if (edit_.HasSelection() && password_.empty()) WriteClipboardText(edit_.Selected());
    }

    void Apply(bool changed) {
        if (changed) Changed();
    }

    void Changed() {
        ShowCaret();
        Notify(EN_UPDATE);
    }

    // ---- places

    // What is seen of the text up to a position.
    std::string Seen(size_t end) const {
        std::string seen;
        if (!password_.empty()) {
            for (size_t at = 0; at < end; at = NextCharacter(edit_.Text(), at))
                seen += password_;
            return seen;
        }
        seen = edit_.Text().substr(0, end);
        std::replace_if(
            seen.begin(), seen.end(), [](unsigned char c) { return c < 0x20; }, ' ');
        return seen;
    }

    int X(HDC dc, size_t position) const {
        return margin - scroll_ + theme::TextWidth(dc, Seen(position).c_str());
    }

    HDC Measure() const {
        HDC dc = CreateCompatibleDC(nullptr);
        SelectObject(dc, Font());
        return dc;
    }

    size_t PositionAt(int x) const {
        HDC dc = Measure();
        const std::string& text = edit_.Text();
        size_t before = 0, after = text.size(); // the point lies between these two
        while (NextCharacter(text, before) < after) {
            size_t middle = WholeCharacter(text, (before + after) / 2);
            if (middle <= before) middle = NextCharacter(text, before);
            (X(dc, middle) <= x ? before : after) = middle;
        }
        const size_t nearest = x - X(dc, before) < X(dc, after) - x ? before : after;
        DeleteDC(dc);
        return nearest;
    }

    // Scrolls to the caret and lets it blink anew.
    void ShowCaret() {
        const int room = std::max<int>(1, Client().right - 2 * margin);
        HDC dc = Measure();
        const int caret = X(dc, edit_.Caret()) - margin + scroll_;
        const int whole = X(dc, edit_.Text().size()) - margin + scroll_;
        DeleteDC(dc);
        scroll_ = std::clamp(scroll_, caret - room + 1, std::max(caret, 0));
        scroll_ = std::clamp(scroll_, 0, std::max(0, whole - room + 1));
        caretShown_ = true;
        if (HasFocus()) SetTimer(window_, caretTimer, blinkMs, nullptr);
        Redraw();
    }

    void Paint(HDC dc, const RECT& client) override {
        const bool enabled = IsWindowEnabled(window_);
        HBRUSH brush = AskColors(dc, enabled && IsWritable() ? WM_CTLCOLOREDIT : WM_CTLCOLORSTATIC);
        FillRect(dc, &client, brush);
        if (LOGBRUSH about{}; GetObjectA(brush, sizeof about, &about)) SetEdgeFill(window_, about.lbColor);
        if (!enabled) SetTextColor(dc, theme::faint);
        const std::string text = Seen(edit_.Text().size());
        const int top = (client.bottom - theme::TextHeight(dc)) / 2, left = margin - scroll_;
        const int state = SaveDC(dc);
        IntersectClipRect(dc, margin, 0, client.right - margin + 1, client.bottom);
        TextOutA(dc, left, top, text.c_str(), static_cast<int>(text.size()));
        const int caret = X(dc, edit_.Caret());
        if (HasFocus() && edit_.HasSelection()) {
            const RECT chosen{X(dc, edit_.SelectionStart()), top, X(dc, edit_.SelectionEnd()),
                              top + theme::TextHeight(dc)};
            IntersectClipRect(dc, chosen.left, chosen.top, chosen.right, chosen.bottom);
            SetTextColor(dc, theme::onAccent);
            SetBkColor(dc, theme::accent);
            TextOutA(dc, left, top, text.c_str(), static_cast<int>(text.size()));
        }
        RestoreDC(dc, state);
        if (HasFocus()) PlaceCaret(window_, {caret, top + theme::TextHeight(dc)});
        if (HasFocus() && caretShown_)
            theme::Fill(dc, {caret, top, caret + 1, top + theme::TextHeight(dc)}, GetTextColor(dc));
    }

    EditText edit_;
    std::string typed_;    // the bytes of a character that is not complete yet
    std::string password_; // shown in place of each character
    int scroll_ = 0;       // pixels of the text to the left of the box
    bool selecting_ = false;
    std::optional<uint64_t> doubled_; // when the last double-click came
    bool caretShown_ = false;
};

const SystemClassRegistration
    registration({.name = "Edit", .style = CS_DBLCLKS, .create = MakeControl<Edit>});

} // namespace
} // namespace platform
