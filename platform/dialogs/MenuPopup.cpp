// Shows a menu with its sub-menus and follows mouse and keyboard until it closes.
#include "platform/Rect.h"
#include "platform/controls/Control.h"
#include "platform/controls/Theme.h"
#include "platform/dialogs/MenuItems.h"
#include "platform/drawing/Icons.h"
#include "platform/window/Input.h"
#include "platform/window/Painting.h"

#include <algorithm>
#include <cstdlib>
#include <deque>

namespace platform {
namespace {

constexpr int frame = 5; // around the items, border included
constexpr int separatorHeight = 9;
constexpr int checkWidth = 26, arrowWidth = 26;
constexpr int scrollZone = 18; // at an end of a menu that is higher than the screen
constexpr UINT hoverMs = 180;  // until a sub-menu opens, so that the way to it may cross other items
constexpr UINT scrollMs = 40;
constexpr UINT_PTR hoverTimer = 1, scrollTimer = 2;

HFONT MenuFont() { return static_cast<HFONT>(GetStockObject(DEFAULT_GUI_FONT)); }

// One open menu. Its items are read anew each time: handlers may change them.
class MenuLevel {
public:
    MenuLevel(HMENU menu, HWND owner, int parentItem) : menu(menu), parentItem(parentItem), owner(owner) {}
    ~MenuLevel() { DestroyWindow(window); }
    MenuLevel(const MenuLevel&) = delete;

    // Beside `avoid` when that is not empty, else with a corner at its left top.
    bool Open(const RECT& avoid);
    void Paint(HDC dc) const;
    void Redraw() const { InvalidateRect(window, nullptr, FALSE); }
    void SetHot(int index);
    void Scroll(int pixels);
    int ItemAt(POINT screen) const; // -1: none
    int ScrollDirection(POINT screen) const;
    RECT ItemRect(int index) const; // on the screen
    int Step(int from, int direction) const;

    const HMENU menu;
    const int parentItem; // that it belongs to, in the menu before
    HWND window = nullptr;
    RECT place{};
    int hot = -1;

private:
    static std::vector<int> Edges(const std::vector<MenuItem>& items); // one more than the items
    int Room() const { return place.bottom - place.top - 2 * frame; }

    const HWND owner;
    int scrolled = 0;
};

class MenuWindow final : public WindowObject {
public:
    explicit MenuWindow(HWND) {}
    LRESULT OnMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam) override {
        if (message == WM_ERASEBKGND) return 1;
        if (message == WM_CAPTURECHANGED) lostCapture = true;
        if (message != WM_PAINT) return DefWindowProcA(window, message, wParam, lParam);
        PAINTSTRUCT paint;
        HDC dc = BeginPaint(window, &paint);
        if (dc && level) level->Paint(dc);
        EndPaint(window, &paint);
        return 0;
    }

    const MenuLevel* level = nullptr;
    bool lostCapture = false;
};

std::vector<int> MenuLevel::Edges(const std::vector<MenuItem>& items) {
    HDC dc = CreateCompatibleDC(nullptr);
    SelectObject(dc, MenuFont());
    const int row = theme::TextHeight(dc) + theme::rowGap;
    DeleteDC(dc);
    std::vector<int> edges{0};
    for (const MenuItem& item : items)
        edges.push_back(edges.back() + (item.IsSeparator() ? separatorHeight : row));
    return edges;
}

bool MenuLevel::Open(const RECT& avoid) {
    const std::vector<MenuItem> items = GetMenuItems(menu);
    int width = 60;
    HDC dc = CreateCompatibleDC(nullptr);
    SelectObject(dc, MenuFont());
    for (const MenuItem& item : items)
        width = std::max(width, theme::TextWidth(dc, WithoutMnemonics(item.text).c_str()));
    DeleteDC(dc);

    const auto [left, top, right, bottom] = ScreenArea();
    width = std::min(width + checkWidth + arrowWidth + 2 * frame, right - left);
    const int height = std::min(Edges(items).back() + 2 * frame, bottom - top);
    const bool beside = avoid.right > avoid.left;
    int x = beside ? avoid.right - 2 : avoid.left, y = beside ? avoid.top - frame : avoid.top;
    if (x + width > right) x = beside ? avoid.left + 2 - width : avoid.left - width;
    if (y + height > bottom) y = beside ? bottom - height : avoid.top - height;
    x = std::clamp(x, left, std::max(left, right - width));
    y = std::clamp(y, top, std::max(top, bottom - height));
    place = {x, y, x + width, y + height};

    window =
        CreateWindowExA(0, "#32768", "", WS_POPUP, x, y, width, height, owner, nullptr, nullptr, nullptr);
    auto* object = static_cast<MenuWindow*>(GetWindowObject(window));
    if (!object) return false;
    object->level = this;
    ShowWindow(window, SW_SHOWNOACTIVATE);
    return true;
}

void MenuLevel::Paint(HDC dc) const {
    const RECT all{0, 0, place.right - place.left, place.bottom - place.top};
    theme::Fill(dc, all, theme::edge);
    theme::Fill(dc, {1, 1, all.right - 1, all.bottom - 1}, theme::paper);
    SelectObject(dc, MenuFont());
    const int state = SaveDC(dc);
    IntersectClipRect(dc, frame, frame, all.right - frame, all.bottom - frame);
    const std::vector<MenuItem> items = GetMenuItems(menu);
    const std::vector<int> edges = Edges(items);
    for (size_t i = 0; i < items.size(); ++i) {
        const MenuItem& item = items[i];
        const RECT row{frame, frame + edges[i] - scrolled, all.right - frame,
                       frame + edges[i + 1] - scrolled};
        if (item.IsSeparator()) {
            const int middle = (row.top + row.bottom) / 2;
            theme::Fill(dc, {row.left + 4, middle, row.right - 4, middle + 1}, theme::hairline);
            continue;
        }
        if (static_cast<int>(i) == hot) theme::DrawBox(dc, row, theme::hover, theme::hover);
        const COLORREF color = item.IsEnabled() ? theme::text : theme::faint;
        if (item.state & MFS_CHECKED)
            theme::DrawCheckMark(dc, {row.left, row.top, row.left + checkWidth, row.bottom},
                                 item.IsEnabled() ? theme::accent : theme::faint);
        theme::DrawLabel(dc, WithoutMnemonics(item.text).c_str(),
                         {row.left + checkWidth, row.top, row.right - arrowWidth + 6, row.bottom}, color);
        if (item.subMenu)
            theme::DrawArrow(dc, {row.right - arrowWidth + 6, row.top, row.right, row.bottom},
                             theme::Arrow::Right, item.IsEnabled() ? theme::mark : theme::faint);
    }
    RestoreDC(dc, state);
    const auto drawEnd = [&](int top, theme::Arrow arrow) {
        const RECT zone{1, top, all.right - 1, top + scrollZone};
        theme::Fill(dc, zone, theme::paper);
        theme::DrawArrow(dc, zone, arrow, theme::mark);
    };
    if (scrolled > 0) drawEnd(1, theme::Arrow::Up);
    if (scrolled < edges.back() - Room()) drawEnd(all.bottom - 1 - scrollZone, theme::Arrow::Down);
}

void MenuLevel::SetHot(int index) {
    if (index == hot) return;
    hot = index;
    Redraw();
}

void MenuLevel::Scroll(int pixels) {
    const int most = std::max(0, Edges(GetMenuItems(menu)).back() - Room());
    scrolled = std::clamp(scrolled + pixels, 0, most);
    Redraw();
}

int MenuLevel::ScrollDirection(POINT screen) const {
    if (!Contains(place, screen)) return 0;
    if (screen.y < place.top + scrollZone && scrolled > 0) return -1;
    if (screen.y >= place.bottom - scrollZone && scrolled < Edges(GetMenuItems(menu)).back() - Room())
        return 1;
    return 0;
}

int MenuLevel::ItemAt(POINT screen) const {
    const RECT inside{place.left + frame, place.top + frame, place.right - frame, place.bottom - frame};
    if (!Contains(inside, screen) || ScrollDirection(screen)) return -1;
    const std::vector<MenuItem> items = GetMenuItems(menu);
    const std::vector<int> edges = Edges(items);
    const auto after = std::upper_bound(edges.begin(), edges.end(), screen.y - inside.top + scrolled);
    if (after == edges.end()) return -1;
    const int index = static_cast<int>(after - edges.begin()) - 1;
    return items[index].IsSeparator() ? -1 : index;
}

RECT MenuLevel::ItemRect(int index) const {
    const std::vector<int> edges = Edges(GetMenuItems(menu));
    const int top = place.top + frame - scrolled;
    return {place.left, top + edges[index], place.right, top + edges[index + 1]};
}

// The next item that is no separator, around the ends.
int MenuLevel::Step(int from, int direction) const {
    const std::vector<MenuItem> items = GetMenuItems(menu);
    const int count = static_cast<int>(items.size());
    int at = from < 0 && direction < 0 ? 0 : from;
    for (int tries = 0; tries < count; ++tries) {
        at = (at + direction + count) % count;
        if (!items[at].IsSeparator()) return at;
    }
    return -1;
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
    HWND Root() const { return levels.front().window; }
    bool IsOver() const;

    const HWND owner;
    std::deque<MenuLevel> levels; // the root first
    size_t hovered = 0;           // the level that the pointer is in
    int scrollDirection = 0;
    POINT start{};
    bool armed = false; // the press that opened the menu no longer counts
    bool done = false;
    struct {
        HMENU menu = nullptr;
        int item = -1;
    } choice;
};

bool MenuTracker::Run(HMENU menu, POINT at) {
    if (GetMenuItemCount(menu) <= 0) return false;
    levels.emplace_back(menu, owner, -1);
    if (!levels.back().Open({at.x, at.y, at.x, at.y})) return false;
    GetCursorPos(&start);
    SetCapture(Root());
    SetCursor(LoadCursorA(nullptr, IDC_ARROW));
    RunModalLoop([this] { return IsOver(); }, [this](const MSG& message) { return OnMessage(message); });
    if (GetCapture() == Root()) ReleaseCapture();
    levels.clear();
    if (choice.menu)
        PostMessageA(owner, WM_MENUCOMMAND, static_cast<WPARAM>(choice.item),
                     reinterpret_cast<LPARAM>(choice.menu));
    return true;
}

bool MenuTracker::IsOver() const {
    const auto* root = static_cast<const MenuWindow*>(GetWindowObject(Root()));
    return done || !root || root->lostCapture || (owner && !IsWindow(owner));
}

bool MenuTracker::OnMessage(const MSG& message) {
    if (message.message >= WM_MOUSEFIRST && message.message <= WM_MOUSELAST) {
        OnMouse(message);
        return true;
    }
    if (message.message == WM_KEYDOWN || message.message == WM_SYSKEYDOWN)
        OnKey(static_cast<int>(message.wParam));
    if (message.message >= WM_KEYFIRST && message.message <= WM_KEYLAST) return true;
    if (message.message != WM_TIMER || message.hwnd != Root()) return false;
    if (message.wParam == hoverTimer) {
        KillTimer(Root(), hoverTimer);
        if (hovered < levels.size()) OpenSubMenu(hovered, false);
    } else if (scrollDirection && hovered < levels.size()) {
        levels[hovered].Scroll(12 * scrollDirection);
    }
    return true;
}

void MenuTracker::OnMouse(const MSG& message) {
    POINT pointer{GET_X_LPARAM(message.lParam), GET_Y_LPARAM(message.lParam)};
    if (message.message == WM_MOUSEWHEEL) {
        if (hovered < levels.size())
            levels[hovered].Scroll(-static_cast<int16_t>(HIWORD(message.wParam)) / 2);
        return;
    }
    ClientToScreen(message.hwnd, &pointer);
    size_t level = levels.size();
    while (level > 0 && !Contains(levels[level - 1].place, pointer))
        --level;
    const bool inside = level > 0;
    if (inside) --level;
    const int item = inside ? levels[level].ItemAt(pointer) : -1;

    switch (message.message) {
    case WM_MOUSEMOVE: {
        if (std::abs(pointer.x - start.x) + std::abs(pointer.y - start.y) > 4) armed = true;
        const int direction = inside ? levels[level].ScrollDirection(pointer) : 0;
        if (direction != scrollDirection) {
            scrollDirection = direction;
            if (direction)
                SetTimer(Root(), scrollTimer, scrollMs, nullptr);
            else
                KillTimer(Root(), scrollTimer);
        }
        if (inside && (level != hovered || item != levels[level].hot)) {
            hovered = level;
            // The way here may have crossed other items.
            for (size_t above = 0; above < level; ++above)
                levels[above].SetHot(levels[above + 1].parentItem);
            levels[level].SetHot(item);
            SetTimer(Root(), hoverTimer, hoverMs, nullptr);
        } else if (!inside && levels.back().hot >= 0) {
            levels.back().SetHot(-1);
            KillTimer(Root(), hoverTimer);
        }
        break;
    }
    case WM_LBUTTONDOWN:
    case WM_RBUTTONDOWN:
    case WM_MBUTTONDOWN:
    case WM_LBUTTONDBLCLK:
    case WM_RBUTTONDBLCLK:
    case WM_MBUTTONDBLCLK:
        armed = true;
        if (!inside) done = true;
        break;
    case WM_LBUTTONUP:
    case WM_RBUTTONUP:
        if (!armed || item < 0) break;
        levels[level].SetHot(item);
        Choose(level, false);
        break;
    }
}

void MenuTracker::OnKey(int key) {
    const size_t last = levels.size() - 1;
    MenuLevel& level = levels[last];
    switch (key) {
    case VK_UP:
    case VK_DOWN: {
        const int to = level.Step(level.hot, key == VK_UP ? -1 : 1);
        level.SetHot(to);
        if (to < 0) break;
        const RECT row = level.ItemRect(to);
        const int above = level.place.top + scrollZone - row.top,
                  below = row.bottom + scrollZone - level.place.bottom;
        if (above > 0)
            level.Scroll(-above);
        else if (below > 0)
            level.Scroll(below);
        break;
    }
    case VK_RIGHT:
        if (level.hot >= 0) OpenSubMenu(last, true);
        break;
    case VK_LEFT:
        if (last > 0) CloseBelow(last - 1);
        break;
    case VK_RETURN:
        if (level.hot >= 0) Choose(last, true);
        break;
    case VK_ESCAPE:
        if (last > 0)
            CloseBelow(last - 1);
        else
            done = true;
        break;
    }
}

void MenuTracker::Choose(size_t level, bool byKey) {
    const MenuLevel& chosen = levels[level];
    const std::vector<MenuItem> items = GetMenuItems(chosen.menu);
    if (chosen.hot < 0 || chosen.hot >= static_cast<int>(items.size()) || !items[chosen.hot].IsEnabled())
        return;
    if (items[chosen.hot].subMenu) {
        OpenSubMenu(level, byKey);
        return;
    }
    done = true;
    choice = {chosen.menu, chosen.hot};
}

// Opens what belongs to the highlighted item and closes what belongs to another.
void MenuTracker::OpenSubMenu(size_t level, bool byKey) {
    const std::vector<MenuItem> items = GetMenuItems(levels[level].menu);
    const int hot = levels[level].hot;
    const bool opens = hot >= 0 && hot < static_cast<int>(items.size()) && items[hot].IsEnabled() &&
                       GetMenuItemCount(items[hot].subMenu) > 0;
    if (!opens || levels.size() <= level + 1 || levels[level + 1].menu != items[hot].subMenu) {
        CloseBelow(level);
        if (!opens) return;
        levels.emplace_back(items[hot].subMenu, owner, hot);
        if (!levels.back().Open(levels[level].ItemRect(hot))) return levels.pop_back();
    }
    if (byKey) levels.back().SetHot(levels.back().Step(-1, 1));
}

const SystemClassRegistration
    registration({.name = "#32768", .popup = true, .create = MakeControl<MenuWindow>});

} // namespace
} // namespace platform

BOOL TrackPopupMenu(HMENU menu, UINT, int x, int y, int, HWND owner, const RECT*) {
    return platform::MenuTracker(owner).Run(menu, {x, y});
}
