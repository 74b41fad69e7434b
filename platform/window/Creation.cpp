#include "platform/window/Queue.h"
#include "platform/window/System.h"

#include <algorithm>

using namespace platform;

namespace platform {

namespace {

RECT ChooseInitialRect(const Window& window, int x, int y, int width, int height) {
    const RECT screen = TheDesk().GetDisplay().GetMonitors().front().work;
    if (width == CW_USEDEFAULT) width = window.parent ? 0 : Width(screen) * 3 / 4;
    if (height == CW_USEDEFAULT) height = window.parent ? 0 : Height(screen) * 3 / 4;
    width = std::max(0, width);
    height = std::max(0, height);
    if (x == CW_USEDEFAULT) { // `y` is ignored then
        x = window.parent ? 0 : screen.left + (Width(screen) - width) / 2;
        y = window.parent ? 0 : screen.top + (Height(screen) - height) / 2;
    } else if (y == CW_USEDEFAULT) {
        y = 0;
    }
    return {x, y, x + width, y + height};
}

// Sends WM_DESTROY to the window and its children, but only once, even if one of them destroys another.
void SendDestroy(const WindowRef& window) {
    if (std::exchange(window->wasSentDestroy, true)) return;
    window->destroying = true;
    Send(window, WM_DESTROY);
    const auto children = window->children;
    for (const WindowRef& child : children)
        if (child->parent == window) SendDestroy(child);
}

void SendNcDestroyAndFree(const WindowRef& window) {
    // Each round removes the first child from the list: it is destroyed, unless the program has moved it to
    // another parent.
    while (!window->children.empty()) {
        // A child that was created or moved here during WM_DESTROY hasn't got that message yet.
        const WindowRef child = window->children.front();
        SendDestroy(child);
        if (child->parent == window) SendNcDestroyAndFree(child);
    }
    // Removed before WM_NCDESTROY: if the program destroys the parent in response, this window must not be
    // destroyed a second time.
    std::erase(Siblings(*window), window);
    Send(window, WM_NCDESTROY);
    FreeWindow(window);
}

} // namespace

void FreeWindow(const WindowRef& window) {
    Desk& desk = TheDesk();
    if (desk.Find(window->handle) != window) return; // it has already been freed
    if (!window->parent) desk.GetDisplay().Hide(window->handle);
    ForgetPixelFormat(window->handle);
    std::erase(Siblings(*window), window);
    for (const WindowRef& child : std::exchange(window->children, {})) {
        child->parent = nullptr;
        FreeWindow(child);
    }
    window->parent = nullptr;
    --window->windowClass->windowCount;
    desk.windows.erase(window->handle);
    if (const auto foreign = desk.foreign.extract(window->handle))
        desk.GetDisplay().DestroyForeignWindow(foreign.mapped().id);
    // Also the queues of other threads: they may contain mouse messages for this window.
    for (Queue* queue : desk.queues)
        queue->ForgetWindow(window->handle);
    UpdateContexts();
}

} // namespace platform

HWND CreateWindowExA(DWORD exStyle, const char* className, const char* text, DWORD style, int x, int y,
                     int width, int height, HWND parentHandle, HMENU menu, HINSTANCE instance,
                     void* parameter) {
    const Locked locked;
    Desk& desk = TheDesk();
    const auto found = desk.classes.find(ClassKey(className));
    const WindowRef parentOrOwner = desk.Find(parentHandle);
    const bool isChild = (style & (WS_CHILD | WS_POPUP)) == WS_CHILD; // WS_POPUP takes precedence
    const bool isParentOrOwnerMissing = !parentOrOwner && (isChild || parentHandle);
    if (found == desk.classes.end() || isParentOrOwnerMissing) return nullptr;

    const auto window = std::make_shared<Window>();
    window->queue = &Queue::Current();
    window->windowClass = found->second;
    window->procedure = found->second->procedure;
    window->style = style & ~WS_VISIBLE; // ShowWindow sets it below
    window->exStyle = exStyle;
    window->id = reinterpret_cast<LONG_PTR>(menu);
    window->extra.resize((found->second->extraBytes + sizeof(LONG_PTR) - 1) / sizeof(LONG_PTR)); // rounded up
    if (isChild)
        window->parent = parentOrOwner;
    else if (parentOrOwner)
        window->owner = TopLevelOf(*parentOrOwner).handle;
    desk.Add(window);
    ++window->windowClass->windowCount;
    if (isChild)
        window->parent->children.push_back(window); // below its siblings
    else
        BringToTop(window);
    window->placed = x != CW_USEDEFAULT;
    window->rect = ChooseInitialRect(*window, x, y, width, height);
    if (found->second->system && found->second->system->create) {
        const auto create = found->second->system->create;
        const Unlocked unlocked;
        SetWindowObject(window->handle, create());
    }

    const HWND handle = window->handle;
    const RECT rect = window->rect;
    const CREATESTRUCTA creation{.lpCreateParams = parameter,
                                 .hInstance = instance,
                                 .hMenu = menu,
                                 .hwndParent = parentHandle,
                                 .cy = Height(rect),
                                 .cx = Width(rect),
                                 .y = rect.top,
                                 .x = rect.left,
                                 .style = static_cast<LONG>(style),
                                 .lpszName = text,
                                 .lpszClass = className,
                                 .dwExStyle = exStyle};
    const auto creationParam = reinterpret_cast<LPARAM>(&creation);
    if (!Send(window, WM_NCCREATE, 0, creationParam)) {
        FreeWindow(window); // without WM_DESTROY, since the program hasn't got WM_CREATE
        return nullptr;
    }
    if (Send(window, WM_CREATE, 0, creationParam) == -1) {
        DestroyWindow(handle);
        return nullptr;
    }
    SendSize(window);
    SendMove(window);
    if (style & WS_VISIBLE) ShowWindow(handle, SW_SHOWNORMAL);
    // In response to one of these messages, the program may have destroyed the window.
    return IsWindow(handle) ? handle : nullptr;
}

BOOL DestroyWindow(HWND handle) {
    const Locked locked;
    Desk& desk = TheDesk();
    const WindowRef window = desk.Find(handle);
    if (!window || window->queue != &Queue::Current()) return FALSE;
    if (window->destroying) return TRUE;
    window->destroying = true;

    EnableOwner(window); // first, so that the owner can become active when this window is hidden
    ShowWindow(handle, SW_HIDE);
    ReleaseFocusAndCapture(window);        // ShowWindow does this only if the window was visible
    const auto topLevels = desk.topLevels; // copied, because DestroyWindow changes the list
    for (const WindowRef& other : topLevels)
        if (other->owner == handle) DestroyWindow(other->handle);
    if (!IsWindow(handle)) return TRUE; // destroyed in the meantime, for example with its parent
    SendDestroy(window);
    SendNcDestroyAndFree(window);
    return TRUE;
}

BOOL IsWindow(HWND handle) {
    const Locked locked;
    return TheDesk().Find(handle) ? TRUE : FALSE;
}
