#include "platform/controls/PopupList.h"

#include "platform/Rect.h"
#include "platform/controls/Theme.h"

#include <utility>

namespace platform {
namespace {

const SystemClassRegistration
    registration({.name = "PopupList", .popup = true, .create = CreateControl<PopupList>});

} // namespace

SIZE PopupList::SizeForWholeList(const ItemList& list, HFONT font) {
    const SIZE size = list.FullSize(font);
    return {size.cx + 2 * border, size.cy + 2 * border};
}

RECT PopupList::ChoosePlace(const RECT& anchor, SIZE size, Side side) {
    const RECT work = GetWorkArea(Middle(anchor));
    POINT corner{anchor.left, anchor.top};
    if (side == Side::Below) {
        const LONG spaceAbove = anchor.top - work.top, spaceBelow = work.bottom - anchor.bottom;
        const bool fitsBelow = size.cy <= spaceBelow;
        corner.y = fitsBelow || spaceBelow >= spaceAbove ? anchor.bottom : anchor.top - size.cy;
    } else {
        const LONG spaceLeft = anchor.left - work.left, spaceRight = work.right - anchor.right;
        const bool fitsRight = size.cx <= spaceRight;
        corner.x = fitsRight || spaceRight >= spaceLeft ? anchor.right : anchor.left - size.cx;
    }
    return FitInto(work, {corner.x, corner.y, corner.x + size.cx, corner.y + size.cy});
}

HWND PopupList::Open(HWND owner, const RECT& place, ItemList& list, HFONT font, Handler handler) {
    HWND window = CreateWindowExA(0, "PopupList", "", WS_POPUP, place.left, place.top, Width(place),
                                  Height(place), owner, nullptr, nullptr, nullptr);
    auto* popup = static_cast<PopupList*>(GetWindowObject(window));
    if (!popup) return nullptr;
    popup->list_ = &list;
    SendMessageA(window, WM_SETFONT, reinterpret_cast<WPARAM>(font), FALSE);
    popup->handler_ = std::move(handler);
    list.SetArea({border, border, Width(place) - border, Height(place) - border}, font);
    ShowWindow(window, SW_SHOWNOACTIVATE);
    return window;
}

LRESULT PopupList::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    if (handler_ && handler_(message, wParam, lParam)) return 0;
    return Control::OnMessage(message, wParam, lParam);
}

void PopupList::Paint(HDC dc, const RECT& client) {
    theme::Fill(dc, client, theme::edge);
    list_->Paint(dc, Font());
}

} // namespace platform
