// The screen, mouse and keyboard of an X server: X11Display.cpp shows windows there, X11Events.cpp
// converts the server's events.
#pragma once

#include "platform/display/Display.h"
#include "platform/display/X11InputMethod.h"
#include "platform/display/Xlib.h"

#include <array>
#include <map>
#include <optional>

namespace platform {

inline int FloorOf(int number, int divisor) {
    return number >= 0 ? number / divisor : -((divisor - 1 - number) / divisor);
}

class X11Display final : public platform::Display {
public:
    X11Display(::Display* opened, const XVisualInfo& visual);
    ~X11Display() override;

    std::vector<Monitor> Monitors() override; // asked for all the time
    void Show(HWND window, const NativeWindow& look) override;
    void Hide(HWND window) override;
    void Raise(HWND window) override {
        if (const Native* native = Find(window)) XRaiseWindow(connection_, native->id);
    }
    void Activate(HWND window) override;
    void Grab(HWND window) override;
    void PlaceCaret(HWND window, POINT at) override;
    void Beep() override {
        XBell(connection_, 0);
        XFlush(connection_);
    }
    void SetCursor(const std::shared_ptr<const IconImage>& image) override;
    void Present(HWND window, const PixelBuffer& buffer, const Region& changed) override;

    uintptr_t MakeForeign() override;
    void PlaceForeign(uintptr_t id, const ForeignPlace& place) override;
    void EndForeign(uintptr_t id) override;
    int Scale() override { return scale_; }
    bool HasShapes() override;

    bool NextEvent(DisplayEvent& event) override;
    int Descriptor() override { return ConnectionNumber(connection_); }

    POINT Pointer() override;
    bool IsUnderPointer(HWND window) override;

private:
    struct Native {
        ::Window id = 0;
        NativeWindow look;
        GC graphics = nullptr;
        POINT remainder{};             // of the real place in dots, for one that isn't whole pixels
        std::vector<long> frame;       // _NET_FRAME_EXTENTS: left, right, top, bottom
        unsigned long lastPlacing = 0; // the request; older news of the place are void
        bool mapped = false;
    };

    // Dots of the X screen and pixels of the program.
    POINT ToPixels(int x, int y, const Native* over = nullptr) const {
        const POINT start = over ? over->remainder : POINT{};
        return {FloorOf(x - origin_.x - start.x, scale_), FloorOf(y - origin_.y - start.y, scale_)};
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

    Atom Intern(const char* name) { return XInternAtom(connection_, name, False); }
    Native* Find(HWND window) {
        const auto found = windows_.find(window);
        return found == windows_.end() ? nullptr : &found->second;
    }
    HWND FindHandle(::Window id) const {
        for (const auto& [handle, native] : windows_)
            if (native.id == id) return handle;
        return nullptr;
    }
    unsigned QueryPointer(POINT& point);
    bool EndComposition(DisplayEvent& event);
    void SetProperty(::Window id, const char* name, Atom type, int bits, const void* data, size_t count);
    std::vector<long> ReadNumbers(::Window id, const char* name, Atom type, long most);
    void AskWindowManager(::Window id, const char* message, const std::array<long, 4>& data);
    const std::vector<Monitor>& MonitorsInDots();
    RECT PlaceInDots(const Native& native, const NativeWindow& look);
    void Create(Native& native, const NativeWindow& look);
    void Describe(Native& native, const NativeWindow& look);
    void SetShape(::Window id, const Region& shape);
    std::array<bool, 3> Modifiers(unsigned state) const;
    bool HasKeyboardInside(::Window window);
    void KeepFrameOnScreen(HWND window);
    void NameAsOwner(HWND window);
    bool Convert(XEvent& native, DisplayEvent& event);
    bool ConvertKey(XKeyEvent& native, DisplayEvent& event);
    bool ConvertPlace(const XConfigureEvent& native, DisplayEvent& event);

    ::Display* const connection_;
    const ::Window root_;
    const XVisualInfo visualInfo_;
    Colormap colormap_ = 0;
    std::optional<X11InputMethod> inputMethod_;
    std::optional<DisplayEvent> delayed_; // until the text before it has arrived
    Atom deleteWindow_ = 0, frameExtents_ = 0, workArea_ = 0;
    std::vector<Monitor> monitors_; // until they change
    POINT origin_{};                // the corner of the main monitor, in dots
    int scale_ = 1;                 // dots for each pixel
    ::Cursor cursor_ = 0;
    std::map<HWND, Native> windows_;
    std::map<::Window, HWND> foreign_; // and the top-level windows that they are in now
};

} // namespace platform
