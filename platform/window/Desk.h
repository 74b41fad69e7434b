// The desk: all windows of the process and the message queues of its threads.
//
// A single lock guards it. Each call of the platform holds the lock from its start to its end, and releases
// it (Unlocked) only for callbacks, such as window procedures, and while the thread waits. So the code needs
// no other locks. But after each message that it has sent, it must check whether its windows still exist.
#pragma once

#include "platform/Rect.h"
#include "platform/controls/Theme.h"
#include "platform/display/Display.h"
#include "platform/window/Painting.h"
#include "platform/window/ScrollBars.h"
#include "platform/window/SystemClass.h"

#include <map>
#include <optional>
#include <string>
#include <unordered_map>
#include <utility>
#include <vector>

namespace platform {

constexpr int scrollBarSize = 16;

class Locked {
public:
    Locked();
    ~Locked();
    Locked(const Locked&) = delete;
};
// Releases the lock, however often this thread holds it, and takes it back in the destructor.
class Unlocked {
public:
    Unlocked();
    ~Unlocked();
    Unlocked(const Unlocked&) = delete;

private:
    int depth_;
};

class Queue;
struct Window;
using WindowRef = std::shared_ptr<Window>;

struct WindowClass {
    UINT style = 0;
    WNDPROC procedure = nullptr;
    size_t extraBytes = 0;
    HBRUSH background = nullptr;
    HCURSOR cursor = nullptr;
    std::optional<SystemClass> system;
    int windowCount = 0;
};

struct ScrollBar {
    int minimum = 0, maximum = 100, page = 0, position = 0;
    int thumbPosition = 0; // may differ from `position` while the user drags the thumb
    bool isDragged = false;
};

struct Window : std::enable_shared_from_this<Window> {
    HWND handle = nullptr;
    Queue* queue = nullptr; // of the thread that created the window
    std::shared_ptr<WindowClass> windowClass;
    std::unique_ptr<WindowObject> object; // only for windows of a system class

    WNDPROC procedure = nullptr;
    DWORD style = 0, exStyle = 0;
    LONG_PTR userData = 0, id = 0;
    std::vector<LONG_PTR> extra;
    std::string text;
    std::map<std::string, HANDLE> properties;
    HWND owner = nullptr;

    WindowRef parent;                // null for a top-level window
    std::vector<WindowRef> children; // the topmost first
    RECT rect{};                     // in the parent's client coordinates; if there is none, on the screen
    ScrollBar bars[2];               // indexed by SB_HORZ and SB_VERT
    bool isResizingForBars = false;

    Region update; // the part of the client area that must be painted, in client coordinates
    bool needsErase = false, frameInvalid = false;
    COLORREF edgeFill = theme::paper; // the colour between the edge line and the client area
    bool destroying = false;
    bool wasSentDestroy = false;

    // These members are used only in top-level windows.
    std::shared_ptr<PixelBuffer> buffer;
    Region dirty;        // painted but not yet passed to the display, in pixels of `buffer`
    bool placed = false; // if false, the window manager chooses the position
    BYTE opacity = 255;
    Region shape;             // the visible part, or empty if all of the window is visible
    HWND lastPopup = nullptr; // the last active window that this window owns, directly or indirectly
    bool disablesOwner = false;
    HWND lastFocus = nullptr; // had the focus last, and gets it back when this window becomes active again

    bool Is(DWORD bits) const { return (style & bits) != 0; }
    bool IsPopup() const { return windowClass->system && windowClass->system->popup; }
};

// A device context that draws into a window.
struct Context {
    HWND window;
    bool isForFrame = false;       // draws the frame instead of the client area
    std::optional<Region> limit{}; // after BeginPaint: the part that must be painted, in client coordinates
};

// A native window that a hosted plug-in draws into.
struct ForeignWindow {
    uintptr_t id = 0;
    ForeignPlace place;
};

struct Desk {
    Display& GetDisplay(); // opens the display at the first call

    std::unique_ptr<Display> display;
    std::vector<Queue*> queues;
    std::unordered_map<HWND, WindowRef> windows;
    std::vector<WindowRef> topLevels; // the topmost first
    std::map<std::string, std::shared_ptr<WindowClass>> classes;
    std::unordered_map<HDC, Context> contexts;
    std::map<HWND, ForeignWindow> foreign; // each covers the client area of the window that is its key
    HCURSOR cursor = nullptr;
    POINT pointer{}; // the last known position of the mouse pointer on the screen

    WindowRef Find(HWND handle) const; // returns null if `handle` is null or the window has been destroyed
    void Add(const WindowRef& window); // gives it a handle that no window has had before
};
Desk& TheDesk();
// Returns null if the window has been destroyed. Its WindowObject isn't deleted as long as the result exists.
WindowRef KeepAlive(HWND handle);

// ---- geometry

struct Insets {
    int left = 0, top = 0, right = 0, bottom = 0;

    bool Any() const { return left || top || right || bottom; }
};
Insets FrameInsets(const Window& window); // the distance between the window's edges and its client area
SIZE ClientSize(const Window& window);
RECT ClientArea(const Window& window);    // in client coordinates, so it begins at (0, 0)
POINT ClientOrigin(const Window& window); // on the screen
RECT ClientOnScreen(const Window& window);
RECT ScreenRect(const Window& window);
Window& TopLevelOf(Window& window);
bool IsInside(const Window* ancestor, const Window* window); // true also if they are the same window
bool IsShown(const Window& window);                          // false also if one of its parents is hidden
std::vector<WindowRef>& Siblings(Window& window);            // including the window itself

// ---- messages

// Returns 0 without sending anything if `window` is null or has been destroyed, so callers needn't check this
// before they send another message.
LRESULT Send(const WindowRef& window, UINT message, WPARAM wParam = 0, LPARAM lParam = 0);
inline LPARAM ToParam(HWND window) { return reinterpret_cast<LPARAM>(window); }
inline WPARAM ToWParam(HWND window) { return reinterpret_cast<WPARAM>(window); }

// ---- painting

// Invalidates a part of the window's client area, and the child windows in it.
void InvalidateTree(Window& window, const Region& area, bool erase = true);
void InvalidateWhole(Window& window); // including its frame
// Adjusts device contexts and foreign windows. Must be called after windows have moved, appeared or vanished.
void UpdateContexts();
void UpdateForeignWindows();
// Shows everything that has been painted since the last call.
void Present();
void SendFramePaint(const WindowRef& window); // does nothing if the frame is valid
void ResizeBuffer(Window& topLevel);
// If `filter` isn't null, only that window and the windows in it are searched.
WindowRef FindWindowToPaint(const Queue& queue, HWND filter);
HDC OpenContext(const Context& context);
void CloseContext(HDC dc);

// ---- state shared by several calls

// Shows, changes or hides the native window, so that it agrees with `topLevel`. Ignores child windows.
void UpdateNativeWindow(Window& topLevel);
// Makes the window active and requests the keyboard for it. `how` is the WA_... value for WM_ACTIVATE.
// Returns whether the window is active afterwards.
bool Activate(const WindowRef& topLevel, WORD how);
void OnNativeFocusGained(const WindowRef& topLevel); // the display has given it the keyboard
void RestoreFocus(const WindowRef& topLevel);        // to the child window that had it last
void Deactivate(Queue& queue);                       // leaves the thread without an active window
// Undoes DisableOwner, unless another modal dialog of the same owner is still open.
void EnableOwner(const WindowRef& window);
// Called before the window is hidden or destroyed. If it is active, another one becomes active, if possible.
void ReleaseFocusAndCapture(const WindowRef& window);
// Returns the window that had the focus before, or null if `window` can't have it. A null `window` leaves the
// thread without focus.
HWND ChangeFocus(const WindowRef& window);
void ChangeRect(const WindowRef& window, const RECT& rect, bool redraw);
// Returns whether `owner` owns the window, directly or indirectly, or is the window itself.
bool IsOwnedBy(const Window& window, const Window& owner);
void SendMove(const WindowRef& window);
void SendSize(const WindowRef& window);
void BringToTop(const WindowRef& topLevel);      // together with the windows that it owns
void MoveToTopOfList(const WindowRef& topLevel); // like BringToTop, but the display isn't asked to do it
void FreeWindow(const WindowRef& window);        // without sending messages
std::string ClassKey(const char* name);          // the same for names that differ only in case

void PaintFrame(Window& window, HDC dc);                    // paints the edge and the scroll bars
LRESULT FindWindowPart(const Window& window, POINT screen); // returns an HT... code
void TrackScrollBar(const WindowRef& window, int bar, POINT screen);

} // namespace platform
