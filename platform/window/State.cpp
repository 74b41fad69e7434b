// The state of a window: styles, properties, text, visibility, and whether it is enabled.
#include "platform/window/Queue.h"
#include "platform/window/System.h"

#include <unistd.h>

using namespace platform;

namespace platform {

void UpdateNativeWindow(Window& window) {
    if (window.parent) return;
    Display& display = TheDesk().GetDisplay();
    if (!window.Is(WS_VISIBLE)) {
        display.Hide(window.handle);
        return;
    }
    ResizeBuffer(window);
    NativeWindow look;
    look.place = window.rect;
    look.placed = window.placed;
    look.popup = window.IsPopup();
    // Only WS_POPUP windows can be without a frame. WS_CAPTION consists of two bits.
    look.framed = (window.style & WS_CAPTION) == WS_CAPTION || !window.Is(WS_POPUP);
    look.resizable = window.Is(WS_THICKFRAME);
    look.tool = (window.exStyle & WS_EX_TOOLWINDOW) != 0;
    // If a dialog could be minimized, its owner could stay disabled without a visible reason.
    look.minimizable = window.Is(WS_MINIMIZEBOX) && !look.tool && !window.owner;
    look.maximizable = window.Is(WS_MAXIMIZEBOX) && !look.tool;
    look.topmost = (window.exStyle & WS_EX_TOPMOST) != 0;
    look.owner = window.owner;
    look.title = window.text;
    look.opacity = window.exStyle & WS_EX_LAYERED ? window.opacity : 255;
    look.shape = window.shape;
    display.Show(window.handle, look);
}

bool SetWindowRgn(HWND handle, const Region& region) {
    const Locked locked;
    const WindowRef window = TheDesk().Find(handle);
    if (!window || !TheDesk().GetDisplay().HasShapes()) return false;
    window->shape = region;
    UpdateNativeWindow(*window);
    return true;
}

namespace {

void Hide(const WindowRef& window) {
    ReleaseFocusAndCapture(window);
    if (!IsWindow(window->handle)) return; // the program has destroyed it in response
    window->style &= ~WS_VISIBLE;
    if (window->parent)
        InvalidateTree(*window->parent, Region(window->rect));
    else
        UpdateNativeWindow(*window);
    UpdateContexts();
    window->queue->QueuePointerCheck();
}

// The display reports moves outside the program only during a drag, or while a menu or a drop-down list is
// open. So the last known position may be old.
void UpdatePointerPosition(const Queue& queue) {
    // It isn't updated during a drag: HandleEvent would then ignore a queued move to the new position.
    const bool mayBeDragging = queue.capture != nullptr;
    if (!mayBeDragging) TheDesk().pointer = TheDesk().GetDisplay().GetPointerPosition();
}

void MakeVisible(const WindowRef& window) {
    window->style |= WS_VISIBLE;
    if (!window->parent) {
        UpdateNativeWindow(*window);
        BringToTop(window); // also raises the windows that it owns, which it could otherwise cover
        UpdatePointerPosition(*window->queue);
    }
    InvalidateWhole(*window);
    UpdateContexts();
    window->queue->QueuePointerCheck(); // the window may have appeared under the pointer
}

} // namespace
} // namespace platform

LONG_PTR GetWindowLongA(HWND handle, int index) {
    const Locked locked;
    const WindowRef window = TheDesk().Find(handle);
    if (!window) return 0;
    switch (index) {
    case GWL_WNDPROC:
        return reinterpret_cast<LONG_PTR>(window->procedure);
    case GWL_HWNDPARENT:
        return ToParam(window->parent ? window->parent->handle : window->owner);
    case GWL_ID:
        return window->id;
    case GWL_STYLE:
        return static_cast<LONG_PTR>(window->style);
    case GWL_EXSTYLE:
        return static_cast<LONG_PTR>(window->exStyle);
    case GWL_USERDATA:
        return window->userData;
    }
    const size_t at = static_cast<size_t>(index) / sizeof(LONG_PTR);
    return index >= 0 && at < window->extra.size() ? window->extra[at] : 0;
}

LONG_PTR SetWindowLongA(HWND handle, int index, LONG_PTR value) {
    const Locked locked;
    const WindowRef window = TheDesk().Find(handle);
    if (!window) return 0;
    const LONG_PTR before = GetWindowLongA(handle, index);
    switch (index) {
    case GWL_WNDPROC:
        window->procedure = reinterpret_cast<WNDPROC>(value);
        break;
    case GWL_HWNDPARENT:
        if (window->parent) return 0; // only SetParent moves a child window to another parent
        if (const WindowRef owner = TheDesk().Find(reinterpret_cast<HWND>(value))) {
            const Window& topLevel = TopLevelOf(*owner);
            if (IsOwnedBy(topLevel, *window)) return 0; // a window can't own itself, directly or indirectly
            window->owner = topLevel.handle;
        } else {
            window->owner = nullptr;
        }
        UpdateNativeWindow(*window);
        break;
    case GWL_ID:
        window->id = value;
        break;
    case GWL_STYLE:
        window->style = static_cast<DWORD>(value);
        UpdateNativeWindow(*window);
        UpdateContexts();
        break;
    case GWL_EXSTYLE:
        window->exStyle = static_cast<DWORD>(value);
        UpdateNativeWindow(*window);
        break;
    case GWL_USERDATA:
        window->userData = value;
        break;
    default:
        const size_t at = static_cast<size_t>(index) / sizeof(LONG_PTR);
        if (index < 0 || at >= window->extra.size()) return 0;
        window->extra[at] = value;
    }
    return before;
}

BOOL SetPropA(HWND handle, const char* name, HANDLE data) {
    const Locked locked;
    const WindowRef window = TheDesk().Find(handle);
    if (!window || !name) return FALSE;
    window->properties[name] = data;
    return TRUE;
}

HANDLE GetPropA(HWND handle, const char* name) {
    const Locked locked;
    const WindowRef window = TheDesk().Find(handle);
    if (!window || !name) return nullptr;
    const auto found = window->properties.find(name);
    return found == window->properties.end() ? nullptr : found->second;
}

HANDLE RemovePropA(HWND handle, const char* name) {
    const Locked locked;
    const HANDLE data = GetPropA(handle, name);
    if (const WindowRef window = TheDesk().Find(handle); window && name) window->properties.erase(name);
    return data;
}

BOOL SetWindowTextA(HWND handle, const char* text) {
    const Locked locked;
    return static_cast<BOOL>(Send(TheDesk().Find(handle), WM_SETTEXT, 0, reinterpret_cast<LPARAM>(text)));
}

int GetWindowTextA(HWND handle, char* text, int capacity) {
    if (!text || capacity <= 0) return 0;
    text[0] = 0;
    const Locked locked;
    return static_cast<int>(Send(TheDesk().Find(handle), WM_GETTEXT, static_cast<WPARAM>(capacity),
                                 reinterpret_cast<LPARAM>(text)));
}

int GetWindowTextLengthA(HWND handle) {
    const Locked locked;
    return static_cast<int>(Send(TheDesk().Find(handle), WM_GETTEXTLENGTH));
}

BOOL SetLayeredWindowAttributes(HWND handle, COLORREF, BYTE alpha, DWORD flags) {
    const Locked locked;
    const WindowRef window = TheDesk().Find(handle);
    if (!window || !(window->exStyle & WS_EX_LAYERED)) return FALSE;
    if (flags & LWA_ALPHA) window->opacity = alpha;
    UpdateNativeWindow(*window);
    return TRUE;
}

DWORD GetWindowThreadProcessId(HWND handle, DWORD* processId) {
    const Locked locked;
    const WindowRef window = TheDesk().Find(handle);
    if (!window) return 0;
    if (processId) *processId = static_cast<DWORD>(getpid());
    return window->queue->thread;
}

BOOL ShowWindow(HWND handle, int command) {
    const Locked locked;
    const WindowRef window = TheDesk().Find(handle);
    if (!window) return FALSE;
    const BOOL wasVisible = window->Is(WS_VISIBLE);
    if (command == SW_HIDE) {
        if (wasVisible) Hide(window);
        return wasVisible;
    }
    if (!wasVisible) MakeVisible(window);
    const bool activates = !window->parent && (command == SW_SHOWNORMAL || command == SW_SHOW);
    if (activates) {
        // Activate requests the keyboard only if the window isn't active yet. But it may have become active
        // while it was hidden, without the keyboard.
        const bool mustRequestKeyboard = !wasVisible && window->queue->active == handle;
        if (mustRequestKeyboard) TheDesk().GetDisplay().Activate(handle);
        Activate(window, WA_ACTIVE);
    }
    return wasVisible;
}

BOOL IsWindowVisible(HWND handle) {
    const Locked locked;
    const WindowRef window = TheDesk().Find(handle);
    return window && IsShown(*window) ? TRUE : FALSE;
}

BOOL EnableWindow(HWND handle, BOOL enable) {
    const Locked locked;
    const WindowRef window = TheDesk().Find(handle);
    if (!window) return FALSE;
    const BOOL wasDisabled = window->Is(WS_DISABLED), disable = !enable;
    if (disable != wasDisabled) {
        window->style ^= WS_DISABLED;
        Send(window, WM_ENABLE, enable ? TRUE : FALSE);
    }
    return wasDisabled;
}

BOOL IsWindowEnabled(HWND handle) {
    const Locked locked;
    const WindowRef window = TheDesk().Find(handle);
    return window && !window->Is(WS_DISABLED) ? TRUE : FALSE;
}
