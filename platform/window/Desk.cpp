#include "platform/window/Desk.h"
#include "platform/window/Queue.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <mutex>

namespace platform {
namespace {

std::mutex deskMutex;
thread_local int lockDepth = 0;

constexpr int edgeWidth = 2;

} // namespace

Locked::Locked() {
    if (lockDepth++ == 0) deskMutex.lock();
}

Locked::~Locked() {
    if (--lockDepth == 0) deskMutex.unlock();
}

Unlocked::Unlocked() : depth_(std::exchange(lockDepth, 0)) {
    if (depth_) deskMutex.unlock();
}

Unlocked::~Unlocked() {
    if (depth_) deskMutex.lock();
    lockDepth = depth_;
}

// The desk is never deleted, because threads may still use it while the process ends.
Desk& TheDesk() {
    static Desk& desk = *new Desk;
    return desk;
}

Display& Desk::GetDisplay() {
    if (!display) {
        const char* wanted = std::getenv("PLATFORM_DISPLAY");
        if (!wanted || std::strcmp(wanted, "headless") != 0) display = OpenX11Display();
        if (!display) display = OpenHeadlessDisplay();
    }
    return *display;
}

WindowRef KeepAlive(HWND handle) {
    const Locked locked;
    return TheDesk().Find(handle);
}

WindowRef Desk::Find(HWND handle) const {
    const auto found = windows.find(handle);
    return found == windows.end() ? nullptr : found->second;
}

void Desk::Add(const WindowRef& window) {
    static uintptr_t lastHandle = 0x10000; // smaller numbers have other meanings, such as HWND_BOTTOM
    window->handle = reinterpret_cast<HWND>(++lastHandle);
    windows[window->handle] = window;
}

// Top-level windows have no edge, because the window manager draws a frame around them.
Insets FrameInsets(const Window& window) {
    const int edge = window.parent && window.exStyle & WS_EX_CLIENTEDGE ? edgeWidth : 0;
    Insets frame{edge, edge, edge, edge};
    if (window.Is(WS_VSCROLL)) frame.right += scrollBarSize;
    if (window.Is(WS_HSCROLL)) frame.bottom += scrollBarSize;
    return frame;
}

SIZE ClientSize(const Window& window) {
    const Insets frame = FrameInsets(window);
    return {std::max<LONG>(0, Width(window.rect) - frame.left - frame.right),
            std::max<LONG>(0, Height(window.rect) - frame.top - frame.bottom)};
}

RECT ClientArea(const Window& window) {
    const SIZE size = ClientSize(window);
    return {0, 0, size.cx, size.cy};
}

RECT ScreenRect(const Window& window) {
    if (!window.parent) return window.rect;
    const POINT origin = ClientOrigin(*window.parent);
    return Moved(window.rect, origin.x, origin.y);
}

POINT ClientOrigin(const Window& window) {
    const RECT rect = ScreenRect(window);
    const Insets frame = FrameInsets(window);
    return {rect.left + frame.left, rect.top + frame.top};
}

RECT ClientOnScreen(const Window& window) {
    const POINT origin = ClientOrigin(window);
    return Moved(ClientArea(window), origin.x, origin.y);
}

Window& TopLevelOf(Window& window) {
    Window* at = &window;
    while (at->parent)
        at = at->parent.get();
    return *at;
}

bool IsInside(const Window* ancestor, const Window* window) {
    while (window && window != ancestor)
        window = window->parent.get();
    return ancestor && window == ancestor;
}

bool IsShown(const Window& window) {
    const Window* at = &window;
    while (at && at->Is(WS_VISIBLE))
        at = at->parent.get();
    return !at;
}

std::vector<WindowRef>& Siblings(Window& window) {
    return window.parent ? window.parent->children : TheDesk().topLevels;
}

LRESULT Send(const WindowRef& window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (!window || TheDesk().Find(window->handle) != window) return 0;
    const WindowRef kept = window; // keeps the window and its object alive until the procedure has returned
    Queue& own = Queue::Current();
    if (kept->queue != &own) return own.SendToThread(*kept->queue, kept->handle, message, wParam, lParam);
    const WNDPROC procedure = kept->procedure;
    const Unlocked unlocked;
    return procedure(kept->handle, message, wParam, lParam);
}

} // namespace platform
