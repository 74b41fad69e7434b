// How boxes get the keyboard. A box has no frame and covers a part of its owner, for example while the user
// types a value. Window managers ignore it, so its owner keeps the server's keyboard and passes the keys on.
//
// If another program has put the owner into its own window, that program has the keyboard. The box then
// borrows its keys: they are grabbed from that program's window, and returned when the box closes. Menus do
// the same.
#include "platform/display/X11Display.h"

#include <utility>

namespace platform {

// Keyboard events name the owner of a box as their window, and borrowed keys the window that lends them. This
// function changes the event's window to the box. Without a box, for example while a menu has borrowed the
// keys, the owner gets them.
void X11Display::PassKeyboardEventToBox(XEvent& native) {
    const bool isKey = native.type == KeyPress || native.type == KeyRelease;
    if (!isKey && native.type != FocusIn && native.type != FocusOut) return;
    for (const auto& [handle, owner] : windows_) {
        const bool isBorrowedKey = isKey && native.xany.window == owner.keyLender;
        if (native.xany.window != owner.id && !isBorrowedKey) continue;
        const Native* const box = Find(owner.activeBox);
        native.xany.window = box ? box->id : owner.id;
        return;
    }
}

// The owner keeps the X server's keyboard, so the server reports no change. Therefore, this function tells
// the input method, and reports that the box has got the keyboard.
void X11Display::SetActiveBox(Native& owner, HWND box) {
    if (box == owner.activeBox) return;
    // Without a box, the owner itself receives the keys.
    const auto getReceiver = [&](HWND activeBox) {
        const Native* active = Find(activeBox);
        return active ? active->id : owner.id;
    };
    const ::Window receiverBefore = getReceiver(owner.activeBox);
    ReturnKeys(owner); // before the change, because it needs the previous box
    owner.activeBox = box;
    const bool hasKeyboard = inputMethod_->MoveKeyboard(receiverBefore, getReceiver(box));
    if (!box) return;
    BorrowKeys(owner); // after the change, because it needs the new box
    if (hasKeyboard) Report(DisplayEvent::Entered, box);
}

// Returns the window itself if it has no frame.
::Window X11Display::GetOutermostFrame(::Window window) {
    ::Window outermost = window;
    for (::Window at = GetParent(window); at != None && at != root_; at = GetParent(at))
        outermost = at;
    return outermost;
}

// If Alt were grabbed as well, the window manager wouldn't notice Alt+Tab.
void X11Display::GrabKeysExceptModifiers(::Window window) {
    int first = 0, last = 0;
    XDisplayKeycodes(connection_, &first, &last);
    for (int key = first; key <= last; ++key) {
        const bool isModifier =
            IsModifierKey(XkbKeycodeToKeysym(connection_, static_cast<KeyCode>(key), 0, 0));
        constexpr Bool reportsToOwnWindows = False;
        if (!isModifier)
            XGrabKey(connection_, key, AnyModifier, window, reportsToOwnWindows, GrabModeAsync,
                     GrabModeAsync);
    }
}

// If another program has put the owner of a box or menu into its own window, the window manager gives the
// keyboard only to that program. So the box or menu gets the program's keys until it closes. It can't take
// the keyboard itself: in GNOME, neither program would then get any keys.
void X11Display::BorrowKeys(Native& owner) {
    const ::Window program = FindProgramAround(owner);
    if (program == None) return;
    if (const Native* box = Find(owner.activeBox)) inputMethod_->SetHasKeyboard(box->id, true);
    // The keys are borrowed from the program's frame, if it has one: KDE would otherwise believe that the
    // program has lost the keyboard. KDE puts two frames around a program, and moves only the outer one,
    // whose events HandleFrameMove needs.
    owner.keyLender = GetOutermostFrame(program);
    GrabKeysExceptModifiers(owner.keyLender);
    // ReturnKeysIfDue and HandleFrameMove need these events.
    XSelectInput(connection_, owner.keyLender, StructureNotifyMask | FocusChangeMask);
}

// Raw events report a click or a touch anywhere on the screen without taking it away from another program.
void X11Display::SelectRawClicks() {
    // Without the extension, XIQueryVersion would print an error.
    int firstRequest, firstEvent, firstError;
    if (!XQueryExtension(connection_, "XInputExtension", &firstRequest, &firstEvent, &firstError)) return;
    int major = 2, minor = 2;
    if (XIQueryVersion(connection_, &major, &minor) != Success) return;
    unsigned char types[XIMaskLen(XI_RawTouchBegin)] = {};
    XISetMask(types, XI_RawButtonPress);
    XISetMask(types, XI_RawTouchBegin);
    XIEventMask mask{XIAllMasterDevices, sizeof types, types};
    XISelectEvents(connection_, root_, &mask, 1);
}

// Returns true if the user has clicked or touched anything on the screen. The wheel doesn't count.
bool X11Display::IsRawClick(XEvent& native) {
    if (native.type != GenericEvent || !XGetEventData(connection_, &native.xcookie)) return false;
    const auto& click = *static_cast<const XIRawEvent*>(native.xcookie.data);
    const bool isWheel = click.evtype == XI_RawButtonPress && click.detail > Button3;
    XFreeEventData(connection_, &native.xcookie);
    return !isWheel;
}

void X11Display::ReturnKeys(Native& owner) {
    if (owner.keyLender == None) return;
    const ::Window lender = std::exchange(owner.keyLender, None);
    if (const Native* box = Find(owner.activeBox)) inputMethod_->SetHasKeyboard(box->id, false);
    XUngrabKey(connection_, AnyKey, AnyModifier, lender);
    XUngrabKeyboard(connection_, CurrentTime); // otherwise, the next key would be lost if one is still held
    XFlush(connection_);
}

// Takes the keyboard from the box or menu, which then closes, when the user turns to another program, or when
// the other program or the owner has been hidden. `isClick` is true for the events of IsRawClick.
void X11Display::ReturnKeysIfDue(const XEvent& native, bool isClick) {
    const ::Window subject = native.xany.window;
    for (auto& [handle, owner] : windows_) {
        const ::Window lender = owner.keyLender;
        if (lender == None) continue;
        // A menu gets this click, too, and closes by itself.
        const bool isClickInLender =
            isClick && owner.activeBox && IsUnderPointer(lender) && !IsUnderPointer(owner.id);
        const bool hasLenderLostKeyboard =
            native.type == FocusOut && subject == lender && !HasKeyboardInside(lender);
        const bool isHidden = native.type == UnmapNotify &&
                              (subject == owner.id || subject == owner.parent || subject == lender);
        if (!isClickInLender && !hasLenderLostKeyboard && !isHidden) continue;
        EndComposition();
        ReturnKeys(owner);
        // After a menu has closed, our program may have no active window, and would then ignore its keys.
        wasClickedLast_ = false;
        UpdateWantedKeys(owner);
        // Closes the box or menu. Without a box, the window is null, which means that the whole program has
        // lost the keyboard.
        Report(DisplayEvent::Left, owner.activeBox);
    }
}

// If another program has put `window` into its own and has the keyboard, the server sends keys to the window
// under the pointer, unless that window doesn't want them. But the keyboard belongs to the program that was
// clicked last.
void X11Display::UpdateWantedKeys(const Native& window) {
    if (window.mayBeInsideAnotherProgram)
        inputMethod_->SelectKeys(window.id, wasClickedLast_ || window.hasKeyboard);
}

// If a window moves, a box over it would stay behind. So the window becomes active, as if the user had
// clicked it, and the box closes.
void X11Display::CloseBoxOver(HWND handle) {
    Native& owner = windows_[handle];
    if (!owner.activeBox) return;
    const bool hasKeyboard = owner.keyLender != None || HasKeyboardInside(owner.id);
    if (!hasKeyboard) return; // then the box closes anyway
    EndComposition();
    SetActiveBox(owner, nullptr);
    Report(DisplayEvent::Entered, handle);
}

} // namespace platform
