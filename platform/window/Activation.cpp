// Which window is active and which has the focus.
#include "platform/window/Queue.h"
#include "platform/window/Window.h"

#include <algorithm>

using namespace platform;

namespace platform {
namespace {

bool CanBeActive(const Window& topLevel) { return !topLevel.IsPopup() && !topLevel.Is(WS_DISABLED); }

bool IsEnabledWithParents(const Window& window) {
    for (const Window* at = &window; at; at = at->parent.get())
        if (at->Is(WS_DISABLED)) return false;
    return true;
}

// The edge of a control shows whether it has the focus.
void InvalidateEdge(const WindowRef& window) {
    if (window && window->windowClass->system && window->exStyle & WS_EX_CLIENTEDGE)
        window->frameInvalid = true;
}

void ClearFocus(Queue& queue) {
    const WindowRef focus = TheDesk().Find(std::exchange(queue.focus, nullptr));
    if (!focus) return;
    InvalidateEdge(focus);
    Send(focus, WM_KILLFOCUS);
}

// Returns the owner's top-level window if it can be active, or else the thread's topmost other window that
// can be active.
WindowRef FindNextActive(const Window& leaving) {
    Desk& desk = TheDesk();
    if (const WindowRef owner = desk.Find(leaving.owner)) {
        // The program may have moved the owner into another window, even into `leaving`.
        const WindowRef topLevel = TopLevelOf(*owner).shared_from_this();
        if (topLevel.get() != &leaving && IsShown(*topLevel) && CanBeActive(*topLevel)) return topLevel;
    }
    for (const WindowRef& other : desk.topLevels)
        if (other.get() != &leaving && !other->destroying && other->queue == leaving.queue &&
            IsShown(*other) && CanBeActive(*other))
            return other;
    return nullptr;
}

// The display may ignore the request. Otherwise, it sends an event, for which OnNativeFocusGained is called.
void RequestNativeFocus(const WindowRef& window) {
    if (!window->Is(WS_VISIBLE)) return;
    BringToTop(window);
    TheDesk().GetDisplay().Activate(window->handle);
}

// Menus and drop-down lists have the capture while they are open, and close when they lose it.
void ClosePopups(Queue& queue) {
    if (const WindowRef capture = TheDesk().Find(queue.capture); capture && TopLevelOf(*capture).IsPopup())
        queue.ChangeCapture(nullptr);
}

bool BecomeActive(const WindowRef& window, WORD how) {
    Desk& desk = TheDesk();
    Queue& queue = *window->queue;
    if (queue.active == window->handle) return true;
    if (!CanBeActive(*window)) return false;
    const WindowRef before = desk.Find(queue.active);
    queue.active = window->handle;
    // GetLastActivePopup then leads from an owner to this window, for example to a modal dialog.
    for (WindowRef owner = desk.Find(window->owner); owner; owner = desk.Find(owner->owner))
        owner->lastPopup = window->handle;
    // In response to each message, the program may activate another window or destroy this one.
    const auto isStillActive = [&] { return queue.active == window->handle && IsWindow(window->handle); };
    if (before) Send(before, WM_ACTIVATE, WA_INACTIVE, ToParam(window->handle));
    if (!isStillActive()) return false;
    Send(window, WM_ACTIVATE, how, ToParam(before ? before->handle : nullptr));
    if (!isStillActive()) return false;
    // DefWindowProcA moves the focus into the window at WM_ACTIVATE, but the window may not have called it.
    const WindowRef focus = desk.Find(queue.focus);
    const bool isFocusElsewhere = focus && !IsInside(window.get(), focus.get());
    if (isFocusElsewhere) RestoreFocus(window);
    return isStillActive();
}

} // namespace

HWND ChangeFocus(const WindowRef& window) {
    Desk& desk = TheDesk();
    Queue& queue = window ? *window->queue : Queue::Current();
    const HWND focusAtStart = queue.focus;
    if (window) {
        if (!IsEnabledWithParents(*window)) return nullptr;
        const WindowRef topLevel = TopLevelOf(*window).shared_from_this();
        if (!Activate(topLevel, WA_ACTIVE) || !IsWindow(window->handle)) return nullptr;
    }
    const WindowRef loser = desk.Find(queue.focus); // not always `focusAtStart`: Activate may move the focus
    if (loser == window) return focusAtStart;
    const HWND newFocus = window ? window->handle : nullptr;
    queue.focus = newFocus;
    if (window) TopLevelOf(*window).lastFocus = newFocus;
    InvalidateEdge(loser);
    InvalidateEdge(window);
    if (loser) Send(loser, WM_KILLFOCUS, ToWParam(newFocus));
    // In response to WM_KILLFOCUS, the program may have moved the focus again.
    const bool hasMovedAgain = queue.focus != newFocus;
    if (!hasMovedAgain) Send(window, WM_SETFOCUS, ToWParam(loser ? loser->handle : nullptr));
    return focusAtStart;
}

void RestoreFocus(const WindowRef& topLevel) {
    const WindowRef last = TheDesk().Find(topLevel->lastFocus);
    const bool canHave =
        last && IsInside(topLevel.get(), last.get()) && IsShown(*last) && IsEnabledWithParents(*last);
    ChangeFocus(canHave ? last : topLevel);
}

bool Activate(const WindowRef& window, WORD how) {
    if (window->queue->active == window->handle) return true;
    if (!CanBeActive(*window)) return false;
    window->queue->activationTime = TheDesk().GetDisplay().Now();
    RequestNativeFocus(window);
    return BecomeActive(window, how);
}

// Doesn't request the keyboard for `window`, or two windows could take it from each other forever. But if a
// modal dialog has disabled `window`, the keyboard is requested for the dialog.
void OnNativeFocusGained(const WindowRef& window) {
    if (window->queue->active != window->handle) ClosePopups(*window->queue);
    // Since the display's event, the program may have destroyed the window or moved it into another one, for
    // example when it was notified that a drop-down list has been closed.
    if (!IsWindow(window->handle) || window->parent) return;
    if (!window->Is(WS_DISABLED)) {
        MoveToTopOfList(window);
        BecomeActive(window, WA_ACTIVE);
        return;
    }
    const WindowRef dialog = TheDesk().Find(GetLastActivePopup(window->handle));
    if (!dialog || !CanBeActive(*dialog)) return;
    RequestNativeFocus(dialog);
    BecomeActive(dialog, WA_ACTIVE);
}

void Deactivate(Queue& queue) {
    ClosePopups(queue);
    const WindowRef active = TheDesk().Find(std::exchange(queue.active, nullptr));
    if (active) Send(active, WM_ACTIVATE, WA_INACTIVE, 0);
    const bool hasNewActive = queue.active != nullptr; // chosen by the program in response to WM_ACTIVATE
    if (!hasNewActive) ClearFocus(queue);
}

void EnableOwner(const WindowRef& window) {
    if (!std::exchange(window->disablesOwner, false)) return;
    for (const WindowRef& other : TheDesk().topLevels)
        if (other->disablesOwner && other->owner == window->owner) return;
    EnableWindow(window->owner, TRUE);
}

void DisableOwner(HWND handle) {
    const Locked locked;
    const WindowRef window = TheDesk().Find(handle);
    const WindowRef owner = window ? TheDesk().Find(window->owner) : nullptr;
    if (!owner) return;
    const bool isDisabledByDialog = std::ranges::any_of(TheDesk().topLevels, [&](const WindowRef& other) {
        return other->disablesOwner && other->owner == owner->handle;
    });
    // If the program itself has disabled the owner, it stays disabled when the dialogs are closed.
    const bool isDisabledByProgram = owner->Is(WS_DISABLED) && !isDisabledByDialog;
    window->disablesOwner = !isDisabledByProgram;
    EnableWindow(owner->handle, FALSE);
}

void ReleaseFocusAndCapture(const WindowRef& window) {
    Desk& desk = TheDesk();
    Queue& queue = *window->queue;
    if (const WindowRef capture = desk.Find(queue.capture); capture && IsInside(window.get(), capture.get()))
        queue.ChangeCapture(nullptr);
    if (queue.active == window->handle) {
        const WindowRef next = FindNextActive(*window);
        if (!next || !Activate(next, WA_ACTIVE)) Deactivate(queue);
    }
    const WindowRef focus = desk.Find(queue.focus);
    if (focus && IsInside(window.get(), focus.get())) {
        const bool canTryParent = window->parent && !window->parent->destroying;
        // ChangeFocus returns null if the parent can't have the focus.
        if (!canTryParent || !ChangeFocus(window->parent)) ClearFocus(queue);
    }
}

} // namespace platform

HWND SetFocus(HWND handle) {
    const Locked locked;
    const WindowRef window = TheDesk().Find(handle);
    if (handle && !window) return nullptr;
    return ChangeFocus(window);
}

HWND GetFocus() {
    const Locked locked;
    return Queue::Current().focus;
}

HWND GetActiveWindow() {
    const Locked locked;
    return Queue::Current().active;
}

BOOL SetForegroundWindow(HWND handle) {
    const Locked locked;
    const WindowRef window = TheDesk().Find(handle);
    return window && Activate(TopLevelOf(*window).shared_from_this(), WA_ACTIVE) ? TRUE : FALSE;
}

HWND GetLastActivePopup(HWND handle) {
    const Locked locked;
    const WindowRef window = TheDesk().Find(handle);
    if (!window) return handle;
    const WindowRef popup = TheDesk().Find(window->lastPopup);
    const bool isTopLevel = popup && !popup->parent; // false if the program has moved it into another window
    return isTopLevel && IsShown(*popup) ? popup->handle : handle;
}
