#include "platform/controls/PopupList.h"

#include "platform/Rect.h"
#include "platform/controls/Control.h"
#include "platform/controls/Theme.h"
#include "platform/window/Painting.h"

#include <algorithm>
#include <utility>

namespace platform {
namespace {

const SystemClassRegistration
    registration({.name = "PopupList", .popup = true, .create = MakeControl<PopupList>});

} // namespace

SIZE PopupList::SizeFor(const ItemList& list, HFONT font) {
    const SIZE size = list.WholeSize(font);
    return {size.cx + 2 * border, size.cy + 2 * border};
}

RECT PopupList::PlaceAt(const RECT& anchor, SIZE size, bool beside) {
    const RECT work = GetWorkArea(Middle(anchor));
    size.cx = std::min(size.cx, Width(work));
    size.cy = std::min(size.cy, Height(work));
    // One axis goes past the anchor, the other starts where the anchor does.
    const auto past = [](LONG low, LONG high, LONG length, LONG first, LONG last) {
        const bool turns = high + length > last && low - first > last - high;
        return turns ? low - length : high;
    };
    LONG x = beside ? past(anchor.left, anchor.right, size.cx, work.left, work.right) : anchor.left;
    LONG y = beside ? anchor.top : past(anchor.top, anchor.bottom, size.cy, work.top, work.bottom);
    x = std::clamp(x, work.left, work.right - size.cx);
    y = std::clamp(y, work.top, work.bottom - size.cy);
    return {x, y, x + size.cx, y + size.cy};
}

HWND PopupList::Open(HWND owner, const RECT& place, ItemList& list, HFONT font, Handler handler) {
    HWND window = CreateWindowExA(0, "PopupList", "", WS_POPUP, place.left, place.top, Width(place),
                                  Height(place), owner, nullptr, nullptr, nullptr);
    auto* popup = static_cast<PopupList*>(GetWindowObject(window));
    if (!popup) return nullptr;
    popup->list_ = &list;
    popup->font_ = font;
    popup->handler_ = std::move(handler);
    list.Place({border, border, Width(place) - border, Height(place) - border}, font);
    ShowWindow(window, SW_SHOWNOACTIVATE);
    return window;
}

LRESULT PopupList::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    if (handler_ && handler_(message, wParam, lParam)) return 0;
    if (message == WM_ERASEBKGND) return 1;
    if (message != WM_PAINT) return WindowObject::OnMessage(message, wParam, lParam);
    PAINTSTRUCT paint;
    HDC dc = BeginPaint(window_, &paint);
    if (dc && list_) {
        RECT client{};
        GetClientRect(window_, &client);
        theme::Fill(dc, client, theme::edge);
        list_->Paint(dc, font_);
    }
    EndPaint(window_, &paint);
    return 0;
}

} // namespace platform
