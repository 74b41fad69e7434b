// The position and size of windows, their order, and their parents.
#include "platform/window/Queue.h"

#include <algorithm>

using namespace platform;

namespace platform {
namespace {

void MoveInList(std::vector<WindowRef>& list, const WindowRef& window, size_t to) {
    std::erase(list, window);
    list.insert(list.begin() + static_cast<ptrdiff_t>(std::min(to, list.size())), window);
}

// The window's new index among its siblings, directly below `after`. The window itself isn't counted: if the
// order is A, B, C, and A moves below B, its new index is 1.
size_t FindPositionAfter(const WindowRef& window, HWND after) {
    const auto& list = Siblings(*window);
    if (after == HWND_TOPMOST || after == HWND_TOP) return 0;
    if (after == HWND_BOTTOM) return list.size(); // may be one too large, but MoveInList clamps it
    size_t place = 0;
    for (const WindowRef& sibling : list) {
        if (sibling != window) ++place;
        if (sibling->handle == after) return place; // if `after` is the window itself, it keeps its place
    }
    return 0; // `after` isn't a sibling, but for example HWND_NOTOPMOST
}

// `after` is either the window above the new place or a command such as HWND_TOPMOST.
void ReorderTopLevel(const WindowRef& window, HWND after) {
    if (after == HWND_TOPMOST || after == HWND_NOTOPMOST) {
        window->exStyle &= ~WS_EX_TOPMOST;
        if (after == HWND_TOPMOST) window->exStyle |= WS_EX_TOPMOST;
        UpdateNativeWindow(*window);
    }
    const size_t to = FindPositionAfter(window, after);
    const bool movesToTop = to == 0;
    if (movesToTop) {
        BringToTop(window); // even if it is already at the top: this also raises the windows that it owns
        // In KDE, the user can minimize a settings window, for example, and then choose it in the menu again.
        if (window->owner) TheDesk().GetDisplay().Restore(window->handle);
    } else {
        MoveInList(TheDesk().topLevels, window, to);
    }
}

void ReorderChild(const WindowRef& window, HWND after, bool redraw) {
    auto& siblings = window->parent->children;
    const auto from = static_cast<size_t>(std::ranges::find(siblings, window) - siblings.begin());
    const size_t to = FindPositionAfter(window, after);
    if (from == to) return;
    MoveInList(siblings, window, to);
    if (!redraw) return;
    const bool isHigher = to < from;
    if (isHigher)
        InvalidateWhole(*window);
    else // the siblings that now cover the window must be painted
        InvalidateTree(*window->parent, Region(window->rect));
}

} // namespace

bool IsOwnedBy(const Window& window, const Window& owner) {
    if (&window == &owner) return true;
    const WindowRef next = TheDesk().Find(window.owner);
    return next && IsOwnedBy(*next, owner);
}

void MoveToTopOfList(const WindowRef& window) {
    auto& list = TheDesk().topLevels;
    const auto isTopmost = [](const Window& one) { return one.IsPopup() || one.exStyle & WS_EX_TOPMOST; };
    size_t to = 0;
    if (!isTopmost(*window)) // it stays below all topmost windows
        for (const WindowRef& other : list)
            if (other != window && isTopmost(*other)) ++to;
    MoveInList(list, window, to);
    // The lowest of the owned windows is moved first, so that they keep their order.
    const auto all = list; // copied, because the recursive calls change the list
    for (auto other = all.rbegin(); other != all.rend(); ++other)
        if ((*other)->owner == window->handle && *other != window) MoveToTopOfList(*other);
}

void BringToTop(const WindowRef& window) {
    MoveToTopOfList(window);
    const auto& all = TheDesk().topLevels;
    for (auto other = all.rbegin(); other != all.rend(); ++other)
        if (IsOwnedBy(**other, *window) && (*other)->Is(WS_VISIBLE))
            TheDesk().GetDisplay().Raise((*other)->handle);
}

void SendMove(const WindowRef& window) {
    const Insets frame = FrameInsets(*window);
    Send(window, WM_MOVE, 0, MAKELPARAM(window->rect.left + frame.left, window->rect.top + frame.top));
}

void SendSize(const WindowRef& window) {
    const SIZE client = ClientSize(*window);
    Send(window, WM_SIZE, SIZE_RESTORED, MAKELPARAM(client.cx, client.cy));
}

void ChangeRect(const WindowRef& window, const RECT& rect, bool redraw) {
    const RECT before = window->rect;
    const SIZE clientBefore = ClientSize(*window);
    const bool isMoved = rect.left != before.left || rect.top != before.top;
    const bool isResized = Width(rect) != Width(before) || Height(rect) != Height(before);
    if (!isMoved && !isResized) return;
    window->rect = rect;
    if (!window->parent) {
        if (isMoved) window->placed = true; // so that the window manager doesn't choose another position
        UpdateNativeWindow(*window);
        if (isResized) InvalidateWhole(*window); // if it is only moved, its pixels stay valid
    } else if (redraw) {
        InvalidateTree(*window->parent, Region(before) - Region(rect));
        InvalidateWhole(*window);
    }
    UpdateContexts();
    if (isMoved) SendMove(window);
    const SIZE client = ClientSize(*window);
    const bool isClientResized = client.cx != clientBefore.cx || client.cy != clientBefore.cy;
    if (isResized && isClientResized) SendSize(window);
}

} // namespace platform

BOOL SetWindowPos(HWND handle, HWND after, int x, int y, int width, int height, UINT flags) {
    const Locked locked;
    const WindowRef window = TheDesk().Find(handle);
    if (!window) return FALSE;
    const bool redraw = !(flags & SWP_NOREDRAW);
    RECT rect = window->rect;
    if (flags & SWP_NOMOVE) {
        x = rect.left;
        y = rect.top;
    }
    if (flags & SWP_NOSIZE) {
        width = Width(rect);
        height = Height(rect);
    }
    if (!(flags & SWP_NOZORDER)) {
        if (window->parent)
            ReorderChild(window, after, redraw);
        else
            ReorderTopLevel(window, after);
        UpdateContexts();
    }
    ChangeRect(window, {x, y, x + std::max(0, width), y + std::max(0, height)}, redraw);
    // ChangeRect may send messages, in response to which the program may destroy the window.
    if (IsWindow(handle) && flags & SWP_FRAMECHANGED) InvalidateWhole(*window);
    if (flags & SWP_HIDEWINDOW) ShowWindow(handle, SW_HIDE);
    if (flags & SWP_SHOWWINDOW) ShowWindow(handle, flags & SWP_NOACTIVATE ? SW_SHOWNA : SW_SHOW);
    // With SWP_NOZORDER, the window keeps its place in the order, so it isn't activated here.
    const bool mayActivate = !(flags & (SWP_NOACTIVATE | SWP_NOZORDER));
    if (mayActivate && IsWindow(handle) && !window->parent && window->Is(WS_VISIBLE))
        Activate(window, WA_ACTIVE);
    return TRUE;
}

BOOL MoveWindow(HWND handle, int x, int y, int width, int height, BOOL repaint) {
    return SetWindowPos(handle, nullptr, x, y, width, height,
                        SWP_NOZORDER | SWP_NOACTIVATE | (repaint ? 0 : SWP_NOREDRAW));
}

BOOL GetWindowRect(HWND handle, RECT* rect) {
    const Locked locked;
    const WindowRef window = TheDesk().Find(handle);
    if (!window || !rect) return FALSE;
    *rect = ScreenRect(*window);
    return TRUE;
}

BOOL GetClientRect(HWND handle, RECT* rect) {
    const Locked locked;
    const WindowRef window = TheDesk().Find(handle);
    if (!window || !rect) return FALSE;
    *rect = ClientArea(*window);
    return TRUE;
}

BOOL ClientToScreen(HWND handle, POINT* point) {
    const Locked locked;
    const WindowRef window = TheDesk().Find(handle);
    if (!window || !point) return FALSE;
    const POINT origin = ClientOrigin(*window);
    *point = {point->x + origin.x, point->y + origin.y};
    return TRUE;
}

BOOL ScreenToClient(HWND handle, POINT* point) {
    const Locked locked;
    const WindowRef window = TheDesk().Find(handle);
    if (!window || !point) return FALSE;
    const POINT origin = ClientOrigin(*window);
    *point = {point->x - origin.x, point->y - origin.y};
    return TRUE;
}

HWND GetWindow(HWND handle, UINT relation) {
    const Locked locked;
    const WindowRef window = TheDesk().Find(handle);
    if (!window) return nullptr;
    if (relation == GW_CHILD) return window->children.empty() ? nullptr : window->children.front()->handle;
    const auto& list = Siblings(*window); // during WM_NCDESTROY, it doesn't contain the window itself
    const auto at = std::find(list.begin(), list.end(), window);
    switch (relation) {
    case GW_HWNDFIRST:
        return list.empty() ? nullptr : list.front()->handle;
    case GW_HWNDLAST:
        return list.empty() ? nullptr : list.back()->handle;
    case GW_HWNDNEXT:
        return at == list.end() || at + 1 == list.end() ? nullptr : at[1]->handle;
    case GW_HWNDPREV:
        return at == list.end() || at == list.begin() ? nullptr : at[-1]->handle;
    case GW_OWNER:
        return IsWindow(window->owner) ? window->owner : nullptr;
    }
    return nullptr;
}

HWND GetParent(HWND handle) {
    const Locked locked;
    const WindowRef window = TheDesk().Find(handle);
    if (!window) return nullptr;
    if (window->parent) return window->parent->handle;
    return window->Is(WS_POPUP) ? GetWindow(handle, GW_OWNER) : nullptr;
}

HWND SetParent(HWND handle, HWND parentHandle) {
    const Locked locked;
    Desk& desk = TheDesk();
    const WindowRef window = desk.Find(handle);
    const WindowRef parent = desk.Find(parentHandle);
    // A window can't become a child of itself or of a window inside it.
    if (!window || (parentHandle && !parent) || IsInside(window.get(), parent.get())) return nullptr;
    const WindowRef oldParent = window->parent;
    const HWND before = oldParent ? oldParent->handle : nullptr;
    if (parent == oldParent) return before;

    if (!oldParent) desk.GetDisplay().Hide(handle);
    std::erase(Siblings(*window), window); // before the change, because Siblings depends on the parent
    window->parent = parent;
    // Only now, because a parent with WS_CLIPCHILDREN isn't painted where it has children.
    if (oldParent) InvalidateTree(*oldParent, Region(window->rect));
    if (parent) {
        parent->children.insert(parent->children.begin(), window);
        window->buffer = nullptr; // it is now painted into the buffer of its top-level window
        window->owner = nullptr;
    } else {
        BringToTop(window);
        UpdateNativeWindow(*window);
    }
    InvalidateWhole(*window);
    UpdateContexts();
    return before;
}
