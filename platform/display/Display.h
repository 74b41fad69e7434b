// What the window layer needs of a screen with its mouse and keyboard. One top-level
// window is one native window; everything inside it is the window layer's own.
//
// All places are in the program's pixels, from the corner of the main monitor on. A dense
// screen has several dots for each of them; that is the display's own affair.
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
        Action, // run `action`
        MouseMove,
        Look,       // the pointer rests, but what is under it may have changed
        MouseLeave, // the pointer left all windows of the program
        ButtonDown,
        ButtonUp,
        Wheel,
        KeyDown,
        KeyUp,
        Close,
        Exposed, // `place` of it, in its own coordinates, must be shown again
        Placed,  // by the person or the window manager
        Entered, // the window has the keyboard
        Left,
        Lost // the window can't be seen any more, nor any other
    };
    Kind kind = Action;
    HWND window = nullptr; // the top-level window that it came to; null when only the place says it
    POINT screen{};
    int key = 0;      // virtual key, that of the mouse button included; left and right ones apart
    std::string text; // what the key types
    // Whether Shift, Control and Alt were down before it, where it knows. What happens to keys while
    // another program or the window manager has the keyboard is told by nothing else.
    std::optional<std::array<bool, 3>> modifiers;
    int wheel = 0;
    RECT place{};
    std::function<void()> action;
    uint64_t passingMs = 0; // Entered and Left: within this time newer news may void it
};

// What a top-level window is to the screen.
struct NativeWindow {
    RECT place{};
    bool placed = false; // else the window manager finds a place
    bool popup = false;  // no frame, no activation, above all others
    bool framed = true;
    bool resizable = false;
    bool minimizable = false;
    bool maximizable = false;
    bool topmost = false;
    bool tool = false; // a small frame, and no place among the programs' windows
    HWND owner = nullptr;
    std::string title;
    BYTE opacity = 255;
    Region shape; // what is to be seen of it; empty: all

    friend bool operator==(const NativeWindow&, const NativeWindow&) = default;
};

struct Monitor {
    RECT place{};
    RECT work{}; // without the panels of the desktop
};

// Where the display has a real window for other code within a top-level one.
struct ForeignPlace {
    HWND topLevel = nullptr;
    RECT place{}; // in it
    bool shown = false;

    friend bool operator==(const ForeignPlace&, const ForeignPlace&) = default;
};

// All calls are made under the desk's lock.
class Display {
public:
    virtual ~Display() = default;

    virtual std::vector<Monitor> Monitors() = 0; // the main one first; never none
    Monitor MonitorAt(POINT screen) {            // or the nearest one
        const std::vector<Monitor> monitors = Monitors();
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
    // Whether waiting until a time is of use; false after jumping there at once.
    virtual bool MustWaitUntil(uint64_t) { return true; }

    // Makes the window and shows it, or brings a shown one up to date.
    virtual void Show(HWND window, const NativeWindow& look) = 0;
    virtual void Hide(HWND window) = 0;
    virtual void Raise(HWND window) = 0;
    virtual void Activate(HWND window) = 0;
    // All mouse events of the screen go to this window; null ends it.
    virtual void Grab(HWND window) = 0;
    // Where text is written, in the top-level window: an input method composes it there.
    virtual void PlaceCaret(HWND, POINT) {}
    virtual void Beep() {}
    // Null hides the pointer.
    virtual void SetCursor(const std::shared_ptr<const IconImage>& cursor) = 0;
    virtual void Present(HWND window, const PixelBuffer& buffer, const Region& changed) = 0;

    // Real windows for code that draws by itself; 0 where there are none. They outlive the native
    // windows of the top-level ones that they lie in, which come and go as those are shown and hidden.
    virtual uintptr_t MakeForeign() { return 0; }
    virtual void PlaceForeign(uintptr_t, const ForeignPlace&) {}
    virtual void EndForeign(uintptr_t) {}
    virtual int Scale() { return 1; } // dots for each pixel
    virtual bool HasShapes() { return true; } // else all windows are rectangles

    virtual bool NextEvent(DisplayEvent& event) = 0;
    virtual int Descriptor() { return -1; } // readable when events may be there
    virtual POINT Pointer() = 0;
    // Not where another program covers the top-level window, or it is on another desktop.
    virtual bool IsUnderPointer(HWND) { return true; }
};

// Null when no X server can be reached.
std::unique_ptr<Display> OpenX11Display();
// A display in memory with the real time.
std::unique_ptr<Display> OpenHeadlessDisplay();

} // namespace platform
