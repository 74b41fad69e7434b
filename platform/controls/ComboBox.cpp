// The drop-down list: a box that shows the selected item, and a popup that shows all items.
#include "platform/Rect.h"
#include "platform/controls/Control.h"
#include "platform/controls/PopupList.h"
#include "platform/controls/Theme.h"
#include "platform/window/Desk.h"
#include "platform/window/Input.h"
#include "platform/window/Painting.h"

#include <algorithm>
#include <utility>

namespace platform {
namespace {

constexpr int maxVisibleRows = 16;
constexpr int arrowWidth = 22;

class ComboBox final : public Control {
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    LRESULT HandleListMessage(UINT message, WPARAM wParam, LPARAM lParam);
    void Paint(HDC dc, const RECT& client) override;

    int Count() const { return static_cast<int>(list_.items.size()); }
    bool IsOpen() const { return popup_ != nullptr; }
    SIZE ChoosePopupSize(const RECT& box) const;
    void Open();
    static constexpr bool choose = true, cancel = false;
    void Close(bool chooseHighlighted);
    bool IsSecondClickOnBox() const;
    // Returns false if the popup must handle the message itself.
    bool HandlePopupMessage(UINT message, WPARAM wParam, LPARAM lParam);
    void HandlePopupMouse(UINT message, WPARAM wParam, POINT point);
    void ShowChangedList(); // must be called when a message has changed the items or the selection
    void AdaptHeightToFont();
    void HandleKey(int key);
    void ChooseWhileClosed(int index);
    void SelectAndNotify(int index, WORD code);
    void RedrawWithPopup() {
        Redraw();
        if (IsOpen()) InvalidateRect(popup_, nullptr, FALSE);
    }

    ItemList list_;
    HWND popup_ = nullptr;
    uint64_t openedAt_ = 0; // milliseconds
    int selection_ = -1;    // while the list is open, the user may have highlighted another item
    bool isHovered_ = false;
};

// The popup has the mouse capture, so it also gets clicks outside. The focus stays on the box.
bool ComboBox::HandlePopupMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    const POINT point{GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)};
    if (message == WM_CAPTURECHANGED) {
        list_.HandleScrolling(message, wParam, point); // ends a drag of the scroll bar
        Close(cancel);
        return true;
    }
    if (message == WM_DESTROY) {
        popup_ = nullptr;
        return true;
    }
    const bool isFromMouse = message >= WM_MOUSEFIRST && message <= WM_MOUSELAST;
    if (isFromMouse) HandlePopupMouse(message, wParam, point);
    return isFromMouse;
}

void ComboBox::HandlePopupMouse(UINT message, WPARAM wParam, POINT point) {
    RECT client{};
    GetClientRect(popup_, &client);
    const bool isPress = message == WM_LBUTTONDOWN || message == WM_LBUTTONDBLCLK ||
                         message == WM_RBUTTONDOWN || message == WM_MBUTTONDOWN;
    if (isPress && !Contains(client, point)) {
        if (!IsSecondClickOnBox()) Close(cancel); // a double-click on the box only opens the list
        return;
    }
    const ItemList::Answer answer = list_.HandlePopupMouse(message, wParam, point);
    if (answer == ItemList::Answer::Chosen)
        Close(choose);
    else if (answer != ItemList::Answer::Nothing)
        RedrawWithPopup();
}

LRESULT ComboBox::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_NCCREATE:
        // The style WS_VSCROLL is meant for the popup, which draws its own scroll bar.
        SetWindowLongA(window_, GWL_STYLE, Style() & ~WS_VSCROLL);
        break;
    case WM_CREATE:
        if (Style() & CBS_PATHS) list_.shorten = theme::Shorten::Beginning;
        AdaptHeightToFont();
        return 0;
    case WM_SIZE:
        AdaptHeightToFont();
        return 0;
    case WM_SETFONT: {
        const LRESULT result = Control::OnMessage(message, wParam, lParam);
        AdaptHeightToFont();
        return result;
    }
    case WM_GETDLGCODE: {
        // While the list is open, Return and Escape are meant for it, not for the dialog.
        const bool closesList = wParam == VK_RETURN || wParam == VK_ESCAPE;
        const bool jumpsInList = wParam >= VK_PRIOR && wParam <= VK_HOME; // Page Up, Page Down, End or Home
        const bool isWanted = wParam == VK_F4 || jumpsInList || (IsOpen() && closesList);
        return DLGC_WANTCHARS | DLGC_WANTARROWS | (isWanted ? DLGC_WANTALLKEYS : 0);
    }
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK:
        SetFocus(window_);
        // The program may destroy this control when another one loses the focus.
        if (IsWindow(window_) && !IsOpen()) Open();
        return 0;
    case WM_MOUSEMOVE:
        if (!isHovered_) {
            isHovered_ = true;
            Redraw();
            RequestMouseLeave();
        }
        return 0;
    case WM_MOUSELEAVE:
        isHovered_ = false;
        Redraw();
        return 0;
    case WM_MOUSEWHEEL: {
        // Without the focus, the message is passed to the parent, which may scroll the whole page.
        if (GetFocus() != window_) break;
        const bool isTurnedDown = static_cast<int16_t>(HIWORD(wParam)) < 0;
        ChooseWhileClosed(selection_ + (isTurnedDown ? 1 : -1));
        return 0;
    }
    case WM_KEYDOWN:
        HandleKey(static_cast<int>(wParam));
        return 0;
    case WM_SYSKEYDOWN: // Alt+Down and Alt+Up do the same as F4
        if (wParam != VK_DOWN && wParam != VK_UP) break;
        HandleKey(VK_F4);
        return 0;
    case WM_CHAR:
        if (const int found = list_.FindTyped(wParam); found >= 0) {
            if (IsOpen()) {
                list_.Highlight(found);
                RedrawWithPopup();
            } else {
                ChooseWhileClosed(found);
            }
        }
        return 0;
    case WM_KILLFOCUS:
        Close(cancel);
        break;
    case WM_DESTROY:
        if (IsOpen()) DestroyWindow(std::exchange(popup_, nullptr));
        return 0;
    }
    if (message >= CB_ADDSTRING && message <= CB_INITSTORAGE)
        return HandleListMessage(message, wParam, lParam);
    return Control::OnMessage(message, wParam, lParam);
}

LRESULT ComboBox::HandleListMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    const int index = static_cast<int>(wParam);
    const auto* text = reinterpret_cast<const char*>(lParam);
    switch (message) {
    case CB_INITSTORAGE:
        return static_cast<LRESULT>(wParam);
    case CB_GETCOUNT:
        return Count();
    case CB_GETCURSEL:
        return selection_;
    case CB_ADDSTRING:
        list_.items.push_back({text ? text : ""});
        ShowChangedList();
        return Count() - 1;
    case CB_INSERTSTRING: {
        if (index < -1 || index > Count()) return CB_ERR;
        const int position = index < 0 ? Count() : index; // -1 adds the text at the end
        list_.items.insert(list_.items.begin() + position, {text ? text : ""});
        if (selection_ >= position) ++selection_;
        ShowChangedList();
        return position;
    }
    case CB_DELETESTRING:
        if (index < 0 || index >= Count()) return CB_ERR;
        list_.items.erase(list_.items.begin() + index);
        if (selection_ == index)
            selection_ = -1;
        else if (selection_ > index)
            --selection_;
        ShowChangedList();
        return Count();
    case CB_RESETCONTENT:
        list_.items.clear();
        selection_ = -1;
        ShowChangedList();
        return 0;
    case CB_SETCURSEL:
        selection_ = index >= 0 && index < Count() ? index : -1;
        ShowChangedList();
        return selection_;
    }
    return Control::OnMessage(message, wParam, lParam);
}

void ComboBox::ShowChangedList() {
    // While the list is open, the user's highlight stays where it is, unless the list has become too short.
    list_.Highlight(IsOpen() ? std::min(list_.highlighted, Count() - 1) : selection_);
    RedrawWithPopup();
}

void ComboBox::AdaptHeightToFont() {
    RECT area{}, client{};
    GetWindowRect(window_, &area);
    GetClientRect(window_, &client);
    const int currentHeight = area.bottom - area.top;
    const int frameHeight = currentHeight - client.bottom;
    const int clientHeight = ItemList::RowHeight(Font()) - 2; // a little lower than a row of the list
    const int height = clientHeight + frameHeight;
    if (currentHeight != height)
        SetWindowPos(window_, nullptr, 0, 0, area.right - area.left, height,
                     SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
}

// The popup shows only whole rows and must not cover the box. It is as wide as the box or, for long texts, up
// to twice as wide.
SIZE ComboBox::ChoosePopupSize(const RECT& box) const {
    const RECT work = GetWorkArea(Middle(box));
    const SIZE wholeList = PopupList::SizeForWholeList(list_, Font());
    const LONG rowHeight = ItemList::RowHeight(Font());
    const LONG edges = wholeList.cy - Count() * rowHeight; // the space above and below the rows
    const LONG availableHeight = std::max(box.top - work.top, work.bottom - box.bottom);
    const LONG fittingRows = (availableHeight - edges) / rowHeight;
    const LONG rows = std::max(1, std::min({Count(), maxVisibleRows, fittingRows}));
    return {std::clamp(wholeList.cx, Width(box), 2 * Width(box)), rows * rowHeight + edges};
}

void ComboBox::Open() {
    RECT box{};
    GetWindowRect(window_, &box);
    const RECT place = PopupList::ChoosePlace(box, ChoosePopupSize(box), PopupList::Side::Below);
    const auto handler = [this, handle = window_](UINT message, WPARAM wParam, LPARAM lParam) {
        const WindowRef kept = KeepAlive(handle); // the program may destroy this control when it is notified
        constexpr bool ignoreMessage = true;
        return kept ? HandlePopupMessage(message, wParam, lParam) : ignoreMessage;
    };
    popup_ = PopupList::Open(window_, place, list_, Font(), handler);
    if (!popup_) return;
    // This also scrolls to the item, so the popup must already have set the list's area.
    list_.Highlight(selection_);
    openedAt_ = GetDisplayTime();
    SetCapture(popup_);
    Redraw();
}

// A double-click on the box opens the list, too: the second click must not close it again.
bool ComboBox::IsSecondClickOnBox() const {
    RECT box{};
    POINT pointer{};
    GetWindowRect(window_, &box);
    GetCursorPos(&pointer);
    return Contains(box, pointer) && GetDisplayTime() - openedAt_ <= GetDoubleClickTime();
}

void ComboBox::Close(bool chooseHighlighted) {
    if (!IsOpen()) return;
    const int chosen = list_.highlighted;
    const bool isChosen = chooseHighlighted && chosen >= 0;
    // The popup loses the capture, which leads to another call of Close. By then, popup_ is null.
    DestroyWindow(std::exchange(popup_, nullptr));
    Redraw();
    // The program may respond to each notification by destroying this control.
    if (isChosen)
        SelectAndNotify(chosen, CBN_SELENDOK);
    else
        Notify(CBN_SELENDCANCEL);
    if (IsWindow(window_)) Notify(CBN_CLOSEUP);
    if (IsWindow(window_) && isChosen) SelectAndNotify(chosen, CBN_SELCHANGE);
}

// The parent gets the same notifications as for a choice from the open list, except CBN_CLOSEUP.
void ComboBox::ChooseWhileClosed(int index) {
    if (Count() == 0) return;
    index = std::clamp(index, 0, Count() - 1);
    if (index == selection_) return;
    SelectAndNotify(index, CBN_SELENDOK);
    if (IsWindow(window_)) SelectAndNotify(index, CBN_SELCHANGE);
}

// Selects the user's choice before each notification, because the program may have selected another item in
// response to the previous one. It may also have removed the chosen item.
void ComboBox::SelectAndNotify(int index, WORD code) {
    if (index < Count()) selection_ = index;
    list_.Highlight(selection_); // the next search for typed letters starts from the highlighted item
    Redraw();
    Notify(code);
}

void ComboBox::HandleKey(int key) {
    if (key == VK_F4) {
        if (IsOpen())
            Close(choose);
        else
            Open();
    } else if (IsOpen() && (key == VK_RETURN || key == VK_ESCAPE)) {
        Close(key == VK_RETURN ? choose : cancel);
    } else if (IsOpen()) {
        if (list_.MoveByKey(key)) RedrawWithPopup();
    } else {
        // While the list is closed, Left and Right work like Up and Down.
        if (key == VK_LEFT) key = VK_UP;
        if (key == VK_RIGHT) key = VK_DOWN;
        list_.Highlight(selection_);
        if (list_.MoveByKey(key)) ChooseWhileClosed(list_.highlighted);
    }
}

void ComboBox::Paint(HDC dc, const RECT& client) {
    const bool enabled = IsWindowEnabled(window_);
    const COLORREF fill = !enabled     ? theme::face
                          : IsOpen()   ? theme::pressed
                          : isHovered_ ? theme::hover
                                       : theme::paper;
    theme::Fill(dc, client, fill);
    SetEdgeFill(window_, fill);
    const RECT arrow{client.right - arrowWidth, 0, client.right, client.bottom};
    theme::DrawArrow(dc, arrow, theme::Arrow::Down, enabled ? theme::mark : theme::disabled);
    if (selection_ >= 0)
        theme::DrawLabel(dc, list_.items[selection_].text.c_str(),
                         {theme::fieldPadding, 0, arrow.left, client.bottom},
                         enabled ? theme::text : theme::disabled, DT_LEFT, list_.shorten);
}

const SystemClassRegistration
    boxRegistration({.name = "ComboBox", .style = CS_DBLCLKS, .create = CreateControl<ComboBox>});

} // namespace
} // namespace platform
