#include "platform/dialogs/ListControl.h"

#include "platform/controls/EditText.h"
#include "platform/controls/Theme.h"
#include "platform/window/Input.h"

#include <utility>

namespace platform {

void ListControl::SetItems(std::vector<ListItem> items) {
    list.items = std::move(items);
    list.Highlight(-1);
    list.Scroll(-static_cast<int>(list.items.size()));
    Redraw();
}

const ListItem* ListControl::Chosen() const {
    return list.highlighted >= 0 ? &list.items[list.highlighted] : nullptr;
}

void ListControl::Choose(int index) {
    if (index < 0) return;
    list.Highlight(index);
    Redraw();
    Notify(listChoice);
}

LRESULT ListControl::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    const POINT point{GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)};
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
        if (list.Press(point)) {
            SetCapture(window);
            Redraw();
        } else {
            Choose(list.ItemAt(point));
        }
        return 0;
    case WM_LBUTTONDBLCLK:
        if (list.Press(point))
            Redraw();
        else if (list.ItemAt(point) >= 0)
            Notify(listDoubleClick);
        return 0;
    case WM_MOUSEMOVE:
        if (list.Drag(point)) Redraw();
        return 0;
    case WM_LBUTTONUP:
        if (GetCapture() == window) ReleaseCapture();
        return 0;
    case WM_CAPTURECHANGED:
        list.Release();
        Redraw();
        return 0;
    case WM_MOUSEWHEEL:
        list.TurnWheel(wParam);
        Redraw();
        return 0;
    case WM_KEYDOWN:
        if (list.MoveByKey(static_cast<int>(wParam))) Choose(list.highlighted);
        return 0;
    case WM_CHAR:
        if (wParam < 0x20) return 0;
        if (const std::string character = CompleteTyped(typed, static_cast<char>(wParam)); !character.empty())
            Choose(list.Find(character));
        return 0;
    }
    return Control::Handle(message, wParam, lParam);
}

void ListControl::Paint(HDC dc, const RECT& client) {
    theme::Fill(dc, client, HasFocus() ? theme::accent : theme::edge);
    theme::Fill(dc, {1, 1, client.right - 1, client.bottom - 1}, theme::paper);
    list.Paint(dc, Font());
}

static const SystemClassRegistration
    registration({.name = "FileList", .style = CS_DBLCLKS, .create = MakeControl<ListControl>});

} // namespace platform
