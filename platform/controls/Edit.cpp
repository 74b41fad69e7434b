// The edit box: one line of text with caret, selection, clipboard and undo.
#include "platform/Clipboard.h"
#include "platform/Utf8.h"
#include "platform/controls/Control.h"
#include "platform/controls/EditText.h"
#include "platform/controls/Theme.h"
#include "platform/dialogs/MenuItems.h"
#include "platform/drawing/Icons.h"
#include "platform/window/Input.h"
#include "platform/window/Painting.h"

#include <algorithm>
#include <cstring>
#include <functional>
#include <iterator>
#include <optional>
#include <utility>
#include <vector>

namespace platform {
namespace {

constexpr UINT_PTR caretTimer = 0xCA8E7;
constexpr UINT blinkMs = 530;
constexpr int endOfText = -1; // for SetSelection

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
            ReportChange();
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
            // After the Tab key, the whole text is selected, so that typing replaces it.
            if (IsHeld(VK_TAB)) SetSelection(0, endOfText);
            break;
        case WM_KILLFOCUS:
            KillTimer(window_, caretTimer);
            break;
        case WM_TIMER:
            if (wParam != caretTimer) break;
            isCaretVisible_ = !isCaretVisible_;
            Redraw();
            return 0;
        case WM_SETCURSOR:
            if (LOWORD(static_cast<DWORD_PTR>(lParam)) != HTCLIENT) break;
            SetCursor(LoadCursorA(nullptr, IDC_IBEAM));
            return TRUE;

        case WM_LBUTTONDOWN: {
            SetFocus(window_);
            const std::optional<uint64_t> doubleClick = std::exchange(lastDoubleClick_, std::nullopt);
            const bool isThirdClick = doubleClick && GetDisplayTime() - *doubleClick <= GetDoubleClickTime();
            if (isThirdClick) {
                SetSelection(0, endOfText);
                return 0;
            }
            SetCapture(window_);
            isSelecting_ = true;
            MoveCaret(PositionAt(GET_X_LPARAM(lParam)), IsHeld(VK_SHIFT));
            return 0;
        }
        case WM_MOUSEMOVE:
            if (isSelecting_) {
                constexpr bool extendSelection = true;
                MoveCaret(PositionAt(GET_X_LPARAM(lParam)), extendSelection);
            }
            return 0;
        case WM_LBUTTONUP:
            if (isSelecting_) {
                isSelecting_ = false;
                ReleaseCapture();
            }
            return 0;
        case WM_CAPTURECHANGED:
            isSelecting_ = false;
            return 0;
        case WM_LBUTTONDBLCLK:
            edit_.SelectWord(PositionAt(GET_X_LPARAM(lParam)));
            lastDoubleClick_ = GetDisplayTime();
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
            HandleKey(static_cast<int>(wParam));
            return 0;
        case WM_CHAR:
            HandleTypedByte(wParam);
            return 0;
        case WM_COPY:
            Copy();
            return 0;
        case WM_CUT:
            Copy();
            if (IsWritable() && password_.empty()) ReportIfChanged(edit_.EraseSelection());
            return 0;
        case WM_PASTE:
            if (IsWritable()) Insert(ReadClipboard());
            return 0;
        case WM_CLEAR:
            if (IsWritable()) ReportIfChanged(edit_.EraseSelection());
            return 0;
        case WM_UNDO:
            if (IsWritable()) ReportIfChanged(edit_.Undo());
            return TRUE;
        }
        return Control::OnMessage(message, wParam, lParam);
    }

    bool IsWritable() const { return !(Style() & ES_READONLY); }

    // The same as EM_SETSEL: with a start of -1, there is no selection, and the caret doesn't move.
    void SetSelection(int start, int end) {
        const size_t length = edit_.Text().size();
        if (start < 0)
            edit_.Select(edit_.Caret(), edit_.Caret());
        else
            edit_.Select(std::min<size_t>(start, length), end < 0 ? length : std::min<size_t>(end, length));
        ShowCaret();
    }

    void HandleKey(int key) {
        const bool shift = IsHeld(VK_SHIFT), control = IsHeld(VK_CONTROL);
        const std::string& text = edit_.Text();
        const size_t caret = edit_.Caret();
        // With Ctrl, the keys move or delete by words instead of characters.
        const auto findPrevious = [&] { return control ? edit_.WordLeft() : PreviousCharacter(text, caret); };
        const auto findNext = [&] { return control ? edit_.WordRight() : NextCharacter(text, caret); };
        // Without Shift and Ctrl, Left and Right deselect the text: the caret moves to its start or its end.
        const bool leavesSelection = edit_.HasSelection() && !shift && !control;
        switch (key) {
        case VK_LEFT:
            MoveCaret(leavesSelection ? edit_.SelectionStart() : findPrevious(), shift);
            break;
        case VK_RIGHT:
            MoveCaret(leavesSelection ? edit_.SelectionEnd() : findNext(), shift);
            break;
        case VK_HOME:
            MoveCaret(0, shift);
            break;
        case VK_END:
            MoveCaret(text.size(), shift);
            break;
        case VK_BACK:
            EraseSelectionOr(findPrevious(), caret);
            break;
        case VK_DELETE:
            if (shift)
                SendMessageA(window_, WM_CUT, 0, 0);
            else
                EraseSelectionOr(caret, findNext());
            break;
        case VK_INSERT:
            if (shift)
                SendMessageA(window_, WM_PASTE, 0, 0);
            else if (control)
                SendMessageA(window_, WM_COPY, 0, 0);
            break;
        case VK_APPS: {
            POINT below{XAt(theme::MeasuringContext(Font()), caret), ClientRect().bottom};
            ClientToScreen(window_, &below);
            ShowMenu(below);
            break;
        }
        default:
            // Ctrl+Alt is not a shortcut: on many keyboards, the user types special characters with it.
            if (control && !IsHeld(VK_MENU)) HandleShortcut(key, shift);
        }
    }

    void HandleShortcut(int letter, bool shift) {
        switch (letter) {
        case 'A':
            SetSelection(0, endOfText);
            break;
        case 'C':
            SendMessageA(window_, WM_COPY, 0, 0);
            break;
        case 'X':
            SendMessageA(window_, WM_CUT, 0, 0);
            break;
        case 'V':
            SendMessageA(window_, WM_PASTE, 0, 0);
            break;
        case 'Y':
            Redo();
            break;
        case 'Z':
            if (shift)
                Redo();
            else
                SendMessageA(window_, WM_UNDO, 0, 0);
            break;
        }
    }

    void MoveCaret(size_t position, bool extendSelection) {
        edit_.MoveTo(position, extendSelection);
        ShowCaret();
    }

    // Erases the text between the two positions only if nothing is selected.
    void EraseSelectionOr(size_t from, size_t to) {
        if (IsWritable())
            ReportIfChanged(edit_.HasSelection() ? edit_.EraseSelection() : edit_.Erase(from, to));
    }

    void Redo() {
        if (IsWritable()) ReportIfChanged(edit_.Redo());
    }

    void ShowMenu(POINT at) {
        const bool writable = IsWritable(), hasSelection = edit_.HasSelection();
        const bool copyable = hasSelection && password_.empty();
        const struct {
            const char* text; // null for a separator
            bool enabled = false;
            std::function<void()> action = {};
        } items[] = {
            {"Undo", writable && edit_.CanUndo(), [this] { SendMessageA(window_, WM_UNDO, 0, 0); }},
            {"Redo", writable && edit_.CanRedo(), [this] { Redo(); }},
            {nullptr},
            {"Cut", writable && copyable, [this] { SendMessageA(window_, WM_CUT, 0, 0); }},
            {"Copy", copyable, [this] { SendMessageA(window_, WM_COPY, 0, 0); }},
            {"Paste", writable && IsClipboardFormatAvailable(CF_TEXT),
             [this] { SendMessageA(window_, WM_PASTE, 0, 0); }},
            {"Delete", writable && hasSelection, [this] { SendMessageA(window_, WM_CLEAR, 0, 0); }},
            {nullptr},
            {"Select all", !edit_.Text().empty(), [this] { SetSelection(0, endOfText); }},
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
        // TrackPopupMenu would post the choice to the window procedure. But a program may have replaced this
        // procedure with its own, which doesn't know this menu.
        MenuChoice choice;
        TrackMenu(menu, at, window_, choice);
        DestroyMenu(menu);
        if (IsWindow(window_) && choice.menu) items[choice.item].action();
    }

    void HandleTypedByte(WPARAM byte) {
        if (!IsWritable()) return;
        if (byte < 0x20 || byte == 0x7F) return;
        Insert(AddTypedByte(incompleteCharacter_, static_cast<char>(byte)));
    }

    void Insert(std::string text) {
        if (text.empty()) return;
        if (Style() & ES_UPPERCASE) text = UpperCase(text);
        if (Style() & ES_LOWERCASE) text = LowerCase(text);
        ReportIfChanged(edit_.Insert(text));
    }

    void Copy() const {
        if (edit_.HasSelection() && password_.empty()) WriteClipboardText(edit_.SelectedText());
    }

    void ReportIfChanged(bool changed) {
        if (changed) ReportChange();
    }

    void ReportChange() {
        ShowCaret();
        Notify(EN_UPDATE);
    }

    // ---- positions in the text and on the screen

    // The space before and after the text. It is smaller in narrow boxes, so that three digits fit into 30
    // pixels.
    int Margin() const {
        constexpr int narrow = 40, narrowPadding = 2;
        return ClientRect().right < narrow ? narrowPadding : theme::fieldPadding;
    }

    // The text up to `end` as the user sees it: with hidden passwords, and spaces for control characters.
    std::string DisplayedText(size_t end) const {
        std::string displayed;
        if (!password_.empty()) {
            for (size_t at = 0; at < end; at = NextCharacter(edit_.Text(), at))
                displayed += password_;
            return displayed;
        }
        displayed = edit_.Text().substr(0, end);
        std::replace_if(
            displayed.begin(), displayed.end(), [](unsigned char c) { return c < 0x20; }, ' ');
        return displayed;
    }

    int WidthUpTo(HDC dc, size_t position) const {
        return theme::TextWidth(dc, DisplayedText(position).c_str());
    }
    int XAt(HDC dc, size_t position) const { return Margin() - scroll_ + WidthUpTo(dc, position); }

    size_t PositionAt(int x) const {
        const theme::MeasuringContext dc(Font());
        const std::vector<size_t> edges = theme::FindCharacterEdges(edit_.Text());
        const auto isLeftOfX = [&](size_t edge) { return XAt(dc, edge) <= x; };
        const auto after = std::partition_point(edges.begin(), edges.end(), isLeftOfX);
        if (after == edges.begin()) return edges.front();
        if (after == edges.end()) return edges.back();
        const size_t before = *std::prev(after);
        return x - XAt(dc, before) < XAt(dc, *after) - x ? before : *after;
    }

    // Scrolls to the caret, and shows it for a full blinking interval.
    void ShowCaret() {
        const int visibleWidth = std::max<int>(1, ClientRect().right - 2 * Margin());
        const theme::MeasuringContext dc(Font());
        constexpr int caretWidth = 1;
        // Scrolls just enough to show the caret.
        const int caretLeft = WidthUpTo(dc, edit_.Caret()), caretRight = caretLeft + caretWidth;
        scroll_ = std::clamp(scroll_, caretRight - visibleWidth, caretLeft);
        // Doesn't scroll beyond either end of the text.
        const int fullWidth = WidthUpTo(dc, edit_.Text().size()) + caretWidth;
        scroll_ = std::clamp(scroll_, 0, std::max(0, fullWidth - visibleWidth));
        isCaretVisible_ = true;
        if (HasFocus()) SetTimer(window_, caretTimer, blinkMs, nullptr);
        Redraw();
    }

    void Paint(HDC dc, const RECT& client) override {
        const bool enabled = IsWindowEnabled(window_);
        HBRUSH brush = AskParentForColors(dc, enabled && IsWritable() ? WM_CTLCOLOREDIT : WM_CTLCOLORSTATIC);
        FillRect(dc, &client, brush);
        LOGBRUSH background{}; // also used between the edge line and the client area
        if (GetObjectA(brush, sizeof background, &background)) SetEdgeFill(window_, background.lbColor);
        if (!enabled) SetTextColor(dc, theme::disabled);
        const int textHeight = theme::TextHeight(dc);
        const int top = (client.bottom - textHeight) / 2, bottom = top + textHeight;
        PaintText(dc, client, top, bottom);
        if (!HasFocus()) return;
        const int caret = XAt(dc, edit_.Caret());
        PlaceCaret(window_, {caret, bottom});
        if (isCaretVisible_) theme::Fill(dc, {caret, top, caret + 1, bottom}, GetTextColor(dc));
    }

    // Leaves the colours of the device context as they are.
    void PaintText(HDC dc, const RECT& client, int top, int bottom) const {
        const std::string text = DisplayedText(edit_.Text().size());
        const int left = Margin() - scroll_;
        const int state = SaveDC(dc);
        IntersectClipRect(dc, Margin(), 0, client.right - Margin() + theme::overhang, client.bottom);
        TextOutA(dc, left, top, text.c_str(), static_cast<int>(text.size()));
        if (HasFocus() && edit_.HasSelection()) {
            // Draws the whole text again in other colours, but clipped to the selection.
            IntersectClipRect(dc, XAt(dc, edit_.SelectionStart()), top, XAt(dc, edit_.SelectionEnd()),
                              bottom);
            SetTextColor(dc, theme::onAccent);
            SetBkColor(dc, theme::accent);
            TextOutA(dc, left, top, text.c_str(), static_cast<int>(text.size()));
        }
        RestoreDC(dc, state);
    }

    EditText edit_;
    std::string incompleteCharacter_; // see AddTypedByte
    std::string password_;            // shown instead of each character; empty if the text is visible
    int scroll_ = 0;                  // how many pixels of the text are hidden on the left
    bool isSelecting_ = false;
    std::optional<uint64_t> lastDoubleClick_; // its time, to recognise a third click
    bool isCaretVisible_ = false;
};

const SystemClassRegistration
    registration({.name = "Edit", .style = CS_DBLCLKS, .create = CreateControl<Edit>});

} // namespace
} // namespace platform
