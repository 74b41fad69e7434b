// X11Display.cpp shows the windows on an X server, and X11Events.cpp converts the server's events.
// X11Boxes.cpp gives the keyboard to boxes, in which the user types values.
//
// Today, the server is usually Xwayland, and a Wayland desktop such as KDE, GNOME or Weston manages the
// windows. Try every change to the keyboard or to the places of windows in several desktops, because they
// differ:
// - Wayland desktops give the keyboard only to windows that they manage. X11 window managers let any window
//   take it, but some don't take it back when the user changes to another program.
// - To move a window, some desktops move only the frame around it. Most of them then tell the window its new
//   place, but Weston doesn't.
// - Some put a new window into a frame in the corner of the screen, and then move the frame. A place that the
//   program reads in the meantime is wrong.
#pragma once

#include "platform/display/Display.h"
#include "platform/display/X11InputMethod.h"
#include "platform/display/Xlib.h"

#include <array>
#include <deque>
#include <map>
#include <optional>

namespace platform {

inline int FloorDivide(int number, int divisor) {
    return number >= 0 ? number / divisor : -((divisor - 1 - number) / divisor);
}

class X11Display final : public platform::Display {
public:
    X11Display(::Display* opened, const XVisualInfo& visual);
    ~X11Display() override;

    std::vector<Monitor> GetMonitors() override;
    void Show(HWND window, const NativeWindow& look) override;
    void Hide(HWND window) override;
    void Raise(HWND window) override {
        if (const Native* native = Find(window)) XRaiseWindow(connection_, native->id);
    }
    void Restore(HWND window) override {
        // The window manager has unmapped the window, and restores it if the program wants to map it again.
        if (const Native* native = Find(window); native && native->isOutOfSight)
            XMapWindow(connection_, native->id);
    }
    void Activate(HWND window) override;
    void GrabMouse(HWND window) override;
    void PlaceCaret(HWND window, POINT at) override;
    void Beep() override {
        XBell(connection_, 0);
        XFlush(connection_);
    }
    void SetCursor(const std::shared_ptr<const IconImage>& image) override;
    void Present(HWND window, const PixelBuffer& buffer, const Region& changed) override;
    bool IsOutOfSight(HWND window) override {
        const Native* native = Find(window);
        return native && native->isOutOfSight;
    }

    uintptr_t CreateForeignWindow() override;
    void PlaceForeignWindow(uintptr_t id, const ForeignPlace& place) override;
    void DestroyForeignWindow(uintptr_t id) override;
    bool HasForeignWindowKeyboard() override {
        return std::ranges::any_of(foreignWindows_,
                                   [this](const auto& foreign) { return HasKeyboardInside(foreign.first); });
    }
    int GetDotsPerPixel() override { return scale_; }
    bool HasShapes() override;

    bool NextEvent(DisplayEvent& event) override;
    int GetEventDescriptor() override { return ConnectionNumber(connection_); }

    POINT GetPointerPosition() override;
    bool IsUnderPointer(HWND window) override {
        const Native* native = Find(window);
        return native && IsUnderPointer(native->id);
    }

private:
    struct Native {
        ::Window id = 0;
        NativeWindow look;
        // Has no frame and covers a part of its owner, for example while a value is typed. Window managers
        // ignore boxes, so the owner keeps the server's keyboard.
        bool isBox = false;
        // The active box over this window, if any. NextEvent passes on the events that this window receives
        // about the keyboard as if the box had received them.
        HWND activeBox = nullptr;
        // While activeBox or a menu gets another program's keys, this is that program's window or its outer
        // frame: see BorrowKeys.
        ::Window keyLender = 0;
        GC graphics = nullptr;
        // `look.place` contains whole pixels, but the user can move a window by single dots. This is the
        // difference, in dots.
        POINT remainder{};
        std::vector<long> frame;           // _NET_FRAME_EXTENTS: left, right, top, bottom
        unsigned long lastMoveRequest = 0; // its serial number; older events about the position are ignored
        bool isMapped = false;
        ::Window parent = 0; // the frame that the window manager has put around the window, if any
        // True if the window got a new parent after it had appeared: window managers usually add their frame
        // before.
        bool mayBeInsideAnotherProgram = false;
        bool hasKeyboard = false; // the server's keyboard, which a box leaves to its owner
        bool isOutOfSight = false;
    };

    // The X server counts in dots, the program in pixels, which may be larger. If a window is given, the
    // result takes account of its `remainder`.
    POINT ToPixels(int x, int y, const Native* window = nullptr) const {
        const POINT start = window ? window->remainder : POINT{};
        return {FloorDivide(x - origin_.x - start.x, scale_), FloorDivide(y - origin_.y - start.y, scale_)};
    }
    RECT ToPixels(const RECT& dots) const {
        const POINT first = ToPixels(dots.left, dots.top), last = ToPixels(dots.right, dots.bottom);
        return {first.x, first.y, last.x, last.y};
    }
    RECT ToDots(const RECT& pixels) const {
        return Moved(
            {pixels.left * scale_, pixels.top * scale_, pixels.right * scale_, pixels.bottom * scale_},
            origin_.x, origin_.y);
    }

    Atom GetAtom(const char* name) { return XInternAtom(connection_, name, False); }
    Native* Find(HWND window) {
        const auto found = windows_.find(window);
        return found == windows_.end() ? nullptr : &found->second;
    }
    HWND FindHandle(::Window id) const {
        for (const auto& [handle, native] : windows_)
            if (native.id == id) return handle;
        return nullptr;
    }
    // Returns the window that has the server's keyboard while `window` is active: for a box, its owner.
    HWND GetKeyboardHolder(HWND window) {
        const Native* native = Find(window);
        return native && native->isBox ? GetKeyboardHolder(native->look.owner) : window;
    }
    unsigned QueryPointer(POINT& point);
    bool IsUnderPointer(::Window window);
    void EndComposition();
    void SetProperty(::Window id, const char* name, Atom type, int bits, const void* data, size_t count);
    std::vector<long> ReadNumberProperty(::Window id, const char* name, Atom type, long maxCount);
    void AskWindowManager(::Window id, const char* message, const std::array<long, 4>& data);
    const std::vector<Monitor>& GetMonitorsInDots();
    RECT GetPlaceInDots(const Native& native, const NativeWindow& look);
    void Create(Native& native, const NativeWindow& look);
    void SetFrameHints(::Window id, const NativeWindow& look);
    void NameProgram(::Window id);
    void UpdateProperties(Native& native, const NativeWindow& look);
    void SetTopmost(::Window id, bool topmost);
    void RequestPlace(Native& native, const NativeWindow& look);
    void SetShape(::Window id, const Region& shape);
    std::array<bool, 3> GetModifiers(unsigned state) const;
    ::Window GetParent(::Window window);
    bool HasKeyboardInside(::Window window);
    std::optional<long> ReadManagerState(::Window window);
    ::Window FindProgramAround(const Native& window);
    ::Window GetManagedWindow(const Native& window);
    bool IsInsideAnotherProgram(const Native& window);
    void SetActiveBox(Native& owner, HWND box);
    ::Window GetOutermostFrame(::Window window);
    void GrabKeysExceptModifiers(::Window window);
    void BorrowKeys(Native& owner);
    void ReturnKeys(Native& owner);
    void ReturnKeysIfDue(const XEvent& native, bool isClick);
    void SelectRawClicks();
    bool IsRawClick(XEvent& native);
    void UpdateWantedKeys(const Native& window);
    void PassKeyboardEventToBox(XEvent& native);
    void KeepFrameOnScreen(HWND window);
    void SetOwnerHints(HWND window);
    void TakeOutForeignWindows(HWND topLevel);
    void UpdateSight(const XEvent& native);
    DisplayEvent& Report(DisplayEvent::Kind kind, HWND window) {
        DisplayEvent& event = converted_.emplace_back();
        event.kind = kind;
        event.window = window;
        return event;
    }
    bool Convert(XEvent& native, DisplayEvent& event);
    template <class MouseEvent>
    void ReadPointer(const MouseEvent& native, DisplayEvent& event); // the position and what is held
    bool ConvertKey(XKeyEvent& native, DisplayEvent& event);
    // Only the program itself moves popups. Events from before its last request to move a window are
    // outdated.
    static bool MayHaveMoved(const Native& window, unsigned long serial) {
        return !window.look.popup && serial >= window.lastMoveRequest;
    }
    void HandleMoveOrResize(HWND handle, const XConfigureEvent& native);
    void ChangePlace(HWND handle, POINT dots, SIZE size);
    template <class MouseEvent>
    void NoticeMove(const MouseEvent& native);
    void CloseBoxOver(HWND handle);
    void HandleFrameMove(::Window frame);

    ::Display* const connection_;
    const ::Window root_;
    const XVisualInfo visualInfo_;
    Colormap colormap_ = 0;
    std::optional<X11InputMethod> inputMethod_;
    // Events for NextEvent to return. A native event may lead to several: a click, for example, also ends the
    // composition of text in the input method, and that text comes first.
    std::deque<DisplayEvent> converted_;
    Atom deleteWindow_ = 0, frameExtents_ = 0, workArea_ = 0;
    std::vector<Monitor> cachedMonitors_; // in dots
    POINT origin_{};                      // the corner of the main monitor, in dots
    int scale_ = 1;                       // dots per pixel
    ::Cursor cursor_ = 0;
    std::map<HWND, Native> windows_;
    // Whether the user has last clicked one of `windows_`, not another program. Clicks in other programs are
    // only noticed after SelectRawClicks, which is called when another program may have taken a window.
    bool wasClickedLast_ = false;
    std::map<::Window, HWND> foreignWindows_; // with the top-level window that contains each of them, or null
};

} // namespace platform
