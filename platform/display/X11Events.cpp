#include "platform/display/X11Display.h"
#include "platform/display/X11Keys.h"
#include "platform/window/Input.h"

namespace platform {
namespace {

int ButtonKey(unsigned button) {
    return button == Button1 ? VK_LBUTTON : button == Button3 ? VK_RBUTTON : VK_MBUTTON;
}

// With some window managers, a click takes the keyboard away from the window and immediately gives it back.
// For this long, such events may be postponed.
constexpr uint64_t keyboardSettlesMs = 200;

// Rounds up, because a pixel that is only partly visible must be painted, too.
int PixelsToCover(int dots, int scale) { return (dots + scale - 1) / scale; }

// A grab doesn't move the focus. For example, each borrowed key causes a grab (see BorrowKeys).
bool IsAboutGrab(const XFocusChangeEvent& event) {
    return event.mode == NotifyGrab || event.mode == NotifyUngrab;
}

// Returns false for text that programs don't expect from a key.
bool MayBeTyped(const std::string& text, bool isWithControl) {
    if (text == "\x7f") return false; // what the Delete key types
    // Together with Control, a key types a control character, as Ctrl+A does, or nothing.
    const bool isControlCharacter = !text.empty() && static_cast<unsigned char>(text[0]) < ' ';
    return !isWithControl || isControlCharacter;
}

} // namespace

bool X11Display::NextEvent(DisplayEvent& event) {
    while (converted_.empty() && XPending(connection_) > 0) {
        XEvent native;
        XNextEvent(connection_, &native);
        PassKeyboardEventToBox(native); // first, because the input method uses the event's window
        if (inputMethod_->HandleEvent(native)) continue;
        // The event may end the composition of text or close a box or menu. This is reported first.
        const bool hasLostFocus = native.type == FocusOut && !IsAboutGrab(native.xfocus);
        if (native.type == ButtonPress || hasLostFocus) EndComposition();
        const bool isClick = IsRawClick(native);
        if (isClick) wasClickedLast_ = false; // if the click is in one of our windows, ButtonPress follows
        ReturnKeysIfDue(native, isClick);
        if (DisplayEvent next; Convert(native, next)) converted_.push_back(std::move(next));
    }
    if (converted_.empty()) return false;
    event = std::move(converted_.front());
    converted_.pop_front();
    return true;
}

// If there is unfinished text in the input method, removes it there and reports it as typed.
void X11Display::EndComposition() {
    const auto [window, text] = inputMethod_->EndComposition();
    if (text.empty()) return;
    DisplayEvent& event = Report(DisplayEvent::KeyDown, FindHandle(window));
    event.key = VK_PROCESSKEY;
    event.text = text;
}

std::array<bool, 3> X11Display::GetModifiers(unsigned state) const {
    const unsigned alt =
        XkbKeysymToModifiers(connection_, XK_Alt_L) | XkbKeysymToModifiers(connection_, XK_Alt_R);
    return {(state & ShiftMask) != 0, (state & ControlMask) != 0, (state & alt) != 0};
}

template <class MouseEvent>
void X11Display::ReadPointer(const MouseEvent& native, DisplayEvent& event) {
    // While a menu is open, the user may click on another X screen, which contains none of our windows.
    constexpr POINT outsideAllWindows{-10000, -10000};
    event.screen =
        native.same_screen ? ToPixels(native.x_root, native.y_root, Find(event.window)) : outsideAllWindows;
    event.modifiers = GetModifiers(native.state);
    // Other programs can send events, too, but may not know which buttons are held.
    const bool isFromServer = !native.send_event;
    const auto isHeld = [&](unsigned mask) { return (native.state & mask) != 0; };
    if (isFromServer) event.heldButtons = {isHeld(Button1Mask), isHeld(Button3Mask), isHeld(Button2Mask)};
}

bool X11Display::ConvertKey(XKeyEvent& native, DisplayEvent& event) {
    const bool down = native.type == KeyPress;
    event.kind = down ? DisplayEvent::KeyDown : DisplayEvent::KeyUp;
    event.screen = ToPixels(native.x_root, native.y_root, Find(event.window));
    const bool isRealKey = native.keycode != 0; // an input method sends its text without a key code
    if (isRealKey) event.modifiers = GetModifiers(native.state);
    KeySym symbol;
    const std::string text = inputMethod_->ReadKey(native, symbol);
    const bool isWithControl = isRealKey && native.state & ControlMask;
    if (MayBeTyped(text, isWithControl)) event.text = text;
    event.key = GetVirtualKey(native, symbol);
    // An input method, for example, sends text that no key types.
    if (event.key == 0 && !event.text.empty()) event.key = VK_PROCESSKEY;
    return event.key != 0;
}

void X11Display::HandleMoveOrResize(HWND handle, const XConfigureEvent& native) {
    const Native& window = windows_[handle];
    if (!MayHaveMoved(window, native.serial)) return;
    int x = native.x, y = native.y;
    SIZE size{PixelsToCover(native.width, scale_), PixelsToCover(native.height, scale_)};
    const bool hasNewSize = size.cx != Width(window.look.place) || size.cy != Height(window.look.place);
    ::Window child;
    // An event from the window manager contains the position on the screen. An event from the server contains
    // the position within the window's frame, which has to be converted.
    const bool isFromServer = !native.send_event;
    if (isFromServer) {
        XTranslateCoordinates(connection_, native.window, root_, 0, 0, &x, &y, &child);
    } else if (hasNewSize) {
        // Only the server knows the size: if the window is in a GtkSocket, GTK sends a size of 1 x 1.
        XWindowAttributes current;
        if (!XGetWindowAttributes(connection_, native.window, &current)) return;
        size = {PixelsToCover(current.width, scale_), PixelsToCover(current.height, scale_)};
    }
    ChangePlace(handle, {x, y}, size);
}

// `dots` is the corner of the window, and `size` is in pixels. Does nothing if the place is already known.
void X11Display::ChangePlace(HWND handle, POINT dots, SIZE size) {
    Native& window = windows_[handle];
    const POINT corner = ToPixels(dots.x, dots.y);
    const RECT place{corner.x, corner.y, corner.x + size.cx, corner.y + size.cy};
    // The user can move the window by single dots, but `place` is in whole pixels. With 2 dots per pixel, for
    // example, dot 7 is in pixel 3, which begins at dot 6, so the remainder is 1.
    const RECT placeInDots = ToDots(place);
    window.remainder = {dots.x - placeInDots.left, dots.y - placeInDots.top};
    if (place == window.look.place) return;
    const bool hasMoved = place.left != window.look.place.left || place.top != window.look.place.top;
    window.look.place = place;
    window.look.placed = true;
    Report(DisplayEvent::Placed, handle).place = place;
    // The box closes only after this event, because the program may then resize the window: without knowing
    // the new place, it would move the window back to the old one.
    if (hasMoved) CloseBoxOver(handle);
}

// Weston moves only the frame around a window, and doesn't tell the window. But a mouse event contains the
// pointer's position both on the screen and in the window, and thus shows where the window is. The frame's
// own events are less reliable: window managers may move a new frame several times until it is in its place.
// If the pointer is on another X screen, the event contains no position in the window.
template <class MouseEvent>
void X11Display::NoticeMove(const MouseEvent& native) {
    const HWND handle = FindHandle(native.window);
    const Native* window = Find(handle);
    const bool showsPlace = !native.send_event && native.same_screen;
    if (!window || !showsPlace || !MayHaveMoved(*window, native.serial)) return;
    const RECT& place = window->look.place;
    ChangePlace(handle, {native.x_root - native.x, native.y_root - native.y}, {Width(place), Height(place)});
}

// Only used while a box is open, which must close as soon as the user moves the window. In Weston, no other
// event reports this. The moves of a new frame must be ignored (see NoticeMove), but a box is opened long
// after them.
void X11Display::HandleFrameMove(::Window frame) {
    for (const auto& [handle, window] : windows_) {
        // If another program has put the window into its own, `keyLender` is that program's window or frame.
        const bool isInside = window.parent == frame || window.keyLender == frame;
        if (!isInside || !window.activeBox) continue;
        int x = 0, y = 0;
        ::Window child;
        XTranslateCoordinates(connection_, window.id, root_, 0, 0, &x, &y, &child);
        const RECT& place = window.look.place;
        return ChangePlace(handle, {x, y}, {Width(place), Height(place)});
    }
}

// To hide a window, for example when the user changes to another workspace, some window managers unmap only
// the frame around it.
void X11Display::UpdateSight(const XEvent& native) {
    for (auto& [handle, window] : windows_) {
        if (native.xany.window != window.id && native.xany.window != window.parent) continue;
        if (native.type == UnmapNotify) window.isOutOfSight = true;
        if (native.type == MapNotify || native.type == Expose) window.isOutOfSight = false;
    }
}

bool X11Display::Convert(XEvent& native, DisplayEvent& event) {
    if (native.xany.window == root_) {
        const bool isAboutMonitors = native.type != PropertyNotify;
        if (isAboutMonitors || native.xproperty.atom == workArea_) cachedMonitors_.clear();
        if (isAboutMonitors) XRRUpdateConfiguration(&native); // updates Xlib's DisplayWidth
        return false;
    }
    UpdateSight(native);
    event.window = FindHandle(native.xany.window);
    if (native.type == MappingNotify) XRefreshKeyboardMapping(&native.xmapping);
    if (native.type == ConfigureNotify && !event.window) HandleFrameMove(native.xany.window);
    Native* window = Find(event.window);
    if (!window) return false;
    switch (native.type) {
    case MotionNotify: {
        NoticeMove(native.xmotion);
        // If the pointer has moved several times, only the last move is reported.
        XEvent next;
        while (XEventsQueued(connection_, QueuedAfterReading) > 0) {
            XPeekEvent(connection_, &next);
            if (next.type != MotionNotify || next.xmotion.window != native.xmotion.window) break;
            XNextEvent(connection_, &native);
        }
        event.kind = DisplayEvent::MouseMove;
        ReadPointer(native.xmotion, event);
        return native.xmotion.same_screen; // on another X screen, a dragged knob keeps its value
    }
    // With NotifyGrab, the next two events only mean that a program has grabbed the mouse. The pointer hasn't
    // moved.
    case EnterNotify:
        UpdateWantedKeys(*window);
        event.kind = DisplayEvent::MouseMove;
        ReadPointer(native.xcrossing, event);
        return native.xcrossing.mode != NotifyGrab;
    case LeaveNotify:
        event.kind = DisplayEvent::MouseLeave;
        ReadPointer(native.xcrossing, event);
        return native.xcrossing.mode != NotifyGrab;
    case ButtonPress:
    case ButtonRelease: {
        const unsigned button = native.xbutton.button;
        if (native.type == ButtonPress) NoticeMove(native.xbutton);
        ReadPointer(native.xbutton, event);
        if (button <= Button3) {
            if (native.type == ButtonPress) {
                // An open menu has grabbed the mouse, so it also receives clicks in other programs.
                const bool isElsewhere = window->look.popup && !Contains(window->look.place, event.screen);
                wasClickedLast_ = !isElsewhere;
                UpdateWantedKeys(*window);
            }
            event.kind = native.type == ButtonPress ? DisplayEvent::ButtonDown : DisplayEvent::ButtonUp;
            event.key = ButtonKey(button);
            return true;
        }
        event.kind = DisplayEvent::Wheel;
        event.wheel = button == Button4 ? WHEEL_DELTA : -WHEEL_DELTA;
        // Each step of the wheel is reported as a press and a release. Buttons after Button5 are ignored.
        return native.type == ButtonPress && button <= Button5;
    }
    case KeyPress:
    case KeyRelease:
        return ConvertKey(native.xkey, event);
    case FocusIn:
    case FocusOut: {
        const XFocusChangeEvent& focus = native.xfocus;
        // With NotifyPointer, the focus of another window has changed, and this one is only notified because
        // it is under the pointer.
        if (IsAboutGrab(focus) || focus.detail == NotifyPointer) return false;
        inputMethod_->SetHasKeyboard(window->id, native.type == FocusIn);
        ::Window focused = 0;
        int revertTo;
        XGetInputFocus(connection_, &focused, &revertTo);
        Native* const holder = Find(GetKeyboardHolder(event.window));
        const bool hasKeyboard = holder && focused == holder->id;
        if (holder) {
            holder->hasKeyboard = hasKeyboard;
            UpdateWantedKeys(*holder);
        }
        event.kind = hasKeyboard ? DisplayEvent::Entered : DisplayEvent::Left;
        event.maxDelayMs = keyboardSettlesMs;
        if (hasKeyboard) { // the event itself doesn't contain the modifiers
            POINT unused;
            event.modifiers = GetModifiers(QueryPointer(unused));
        }
        // If the keyboard focus has changed again since the event was sent, the event is ignored, because
        // another one will follow.
        const bool isStillTrue = hasKeyboard == (native.type == FocusIn);
        return isStillTrue;
    }
    case Expose:
        event.kind = DisplayEvent::Exposed;
        event.place = {FloorDivide(native.xexpose.x, scale_), FloorDivide(native.xexpose.y, scale_),
                       PixelsToCover(native.xexpose.x + native.xexpose.width, scale_),
                       PixelsToCover(native.xexpose.y + native.xexpose.height, scale_)};
        return true;
    case PropertyNotify:
        if (native.xproperty.atom == frameExtents_ && window->frame.empty()) KeepFrameOnScreen(event.window);
        return false;
    case MapNotify:
        window->isMapped = true;
        // Repeated here, because a window manager may have ignored the requests before the window was shown.
        KeepFrameOnScreen(event.window);
        SetOwnerHints(event.window);
        return false;
    case ReparentNotify:
        window->parent = native.xreparent.parent;
        if (window->isMapped && !window->mayBeInsideAnotherProgram) {
            window->mayBeInsideAnotherProgram = true;
            SelectRawClicks();
            wasClickedLast_ = false; // earlier clicks in other programs haven't been noticed
        }
        // UpdateSight and HandleFrameMove need the events of the frame.
        if (window->parent != root_) XSelectInput(connection_, window->parent, StructureNotifyMask);
        return false;
    case ConfigureNotify:
        HandleMoveOrResize(event.window, native.xconfigure);
        return false;
    case ClientMessage:
        event.kind = DisplayEvent::Close;
        return static_cast<Atom>(native.xclient.data.l[0]) == deleteWindow_;
    }
    return false;
}

} // namespace platform
