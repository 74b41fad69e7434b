// How events of mouse and keyboard become messages.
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
constexpr uint64_t turningMs = 1000; // between two notches of the wheel
constexpr LONG stillPixels = 4;      // so far the hand may tremble

bool IsNear(POINT a, POINT b) {
    return std::abs(a.x - b.x) <= stillPixels && std::abs(a.y - b.y) <= stillPixels;
}

LPARAM ToParam(POINT point) { return MAKELPARAM(point.x, point.y); }

struct Hit {
    WindowRef window;
    LRESULT code = HTNOWHERE;
};

// Deepest window first; one that answers HTTRANSPARENT leaves the point to the
// siblings below it, then to the parent. A disabled one leaves it to the parent at once.
Hit HitTree(const WindowRef& window, POINT point) {
    if (Contains(ClientOnScreen(*window), point)) {
        const auto children = window->children;
        for (const WindowRef& child : children) {
            if (child->parent != window || !child->Is(WS_VISIBLE)) continue;
            if (!Contains(ScreenRect(*child), point)) continue;
            if (child->Is(WS_DISABLED)) break;
            if (Hit hit = HitTree(child, point); hit.window) return hit;
        }
    }
    const LRESULT code = Send(window, WM_NCHITTEST, 0, ToParam(point));
    if (code == HTTRANSPARENT || !IsWindow(window->handle)) return {};
    return {window, code};
}

// `first` is the top-level window that the display found, if it did.
Hit HitTest(const WindowRef& first, POINT point) {
    const auto topLevels = TheDesk().topLevels;
    bool below = !first || !Contains(first->rect, point);
    for (const WindowRef& window : topLevels) {
        below |= window == first;
        if (!below || !IsWindow(window->handle) || !window->Is(WS_VISIBLE) || !Contains(window->rect, point))
            continue;
        if (window->Is(WS_DISABLED)) return {};
        if (Hit hit = HitTree(window, point); hit.window) return hit;
    }
    return {};
}

bool IsButton(int key) { return key == VK_LBUTTON || key == VK_RBUTTON || key == VK_MBUTTON; }

UINT ButtonMessage(int key, bool down) {
    const UINT first = key == VK_LBUTTON   ? WM_LBUTTONDOWN
                       : key == VK_RBUTTON ? WM_RBUTTONDOWN
                                           : WM_MBUTTONDOWN;
    return down ? first : first + 1;
}

// Shift, Control and Alt as such, whichever side is pressed.
int CommonKey(int key) {
    switch (key) {
    case VK_LSHIFT:
    case VK_RSHIFT:
        return VK_SHIFT;
    case VK_LCONTROL:
    case VK_RCONTROL:
        return VK_CONTROL;
    case VK_LMENU:
    case VK_RMENU:
        return VK_MENU;
    }
    return key;
}

void SetKey(uint8_t& state, bool down) {
    const bool toggles = down && !(state & 0x80);
    state = static_cast<uint8_t>(((state & 1) ^ (toggles ? 1 : 0)) | (down ? 0x80 : 0));
}

// The thread that an event belongs to.
Queue* OwnerOf(const DisplayEvent& event, Queue& asking) {
    Desk& desk = TheDesk();
    if (const WindowRef window = desk.Find(event.window)) return window->queue;
    if (event.kind == DisplayEvent::Action) return &asking;
    const bool isKey = event.kind == DisplayEvent::KeyDown || event.kind == DisplayEvent::KeyUp;
    for (Queue* queue : desk.queues)
        if (isKey ? queue->active != nullptr : queue->capture != nullptr) return queue;
    for (const WindowRef& window : desk.topLevels)
        if (window->Is(WS_VISIBLE) && Contains(window->rect, event.screen)) return window->queue;
    return &asking;
}

} // namespace

void Queue::Reset() {
    focus = active = capture = under_ = nullptr;
    std::fill(std::begin(keys), std::end(keys), uint8_t{0});
    posted_.clear();
    input_.clear();
    events_.clear();
    timers_.clear();
    quit_.reset();
    passing_.reset();
    activated = 0;
    tracking_ = {};
    lastPress = lastTurn_ = {};
    lastPresent_ = 0;
}

bool Queue::FetchEvent() {
    DisplayEvent event;
    while (TheDesk().Screen().NextEvent(event)) {
        Queue* owner = OwnerOf(event, *this);
        owner->events_.push_back(std::move(event));
        if (owner == this) return true;
        owner->Wake();
    }
    return false;
}

bool Queue::FetchInput() {
    if (events_.empty() && !FetchEvent()) return false;
    DisplayEvent event = std::move(events_.front());
    events_.pop_front();
    HandleEvent(event);
    return true;
}

void Queue::HandleEvent(DisplayEvent& event) {
    const WindowRef window = TheDesk().Find(event.window);
    if (event.modifiers) HoldModifiers(*event.modifiers);
    switch (event.kind) {
    case DisplayEvent::Action: {
        const Unlocked unlocked;
        event.action();
        break;
    }
    case DisplayEvent::Look:
    case DisplayEvent::MouseMove:
    case DisplayEvent::ButtonDown:
    case DisplayEvent::ButtonUp: {
        // A move to where the pointer is already is none: windows that open under it make some.
        POINT& pointer = TheDesk().pointer;
        if (event.kind == DisplayEvent::MouseMove && event.screen.x == pointer.x &&
            event.screen.y == pointer.y)
            event.kind = DisplayEvent::Look;
        pointer = event.screen;
        HandleMouse(event);
        break;
    }
    case DisplayEvent::MouseLeave:
        if (!capture) PointerOver(nullptr, event.screen);
        break;
    case DisplayEvent::Wheel:
        if (const WindowRef target = WheelTarget(window, event.screen))
            input_.push_back(
                {Make(target->handle, WM_MOUSEWHEEL, MAKEWPARAM(static_cast<LONG>(MouseKeys()), event.wheel),
                      ToParam(event.screen)),
                 {}});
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
    case DisplayEvent::Placed:
        if (window) ChangeRect(window, event.place, true);
        break;
    case DisplayEvent::Entered:
    case DisplayEvent::Left:
        HandleKeyboard(event);
        break;
    case DisplayEvent::Lost:
        if (!window) break;
        DestroyWindow(window->handle);
        Post(nullptr, WM_NULL, 0, 0); // whoever waits for its end looks again
        break;
    }
}

// What the display tells may be older than what the program has chosen since: a click may open a box
// before the keyboard has come to the window that was clicked.
void Queue::HandleKeyboard(DisplayEvent& event) {
    const WindowRef window = TheDesk().Find(event.window);
    const bool left = event.kind == DisplayEvent::Left;
    if (left && passing_ && passing_->window == event.window)
        event.window = nullptr; // nothing of the program has the keyboard, whatever the program has chosen
    else if (left && window && active != window->handle)
        return;
    passing_.reset();
    const uint64_t now = TheDesk().Screen().Now();
    const uint64_t due = (left ? now : activated) + event.passingMs;
    if (event.passingMs && due > now && active && (left || active != event.window)) {
        event.passingMs = 0;
        passing_ = std::move(event);
        passingDue_ = due;
    } else if (left) {
        Deactivate(*this);
    } else if (window) {
        KeyboardArrived(window);
    }
}

bool Queue::Settle() {
    if (!passing_ || TheDesk().Screen().Now() < passingDue_) return false;
    DisplayEvent event = *std::exchange(passing_, std::nullopt);
    HandleKeyboard(event);
    return true;
}

void Queue::HandleMouse(const DisplayEvent& event) {
    Desk& desk = TheDesk();
    const bool press = event.kind == DisplayEvent::ButtonDown;
    const UINT message = IsButton(event.key) ? ButtonMessage(event.key, press) : WM_MOUSEMOVE;
    if (IsButton(event.key)) SetKey(keys[event.key], press);

    const WindowRef captured = desk.Find(capture);
    if (captured && event.kind == DisplayEvent::Look) return;
    Hit hit{captured, HTCLIENT};
    if (!captured) {
        hit = HitTest(desk.Find(event.window), event.screen);
        const HWND found = hit.window ? hit.window->handle : nullptr;
        if (event.kind == DisplayEvent::Look && found == under_) return;
        if (press && hit.window) {
            const WindowRef topLevel = TopLevelOf(*hit.window).shared_from_this();
            const LPARAM what = MAKELPARAM(static_cast<LONG>(hit.code), static_cast<LONG>(message));
            if (active != topLevel->handle && !topLevel->IsPopup()) {
                const LRESULT answer = Send(hit.window, WM_MOUSEACTIVATE, ToWParam(topLevel->handle), what);
                if (answer != MA_NOACTIVATE && answer != MA_NOACTIVATEANDEAT && IsWindow(topLevel->handle))
                    Activate(topLevel, WA_CLICKACTIVE);
                if (answer == MA_ACTIVATEANDEAT || answer == MA_NOACTIVATEANDEAT) return;
            }
        }
        PointerOver(hit.code == HTCLIENT && hit.window ? hit.window->handle : nullptr, event.screen);
        if (hit.window && IsWindow(hit.window->handle))
            Send(hit.window, WM_SETCURSOR, ToWParam(hit.window->handle),
                 MAKELPARAM(static_cast<LONG>(hit.code), static_cast<LONG>(message)));
    } else {
        PointerOver(captured->handle, event.screen);
    }
    if (!hit.window || !IsWindow(hit.window->handle)) return;

    const HWND target = hit.window->handle;
    if (hit.code != HTCLIENT) {
        if (message == WM_LBUTTONDOWN)
            input_.push_back(
                {Make(target, WM_NCLBUTTONDOWN, static_cast<WPARAM>(hit.code), ToParam(event.screen)), {}});
        return;
    }
    const MSG made = Make(target, message, MouseKeys(), 0);
    bool doubled = false;
    if (press) {
        const uint64_t now = desk.Screen().Now();
        doubled = hit.window->windowClass->style & CS_DBLCLKS && lastPress.window == target &&
                  lastPress.key == event.key && now - lastPress.time <= doubleClickMs &&
                  IsNear(lastPress.screen, event.screen);
        lastPress = doubled ? Press{} : Press{target, event.key, now, event.screen};
    }
    const POINT origin = ClientOrigin(*hit.window);
    input_.push_back({made, {}});
    input_.back().message.lParam = MAKELPARAM(event.screen.x - origin.x, event.screen.y - origin.y);
    if (doubled) input_.back().message.message = message + 2;
}

// Keeps account of where the pointer is, for those who asked to be told.
void Queue::PointerOver(HWND window, POINT screen) {
    under_ = window;
    if (!tracking_.window) return;
    if (tracking_.window != window) {
        if (tracking_.leave) input_.push_back({Make(tracking_.window, WM_MOUSELEAVE, 0, 0), {}});
        tracking_ = {};
    } else if (tracking_.hover && !IsNear(tracking_.anchor, screen)) {
        tracking_.anchor = screen;
        tracking_.hoverDue = TheDesk().Screen().Now() + tracking_.hoverMs;
    }
}

bool Queue::Hover() {
    if (!tracking_.hover || TheDesk().Screen().Now() < tracking_.hoverDue) return false;
    tracking_.hover = false;
    const WindowRef window = TheDesk().Find(tracking_.window);
    if (!window) return false;
    const POINT origin = ClientOrigin(*window);
    const POINT pointer = TheDesk().pointer;
    input_.push_back({Make(window->handle, WM_MOUSEHOVER, MouseKeys(),
                           MAKELPARAM(pointer.x - origin.x, pointer.y - origin.y)),
                      {}});
    return true;
}

void Queue::Track(const TRACKMOUSEEVENT& request) {
    if (under_ != request.hwndTrack) {
        if (request.dwFlags & TME_LEAVE) Post(request.hwndTrack, WM_MOUSELEAVE, 0, 0);
        return;
    }
    if (tracking_.window != request.hwndTrack) tracking_ = {};
    tracking_.window = request.hwndTrack;
    tracking_.leave |= (request.dwFlags & TME_LEAVE) != 0;
    if (request.dwFlags & TME_HOVER) {
        tracking_.hover = true;
        tracking_.hoverMs =
            request.dwHoverTime == HOVER_DEFAULT || request.dwHoverTime == 0 ? hoverMs : request.dwHoverTime;
        tracking_.hoverDue = TheDesk().Screen().Now() + tracking_.hoverMs;
        tracking_.anchor = TheDesk().pointer;
    }
}

void Queue::Capture(const WindowRef& window) {
    Desk& desk = TheDesk();
    const HWND handle = window ? window->handle : nullptr;
    const WindowRef loser = desk.Find(std::exchange(capture, handle));
    if (loser == window) return;
    const auto grabs = [](const WindowRef& one) { return one && TopLevelOf(*one).IsPopup(); };
    if (grabs(window) || grabs(loser))
        desk.Screen().Grab(grabs(window) ? TopLevelOf(*window).handle : nullptr);
    if (loser) Send(loser, WM_CAPTURECHANGED, 0, ToParam(handle));
    if (!capture) LookUnderPointer();
}

void Queue::LookUnderPointer() {
    if (!under_ || (!events_.empty() && events_.back().kind == DisplayEvent::Look)) return;
    DisplayEvent look;
    look.kind = DisplayEvent::Look;
    look.screen = TheDesk().pointer;
    events_.push_back(std::move(look));
}

// The wheel turns what lies under the pointer. What a page that it scrolls brings there doesn't take it
// over in the middle of the turning.
WindowRef Queue::WheelTarget(const WindowRef& topLevel, POINT screen) {
    Desk& desk = TheDesk();
    if (const WindowRef captured = desk.Find(capture)) return captured;
    const WindowRef hit = HitTest(topLevel, screen).window;
    const WindowRef before = desk.Find(lastTurn_.window);
    const uint64_t now = desk.Screen().Now();
    const bool goesOn = before && hit && &TopLevelOf(*before) == &TopLevelOf(*hit) && IsShown(*before) &&
                        !before->Is(WS_DISABLED) && now - lastTurn_.time <= turningMs &&
                        IsNear(lastTurn_.screen, screen);
    const WindowRef target = goesOn ? before : hit;
    lastTurn_ = {target ? target->handle : nullptr, 0, now, goesOn ? lastTurn_.screen : screen};
    return target;
}

// Keys go to the focus. Where that is disabled, to who holds it.
WindowRef Queue::KeyTarget() const {
    Desk& desk = TheDesk();
    WindowRef target = desk.Find(focus ? focus : active);
    if (!target || TopLevelOf(*target).Is(WS_DISABLED)) return nullptr;
    while (target->Is(WS_DISABLED))
        target = target->parent;
    return target;
}

WPARAM Queue::MouseKeys() const {
    const auto held = [&](int key, WPARAM flag) { return keys[key] & 0x80 ? flag : 0; };
    return held(VK_LBUTTON, MK_LBUTTON) | held(VK_RBUTTON, MK_RBUTTON) | held(VK_MBUTTON, MK_MBUTTON) |
           held(VK_SHIFT, MK_SHIFT) | held(VK_CONTROL, MK_CONTROL);
}

void Queue::HoldModifiers(const std::array<bool, 3>& held) {
    for (int i = 0; i < 3; ++i) {
        uint8_t& common = keys[VK_SHIFT + i];
        if (held[static_cast<size_t>(i)] == ((common & 0x80) != 0)) continue;
        // Which side is held is not known.
        common ^= 0x80;
        for (const int side : {VK_LSHIFT + 2 * i, VK_RSHIFT + 2 * i})
            keys[side] &= 0x7F;
    }
}

void Queue::HandleKey(const DisplayEvent& event) {
    const int key = event.key & 0xFF;
    const int common = CommonKey(key);
    const bool down = event.kind == DisplayEvent::KeyDown;
    const bool wasDown = keys[key] & 0x80;
    SetKey(keys[key], down);
    if (common != key) {
        const int left = common == VK_SHIFT ? VK_LSHIFT : common == VK_CONTROL ? VK_LCONTROL : VK_LMENU;
        SetKey(keys[common], (keys[left] | keys[left + 1]) & 0x80);
    }

    const WindowRef target = KeyTarget();
    if (!target) return;
    const bool system = common == VK_MENU || (keys[VK_MENU] & 0x80 && !(keys[VK_CONTROL] & 0x80));
    UINT message = down ? WM_KEYDOWN : WM_KEYUP;
    if (system) message = down ? WM_SYSKEYDOWN : WM_SYSKEYUP;
    // One repeat; the key's state before; whether it comes up.
    const auto details = 1u | (wasDown ? 1u << 30 : 0) | (down ? 0 : 1u << 31) | (system ? 1u << 29 : 0);
    input_.push_back(
        {Make(target->handle, message, static_cast<WPARAM>(common), static_cast<LPARAM>(details)),
         down ? event.text : std::string()});
}

// Only keys of the keyboard give characters. A key message that a window hands on to
// its parent has done so already.
bool Queue::Translate(const MSG& message) {
    const MSG& last = lastKey_.message;
    if (message.message != WM_KEYDOWN || message.hwnd != last.hwnd || message.message != last.message ||
        message.wParam != last.wParam || message.lParam != last.lParam || message.time != last.time)
        return false;
    const std::string text = std::exchange(lastKey_, {}).text;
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
    TheDesk().Screen().PlaceCaret(
        topLevel.handle, {origin.x + at.x - topLevel.rect.left, origin.y + at.y - topLevel.rect.top});
}

} // namespace platform

HWND SetCapture(HWND handle) {
    const Locked locked;
    const WindowRef window = TheDesk().Find(handle);
    Queue& queue = Queue::Current();
    const HWND before = queue.capture;
    if (window && window->queue == &queue) queue.Capture(window);
    return before;
}

BOOL ReleaseCapture() {
    const Locked locked;
    Queue::Current().Capture(nullptr);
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
    window->queue->Track(*request);
    return TRUE;
}

BOOL GetCursorPos(POINT* point) {
    const Locked locked;
    if (!point) return FALSE;
    *point = TheDesk().Screen().Pointer();
    return TRUE;
}

HCURSOR SetCursor(HCURSOR cursor) {
    const Locked locked;
    Desk& desk = TheDesk();
    const HCURSOR before = desk.cursor;
    if (cursor != before) {
        desk.cursor = cursor;
        desk.Screen().SetCursor(cursor ? FindIcon(cursor) : nullptr);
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
    const uint8_t state = Queue::Current().keys[key];
    return static_cast<int16_t>((state & 0x80 ? 0xFF80 : 0) | (state & 1));
}
