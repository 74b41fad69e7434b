// Where windows are: rectangles, order and the tree.
#include "platform/window/Queue.h"

#include <algorithm>

using namespace platform;

namespace platform {
namespace {

void MoveInList(std::vector<WindowRef>& list, const WindowRef& window, size_t to) {
    std::erase(list, window);
    list.insert(list.begin() + static_cast<ptrdiff_t>(std::min(to, list.size())), window);
}

// The place in a list of siblings, the window itself left out.
size_t PlaceFor(const WindowRef& window, HWND after) {
    const auto& list = Siblings(*window);
    if (after == HWND_TOPMOST || after == HWND_TOP) return 0;
    if (after == HWND_BOTTOM) return list.size();
    size_t place = 0;
    for (const WindowRef& sibling : list) {
        if (sibling == window) continue;
        ++place;
        if (sibling->handle == after) return place;
    }
    return 0;
}

// Through any number of owners; a window counts as its own.
bool IsOwnedBy(const Window& window, const Window& owner) {
    if (&window == &owner) return true;
    const WindowRef next = TheDesk().Find(window.owner);
    return next && IsOwnedBy(*next, owner);
}

void Reorder(const WindowRef& window, HWND after, bool redraw) {
    if (!window->parent && (after == HWND_TOPMOST || after == HWND_NOTOPMOST)) {
        window->exStyle &= ~WS_EX_TOPMOST;
        if (after == HWND_TOPMOST) window->exStyle |= WS_EX_TOPMOST;
        UpdateNative(*window);
    }
    auto& list = Siblings(*window);
    const auto before = std::find(list.begin(), list.end(), window) - list.begin();
    const size_t to = after == window->handle ? static_cast<size_t>(before) : PlaceFor(window, after);
    if (!window->parent && to == 0) {
        PutOnTop(window);
        return;
    }
    if (static_cast<size_t>(before) == to) return;
    MoveInList(list, window, to);
    if (!window->parent || !redraw) return;
    if (to < static_cast<size_t>(before))
        InvalidateWhole(*window);
    else
        InvalidateTree(*window->parent, Region(window->rect));
}

} // namespace

void ListOnTop(const WindowRef& window) {
    auto& list = TheDesk().topLevels;
    // Topmost windows stay above the others.
    const bool high = window->IsPopup() || window->exStyle & WS_EX_TOPMOST;
    size_t to = 0;
    if (!high)
        for (const WindowRef& other : list)
            if (other != window && (other->IsPopup() || other->exStyle & WS_EX_TOPMOST)) ++to;
    MoveInList(list, window, to);
    const auto all = list;
    for (auto owned = all.rbegin(); owned != all.rend(); ++owned)
        if ((*owned)->owner == window->handle && *owned != window) ListOnTop(*owned);
}

void PutOnTop(const WindowRef& window) {
    ListOnTop(window);
    const auto& list = TheDesk().topLevels;
    for (auto owned = list.rbegin(); owned != list.rend(); ++owned)
        if (IsOwnedBy(**owned, *window) && (*owned)->Is(WS_VISIBLE))
            TheDesk().Screen().Raise((*owned)->handle);
}

void SendMove(const WindowRef& window) {
    const Insets frame = FrameOf(*window);
    Send(window, WM_MOVE, 0, MAKELPARAM(window->rect.left + frame.left, window->rect.top + frame.top));
}

void SendSize(const WindowRef& window) {
    const SIZE client = ClientSize(*window);
    Send(window, WM_SIZE, SIZE_RESTORED, MAKELPARAM(client.cx, client.cy));
}

void ChangeRect(const WindowRef& window, const RECT& rect, bool redraw) {
    const RECT before = window->rect;
    const SIZE clientBefore = ClientSize(*window);
    const bool moved = rect.left != before.left || rect.top != before.top;
    const bool sized = Width(rect) != Width(before) || Height(rect) != Height(before);
    if (!moved && !sized) return;
    window->rect = rect;
    if (!window->parent) {
        if (moved) window->placed = true;
        UpdateNative(*window);
        if (sized) InvalidateWhole(*window);
    } else if (redraw) {
        InvalidateTree(*window->parent, Region(before) - Region(rect));
        InvalidateWhole(*window);
    }
    UpdateContexts();
    if (moved) SendMove(window);
    const SIZE client = ClientSize(*window);
    if (sized && IsWindow(window->handle) && (client.cx != clientBefore.cx || client.cy != clientBefore.cy))
        SendSize(window);
}

bool IsChild(HWND ancestorHandle, HWND handle) {
    const Locked locked;
    const WindowRef ancestor = TheDesk().Find(ancestorHandle);
    const WindowRef window = TheDesk().Find(handle);
    return window && ancestor != window && IsInside(ancestor.get(), window.get());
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
        Reorder(window, after, redraw);
        UpdateContexts();
    }
    ChangeRect(window, {x, y, x + std::max(0, width), y + std::max(0, height)}, redraw);
    if (IsWindow(handle) && flags & SWP_FRAMECHANGED) InvalidateWhole(*window);
    if (flags & SWP_HIDEWINDOW) ShowWindow(handle, SW_HIDE);
    if (flags & SWP_SHOWWINDOW) ShowWindow(handle, flags & SWP_NOACTIVATE ? SW_SHOWNA : SW_SHOW);
    if (IsWindow(handle) && !window->parent && window->Is(WS_VISIBLE) &&
        !(flags & (SWP_NOACTIVATE | SWP_NOZORDER)))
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
    const auto& list = relation == GW_CHILD ? window->children : Siblings(*window);
    const auto at = std::find(list.begin(), list.end(), window);
    switch (relation) {
    case GW_CHILD:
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
    if (!window || (parentHandle && !parent) || IsInside(window.get(), parent.get())) return nullptr;
    const HWND before = window->parent ? window->parent->handle : nullptr;
    if (parent == window->parent) return before;

    if (window->parent)
        InvalidateTree(*window->parent, Region(window->rect));
    else
        desk.Screen().Hide(handle);
    std::erase(Siblings(*window), window);
    window->parent = parent;
    if (parent) {
        parent->children.insert(parent->children.begin(), window);
        window->buffer = nullptr;
        window->owner = nullptr;
    } else {
        PutOnTop(window);
        UpdateNative(*window);
    }
    InvalidateWhole(*window);
    UpdateContexts();
    return before;
}
