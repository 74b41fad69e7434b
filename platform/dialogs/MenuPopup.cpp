// Shows a menu with its sub-menus, and handles the mouse and the keyboard while it is open.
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

// An item must be highlighted for this long before its sub-menu opens and others close. So the pointer can
// cross other items on its way to an open sub-menu.
constexpr UINT hoverMs = 180;
constexpr UINT_PTR hoverTimer = 1;

// `message` is one of the mouse messages.
bool IsPress(UINT message) {
    switch (message) {
    case WM_MOUSEMOVE:
    case WM_MOUSEWHEEL:
    case WM_LBUTTONUP:
    case WM_RBUTTONUP:
    case WM_MBUTTONUP:
        return false;
    default:
        return true; // a double-click contains a press, too
    }
}

HFONT MenuFont() { return static_cast<HFONT>(GetStockObject(DEFAULT_GUI_FONT)); }

// The menu itself or one of its sub-menus, while it is open.
class MenuLevel {
public:
    MenuLevel(HMENU menu, int parentItem) : menu(menu), parentItem(parentItem) { ReadItems(); }
    ~MenuLevel() { DestroyWindow(window); }
    MenuLevel(const MenuLevel&) = delete;

    bool Open(HWND owner, const RECT& anchor, PopupList::Side side, PopupList::Handler handler = {});
    // Called repeatedly, because the program may change the items while the menu is open.
    void ReadItems();
    void Redraw() const { InvalidateRect(window, nullptr, FALSE); }
    void Highlight(int index) {
        index = std::min(index, static_cast<int>(items_.size()) - 1); // the program may have removed items
        if (index == list.highlighted) return;
        list.Highlight(index);
        Redraw();
    }
    const MenuItem* HighlightedItem() const {
        return list.highlighted >= 0 ? &items_[list.highlighted] : nullptr;
    }

    const HMENU menu;
    const int parentItem; // the index of the item that has opened this sub-menu
    HWND window = nullptr;
    RECT place{}; // in screen coordinates
    static constexpr bool isMenu = true;
    ItemList list{isMenu};

private:
    std::vector<MenuItem> items_;
};

void MenuLevel::ReadItems() {
    std::vector<MenuItem> current = GetMenuItems(menu);
    if (current == items_) return;
    items_ = std::move(current);
    list.items.clear();
    for (const MenuItem& item : items_) {
        ListItem& row = list.items.emplace_back();
        row.text = WithoutMnemonics(item.text);
        row.separator = item.IsSeparator();
        row.enabled = item.IsEnabled();
        row.checked = item.state & MFS_CHECKED;
        row.opensMenu = item.subMenu != nullptr;
    }
    list.highlighted = std::min(list.highlighted, static_cast<int>(items_.size()) - 1);
    if (window) Redraw(); // there is none yet when the constructor calls this function
}

bool MenuLevel::Open(HWND owner, const RECT& anchor, PopupList::Side side, PopupList::Handler handler) {
    place = PopupList::ChoosePlace(anchor, PopupList::SizeForWholeList(list, MenuFont()), side);
    window = PopupList::Open(owner, place, list, MenuFont(), std::move(handler));
    return window != nullptr;
}

// Shows a menu until the user has chosen an item or closed the menu.
class MenuTracker {
public:
    explicit MenuTracker(HWND owner) : owner_(owner) {}
    bool Run(HMENU menu, POINT at);

    MenuChoice choice;

private:
    bool OnMessage(const MSG& message); // returns true if no window may get the message
    void OnKeyboard(const MSG& message);
    void OnMouse(const MSG& message);
    bool IsAwayFromStart(POINT pointer) const;
    bool IsSecondClick(POINT pointer) const;
    void OnHovered(size_t level); // the mouse has highlighted another item in this level
    void OnKey(int key);
    enum class Input { Mouse, Key };
    void Choose(size_t level, Input input);
    void OpenSubMenu(size_t level, Input input);
    bool AddLevel(const MenuLevel& parent, HMENU subMenu);
    void CloseBelow(size_t level) {
        while (levels_.size() > level + 1)
            levels_.pop_back();
    }
    size_t LevelAt(POINT screen) const; // returns levels_.size() if there is none
    HWND RootWindow() const { return levels_.front().window; }

    const HWND owner_;
    std::deque<MenuLevel> levels_; // the menu itself, followed by its open sub-menus
    size_t hoveredLevel_ = 0;      // the level in which the mouse has highlighted an item last
    POINT startPoint_{};
    uint64_t openedAt_ = 0;       // milliseconds
    bool releaseChooses_ = false; // the click that opens the menu must not also choose an item
    bool isDone_ = false;
};

bool MenuTracker::Run(HMENU menu, POINT at) {
    if (GetMenuItemCount(menu) <= 0) return false;
    constexpr int noParent = -1;
    levels_.emplace_back(menu, noParent);
    const auto endWithCapture = [this](UINT message, WPARAM, LPARAM) {
        if (message == WM_CAPTURECHANGED) isDone_ = true;
        return false; // the window still handles the message itself
    };
    const RECT anchor{at.x, at.y, at.x, at.y};
    if (!levels_.back().Open(owner_, anchor, PopupList::Side::Below, endWithCapture)) return false;
    GetCursorPos(&startPoint_);
    openedAt_ = GetDisplayTime();
    SetCapture(RootWindow());
    SetCursor(LoadCursorA(nullptr, IDC_ARROW));
    RunModalLoop([this] { return isDone_ || !IsWindow(RootWindow()) || !IsWindow(owner_); },
                 [this](const MSG& message) { return OnMessage(message); });
    if (GetCapture() == RootWindow()) ReleaseCapture();
    levels_.clear();
    return true;
}

bool MenuTracker::OnMessage(const MSG& message) {
    for (MenuLevel& level : levels_)
        level.ReadItems(); // the program may have changed them
    if (message.message >= WM_MOUSEFIRST && message.message <= WM_MOUSELAST) {
        OnMouse(message);
        return true;
    }
    if (message.message >= WM_KEYFIRST && message.message <= WM_KEYLAST) {
        OnKeyboard(message);
        return true;
    }
    if (message.message == WM_TIMER && message.hwnd == RootWindow()) {
        KillTimer(RootWindow(), hoverTimer);
        // The menu under the pointer may have been closed since the timer was set.
        if (hoveredLevel_ < levels_.size()) OpenSubMenu(hoveredLevel_, Input::Mouse);
        return true;
    }
    return false;
}

void MenuTracker::OnKeyboard(const MSG& message) {
    if (message.message == WM_KEYDOWN || message.message == WM_SYSKEYDOWN) {
        OnKey(static_cast<int>(message.wParam));
        if (!isDone_) TranslateMessage(&message); // posts WM_CHAR if the key types something
    } else if (message.message == WM_CHAR) {
        const int found = levels_.back().list.FindTyped(message.wParam);
        if (found >= 0) levels_.back().Highlight(found);
    }
}

size_t MenuTracker::LevelAt(POINT screen) const {
    for (size_t level = levels_.size(); level-- > 0;)
        if (levels_[level].list.IsThumbDragged() || Contains(levels_[level].place, screen)) return level;
    return levels_.size();
}

bool MenuTracker::IsAwayFromStart(POINT pointer) const {
    constexpr int accidentalMove = 4;
    return std::abs(pointer.x - startPoint_.x) + std::abs(pointer.y - startPoint_.y) > accidentalMove;
}

// Users may open the menu with a double-click. Its second click must not close the menu or choose an item.
bool MenuTracker::IsSecondClick(POINT pointer) const {
    return !IsAwayFromStart(pointer) && GetDisplayTime() - openedAt_ <= GetDoubleClickTime();
}

void MenuTracker::OnMouse(const MSG& message) {
    POINT pointer{GET_X_LPARAM(message.lParam), GET_Y_LPARAM(message.lParam)};
    const bool isWheel = message.message == WM_MOUSEWHEEL;
    if (!isWheel) ClientToScreen(message.hwnd, &pointer); // the wheel's position is relative to the screen
    const bool isPress = IsPress(message.message);
    if (isPress && IsSecondClick(pointer)) return;
    // A release belongs to the click or double-click that opened the menu, until the user presses a button
    // after that or moves the pointer away.
    if (isPress || IsAwayFromStart(pointer)) releaseChooses_ = true;

    const size_t at = LevelAt(pointer);
    const bool isOutside = at == levels_.size();
    if (isOutside) {
        if (isPress) isDone_ = true;
        constexpr int nothing = -1;
        if (message.message == WM_MOUSEMOVE) levels_.back().Highlight(nothing);
        return;
    }
    MenuLevel& level = levels_[at];
    const auto answer = level.list.HandlePopupMouse(
        message.message, message.wParam, {pointer.x - level.place.left, pointer.y - level.place.top});
    if (answer == ItemList::Answer::Nothing) return;
    level.Redraw();
    if (answer == ItemList::Answer::Highlighted) OnHovered(at);
    if (answer == ItemList::Answer::Chosen && releaseChooses_) Choose(at, Input::Mouse);
}

void MenuTracker::OnHovered(size_t at) {
    hoveredLevel_ = at;
    // On its way to this sub-menu, the pointer may have highlighted other items in the menus before it.
    for (size_t above = 0; above < at; ++above)
        levels_[above].Highlight(levels_[above + 1].parentItem);
    SetTimer(RootWindow(), hoverTimer, hoverMs, nullptr);
}

void MenuTracker::OnKey(int key) {
    const size_t last = levels_.size() - 1;
    MenuLevel& level = levels_[last];
    switch (key) {
    case VK_RIGHT:
        OpenSubMenu(last, Input::Key);
        break;
    case VK_LEFT:
        if (last > 0) CloseBelow(last - 1);
        break;
    case VK_RETURN:
        Choose(last, Input::Key);
        break;
    case VK_ESCAPE:
        if (last > 0)
            CloseBelow(last - 1);
        else
            isDone_ = true;
        break;
    default:
        if (level.list.MoveByKey(key)) level.Redraw();
    }
}

void MenuTracker::Choose(size_t level, Input input) {
    const MenuItem* item = levels_[level].HighlightedItem();
    if (!item || !item->IsEnabled()) return;
    if (item->subMenu) return OpenSubMenu(level, input);
    isDone_ = true;
    choice = {levels_[level].menu, levels_[level].list.highlighted};
}

// Opens `subMenu` next to the highlighted item of its parent. Returns false on failure.
bool MenuTracker::AddLevel(const MenuLevel& parent, HMENU subMenu) {
    const int item = parent.list.highlighted;
    // Aligns the first row of the sub-menu with the item.
    const int top = parent.place.top + parent.list.RowArea(item).top - ItemList::inset - PopupList::border;
    constexpr int overlap = 2; // the sub-menu covers the edge of its parent
    const RECT anchor{parent.place.left + overlap, top, parent.place.right - overlap, top};
    levels_.emplace_back(subMenu, item);
    if (levels_.back().Open(owner_, anchor, PopupList::Side::Right)) return true;
    levels_.pop_back();
    return false;
}

// Opens the sub-menu of the highlighted item, if it has one, and closes that of any other item.
void MenuTracker::OpenSubMenu(size_t at, Input input) {
    const MenuLevel& level = levels_[at];
    const MenuItem* item = level.HighlightedItem();
    const bool hasSubMenu = item && item->IsEnabled() && GetMenuItemCount(item->subMenu) > 0;
    if (!hasSubMenu) return CloseBelow(at);
    const bool isOpen = levels_.size() > at + 1 && levels_[at + 1].menu == item->subMenu;
    if (!isOpen) {
        CloseBelow(at);
        if (!AddLevel(level, item->subMenu)) return;
    }
    // If a key opens the sub-menu, its first item that isn't a separator is highlighted. Keys open only
    // sub-menus of the last level, so the sub-menu has just been added, as levels_.back().
    if (input == Input::Key) {
        constexpr int nothing = -1;
        levels_.back().Highlight(nothing);
        levels_.back().list.MoveByKey(VK_DOWN);
        levels_.back().Redraw();
    }
}

} // namespace

bool TrackMenu(HMENU menu, POINT at, HWND owner, MenuChoice& choice) {
    MenuTracker tracker(owner);
    const bool isShown = IsWindow(owner) && tracker.Run(menu, at);
    choice = tracker.choice;
    return isShown;
}

} // namespace platform

BOOL TrackPopupMenu(HMENU menu, UINT, int x, int y, int, HWND owner, const RECT*) {
    platform::MenuChoice choice;
    const bool isShown = platform::TrackMenu(menu, {x, y}, owner, choice);
    if (choice.menu)
        PostMessageA(owner, WM_MENUCOMMAND, static_cast<WPARAM>(choice.item),
                     reinterpret_cast<LPARAM>(choice.menu));
    return isShown;
}
