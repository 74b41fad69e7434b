// The one place that knows all windows, threads and their queues.
//
// A single lock guards it. Each call of the platform holds the lock from its start
// to its end and lets go of it (Unlocked) only while a window procedure runs or a
// thread waits: the code in between needs no further thought about threads, but
// after every message it sent it must look again at what is still there.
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
    int windows = 0;
};

struct ScrollBar {
    int minimum = 0, maximum = 100, page = 0, position = 0;
    int track = 0; // where the thumb is drawn
    bool dragged = false;
};

struct Window : std::enable_shared_from_this<Window> {
    HWND handle = nullptr;
    Queue* queue = nullptr; // of the thread that made it
    std::shared_ptr<WindowClass> windowClass;
    std::unique_ptr<WindowObject> object; // of a system class

    WNDPROC procedure = nullptr;
    DWORD style = 0, exStyle = 0;
    LONG_PTR userData = 0, id = 0;
    std::vector<LONG_PTR> extra;
    std::string text;
    std::map<std::string, HANDLE> properties;
    HWND owner = nullptr;

    WindowRef parent;                // null for a top-level window
    std::vector<WindowRef> children; // the topmost first
    RECT rect{};                     // in the parent's client coordinates
    ScrollBar bars[2];               // SB_HORZ, SB_VERT
    bool sizingBars = false;

    Region update; // client coordinates
    bool erase = false, frameInvalid = false;
    COLORREF edgeFill = theme::paper; // between the line of the edge and the client area
    bool destroying = false;
    bool hasHeardOfEnd = false; // WM_DESTROY

    // Top-level windows only.
    std::shared_ptr<PixelBuffer> buffer;
    Region dirty; // painted but not yet shown, in buffer pixels
    bool placed = false;
    BYTE opacity = 255;
    Region shape; // empty: all of it
    HWND lastPopup = nullptr;
    bool disablesOwner = false;
    HWND lastFocus = nullptr; // has the focus whenever the window is active

    bool Is(DWORD bits) const { return (style & bits) != 0; }
    bool IsPopup() const { return windowClass->system && windowClass->system->popup; }
};

// A device context that draws into a window.
struct Context {
    HWND window;
    bool frame = false;          // into the whole window rectangle
    std::optional<Region> limit; // what BeginPaint allows, in client coordinates
};

// A real window of the display that other code draws into.
struct Foreign {
    uintptr_t id = 0;
    ForeignPlace place;
};

struct Desk {
    Display& Screen(); // chosen at the first call

    std::unique_ptr<Display> display;
    std::vector<Queue*> queues;
    std::vector<WindowRef> topLevels; // the topmost first
    std::map<std::string, std::shared_ptr<WindowClass>> classes;
    std::unordered_map<HDC, Context> contexts;
    std::map<HWND, Foreign> foreign; // by the window whose place they take
    HCURSOR cursor = nullptr;
    POINT pointer{}; // on the screen, as of the last event

    WindowRef Find(HWND handle) const; // null for a dead or null handle
    HWND Add(const WindowRef& window);
    void Remove(HWND handle);
    std::vector<WindowRef> AllWindows() const;

private:
    struct Slot {
        uintptr_t generation = 1;
        WindowRef window;
    };
    std::vector<Slot> slots_;
    std::vector<size_t> freeSlots_;
};
Desk& TheDesk();

// ---- geometry

struct Insets {
    int left = 0, top = 0, right = 0, bottom = 0;

    bool Any() const { return left || top || right || bottom; }
};
Insets FrameOf(const Window& window); // between window and client rectangle
SIZE ClientSize(const Window& window);
RECT ClientArea(const Window& window);    // in its own coordinates
POINT ClientOrigin(const Window& window); // on the screen
RECT ClientOnScreen(const Window& window);
RECT ScreenRect(const Window& window);
Window& TopLevelOf(Window& window);
bool IsInside(const Window* ancestor, const Window* window); // or the same
bool IsShown(const Window& window);
std::vector<WindowRef>& Siblings(Window& window); // itself included

// ---- messages

LRESULT Send(const WindowRef& window, UINT message, WPARAM wParam = 0, LPARAM lParam = 0);
inline LPARAM ToParam(HWND window) { return reinterpret_cast<LPARAM>(window); }
inline WPARAM ToWParam(HWND window) { return reinterpret_cast<WPARAM>(window); }

// ---- painting

// Marks what lies under a part of a window's client area, children included.
void InvalidateTree(Window& window, const Region& area, bool erase = true);
void InvalidateWhole(Window& window); // with its frame
// Contexts that are held and foreign windows follow their windows.
void UpdateContexts();
void UpdateForeign();
// What has been painted comes to the screen.
void Present();
void SendFramePaint(const WindowRef& window); // if its frame is invalid
void SizeBuffer(Window& topLevel);
// Shown windows only; the next one to get WM_PAINT.
WindowRef NextToPaint(const Queue& queue, HWND filter);
HDC OpenContext(const Context& context);
void CloseContext(HDC dc);

// ---- state shared by several calls

void UpdateNative(Window& topLevel);                // tells the display
bool Activate(const WindowRef& topLevel, WORD how); // as the program or a click wishes
void KeyboardArrived(const WindowRef& topLevel);    // as the display tells
void ReturnFocus(const WindowRef& topLevel);        // to who had it last in there
void Deactivate(Queue& queue);                      // another program is active
void EnableOwner(const WindowRef& window);          // if no other dialog is open over it
void LeaveWindow(const WindowRef& window);          // focus, activation and capture go elsewhere
HWND Focus(const WindowRef& window);                // null: nowhere; answers the window before
void ChangeRect(const WindowRef& window, const RECT& rect, bool redraw);
void SendMove(const WindowRef& window);
void SendSize(const WindowRef& window);
void PutOnTop(const WindowRef& topLevel);  // with the windows that it owns
void ListOnTop(const WindowRef& topLevel); // the same where the display has done it
void Free(const WindowRef& window);
std::string ClassKey(const char* name); // classes are found without regard to case

void PaintFrame(Window& window, HDC dc); // edge and scroll bars, at the context's origin
LRESULT HitFrame(const Window& window, POINT screen);
void TrackScrollBar(const WindowRef& window, int bar, POINT screen);

} // namespace platform
