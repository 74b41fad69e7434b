// What the platform's own controls, menus and dialogs need in addition to the public window calls.
#pragma once

#include "platform/window/Window.h"

#include <functional>
#include <memory>

class Region;

namespace platform {

// The state and the window procedure of one window of a system class. It is deleted after the window has been
// destroyed, but not before all calls of OnMessage have returned.
class PLATFORM_API WindowObject {
public:
    virtual ~WindowObject() = default;
    // The window procedure. An override passes the messages that it doesn't handle to its base class. This
    // one passes all of them to DefWindowProcA.
    virtual LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam);
    // Called for a top-level window before `target`, which is this window or one inside it, gets WM_KEYDOWN
    // from DispatchMessageA. If the function returns true, `target` doesn't get the message.
    virtual bool PreprocessKey(HWND target, int key);

protected:
    HWND window_ = nullptr;

private:
    friend void SetWindowObject(HWND window, std::unique_ptr<WindowObject> object);
};

struct SystemClass {
    const char* name; // not case-sensitive
    UINT style = 0;   // CS_...
    // Makes the top-level windows of the class popups, such as menus, drop-down lists and tooltips. They have
    // no frame and are above all other windows. The window manager doesn't move them, and they don't become
    // active, so the focus stays where it is.
    bool popup = false;
    // Creates the object of a new window, before WM_NCCREATE. If this is null, the code that creates the
    // window must call SetWindowObject afterwards.
    std::unique_ptr<WindowObject> (*create)() = nullptr;
    int background = -1; // the COLOR_... value that WM_ERASEBKGND fills the window with, or -1
};

// Create one static object for each class:
//     const platform::SystemClassRegistration button({.name = "Button", .create = ...});
struct PLATFORM_API SystemClassRegistration {
    explicit SystemClassRegistration(const SystemClass& systemClass);
};

// Returns null if the window isn't of a system class.
PLATFORM_API WindowObject* GetWindowObject(HWND window);
// Must be called only once for a window.
void SetWindowObject(HWND window, std::unique_ptr<WindowObject> object);

// Sets the colour just inside the edge of a WS_EX_CLIENTEDGE window, which is white by default.
void SetEdgeFill(HWND window, COLORREF color);

// Makes only `region` of a top-level window visible (in the window's coordinates), or all of it if `region`
// is empty. Returns false if the display supports only rectangular windows.
PLATFORM_API bool SetWindowRgn(HWND window, const Region& region);

// Tells input methods where the user is typing. `at` is the lower end of the caret, in client coordinates.
void PlaceCaret(HWND window, POINT at);

// Disables the owner of a modal dialog. When the dialog is destroyed, the owner becomes active in its place.
PLATFORM_API void DisableOwner(HWND window);

// Reads and dispatches messages until `done` returns true. Each message is first passed to `filter`, which
// returns true if it must not be dispatched. At WM_QUIT, RunModalLoop returns false, and leaves WM_QUIT in
// the queue to end the outer loop as well.
//
// While a menu is open, its popup has the capture. So `filter` gets all mouse messages of the program, and
// also the presses in other programs. It also gets the keys, which are sent to the focus window or, if there
// is none, to the active window.
PLATFORM_API bool RunModalLoop(const std::function<bool()>& done,
                               const std::function<bool(const MSG&)>& filter = {});

// The part of a monitor that menus, lists and dialogs may cover: all but the panels of the desktop. The
// monitor is the one at the point `screen`, or the nearest one.
PLATFORM_API RECT GetWorkArea(POINT screen);
// A rectangle of this size over the middle of `part`, but moved and reduced to fit into the work area there.
PLATFORM_API RECT CenterOver(const RECT& part, SIZE size);

// Whether the pointer is on the top-level window of `window`, and no other program covers it there.
PLATFORM_API bool IsUnderPointer(HWND window);

// In milliseconds. Timers and double clicks use the same clock.
PLATFORM_API uint64_t GetDisplayTime();

} // namespace platform
