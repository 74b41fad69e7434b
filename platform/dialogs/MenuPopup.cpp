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
        index = std::min(index, static_cast<int>(items_->size()) - 1); // some may have gone
        if (index == list.highlighted) return;
        list.Highlight(index);
        Redraw();
    }
    // Null when nothing is highlighted.
    const MenuItem* Highlighted() const {
        return list.highlighted >= 0 ? &(*items_)[list.highlighted] : nullptr;
    }

    const HMENU menu;
    const int parentItem; // that it belongs to, in the menu before
    HWND window = nullptr;
    RECT place{}; // on the screen
    ItemList list{true};

private:
    SharedMenuItems items_;
};

void MenuLevel::ReadItems() {
    if (const SharedMenuItems now = GetMenuItems(menu); now != items_)
        items_ = now;
    else
        return;
    list.items.clear();
    for (const MenuItem& item : *items_) {
        ListItem& row = list.items.emplace_back();
        row.text = WithoutMnemonics(item.text);
        row.separator = item.IsSeparator();
        row.enabled = item.IsEnabled();
        row.checked = item.state & MFS_CHECKED;
        row.opensMenu = item.subMenu != nullptr;
    }
    list.highlighted = std::min(list.highlighted, static_cast<int>(items_->size()) - 1);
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
    explicit MenuTracker(HWND owner) : owner_(owner) {}
    bool Run(HMENU menu, POINT at);

private:
    bool OnMessage(const MSG& message);
    void OnMouse(const MSG& message);
    void OnKey(int key);
    void Choose(size_t level, bool byKey);
    void OpenSubMenu(size_t level, bool byKey);
    void CloseBelow(size_t level) {
        while (levels_.size() > level + 1)
            levels_.pop_back();
    }
    size_t LevelAt(POINT screen) const; // the number of levels: none
    HWND Root() const { return levels_.front().window; }

    const HWND owner_;
    std::deque<MenuLevel> levels_; // the root first
    size_t hovered_ = 0;           // the level that the pointer is in
    POINT start_{};
    uint64_t openedAt_ = 0; // milliseconds
    bool armed_ = false;    // the press that opened the menu no longer counts
    bool done_ = false;
    struct {
        HMENU menu = nullptr;
        int item = -1;
    } choice;
};

bool MenuTracker::Run(HMENU menu, POINT at) {
    if (GetMenuItemCount(menu) <= 0) return false;
    levels_.emplace_back(menu, -1);
    const auto endWithCapture = [this](UINT message, WPARAM, LPARAM) {
        if (message == WM_CAPTURECHANGED) done_ = true;
        return false;
    };
    if (!levels_.back().Open(owner_, {at.x, at.y, at.x, at.y}, false, endWithCapture)) return false;
    GetCursorPos(&start_);
    openedAt_ = GetDisplayTime();
    SetCapture(Root());
    SetCursor(LoadCursorA(nullptr, IDC_ARROW));
    RunModalLoop([this] { return done_ || !IsWindow(Root()) || !IsWindow(owner_); },
                 [this](const MSG& message) { return OnMessage(message); });
    if (GetCapture() == Root()) ReleaseCapture();
    levels_.clear();
    if (choice.menu)
        PostMessageA(owner_, WM_MENUCOMMAND, static_cast<WPARAM>(choice.item),
                     reinterpret_cast<LPARAM>(choice.menu));
    return true;
}

bool MenuTracker::OnMessage(const MSG& message) {
    for (MenuLevel& level : levels_)
        level.ReadItems();
    if (message.message >= WM_MOUSEFIRST && message.message <= WM_MOUSELAST) {
        OnMouse(message);
        return true;
    }
    if (message.message == WM_KEYDOWN || message.message == WM_SYSKEYDOWN) {
        OnKey(static_cast<int>(message.wParam));
        if (!done_) TranslateMessage(&message);
    }
    if (message.message == WM_CHAR)
        if (const int found = levels_.back().list.FindTyped(message.wParam); found >= 0)
            levels_.back().Highlight(found);
    if (message.message >= WM_KEYFIRST && message.message <= WM_KEYLAST) return true;
    if (message.message != WM_TIMER || message.hwnd != Root()) return false;
    KillTimer(Root(), hoverTimer);
    if (hovered_ < levels_.size()) OpenSubMenu(hovered_, false);
    return true;
}

size_t MenuTracker::LevelAt(POINT screen) const {
    for (size_t level = levels_.size(); level-- > 0;)
        if (levels_[level].list.IsDragged() || Contains(levels_[level].place, screen)) return level;
    return levels_.size();
}

void MenuTracker::OnMouse(const MSG& message) {
    POINT pointer{GET_X_LPARAM(message.lParam), GET_Y_LPARAM(message.lParam)};
    if (message.message != WM_MOUSEWHEEL) ClientToScreen(message.hwnd, &pointer);
    const bool moved = message.message == WM_MOUSEMOVE;
    const bool pressed = !moved && message.message != WM_MOUSEWHEEL && message.message != WM_LBUTTONUP &&
                         message.message != WM_RBUTTONUP && message.message != WM_MBUTTONUP;
    const bool away = std::abs(pointer.x - start_.x) + std::abs(pointer.y - start_.y) > 4;
    if (pressed && !away && GetDisplayTime() - openedAt_ <= GetDoubleClickTime()) return; // a double-click
    if (pressed || away) armed_ = true;

    const size_t at = LevelAt(pointer);
    if (at == levels_.size()) {
        if (pressed) done_ = true;
        if (moved) levels_.back().Highlight(-1);
        return;
    }
    MenuLevel& level = levels_[at];
    const int before = level.list.highlighted;
    const auto answer = level.list.HandlePopupMouse(
        message.message, message.wParam, {pointer.x - level.place.left, pointer.y - level.place.top});
    if (answer == ItemList::Answer::Nothing) return;
    level.Redraw();
    if (answer == ItemList::Answer::Chosen && armed_) return Choose(at, false);
    if (moved && level.list.highlighted != before) {
        hovered_ = at;
        // The way here may have crossed other items.
        for (size_t above = 0; above < at; ++above)
            levels_[above].Highlight(levels_[above + 1].parentItem);
        SetTimer(Root(), hoverTimer, hoverMs, nullptr);
    }
}

void MenuTracker::OnKey(int key) {
    const size_t last = levels_.size() - 1;
    MenuLevel& level = levels_[last];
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
            done_ = true;
        break;
    default:
        if (level.list.MoveByKey(key)) level.Redraw();
    }
}

void MenuTracker::Choose(size_t level, bool byKey) {
    const MenuItem* item = levels_[level].Highlighted();
    if (!item || !item->IsEnabled()) return;
    if (item->subMenu) return OpenSubMenu(level, byKey);
    done_ = true;
    choice = {levels_[level].menu, levels_[level].list.highlighted};
}

// Opens what belongs to the highlighted item and closes what belongs to another.
void MenuTracker::OpenSubMenu(size_t at, bool byKey) {
    const MenuLevel& level = levels_[at];
    const MenuItem* item = level.Highlighted();
    const bool opens = item && item->IsEnabled() && GetMenuItemCount(item->subMenu) > 0;
    if (!opens || levels_.size() <= at + 1 || levels_[at + 1].menu != item->subMenu) {
        CloseBelow(at);
        if (!opens) return;
        // Its first row comes to lie beside the item.
        const int top = level.list.RowArea(level.list.highlighted).top - ItemList::inset - PopupList::border;
        const RECT anchor{level.place.left + 2, level.place.top + top, level.place.right - 2,
                          level.place.top + top};
        levels_.emplace_back(item->subMenu, level.list.highlighted);
        if (!levels_.back().Open(owner_, anchor, true)) return levels_.pop_back();
    }
    if (byKey) {
        levels_.back().Highlight(-1);
        levels_.back().list.MoveByKey(VK_DOWN);
        levels_.back().Redraw();
    }
}

} // namespace
} // namespace platform

BOOL TrackPopupMenu(HMENU menu, UINT, int x, int y, int, HWND owner, const RECT*) {
    if (!IsWindow(owner)) return FALSE;
    return platform::MenuTracker(owner).Run(menu, {x, y});
}
