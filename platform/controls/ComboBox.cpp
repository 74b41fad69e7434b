// The drop-down list: a closed box that shows the choice, and a popup with all
// choices while it is open.
#include "platform/Rect.h"
#include "platform/controls/Control.h"
#include "platform/controls/PopupList.h"
#include "platform/controls/Theme.h"
#include "platform/window/Input.h"
#include "platform/window/Painting.h"

#include <algorithm>
#include <utility>

namespace platform {
namespace {

constexpr int mostRowsShown = 16;
constexpr int arrowWidth = 22;

class ComboBox final : public Control {
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    LRESULT HandleList(UINT message, WPARAM wParam, LPARAM lParam);
    void Paint(HDC dc, const RECT& client) override;

    int Count() const { return static_cast<int>(list_.items.size()); }
    bool IsOpen() const { return popup_ != nullptr; }
    void Open();
    void Close(bool choose);
    bool IsSecondClick() const; // on the box, which a double-click has opened
    bool HandlePopup(UINT message, WPARAM wParam, LPARAM lParam);
    void KeepHeight();
    void KeyDown(int key);
    void Choose(int index);
    void Changed() {
        Redraw();
        if (IsOpen()) InvalidateRect(popup_, nullptr, FALSE);
    }

    ItemList list_; // its highlight is the choice offered while the list is open
    HWND popup_ = nullptr;
    uint64_t openedAt_ = 0; // milliseconds
    int selection_ = -1;
    bool hot_ = false;
};

// The popup holds the capture while it is open; the focus stays with the box.
bool ComboBox::HandlePopup(UINT message, WPARAM wParam, LPARAM lParam) {
    const POINT point{GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)};
    RECT client{};
    GetClientRect(popup_, &client);
    switch (message) {
    case WM_CAPTURECHANGED:
        Close(false);
        return true;
    case WM_DESTROY:
        popup_ = nullptr;
        return true;
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK:
    case WM_RBUTTONDOWN:
    case WM_MBUTTONDOWN:
        if (Contains(client, point)) break;
        if (!IsSecondClick()) Close(false);
        return true;
    }
    if (message < WM_MOUSEFIRST || message > WM_MOUSELAST) return false;
    const ItemList::Answer answer = list_.HandlePopupMouse(message, wParam, point);
    if (answer == ItemList::Answer::Changed) Changed();
    if (answer == ItemList::Answer::Chosen) Close(true);
    return true;
}

LRESULT ComboBox::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_NCCREATE:
        // The scroll bar that the style asks for is the popup's.
        SetWindowLongA(window_, GWL_STYLE, Style() & ~WS_VSCROLL);
        break;
    case WM_CREATE:
    case WM_SIZE:
        KeepHeight();
        return 0;
    case WM_SETFONT: {
        const LRESULT result = Control::OnMessage(message, wParam, lParam);
        KeepHeight();
        return result;
    }
    case WM_GETDLGCODE: {
        const bool ends = wParam == VK_RETURN || wParam == VK_ESCAPE;
        const bool moves = wParam == VK_F4 || (wParam >= VK_PRIOR && wParam <= VK_HOME);
        return DLGC_WANTCHARS | DLGC_WANTARROWS | (moves || (IsOpen() && ends) ? DLGC_WANTALLKEYS : 0);
    }
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK:
        SetFocus(window_);
        if (IsWindow(window_) && !IsOpen()) Open();
        return 0;
    case WM_MOUSEMOVE:
        if (!hot_) {
            hot_ = true;
            Redraw();
            AwaitLeave();
        }
        return 0;
    case WM_MOUSELEAVE:
        hot_ = false;
        Redraw();
        return 0;
    case WM_MOUSEWHEEL:
        if (GetFocus() != window_) break; // it is meant for the page that the list lies on
        Choose(selection_ + (static_cast<int16_t>(HIWORD(wParam)) < 0 ? 1 : -1));
        return 0;
    case WM_KEYDOWN:
    case WM_SYSKEYDOWN:
        if (message == WM_SYSKEYDOWN && wParam != VK_DOWN && wParam != VK_UP) break;
        if (message == WM_SYSKEYDOWN) wParam = VK_F4;
        KeyDown(static_cast<int>(wParam));
        return 0;
    case WM_CHAR:
        if (const int found = list_.FindTyped(wParam); found >= 0) {
            if (IsOpen()) {
                list_.Highlight(found);
                Changed();
            } else {
                Choose(found);
            }
        }
        return 0;
    case WM_KILLFOCUS:
        Close(false);
        break;
    case WM_DESTROY:
        if (IsOpen()) DestroyWindow(std::exchange(popup_, nullptr));
        return 0;
    }
    if (message >= CB_ADDSTRING && message <= CB_INITSTORAGE) return HandleList(message, wParam, lParam);
    return Control::OnMessage(message, wParam, lParam);
}

LRESULT ComboBox::HandleList(UINT message, WPARAM wParam, LPARAM lParam) {
    const int index = static_cast<int>(wParam);
    const auto* text = reinterpret_cast<const char*>(lParam);
    LRESULT result = CB_ERR;
    switch (message) {
    case CB_INITSTORAGE:
        return static_cast<LRESULT>(wParam);
    case CB_GETCOUNT:
        return Count();
    case CB_GETCURSEL:
        return selection_;
    case CB_ADDSTRING:
        list_.items.push_back({text ? text : ""});
        result = Count() - 1;
        break;
    case CB_INSERTSTRING: {
        if (index < -1 || index > Count()) return CB_ERR;
        result = index < 0 ? Count() : index;
        list_.items.insert(list_.items.begin() + result, {text ? text : ""});
        if (selection_ >= result) ++selection_;
        break;
    }
    case CB_DELETESTRING:
        if (index < 0 || index >= Count()) return CB_ERR;
        list_.items.erase(list_.items.begin() + index);
        if (selection_ == index)
            selection_ = -1;
        else if (selection_ > index)
            --selection_;
        result = Count();
        break;
    case CB_RESETCONTENT:
        list_.items.clear();
        selection_ = -1;
        result = 0;
        break;
    case CB_SETCURSEL:
        selection_ = index >= 0 && index < Count() ? index : -1;
        result = selection_;
        break;
    default:
        return Control::OnMessage(message, wParam, lParam);
    }
    list_.Highlight(IsOpen() ? std::min(list_.highlighted, Count() - 1) : selection_);
    Changed();
    return result;
}

void ComboBox::KeepHeight() {
    RECT area{}, client{};
    GetWindowRect(window_, &area);
    GetClientRect(window_, &client);
    const int frame = (area.bottom - area.top) - client.bottom;
    const int height = ItemList::RowHeight(Font()) - 2 + frame;
    if (area.bottom - area.top != height)
        SetWindowPos(window_, nullptr, 0, 0, area.right - area.left, height,
                     SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
}

void ComboBox::Open() {
    RECT box{};
    GetWindowRect(window_, &box);
    const RECT work = GetWorkArea(Middle(box));
    const int row = ItemList::RowHeight(Font());
    SIZE size = PopupList::SizeFor(list_, Font());
    const LONG frame = size.cy - Count() * row;
    // Never over the box, and whole rows.
    const LONG room = std::max(box.top - work.top, work.bottom - box.bottom) - frame;
    size = {std::max(Width(box), std::min(size.cx, 2 * Width(box))),
            std::clamp<LONG>(room / row, 1, std::clamp(Count(), 1, mostRowsShown)) * row + frame};
    popup_ = PopupList::Open(
        window_, PopupList::PlaceAt(box, size, false), list_, Font(),
        [this](UINT message, WPARAM wParam, LPARAM lParam) { return HandlePopup(message, wParam, lParam); });
    if (!popup_) return;
    list_.Highlight(selection_);
    openedAt_ = GetDisplayTime();
    SetCapture(popup_);
    Redraw();
}

bool ComboBox::IsSecondClick() const {
    RECT box{};
    POINT pointer{};
    GetWindowRect(window_, &box);
    GetCursorPos(&pointer);
    return Contains(box, pointer) && GetDisplayTime() - openedAt_ <= GetDoubleClickTime();
}

void ComboBox::Close(bool choose) {
    if (!IsOpen()) return;
    const int chosen = list_.highlighted;
    HWND open = std::exchange(popup_, nullptr);
    list_.HandleScrolling(WM_CAPTURECHANGED, 0, {});
    if (GetCapture() == open) ReleaseCapture();
    DestroyWindow(open);
    choose = choose && chosen >= 0;
    if (choose) selection_ = chosen;
    Redraw();
    if (!Notify(choose ? CBN_SELENDOK : CBN_SELENDCANCEL) || !Notify(CBN_CLOSEUP)) return;
    if (!choose) return;
    // A handler that has shown its old value meanwhile must not undo the choice.
    if (chosen < Count()) selection_ = chosen;
    Notify(CBN_SELCHANGE);
}

// On the closed list. Its owner hears the same as when the list was open.
void ComboBox::Choose(int index) {
    if (Count() == 0) return;
    index = std::clamp(index, 0, Count() - 1);
    if (index == selection_) return;
    selection_ = index;
    Redraw();
    if (!Notify(CBN_SELENDOK)) return;
    if (index < Count()) selection_ = index;
    list_.Highlight(selection_);
    Notify(CBN_SELCHANGE);
}

void ComboBox::KeyDown(int key) {
    if (key == VK_F4) {
        if (IsOpen())
            Close(true);
        else
            Open();
    } else if (IsOpen() && (key == VK_RETURN || key == VK_ESCAPE)) {
        Close(key == VK_RETURN);
    } else if (IsOpen()) {
        if (list_.MoveByKey(key)) Changed();
    } else {
        if (key == VK_LEFT) key = VK_UP;
        if (key == VK_RIGHT) key = VK_DOWN;
        list_.Highlight(selection_);
        if (list_.MoveByKey(key)) Choose(list_.highlighted);
    }
}

void ComboBox::Paint(HDC dc, const RECT& client) {
    const bool enabled = IsWindowEnabled(window_);
    const COLORREF fill = !enabled   ? theme::face
                          : IsOpen() ? theme::pressed
                          : hot_     ? theme::hover
                                     : theme::paper;
    theme::Fill(dc, client, fill);
    SetEdgeFill(window_, fill);
    const RECT arrow{client.right - arrowWidth, 0, client.right, client.bottom};
    theme::DrawArrow(dc, arrow, theme::Arrow::Down, enabled ? theme::mark : theme::faint);
    if (selection_ >= 0)
        theme::DrawLabel(dc, list_.items[selection_].text.c_str(),
                         {theme::fieldPadding, 0, arrow.left, client.bottom},
                         enabled ? theme::text : theme::faint);
}

const SystemClassRegistration
    boxRegistration({.name = "ComboBox", .style = CS_DBLCLKS, .create = MakeControl<ComboBox>});

} // namespace
} // namespace platform
