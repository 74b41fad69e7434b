// A popup window that shows an ItemList, for drop-down lists and menus.
#pragma once

#include "platform/controls/Control.h"
#include "platform/controls/ItemList.h"

#include <functional>

namespace platform {

class PopupList final : public Control {
public:
    static constexpr int border = 1;

    // Gets each message first, and returns true if the popup must not handle it. The handler may destroy the
    // popup, and also the object that has opened the popup.
    using Handler = std::function<bool(UINT message, WPARAM wParam, LPARAM lParam)>;

    // `list` must exist as long as the window. Returns null on failure.
    static HWND Open(HWND owner, const RECT& place, ItemList& list, HFONT font, Handler handler);
    static SIZE SizeForWholeList(const ItemList& list, HFONT font);
    // Chooses a place next to `anchor`, a part of the screen. If the popup doesn't fit on the given side, it
    // is placed on the opposite side, provided that there is more space. It never extends beyond the monitor.
    enum class Side { Below, Right };
    static RECT ChoosePlace(const RECT& anchor, SIZE size, Side side);

    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    void Paint(HDC dc, const RECT& client) override;

    ItemList* list_ = nullptr;
    Handler handler_;
};

} // namespace platform
