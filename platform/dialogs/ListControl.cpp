#include "platform/dialogs/ListControl.h"

#include "platform/controls/Theme.h"
#include "platform/window/Input.h"

#include <utility>

namespace platform {

void ListControl::SetItems(std::vector<ListItem> items) {
    list.items = std::move(items);
    list.ScrollToTop();
    Show(-1);
}

const ListItem* ListControl::Chosen() const {
    return list.highlighted >= 0 ? &list.items[list.highlighted] : nullptr;
}

void ListControl::Show(int index) {
    list.Highlight(index);
    Redraw();
}

void ListControl::Choose(int index) {
    if (index < 0) return;
    Show(index);
    Notify(listChoice);
}

LRESULT ListControl::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    const POINT point{GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)};
    if (list.HandleScrolling(message, wParam, point)) {
        if (list.IsDragged() && GetCapture() != window) SetCapture(window);
        if (!list.IsDragged() && GetCapture() == window) ReleaseCapture();
        Redraw();
        return 0;
    }
    switch (message) {
    case WM_GETDLGCODE:
        return DLGC_WANTARROWS | DLGC_WANTCHARS;
    case WM_SIZE: {
        const RECT client = Client();
        list.Place({1, 1, client.right - 1, client.bottom - 1}, Font());
        Redraw();
        return 0;
    }
    case WM_LBUTTONDOWN:
        SetFocus(window);
        Choose(list.ItemAt(point));
        return 0;
    case WM_LBUTTONDBLCLK:
        if (list.ItemAt(point) >= 0) Notify(listDoubleClick);
        return 0;
    case WM_KEYDOWN:
        if (list.MoveByKey(static_cast<int>(wParam))) Choose(list.highlighted);
        return 0;
    case WM_CHAR:
        Choose(list.FindTyped(wParam));
        return 0;
    }
    return Control::Handle(message, wParam, lParam);
}

void ListControl::Paint(HDC dc, const RECT& client) {
    theme::Fill(dc, client, HasFocus() ? theme::accent : theme::edge);
    theme::Fill(dc, {1, 1, client.right - 1, client.bottom - 1}, theme::paper);
    list.Paint(dc, Font(), HasFocus());
}

static const SystemClassRegistration
    registration({.name = "FileList", .style = CS_DBLCLKS, .create = MakeControl<ListControl>});

} // namespace platform
