// The screen, mouse and keyboard. Each top-level window is a native window. Its child windows usually aren't:
// only platform/window/ knows them.
//
// Coordinates are in the program's pixels and start at the corner of the main monitor. On a high-resolution
// screen, the display enlarges each pixel to several dots.
#pragma once

#include "platform/Rect.h"
#include "platform/drawing/WindowSurface.h"

#include <algorithm>
#include <array>
#include <chrono>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace platform {

struct DisplayEvent {
    enum Kind {
        Action,
        MouseMove,
        PointerCheck, // the pointer hasn't moved, but another window may now be under it
        MouseLeave,
        ButtonDown,
        ButtonUp,
        Wheel,
        KeyDown,
        KeyUp,
        Close,
        Exposed, // the part `place` of the window, in its own coordinates, must be presented again
        Placed,  // the user or the window manager has moved or resized the window
        Entered, // the window has got the keyboard
        Left,    // the window no longer has the keyboard
        Lost     // the connection to the display is lost, and the window with it
    };
    Kind kind = Action;
    HWND window = nullptr; // a top-level window; may be null if the position or the focus tells which one
    POINT screen{};
    int key = 0;        // a virtual key or mouse button; VK_SHIFT for both Shift keys, for example
    std::string text{}; // what the key types
    // Whether Shift, Control and Alt were held before the event, if known. Keys that are pressed or released
    // while another program has the keyboard are noticed only by this.
    std::optional<std::array<bool, 3>> modifiers{};
    // Whether the left, right and middle mouse buttons were held before the event, if known. If a press in
    // another program closes a menu, its release is noticed only by this.
    std::optional<std::array<bool, 3>> heldButtons{};
    int wheel = 0;
    RECT place{};
    std::function<void()> action{};
    uint64_t maxDelayMs = 0; // how long Entered or Left may be postponed: see Queue::HandleNativeFocus
};

// The properties of a top-level window that matter to the display.
struct NativeWindow {
    RECT place{};
    bool placed = false; // if false, the window manager chooses the position
    bool popup = false;  // a menu, for example: has no frame, is never active, and covers other windows
    bool framed = true;
    bool resizable = false;
    bool minimizable = false;
    bool maximizable = false;
    bool topmost = false;
    bool tool = false; // window managers usually give it a small frame and don't list it in the taskbar
    HWND owner = nullptr;
    std::string title;
    BYTE opacity = 255;
    Region shape; // the visible part, or empty if all of the window is visible

    friend bool operator==(const NativeWindow&, const NativeWindow&) = default;
};

struct Monitor {
    RECT place{};
    RECT work{}; // without the desktop's panels
};

// The position of a foreign window (see Display::CreateForeignWindow).
struct ForeignPlace {
    HWND topLevel = nullptr;
    RECT place{}; // relative to `topLevel`
    bool shown = false;

    friend bool operator==(const ForeignPlace&, const ForeignPlace&) = default;
};

// The caller of these functions must hold the lock that guards all windows (Locked in window/Desk.h).
class Display {
public:
    virtual ~Display() = default;

    virtual std::vector<Monitor> GetMonitors() = 0; // at least one; the main monitor comes first
    Monitor FindNearestMonitor(POINT screen) {
        const std::vector<Monitor> monitors = GetMonitors();
        const auto distance = [&](const Monitor& monitor) {
            const RECT& place = monitor.place;
            return std::max({place.left - screen.x, screen.x - place.right + 1, 0}) +
                   std::max({place.top - screen.y, screen.y - place.bottom + 1, 0});
        };
        return *std::ranges::min_element(monitors, {}, distance);
    }
    virtual uint64_t Now() { // milliseconds
        using namespace std::chrono;
        return static_cast<uint64_t>(
            duration_cast<milliseconds>(steady_clock::now().time_since_epoch()).count());
    }
    // On the headless display, the clock can jump to the given time, so that the caller needn't wait. A real
    // clock can't do this: the function then returns false.
    virtual bool TrySkipTo(uint64_t) { return false; }

    // Creates and shows the native window, or updates the one that is already shown.
    virtual void Show(HWND window, const NativeWindow& look) = 0;
    virtual void Hide(HWND window) = 0;
    virtual void Raise(HWND window) = 0;
    virtual void Restore(HWND) {} // shows the window again if the user has minimized it
    virtual void Activate(HWND window) = 0;
    // Sends all mouse events to this menu or other popup, even those over other programs. If another program
    // has put the popup's owner into its own window, that program's keys are sent here, too. Null ends this.
    virtual void GrabMouse(HWND window) = 0;
    // Tells input methods where to show unfinished text. The position is relative to the top-level window.
    virtual void PlaceCaret(HWND, POINT) {}
    virtual void Beep() {}
    // Null hides the pointer.
    virtual void SetCursor(const std::shared_ptr<const IconImage>& cursor) = 0;
    virtual void Present(HWND window, const PixelBuffer& buffer, const Region& changed) = 0;
    // Returns true while the window is minimized or on another workspace. When it appears again, the display
    // sends Exposed.
    virtual bool IsOutOfSight(HWND) { return false; }

    // A foreign window is a native window inside a top-level window, for code that draws by itself, such as a
    // hosted plug-in. The foreign window must continue to exist when Hide destroys the native window around
    // it. Returns 0 if the display doesn't support foreign windows.
    virtual uintptr_t CreateForeignWindow() { return 0; }
    virtual void PlaceForeignWindow(uintptr_t, const ForeignPlace&) {}
    virtual void DestroyForeignWindow(uintptr_t) {}
    virtual bool HasForeignWindowKeyboard() { return false; } // then none of our own windows is active
    virtual int GetDotsPerPixel() { return 1; }
    virtual bool HasShapes() { return true; } // if false, NativeWindow::shape has no effect

    virtual bool NextEvent(DisplayEvent& event) = 0;
    virtual int GetEventDescriptor() { return -1; } // for poll: becomes readable when events arrive
    virtual POINT GetPointerPosition() = 0;
    // Whether the pointer is on this window. Returns false also if another program's window covers it there,
    // or if it is on another virtual desktop.
    virtual bool IsUnderPointer(HWND) { return true; }
};

// Returns null if there is no connection to an X server.
std::unique_ptr<Display> OpenX11Display();
// Returns an in-memory display. Its clock runs in real time until headless::AdvanceClock is called.
std::unique_ptr<Display> OpenHeadlessDisplay();

} // namespace platform
