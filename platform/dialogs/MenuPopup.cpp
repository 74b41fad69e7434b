// Shows a menu with its sub-menus and follows mouse and keyboard until it closes.
#include "platform/Rect.h"
#include "platform/controls/Control.h"
#include "platform/controls/PopupList.h"
#include "platform/dialogs/MenuItems.h"
#include "platform/drawing/Icons.h"
#include "platform/window/Input.h"
#include "platform/window/Painting.h"

#include <algorithm>
#include <cstdlib>
#include <deque>

namespace platform {
namespace {

constexpr UINT hoverMs = 180; // until a sub-menu opens, so that the way to it may cross other items
constexpr UINT_PTR hoverTimer = 1;

HFONT MenuFont() { return static_cast<HFONT>(GetStockObject(DEFAULT_GUI_FONT)); }

// One open menu.
class MenuLevel {
public:
    MenuLevel(HMENU menu, int parentItem) : menu(menu), parentItem(parentItem) { ReadItems(); }
    ~MenuLevel() { DestroyWindow(window); }
    MenuLevel(const MenuLevel&) = delete;

    bool Open(HWND owner, const RECT& anchor, bool beside, PopupList::Handler handler = {});
    // Items may change while they show: what a program can do now, for instance.
    void ReadItems();
    void Redraw() const { InvalidateRect(window, nullptr, FALSE); }
    void Highlight(int index) {
        index = std::min(index, static_cast<int>(items->size()) - 1); // some may have gone
        if (index == list.highlighted) return;
        list.Highlight(index);
        Redraw();
    }
    // Null when nothing is highlighted.
    const MenuItem* Highlighted() const {
        return list.highlighted >= 0 ? &(*items)[list.highlighted] : nullptr;
    }

    const HMENU menu;
    const int parentItem; // that it belongs to, in the menu before
    HWND window = nullptr;
    RECT place{}; // on the screen
    ItemList list{true};

private:
    SharedMenuItems items;
};

void MenuLevel::ReadItems() {
    if (const SharedMenuItems now = GetMenuItems(menu); now != items)
        items = now;
    else
        return;
    list.items.clear();
    for (const MenuItem& item : *items) {
        ListItem& row = list.items.emplace_back();
        row.text = WithoutMnemonics(item.text);
        row.separator = item.IsSeparator();
        row.enabled = item.IsEnabled();
        row.checked = item.state & MFS_CHECKED;
        row.opensMenu = item.subMenu != nullptr;
    }
    list.highlighted = std::min(list.highlighted, static_cast<int>(items->size()) - 1);
    if (window) Redraw();
}

bool MenuLevel::Open(HWND owner, const RECT& anchor, bool beside, PopupList::Handler handler) {
    place = PopupList::PlaceAt(anchor, PopupList::SizeFor(list, MenuFont()), beside);
    window = PopupList::Open(owner, place, list, MenuFont(), std::move(handler));
    return window != nullptr;
}

// All that happens between the opening and the end.
class MenuTracker {
public:
    explicit MenuTracker(HWND owner) : owner(owner) {}
    bool Run(HMENU menu, POINT at);

private:
    bool OnMessage(const MSG& message);
    void OnMouse(const MSG& message);
    void OnKey(int key);
    void Choose(size_t level, bool byKey);
    void OpenSubMenu(size_t level, bool byKey);
    void CloseBelow(size_t level) {
        while (levels.size() > level + 1)
            levels.pop_back();
    }
    size_t LevelAt(POINT screen) const; // the number of levels: none
    HWND Root() const { return levels.front().window; }

    const HWND owner;
    std::deque<MenuLevel> levels; // the root first
    size_t hovered = 0;           // the level that the pointer is in
    POINT start{};
    uint64_t openedAt = 0; // milliseconds
    bool armed = false;    // the press that opened the menu no longer counts
    bool done = false;
    struct {
        HMENU menu = nullptr;
        int item = -1;
    } choice;
};

bool MenuTracker::Run(HMENU menu, POINT at) {
    if (GetMenuItemCount(menu) <= 0) return false;
    levels.emplace_back(menu, -1);
    const auto endWithCapture = [this](UINT message, WPARAM, LPARAM) {
        if (message == WM_CAPTURECHANGED) done = true;
        return false;
    };
    if (!levels.back().Open(owner, {at.x, at.y, at.x, at.y}, false, endWithCapture)) return false;
    GetCursorPos(&start);
    openedAt = GetDisplayTime();
    SetCapture(Root());
    SetCursor(LoadCursorA(nullptr, IDC_ARROW));
    RunModalLoop([this] { return done || !IsWindow(Root()) || (owner && !IsWindow(owner)); },
                 [this](const MSG& message) { return OnMessage(message); });
    if (GetCapture() == Root()) ReleaseCapture();
    levels.clear();
    if (choice.menu)
        PostMessageA(owner, WM_MENUCOMMAND, static_cast<WPARAM>(choice.item),
                     reinterpret_cast<LPARAM>(choice.menu));
    return true;
}

bool MenuTracker::OnMessage(const MSG& message) {
    for (MenuLevel& level : levels)
        level.ReadItems();
    if (message.message >= WM_MOUSEFIRST && message.message <= WM_MOUSELAST) {
        OnMouse(message);
        return true;
    }
    if (message.message == WM_KEYDOWN || message.message == WM_SYSKEYDOWN) {
        OnKey(static_cast<int>(message.wParam));
        if (!done) TranslateMessage(&message);
    }
    if (message.message == WM_CHAR)
        if (const int found = levels.back().list.FindTyped(message.wParam); found >= 0)
            levels.back().Highlight(found);
    if (message.message >= WM_KEYFIRST && message.message <= WM_KEYLAST) return true;
    if (message.message != WM_TIMER || message.hwnd != Root()) return false;
    KillTimer(Root(), hoverTimer);
    if (hovered < levels.size()) OpenSubMenu(hovered, false);
    return true;
}

size_t MenuTracker::LevelAt(POINT screen) const {
    for (size_t level = levels.size(); level-- > 0;)
        if (levels[level].list.IsDragged() || Contains(levels[level].place, screen)) return level;
    return levels.size();
}

void MenuTracker::OnMouse(const MSG& message) {
    POINT pointer{GET_X_LPARAM(message.lParam), GET_Y_LPARAM(message.lParam)};
    if (message.message != WM_MOUSEWHEEL) ClientToScreen(message.hwnd, &pointer);
    const bool moved = message.message == WM_MOUSEMOVE;
    const bool pressed = !moved && message.message != WM_MOUSEWHEEL && message.message != WM_LBUTTONUP &&
                         message.message != WM_RBUTTONUP && message.message != WM_MBUTTONUP;
    const bool away = std::abs(pointer.x - start.x) + std::abs(pointer.y - start.y) > 4;
    if (pressed && !away && GetDisplayTime() - openedAt <= GetDoubleClickTime()) return; // a double-click
    if (pressed || away) armed = true;

    const size_t at = LevelAt(pointer);
    if (at == levels.size()) {
        if (pressed) done = true;
        if (moved) levels.back().Highlight(-1);
        return;
    }
    MenuLevel& level = levels[at];
    const int before = level.list.highlighted;
    const auto answer = level.list.HandlePopupMouse(
        message.message, message.wParam, {pointer.x - level.place.left, pointer.y - level.place.top});
    if (answer == ItemList::Answer::Nothing) return;
    level.Redraw();
    if (answer == ItemList::Answer::Chosen && armed) return Choose(at, false);
    if (moved && level.list.highlighted != before) {
        hovered = at;
        // The way here may have crossed other items.
        for (size_t above = 0; above < at; ++above)
            levels[above].Highlight(levels[above + 1].parentItem);
        SetTimer(Root(), hoverTimer, hoverMs, nullptr);
    }
}

void MenuTracker::OnKey(int key) {
    const size_t last = levels.size() - 1;
    MenuLevel& level = levels[last];
    switch (key) {
    case VK_RIGHT:
        OpenSubMenu(last, true);
        break;
    case VK_LEFT:
        if (last > 0) CloseBelow(last - 1);
        break;
    case VK_RETURN:
        Choose(last, true);
        break;
    case VK_ESCAPE:
        if (last > 0)
            CloseBelow(last - 1);
        else
            done = true;
        break;
    default:
        if (level.list.MoveByKey(key)) level.Redraw();
    }
}

void MenuTracker::Choose(size_t level, bool byKey) {
    const MenuItem* item = levels[level].Highlighted();
    if (!item || !item->IsEnabled()) return;
    if (item->subMenu) return OpenSubMenu(level, byKey);
    done = true;
    choice = {levels[level].menu, levels[level].list.highlighted};
}

// Opens what belongs to the highlighted item and closes what belongs to another.
void MenuTracker::OpenSubMenu(size_t at, bool byKey) {
    const MenuLevel& level = levels[at];
    const MenuItem* item = level.Highlighted();
    const bool opens = item && item->IsEnabled() && GetMenuItemCount(item->subMenu) > 0;
    if (!opens || levels.size() <= at + 1 || levels[at + 1].menu != item->subMenu) {
        CloseBelow(at);
        if (!opens) return;
        // Its first row comes to lie beside the item.
        const int top = level.list.RowArea(level.list.highlighted).top - ItemList::inset - PopupList::border;
        const RECT anchor{level.place.left + 2, level.place.top + top, level.place.right - 2,
                          level.place.top + top};
        levels.emplace_back(item->subMenu, level.list.highlighted);
        if (!levels.back().Open(owner, anchor, true)) return levels.pop_back();
    }
    if (byKey) {
        levels.back().Highlight(-1);
        levels.back().list.MoveByKey(VK_DOWN);
        levels.back().Redraw();
    }
}

} // namespace
} // namespace platform

BOOL TrackPopupMenu(HMENU menu, UINT, int x, int y, int, HWND owner, const RECT*) {
    return platform::MenuTracker(owner).Run(menu, {x, y});
}
