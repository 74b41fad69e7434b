#include "platform/display/X11Display.h"
#include "platform/display/X11Keys.h"
#include "platform/window/Input.h"

namespace platform {
namespace {

int ButtonKey(unsigned button) {
    return button == Button1 ? VK_LBUTTON : button == Button3 ? VK_RBUTTON : VK_MBUTTON;
}

// One click makes some window managers take the keyboard away and bring it back.
constexpr uint64_t keyboardSettlesMs = 200;

// Where only a part of the last pixel can be seen, it is there all the same.
int PixelsFor(int dots, int scale) { return (dots + scale - 1) / scale; }

} // namespace

bool X11Display::NextEvent(DisplayEvent& event) {
    if (delayed_) {
        event = std::move(*delayed_);
        delayed_.reset();
        return true;
    }
    while (XPending(connection_) > 0) {
        XEvent native;
        XNextEvent(connection_, &native);
        event = {};
        if (inputMethod_->Takes(native)) continue;
        if ((native.type == ButtonPress || native.type == FocusOut) && EndComposition(event)) {
            if (DisplayEvent next; Convert(native, next)) delayed_ = std::move(next);
            return true;
        }
        if (Convert(native, event)) return true;
    }
    return false;
}

// Who clicks elsewhere has typed what the input method still holds.
bool X11Display::EndComposition(DisplayEvent& event) {
    const auto [window, text] = inputMethod_->EndComposition();
    if (text.empty()) return false;
    event.kind = DisplayEvent::KeyDown;
    event.window = FindHandle(window);
    event.key = VK_PROCESSKEY;
    event.text = text;
    return true;
}

std::array<bool, 3> X11Display::Modifiers(unsigned state) const {
    const unsigned alt =
        XkbKeysymToModifiers(connection_, XK_Alt_L) | XkbKeysymToModifiers(connection_, XK_Alt_R);
    return {(state & ShiftMask) != 0, (state & ControlMask) != 0, (state & alt) != 0};
}

bool X11Display::ConvertKey(XKeyEvent& native, DisplayEvent& event) {
    const bool down = native.type == KeyPress;
    event.kind = down ? DisplayEvent::KeyDown : DisplayEvent::KeyUp;
    event.screen = ToPixels(native.x_root, native.y_root, Find(event.window));
    if (native.keycode) event.modifiers = Modifiers(native.state); // text of an input method has none
    KeySym symbol;
    event.text = inputMethod_->Read(native, symbol);
    if (event.text == "\x7f") event.text.clear(); // Delete types nothing
    // Neither does a command, beyond the control characters of letters.
    if (native.keycode && native.state & ControlMask && !event.text.empty() && (event.text[0] & 0xE0))
        event.text.clear();
    event.key = VirtualKey(native, symbol);
    // Such text comes without a key.
    if (event.key == 0 && !event.text.empty()) event.key = VK_PROCESSKEY;
    return event.key != 0;
}

bool X11Display::ConvertPlace(const XConfigureEvent& native, DisplayEvent& event) {
    Native* window = Find(event.window);
    if (!window || window->look.popup || native.serial < window->lastPlacing) return false;
    int x = native.x, y = native.y;
    ::Window child;
    // Only the window manager's own message speaks of the screen.
    if (!native.send_event) XTranslateCoordinates(connection_, native.window, root_, 0, 0, &x, &y, &child);
    const POINT corner = ToPixels(x, y);
    const RECT place{corner.x, corner.y, corner.x + PixelsFor(native.width, scale_),
                     corner.y + PixelsFor(native.height, scale_)};
    window->remainder = {x - origin_.x - corner.x * scale_, y - origin_.y - corner.y * scale_};
    if (place == window->look.place) return false;
    window->look.place = place;
    window->look.placed = true;
    event.kind = DisplayEvent::Placed;
    event.place = place;
    return true;
}

bool X11Display::Convert(XEvent& native, DisplayEvent& event) {
    if (native.xany.window == root_) {
        if (native.type != PropertyNotify || native.xproperty.atom == workArea_) monitors_.clear();
        if (native.type != PropertyNotify) XRRUpdateConfiguration(&native); // the size that Xlib knows
        return false;
    }
    event.window = FindHandle(native.xany.window);
    if (native.type == MappingNotify) XRefreshKeyboardMapping(&native.xmapping);
    Native* window = Find(event.window);
    if (!window) return false;
    switch (native.type) {
    case MotionNotify: {
        // Of a run of moves the last one counts.
        XEvent next;
        while (XEventsQueued(connection_, QueuedAfterReading) > 0) {
            XPeekEvent(connection_, &next);
            if (next.type != MotionNotify || next.xmotion.window != native.xmotion.window) break;
            XNextEvent(connection_, &native);
        }
        event.kind = DisplayEvent::MouseMove;
        event.screen = ToPixels(native.xmotion.x_root, native.xmotion.y_root, window);
        event.modifiers = Modifiers(native.xmotion.state);
        return true;
    }
    case EnterNotify:
        event.kind = DisplayEvent::MouseMove;
        event.screen = ToPixels(native.xcrossing.x_root, native.xcrossing.y_root, window);
        event.modifiers = Modifiers(native.xcrossing.state);
        return native.xcrossing.mode != NotifyGrab;
    case LeaveNotify:
        event.kind = DisplayEvent::MouseLeave;
        event.screen = ToPixels(native.xcrossing.x_root, native.xcrossing.y_root, window);
        event.modifiers = Modifiers(native.xcrossing.state);
        return native.xcrossing.mode != NotifyGrab;
    case ButtonPress:
    case ButtonRelease: {
        const unsigned button = native.xbutton.button;
        event.screen = ToPixels(native.xbutton.x_root, native.xbutton.y_root, window);
        event.modifiers = Modifiers(native.xbutton.state);
        if (button <= Button3) {
            event.kind = native.type == ButtonPress ? DisplayEvent::ButtonDown : DisplayEvent::ButtonUp;
            event.key = ButtonKey(button);
            return true;
        }
        event.kind = DisplayEvent::Wheel;
        event.wheel = button == Button4 ? WHEEL_DELTA : -WHEEL_DELTA;
        return native.type == ButtonPress && button <= Button5;
    }
    case KeyPress:
    case KeyRelease:
        return ConvertKey(native.xkey, event);
    case FocusIn:
    case FocusOut: {
        const XFocusChangeEvent& focus = native.xfocus;
        if (focus.mode == NotifyGrab || focus.mode == NotifyUngrab || focus.detail == NotifyPointer)
            return false;
        inputMethod_->HaveKeyboard(window->id, native.type == FocusIn);
        // Where the keyboard has moved on since, the next event tells it.
        ::Window holder = 0;
        int whenGone;
        XGetInputFocus(connection_, &holder, &whenGone);
        const bool isHere = holder == focus.window;
        event.kind = isHere ? DisplayEvent::Entered : DisplayEvent::Left;
        event.passingMs = keyboardSettlesMs;
        if (isHere) {
            POINT pointer;
            event.modifiers = Modifiers(QueryPointer(pointer));
        }
        return isHere == (native.type == FocusIn);
    }
    case Expose:
        event.kind = DisplayEvent::Exposed;
        event.place = {FloorOf(native.xexpose.x, scale_), FloorOf(native.xexpose.y, scale_),
                       PixelsFor(native.xexpose.x + native.xexpose.width, scale_),
                       PixelsFor(native.xexpose.y + native.xexpose.height, scale_)};
        return true;
    case PropertyNotify:
        if (native.xproperty.atom == frameExtents_ && window->frame.empty()) KeepFrameOnScreen(event.window);
        return false;
    case MapNotify:
        window->mapped = true;
        // What a window manager hears before may be lost.
        KeepFrameOnScreen(event.window);
        NameAsOwner(event.window);
        return false;
    case ConfigureNotify:
        return ConvertPlace(native.xconfigure, event);
    case ClientMessage:
        event.kind = DisplayEvent::Close;
        return static_cast<Atom>(native.xclient.data.l[0]) == deleteWindow_;
    }
    return false;
}

} // namespace platform
