// What the system's own controls, menus and dialogs are built with, on top of
// the window calls. Not for users of the platform.
#pragma once

#include "platform/window/Window.h"

#include <functional>
#include <memory>

class Region;

namespace platform {

// What stands behind one window of a system class; deleted when the window's last message
// has returned after WM_NCDESTROY.
class PLATFORM_API WindowObject {
public:
    virtual ~WindowObject() = default;
    // The window procedure. A derived class passes on to its base what it doesn't handle; here that
    // goes to DefWindowProcA.
    virtual LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam);
    // Top-level windows see the keys that go down in them first, whoever runs the message loop. True:
    // `target` doesn't hear of it.
    virtual bool TakesKey(HWND target, int key);

protected:
    HWND window_ = nullptr; // from the first message on

private:
    friend void SetWindowObject(HWND window, std::unique_ptr<WindowObject> object);
};

struct SystemClass {
    const char* name; // found without regard to case
    UINT style = 0;   // CS_...
    // Top-level windows of the class are popups (menus, drop-down lists, tooltips):
    // without frame, above all others, placed by the program alone, and never
    // active: the focus stays where it is while they show.
    bool popup = false;
    // The object of a new window, before its WM_NCCREATE. Null: whoever makes a window sets its object.
    std::unique_ptr<WindowObject> (*create)() = nullptr;
    int background = -1; // a COLOR_... number for WM_ERASEBKGND, -1 for none
};

// Make one static object for each class:
//     const platform::SystemClassRegistration button({.name = "Button", .create = ...});
struct PLATFORM_API SystemClassRegistration {
    explicit SystemClassRegistration(const SystemClass& systemClass);
};

// The object behind a window of a system class; null for any other window.
PLATFORM_API WindowObject* GetWindowObject(HWND window);
void SetWindowObject(HWND window, std::unique_ptr<WindowObject> object); // once for each

// The colour just inside the edge of a WS_EX_CLIENTEDGE window; white at first.
void SetEdgeFill(HWND window, COLORREF color);

// What is to be seen of a top-level window, in its own coordinates; an empty region stands for all.
// False where the display knows only rectangles.
PLATFORM_API bool SetWindowRgn(HWND window, const Region& region);

// Tells input methods where a control writes, the lower end of its caret in client coordinates.
void PlaceCaret(HWND window, POINT at);

// True for children of children, too.
bool IsChild(HWND ancestor, HWND window);

// Keeps the person from the owner of a window until that goes. The owner then becomes active in its place.
PLATFORM_API void DisableOwner(HWND window);

// Takes out and dispatches messages until `done` answers true. `filter` sees each
// message before it is dispatched and answers true to keep it from its window.
// Ends early at WM_QUIT, which stays in the queue for the outer loop: then false.
//
// A menu sets the capture to its popup: all mouse messages of the program then come
// to that window, a press in another program too, and with no focus window keys come
// to the active window; the filter sees all of them.
PLATFORM_API bool RunModalLoop(const std::function<bool()>& done,
                               const std::function<bool(const MSG&)>& filter = {});

// Of the monitor that a point of the screen lies on, or of the nearest one, the part that
// menus, lists and dialogs may cover: all but the panels of the desktop.
PLATFORM_API RECT GetWorkArea(POINT screen);
// Where something of a size lies over the middle of a part of the screen, whole on the monitor there.
PLATFORM_API RECT PlaceOver(const RECT& part, SIZE size);

// Whether the screen shows, where the pointer is, the top-level window that this one is in.
PLATFORM_API bool IsUnderPointer(HWND window);

// Milliseconds, of the clock that timers and double clicks follow.
PLATFORM_API uint64_t GetDisplayTime();

} // namespace platform
