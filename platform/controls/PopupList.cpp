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
    registration({.name = "PopupList", .popup = true, .create = CreateControl<PopupList>});

} // namespace

SIZE PopupList::SizeForWholeList(const ItemList& list, HFONT font) {
    const SIZE size = list.FullSize(font);
    return {size.cx + 2 * border, size.cy + 2 * border};
}

RECT PopupList::ChoosePlace(const RECT& anchor, SIZE size, Side side) {
    const RECT work = GetWorkArea(Middle(anchor));
    size.cx = std::min(size.cx, Width(work));
    size.cy = std::min(size.cy, Height(work));
    // Side::Right places the popup to the right or left of the anchor, and Side::Below below or above it.
    const auto nextTo = [](LONG anchorStart, LONG anchorEnd, LONG length, LONG workStart, LONG workEnd) {
        const LONG spaceBefore = anchorStart - workStart, spaceAfter = workEnd - anchorEnd;
        const bool isBefore = length > spaceAfter && spaceBefore > spaceAfter;
        return isBefore ? anchorStart - length : anchorEnd;
    };
    const bool isRight = side == Side::Right;
    LONG x = isRight ? nextTo(anchor.left, anchor.right, size.cx, work.left, work.right) : anchor.left;
    LONG y = isRight ? anchor.top : nextTo(anchor.top, anchor.bottom, size.cy, work.top, work.bottom);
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
    list.SetArea({border, border, Width(place) - border, Height(place) - border}, font);
    ShowWindow(window, SW_SHOWNOACTIVATE);
    return window;
}

LRESULT PopupList::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    if (handler_ && handler_(message, wParam, lParam)) return 0;
    if (message == WM_ERASEBKGND) return 1; // WM_PAINT fills the background, too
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
