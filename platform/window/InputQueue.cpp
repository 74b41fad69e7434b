// Converts the events of mouse and keyboard to messages.
#include "platform/window/Queue.h"
#include "platform/window/SystemClass.h"
#include "platform/window/Window.h"

#include <algorithm>
#include <cstdlib>

using namespace platform;

namespace platform {
namespace {

constexpr UINT doubleClickMs = 500;
constexpr uint64_t hoverMs = 400;
constexpr uint64_t longestWheelPauseMs = 1000;

// The button messages have consecutive numbers: WM_LBUTTONDOWN, WM_LBUTTONUP, WM_LBUTTONDBLCLK and so on.
constexpr UINT downToUp = 1;
constexpr UINT downToDoubleClick = 2;

bool IsNear(POINT a, POINT b) {
    return std::abs(a.x - b.x) <= tremblePixels && std::abs(a.y - b.y) <= tremblePixels;
}

LPARAM ToParam(POINT point) { return MAKELPARAM(point.x, point.y); }

struct Hit {
    WindowRef window;
    LRESULT code = HTNOWHERE;
};

// Finds the innermost window at the point. If a child returns HTTRANSPARENT, the siblings below it are tried
// and then its parent. If a child is disabled, its parent is tried immediately.
Hit HitTestTree(const WindowRef& window, POINT point) {
    if (Contains(ClientOnScreen(*window), point)) {
        // In response to WM_NCHITTEST, the program may destroy windows or move them to another parent. So the
        // loop uses a copy of the list, and checks the parent.
        const auto children = window->children;
        for (const WindowRef& child : children) {
            if (child->parent != window || !child->Is(WS_VISIBLE)) continue;
            if (!Contains(ScreenRect(*child), point)) continue;
            if (child->Is(WS_DISABLED)) break;
            if (Hit hit = HitTestTree(child, point); hit.window) return hit;
        }
    }
    const LRESULT code = Send(window, WM_NCHITTEST, 0, ToParam(point));
    if (code == HTTRANSPARENT || !IsWindow(window->handle)) return {};
    return {window, code};
}

// `first` is the top-level window that the display has reported together with `point`, if any.
Hit HitTest(const WindowRef& first, POINT point) {
    const auto topLevels = TheDesk().topLevels; // copied, because WM_NCHITTEST may change the list
    // The search begins with `first`, not with the windows above it: they may have a shape that doesn't
    // contain the point, although their rectangle does. But while a button is held, the display may report a
    // point outside `first`. Then all windows are searched.
    const bool beginsWithFirst = first && Contains(first->rect, point);
    auto at = beginsWithFirst ? std::ranges::find(topLevels, first) : topLevels.begin();
    for (; at != topLevels.end(); ++at) {
        const WindowRef& window = *at;
        if (!IsWindow(window->handle) || !window->Is(WS_VISIBLE) || !Contains(window->rect, point)) continue;
        if (window->Is(WS_DISABLED)) return {};
        if (Hit hit = HitTestTree(window, point); hit.window) return hit;
    }
    return {};
}

bool IsButton(int key) { return key == VK_LBUTTON || key == VK_RBUTTON || key == VK_MBUTTON; }

UINT GetMouseMessage(const DisplayEvent& event) {
    if (!IsButton(event.key)) return WM_MOUSEMOVE;
    const UINT downMessage = event.key == VK_LBUTTON   ? WM_LBUTTONDOWN
                             : event.key == VK_RBUTTON ? WM_RBUTTONDOWN
                                                       : WM_MBUTTONDOWN;
    return event.kind == DisplayEvent::ButtonDown ? downMessage : downMessage + downToUp;
}

// Asks `window` whether the press may activate its top-level window, and whether it wants to get the press
// itself. Returns false if it doesn't.
bool ActivateByPress(const Queue& queue, const WindowRef& window, LPARAM hitAndMessage) {
    const WindowRef topLevel = TopLevelOf(*window).shared_from_this();
    if (queue.active == topLevel->handle || topLevel->IsPopup()) return true;
    const LRESULT answer = Send(window, WM_MOUSEACTIVATE, ToWParam(topLevel->handle), hitAndMessage);
    if (answer != MA_NOACTIVATE && answer != MA_NOACTIVATEANDEAT && IsWindow(topLevel->handle))
        Activate(topLevel, WA_CLICKACTIVE);
    return answer != MA_ACTIVATEANDEAT && answer != MA_NOACTIVATEANDEAT;
}

Queue* FindQueueFor(const DisplayEvent& event, Queue& current) {
    Desk& desk = TheDesk();
    if (const WindowRef window = desk.Find(event.window)) return window->queue;
    if (event.kind == DisplayEvent::Action) return &current; // this thread then runs the action
    // Without a window, a key belongs to the thread that has an active window, and any other event to the
    // thread that has the capture. If there is no such thread, the event's position decides, even for a key.
    const bool isKey = event.kind == DisplayEvent::KeyDown || event.kind == DisplayEvent::KeyUp;
    for (Queue* queue : desk.queues) {
        const HWND receiver = isKey ? queue->active : queue->capture;
        if (receiver) return queue;
    }
    for (const WindowRef& window : desk.topLevels)
        if (window->Is(WS_VISIBLE) && Contains(window->rect, event.screen)) return window->queue;
    return &current;
}

// Returns the window's top-level window if that is a popup, and otherwise null.
HWND FindPopupAround(const WindowRef& window) {
    if (!window) return nullptr;
    const Window& topLevel = TopLevelOf(*window);
    return topLevel.IsPopup() ? topLevel.handle : nullptr;
}

} // namespace

void Queue::Reset() {
    focus = active = capture = hovered_ = nullptr;
    std::ranges::fill(isHeld, false);
    posted_.clear();
    input_.clear();
    events_.clear();
    timers_.clear();
    quitCode_.reset();
    pendingFocus_.reset();
    pointerCheckDue_.reset();
    nextPointerCheck_ = 0;
    mayCheckPointer_ = true;
    activationTime = 0;
    tracking_ = {};
    lastPress_ = lastWheelTurn_ = {};
    lastPresent_ = 0;
}

bool Queue::FetchEvent() {
    DisplayEvent event;
    while (TheDesk().GetDisplay().NextEvent(event)) {
        Queue* owner = FindQueueFor(event, *this);
        owner->events_.push_back(std::move(event));
        if (owner == this) return true;
        owner->Wake();
    }
    return false;
}

bool Queue::HandleNextEvent() {
    if (events_.empty() && !FetchEvent()) return false;
    DisplayEvent event = std::move(events_.front());
    events_.pop_front();
    // If a window has appeared under the pointer, it must get WM_MOUSEMOVE before the press. Otherwise, it
    // wouldn't ask to be told when the pointer leaves it.
    if (event.kind == DisplayEvent::ButtonDown && pointerCheckDue_) CheckPointer();
    HandleEvent(event);
    return true;
}

void Queue::HandleEvent(DisplayEvent& event) {
    const WindowRef window = TheDesk().Find(event.window);
    // The numbers of VK_SHIFT, VK_CONTROL and VK_MENU are consecutive.
    if (event.modifiers) std::ranges::copy(*event.modifiers, isHeld + VK_SHIFT);
    if (event.heldButtons) NoticeReleases(*event.heldButtons);
    switch (event.kind) {
    case DisplayEvent::Action: {
        const Unlocked unlocked;
        event.action();
        break;
    }
    case DisplayEvent::PointerCheck:
    case DisplayEvent::MouseMove:
    case DisplayEvent::ButtonDown:
    case DisplayEvent::ButtonUp: {
        // The display may also report a move if the pointer rests and a window has opened under it.
        POINT& pointer = TheDesk().pointer;
        if (event.kind == DisplayEvent::MouseMove && event.screen.x == pointer.x &&
            event.screen.y == pointer.y)
            event.kind = DisplayEvent::PointerCheck;
        pointer = event.screen;
        HandleMouse(event);
        break;
    }
    case DisplayEvent::MouseLeave:
        if (capture) break; // the window with the capture counts as hovered wherever the pointer is
        SetHoveredWindow(nullptr, event.screen);
        pointerCheckDue_.reset(); // the check would find the window that the pointer has just left
        break;
    case DisplayEvent::Wheel:
        if (const WindowRef target = FindWheelTarget(window, event.screen)) {
            const WPARAM keysAndWheel = MAKEWPARAM(static_cast<LONG>(GetHeldKeyFlags()), event.wheel);
            input_.push_back(
                {MakeMessage(target->handle, WM_MOUSEWHEEL, keysAndWheel, ToParam(event.screen))});
        }
        break;
    case DisplayEvent::KeyDown:
    case DisplayEvent::KeyUp:
        HandleKey(event);
        break;
    case DisplayEvent::Close:
        if (window && !window->Is(WS_DISABLED))
            Post(window->handle, WM_SYSCOMMAND, SC_CLOSE, ToParam(event.screen));
        break;
    case DisplayEvent::Exposed:
        if (window) window->dirty |= Region(event.place);
        break;
    case DisplayEvent::Placed: {
        constexpr bool redraw = true;
        if (window) ChangeRect(window, event.place, redraw);
        break;
    }
    case DisplayEvent::Entered:
    case DisplayEvent::Left:
        HandleNativeFocus(event);
        break;
    case DisplayEvent::Lost:
        if (!window) break;
        DestroyWindow(window->handle);
        Post(nullptr, WM_NULL, 0, 0); // wakes a modal loop that lasts until the window is destroyed
        break;
    }
}

// The event may be older than the program's latest choice of the active window. For example, a click may open
// a dialog before the display reports that the clicked window has the keyboard. So an event that contradicts
// this choice is postponed for a short time, and has no effect if a newer event replaces it in the meantime.
void Queue::HandleNativeFocus(DisplayEvent& event) {
    const WindowRef window = TheDesk().Find(event.window);
    const bool hasLeft = event.kind == DisplayEvent::Left;
    const bool hasPendingEvent = pendingFocus_ && pendingFocus_->window == event.window;
    // If the window has lost the keyboard before it could become active, no window of the program has it now.
    if (hasLeft && hasPendingEvent)
        event.window = nullptr; // so that the event applies to whichever window is active
    else if (hasLeft && event.window && active != event.window)
        return; // the program has already made another window active, or none, or has destroyed this one
    pendingFocus_.reset();
    const uint64_t now = TheDesk().GetDisplay().Now();
    // `Left` is postponed in case the keyboard comes back, `Entered` only shortly after a call of Activate.
    const uint64_t delayStart = hasLeft ? now : activationTime;
    const uint64_t delayEnd = delayStart + event.maxDelayMs;
    const bool mayBePostponed = event.maxDelayMs > 0 && delayEnd > now;
    const bool contradictsProgram = active && (hasLeft || active != event.window);
    if (mayBePostponed && contradictsProgram) {
        event.maxDelayMs = 0; // so that it isn't postponed again
        pendingFocus_ = std::move(event);
        pendingFocusDue_ = delayEnd;
    } else if (hasLeft) {
        Deactivate(*this);
    } else if (window) {
        OnNativeFocusGained(window);
    }
}

bool Queue::ApplyPendingFocusIfDue() {
    if (!pendingFocus_ || TheDesk().GetDisplay().Now() < pendingFocusDue_) return false;
    DisplayEvent event = *std::exchange(pendingFocus_, std::nullopt);
    HandleNativeFocus(event);
    return true;
}

void Queue::HandleMouse(const DisplayEvent& event) {
    const bool isPress = event.kind == DisplayEvent::ButtonDown;
    const bool isPointerCheck = event.kind == DisplayEvent::PointerCheck;
    if (IsButton(event.key)) isHeld[event.key] = isPress;

    // A window with the capture gets the messages wherever the pointer is.
    if (const WindowRef captured = TheDesk().Find(capture)) {
        if (isPointerCheck) return;
        SetHoveredWindow(captured->handle, event.screen);
        QueueMouseMessage(*captured, event);
        return;
    }

    const Hit hit = HitTest(TheDesk().Find(event.window), event.screen);
    const HWND target = hit.window ? hit.window->handle : nullptr;
    if (isPointerCheck && target == hovered_) return; // the same window is still under the pointer
    const UINT message = GetMouseMessage(event);
    const LPARAM hitAndMessage = MAKELPARAM(static_cast<LONG>(hit.code), static_cast<LONG>(message));
    const bool discardsPress = isPress && hit.window && !ActivateByPress(*this, hit.window, hitAndMessage);
    if (discardsPress) return;
    const bool isOnFrame = hit.code != HTCLIENT;
    SetHoveredWindow(isOnFrame ? nullptr : target, event.screen);
    Send(hit.window, WM_SETCURSOR, ToWParam(target), hitAndMessage);
    if (!IsWindow(target)) return; // there is none, or the program has destroyed it in response
    if (!isOnFrame)
        QueueMouseMessage(*hit.window, event);
    else if (message == WM_LBUTTONDOWN) // other buttons have no effect on the scroll bars in the frame
        input_.push_back(
            {MakeMessage(target, WM_NCLBUTTONDOWN, static_cast<WPARAM>(hit.code), ToParam(event.screen))});
}

void Queue::QueueMouseMessage(const Window& target, const DisplayEvent& event) {
    const POINT origin = ClientOrigin(target);
    MSG message = MakeMessage(target.handle, GetMouseMessage(event), GetHeldKeyFlags(),
                              MAKELPARAM(event.screen.x - origin.x, event.screen.y - origin.y));
    if (event.kind == DisplayEvent::ButtonDown) {
        const uint64_t now = TheDesk().GetDisplay().Now();
        const bool isDoubleClick = target.windowClass->style & CS_DBLCLKS &&
                                   lastPress_.window == target.handle && lastPress_.key == event.key &&
                                   now - lastPress_.time <= doubleClickMs &&
                                   IsNear(lastPress_.screen, event.screen);
        if (isDoubleClick) message.message += downToDoubleClick;
        // After a double click, the next press is a single click again.
        lastPress_ = isDoubleClick ? MouseAction{} : MouseAction{target.handle, event.key, now, event.screen};
    }
    input_.push_back({message});
}

// If the pointer has left a window that has called TrackMouseEvent, this adds WM_MOUSELEAVE. If the pointer
// is still there but has moved away from where it rested, the time until WM_MOUSEHOVER starts again.
void Queue::SetHoveredWindow(HWND window, POINT screen) {
    hovered_ = window;
    if (!tracking_.window) return;
    if (tracking_.window != window) {
        if (tracking_.wantsLeave) input_.push_back({MakeMessage(tracking_.window, WM_MOUSELEAVE, 0, 0)});
        tracking_ = {};
    } else if (tracking_.wantsHover && !IsNear(tracking_.hoverStart, screen)) {
        tracking_.hoverStart = screen;
        tracking_.hoverDue = TheDesk().GetDisplay().Now() + tracking_.hoverMs;
    }
}

bool Queue::QueueHoverIfDue() {
    if (!tracking_.wantsHover || TheDesk().GetDisplay().Now() < tracking_.hoverDue) return false;
    tracking_.wantsHover = false;
    const WindowRef window = TheDesk().Find(tracking_.window);
    if (!window) return false;
    const POINT origin = ClientOrigin(*window);
    const POINT pointer = TheDesk().pointer;
    input_.push_back({MakeMessage(window->handle, WM_MOUSEHOVER, GetHeldKeyFlags(),
                                  MAKELPARAM(pointer.x - origin.x, pointer.y - origin.y))});
    return true;
}

void Queue::TrackMouse(const TRACKMOUSEEVENT& request) {
    const bool hasAlreadyLeft = hovered_ != request.hwndTrack;
    if (hasAlreadyLeft) {
        if (request.dwFlags & TME_LEAVE) Post(request.hwndTrack, WM_MOUSELEAVE, 0, 0);
        return;
    }
    if (tracking_.window != request.hwndTrack) tracking_ = {};
    tracking_.window = request.hwndTrack;
    tracking_.wantsLeave |= (request.dwFlags & TME_LEAVE) != 0;
    if (request.dwFlags & TME_HOVER) {
        tracking_.wantsHover = true;
        tracking_.hoverMs =
            request.dwHoverTime == HOVER_DEFAULT || request.dwHoverTime == 0 ? hoverMs : request.dwHoverTime;
        tracking_.hoverDue = TheDesk().GetDisplay().Now() + tracking_.hoverMs;
        tracking_.hoverStart = TheDesk().pointer;
    }
}

void Queue::ChangeCapture(const WindowRef& window) {
    Desk& desk = TheDesk();
    const HWND handle = window ? window->handle : nullptr;
    const WindowRef loser = desk.Find(std::exchange(capture, handle));
    if (loser == window) return;
    // A popup also needs the presses in other programs, because they close it.
    const HWND popup = FindPopupAround(window), popupBefore = FindPopupAround(loser);
    if (popup || popupBefore) desk.GetDisplay().GrabMouse(popup); // null ends the grab
    if (loser) Send(loser, WM_CAPTURECHANGED, 0, ToParam(handle));
    // `capture` is read again, because the program may have changed it in response to the message.
    if (!capture) QueuePointerCheck(); // the pointer may be on another window now
}

void Queue::QueuePointerCheck() {
    if (!hovered_ || pointerCheckDue_) return;
    pointerCheckDue_ = std::max(TheDesk().GetDisplay().Now(), nextPointerCheck_);
}

bool Queue::CheckPointerIfDue() {
    const bool isDue = pointerCheckDue_ && *pointerCheckDue_ <= TheDesk().GetDisplay().Now();
    if (!isDue || !mayCheckPointer_) return false;
    CheckPointer();
    return true;
}

void Queue::CheckPointer() {
    // Without a pause, a program that responds to each check with another one (see mayCheckPointer_) would
    // use all of the processor's time.
    constexpr uint64_t pauseMs = 20;
    pointerCheckDue_.reset();
    nextPointerCheck_ = TheDesk().GetDisplay().Now() + pauseMs;
    mayCheckPointer_ = false;
    HandleMouse({.kind = DisplayEvent::PointerCheck, .screen = TheDesk().pointer});
}

// The wheel acts on the window under the pointer. Until the user pauses or moves the pointer, this remains
// the same window, even if scrolling brings another one there.
WindowRef Queue::FindWheelTarget(const WindowRef& topLevel, POINT screen) {
    Desk& desk = TheDesk();
    if (const WindowRef captured = desk.Find(capture)) return captured;
    const WindowRef hit = HitTest(topLevel, screen).window;
    const WindowRef before = desk.Find(lastWheelTurn_.window);
    const uint64_t now = desk.GetDisplay().Now();
    const bool canStay = before && hit && &TopLevelOf(*before) == &TopLevelOf(*hit) && IsShown(*before) &&
                         !before->Is(WS_DISABLED);
    const bool isSameTurn =
        canStay && now - lastWheelTurn_.time <= longestWheelPauseMs && IsNear(lastWheelTurn_.screen, screen);
    // A movement is measured from the start of the turn. Otherwise, moving the pointer slowly would never end
    // the turn. A pause is measured from the previous event of the wheel.
    if (!isSameTurn) lastWheelTurn_ = {.window = hit ? hit->handle : nullptr, .screen = screen};
    lastWheelTurn_.time = now;
    return isSameTurn ? before : hit;
}

// If the window with the focus is disabled, its nearest enabled parent gets the keys.
WindowRef Queue::FindKeyTarget() const {
    Desk& desk = TheDesk();
    WindowRef target = desk.Find(focus ? focus : active);
    if (!target || TopLevelOf(*target).Is(WS_DISABLED)) return nullptr;
    while (target->Is(WS_DISABLED))
        target = target->parent;
    return target;
}

WPARAM Queue::GetHeldKeyFlags() const {
    const auto flagIfHeld = [&](int key, WPARAM flag) { return isHeld[key] ? flag : 0; };
    return flagIfHeld(VK_LBUTTON, MK_LBUTTON) | flagIfHeld(VK_RBUTTON, MK_RBUTTON) |
           flagIfHeld(VK_MBUTTON, MK_MBUTTON) | flagIfHeld(VK_SHIFT, MK_SHIFT) |
           flagIfHeld(VK_CONTROL, MK_CONTROL);
}

// A button that is held although this thread has received no press was pressed elsewhere, so it doesn't
// count.
void Queue::NoticeReleases(const std::array<bool, 3>& heldButtons) {
    constexpr int buttons[] = {VK_LBUTTON, VK_RBUTTON, VK_MBUTTON};
    for (size_t i = 0; i < heldButtons.size(); ++i)
        if (!heldButtons[i]) isHeld[buttons[i]] = false;
}

void Queue::HandleKey(const DisplayEvent& event) {
    const int key = event.key & 0xFF; // so that it is a valid index of `isHeld`
    const bool down = event.kind == DisplayEvent::KeyDown;
    const bool wasDown = std::exchange(isHeld[key], down);
    const WindowRef target = FindKeyTarget();
    if (!target) return;
    // Keys pressed with Alt are system keys. But Control and Alt together are AltGr, which types text.
    const bool isSystemKey = key == VK_MENU || (isHeld[VK_MENU] && !isHeld[VK_CONTROL]);
    UINT message = down ? WM_KEYDOWN : WM_KEYUP;
    if (isSystemKey) message = down ? WM_SYSKEYDOWN : WM_SYSKEYUP;
    constexpr unsigned repeatCount = 1, altFlag = 1u << 29, wasDownFlag = 1u << 30, upFlag = 1u << 31;
    unsigned details = repeatCount;
    if (isSystemKey) details |= altFlag;
    if (wasDown) details |= wasDownFlag;
    if (!down) details |= upFlag;
    input_.push_back(
        {MakeMessage(target->handle, message, static_cast<WPARAM>(key), static_cast<LPARAM>(details)),
         down ? event.text : std::string()});
}

// Only the last key message that was taken from the queue types characters. Other messages type nothing, for
// example the copies that a window sends to its parent.
bool Queue::PostCharacters(const MSG& message) {
    const MSG& last = lastKey_.message;
    const bool isLastKey = message.hwnd == last.hwnd && message.message == last.message &&
                           message.wParam == last.wParam && message.lParam == last.lParam &&
                           message.time == last.time;
    if (message.message != WM_KEYDOWN || !isLastKey) return false;
    const std::string text = std::exchange(lastKey_, {}).text; // cleared, so that it is typed only once
    for (const char byte : text)
        Post(message.hwnd, WM_CHAR, static_cast<unsigned char>(byte), message.lParam);
    return !text.empty();
}

void PlaceCaret(HWND handle, POINT at) {
    const Locked locked;
    const WindowRef window = TheDesk().Find(handle);
    if (!window) return;
    const Window& topLevel = TopLevelOf(*window);
    const POINT origin = ClientOrigin(*window);
    TheDesk().GetDisplay().PlaceCaret(
        topLevel.handle, {origin.x + at.x - topLevel.rect.left, origin.y + at.y - topLevel.rect.top});
}

} // namespace platform

HWND SetCapture(HWND handle) {
    const Locked locked;
    const WindowRef window = TheDesk().Find(handle);
    Queue& queue = Queue::Current();
    const HWND before = queue.capture;
    if (window && window->queue == &queue) queue.ChangeCapture(window);
    return before;
}

BOOL ReleaseCapture() {
    const Locked locked;
    Queue::Current().ChangeCapture(nullptr);
    return TRUE;
}

HWND GetCapture() {
    const Locked locked;
    return Queue::Current().capture;
}

BOOL TrackMouseEvent(TRACKMOUSEEVENT* request) {
    const Locked locked;
    if (!request) return FALSE;
    const WindowRef window = TheDesk().Find(request->hwndTrack);
    if (!window) return FALSE;
    window->queue->TrackMouse(*request);
    return TRUE;
}

BOOL GetCursorPos(POINT* point) {
    const Locked locked;
    if (!point) return FALSE;
    *point = TheDesk().GetDisplay().GetPointerPosition();
    return TRUE;
}

HCURSOR SetCursor(HCURSOR cursor) {
    const Locked locked;
    Desk& desk = TheDesk();
    const HCURSOR before = desk.cursor;
    if (cursor != before) {
        desk.cursor = cursor;
        desk.GetDisplay().SetCursor(cursor ? FindIcon(cursor) : nullptr);
    }
    return before;
}

HCURSOR GetCursor() {
    const Locked locked;
    return TheDesk().cursor;
}

UINT GetDoubleClickTime() { return doubleClickMs; }

int16_t GetKeyState(int key) {
    const Locked locked;
    if (key <= 0 || key > 0xFF) return 0;
    return Queue::Current().isHeld[key] ? static_cast<int16_t>(0xFF80) : 0;
}
