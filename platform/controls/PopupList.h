// A list in a window of its own above all others: what drop-down lists and menus open.
#pragma once

#include "platform/controls/ItemList.h"
#include "platform/window/SystemClass.h"

#include <functional>

namespace platform {

class PopupList final : public WindowObject {
public:
    static constexpr int border = 1;

    // Sees each message first and answers true for what it took. The window may end in it,
    // and whoever gave the handler, too.
    using Handler = std::function<bool(UINT message, WPARAM wParam, LPARAM lParam)>;

    // Shows a list, which must live as long as the window; null when that fails.
    static HWND Open(HWND owner, const RECT& place, ItemList& list, HFONT font, Handler handler);
    // With room for the whole list.
    static SIZE SizeFor(const ItemList& list, HFONT font);
    // Below a part of the screen, or beside it; on its other side where there is more room,
    // and all on one monitor.
    static RECT PlaceAt(const RECT& anchor, SIZE size, bool beside);

    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    ItemList* list_ = nullptr;
    HFONT font_ = nullptr;
    Handler handler_;
};

} // namespace platform
