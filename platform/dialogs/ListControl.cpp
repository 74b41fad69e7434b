/*
 * Turns mouse and keyboard messages into selections in an ItemList and tells the parent about
 * them. Scrolling sees each message first, and only what it leaves reaches the switch. Clicks,
 * keys and typed characters end in SelectAndNotify, whereas SetItems and Highlight change the
 * selection without notifying.
 */
#include "platform/dialogs/ListControl.h"

#include "platform/controls/Theme.h"
#include "platform/window/Input.h"

#include <utility>

namespace platform {

void ListControl::SetItems(std::vector<ListItem> items) {
    list_.items = std::move(items);
    list_.ScrollToTop();
    Highlight(-1);
}

// The pointer leads into the list's own items, so don't keep it beyond the next SetItems.
const ListItem* ListControl::SelectedItem() const {
    return list_.highlighted >= 0 ? &list_.items[list_.highlighted] : nullptr;
}

void ListControl::Highlight(int index) {
    list_.Highlight(index);
    Redraw();
}

void ListControl::SelectAndNotify(int index) {
    // A negative index means that no item was found, and the old selection stays.
    if (index < 0) return;
    Highlight(index);
    Notify(listChoice);
}

LRESULT ListControl::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    const POINT point{GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)};
    if (list_.HandleScrolling(message, wParam, point)) {
        // With the capture, the drag goes on while the pointer is outside the window.
        if (list_.IsThumbDragged() && GetCapture() != window_) SetCapture(window_);
        if (!list_.IsThumbDragged() && GetCapture() == window_) ReleaseCapture();
        Redraw();
        return 0;
    }
    switch (message) {
    case WM_GETDLGCODE:
        return DLGC_WANTARROWS | DLGC_WANTCHARS;
    case WM_SIZE: {
        const RECT client = ClientRect();
        constexpr int edge = 1;
        list_.SetArea({edge, edge, client.right - edge, client.bottom - edge}, Font());
        Redraw();
        return 0;
    }
    case WM_LBUTTONDOWN:
        SetFocus(window_);
        SelectAndNotify(list_.ItemAt(point));
        return 0;
    // Replaces the WM_LBUTTONDOWN of the second press, so the first press has already selected the
    // item.
    case WM_LBUTTONDBLCLK:
        if (list_.ItemAt(point) >= 0) Notify(listDoubleClick);
        return 0;
    case WM_KEYDOWN:
        if (list_.MoveByKey(static_cast<int>(wParam))) SelectAndNotify(list_.highlighted);
        return 0;
    case WM_CHAR:
        SelectAndNotify(list_.FindTyped(wParam));
        return 0;
    }
    return Control::OnMessage(message, wParam, lParam);
}

void ListControl::Paint(HDC dc, const RECT& client) {
    theme::Fill(dc, client, HasFocus() ? theme::accent : theme::edge);
    theme::Fill(dc, {1, 1, client.right - 1, client.bottom - 1}, theme::paper);
    list_.Paint(dc, Font(), HasFocus());
}

static const SystemClassRegistration
    registration({.name = "FileList", .style = CS_DBLCLKS, .create = CreateControl<ListControl>});

} // namespace platform
