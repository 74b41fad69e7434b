// Which window is active and which has the focus.
#include "platform/window/Queue.h"
#include "platform/window/Window.h"

#include <algorithm>

using namespace platform;

namespace platform {
namespace {

bool CanBeActive(const Window& topLevel) { return !topLevel.IsPopup() && !topLevel.Is(WS_DISABLED); }

bool AllEnabled(const Window& window) {
    for (const Window* at = &window; at; at = at->parent.get())
        if (at->Is(WS_DISABLED)) return false;
    return true;
}

// The edge of a control shows whether it has the focus.
void RepaintEdge(const WindowRef& window) {
    if (window && window->windowClass->system && window->exStyle & WS_EX_CLIENTEDGE)
        window->frameInvalid = true;
}

void DropFocus(Queue& queue) {
    const WindowRef focus = TheDesk().Find(std::exchange(queue.focus, nullptr));
    if (!focus) return;
    RepaintEdge(focus);
    Send(focus, WM_KILLFOCUS);
}

// The window that the person would go on with.
WindowRef NextActive(const Window& leaving) {
    Desk& desk = TheDesk();
    if (const WindowRef owner = desk.Find(leaving.owner); owner && IsShown(*owner) && CanBeActive(*owner))
        return owner;
    for (const WindowRef& other : desk.topLevels)
        if (other.get() != &leaving && !other->destroying && other->queue == leaving.queue &&
            IsShown(*other) && CanBeActive(*other))
            return other;
    return nullptr;
}

// Whether the wish is granted, the display tells later (KeyboardArrived).
void AskForKeyboard(const WindowRef& window) {
    if (!window->Is(WS_VISIBLE)) return;
    PutOnTop(window);
    TheDesk().Screen().Activate(window->handle);
}

// Open menus and lists close.
void ClosePopups(Queue& queue) {
    if (const WindowRef capture = TheDesk().Find(queue.capture); capture && TopLevelOf(*capture).IsPopup())
        queue.Capture(nullptr);
}

bool BecomeActive(const WindowRef& window, WORD how) {
    Desk& desk = TheDesk();
    Queue& queue = *window->queue;
    if (queue.active == window->handle) return true;
    if (!CanBeActive(*window)) return false;
    const WindowRef before = desk.Find(queue.active);
    queue.active = window->handle;
    for (WindowRef owner = desk.Find(window->owner); owner; owner = desk.Find(owner->owner))
        owner->lastPopup = window->handle;
    if (before) Send(before, WM_ACTIVATE, WA_INACTIVE, ToParam(window->handle));
    if (queue.active != window->handle || !IsWindow(window->handle)) return false;
    Send(window, WM_ACTIVATE, how, ToParam(before ? before->handle : nullptr));
    if (queue.active != window->handle || !IsWindow(window->handle)) return false;
    // A window that answers WM_ACTIVATE itself may have left the focus where it was.
    const WindowRef focus = desk.Find(queue.focus);
    if (focus && !IsInside(window.get(), focus.get())) ReturnFocus(window);
    return queue.active == window->handle && IsWindow(window->handle);
}

} // namespace

HWND Focus(const WindowRef& window) {
    Desk& desk = TheDesk();
    Queue& queue = window ? *window->queue : Queue::Current();
    const HWND before = queue.focus;
    if (window) {
        if (!AllEnabled(*window)) return nullptr;
        const WindowRef topLevel = TopLevelOf(*window).shared_from_this();
        if (!Activate(topLevel, WA_ACTIVE) || !IsWindow(window->handle)) return nullptr;
    }
    const WindowRef loser = desk.Find(queue.focus);
    if (loser == window) return before;
    const HWND wanted = window ? window->handle : nullptr;
    queue.focus = wanted;
    if (window) TopLevelOf(*window).lastFocus = wanted;
    RepaintEdge(loser);
    RepaintEdge(window);
    if (loser) Send(loser, WM_KILLFOCUS, ToWParam(wanted));
    if (window && queue.focus == wanted && IsWindow(wanted))
        Send(window, WM_SETFOCUS, ToWParam(loser ? loser->handle : nullptr));
    return before;
}

void ReturnFocus(const WindowRef& topLevel) {
    const WindowRef last = TheDesk().Find(topLevel->lastFocus);
    const bool canHave = last && IsInside(topLevel.get(), last.get()) && IsShown(*last) && AllEnabled(*last);
    Focus(canHave ? last : topLevel);
}

bool Activate(const WindowRef& window, WORD how) {
    if (window->queue->active == window->handle) return true;
    if (!CanBeActive(*window)) return false;
    window->queue->activated = TheDesk().Screen().Now();
    AskForKeyboard(window);
    return BecomeActive(window, how);
}

// To ask the display in answer to its own news would let two windows take the keyboard
// from each other for ever. Only the owner of a modal dialog must hand it on.
void KeyboardArrived(const WindowRef& window) {
    if (window->queue->active != window->handle) ClosePopups(*window->queue);
    if (!window->Is(WS_DISABLED)) {
        ListOnTop(window);
        BecomeActive(window, WA_ACTIVE);
        return;
    }
    const WindowRef dialog = TheDesk().Find(GetLastActivePopup(window->handle));
    if (!dialog || !CanBeActive(*dialog)) return;
    AskForKeyboard(dialog);
    BecomeActive(dialog, WA_ACTIVE);
}

void Deactivate(Queue& queue) {
    ClosePopups(queue);
    const WindowRef active = TheDesk().Find(std::exchange(queue.active, nullptr));
    if (active) Send(active, WM_ACTIVATE, WA_INACTIVE, 0);
    if (!queue.active) DropFocus(queue);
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
    const auto& all = TheDesk().topLevels;
    // Who was disabled before the first dialog stays so.
    window->disablesOwner = !owner->Is(WS_DISABLED) || std::ranges::any_of(all, [&](const WindowRef& other) {
        return other->disablesOwner && other->owner == owner->handle;
    });
    EnableWindow(owner->handle, FALSE);
}

void LeaveWindow(const WindowRef& window) {
    Desk& desk = TheDesk();
    Queue& queue = *window->queue;
    if (const WindowRef capture = desk.Find(queue.capture); capture && IsInside(window.get(), capture.get()))
        queue.Capture(nullptr);
    if (queue.active == window->handle) {
        const WindowRef next = NextActive(*window);
        if (!next || !Activate(next, WA_ACTIVE)) Deactivate(queue);
    }
    const WindowRef focus = desk.Find(queue.focus);
    if (focus && IsInside(window.get(), focus.get())) {
        if (!window->parent || window->parent->destroying || !Focus(window->parent)) DropFocus(queue);
    }
}

} // namespace platform

HWND SetFocus(HWND handle) {
    const Locked locked;
    const WindowRef window = TheDesk().Find(handle);
    if (handle && !window) return nullptr;
    return Focus(window);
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
    return popup && IsShown(*popup) ? popup->handle : handle;
}
