#include "platform/window/System.h"
#include "platform/controls/Theme.h"
#include "platform/window/Desk.h"

#include <dlfcn.h>
#include <unistd.h>

using namespace platform;

namespace {

struct SystemColor {
    int index;
    COLORREF color;
};
constexpr SystemColor systemColors[] = {
    {COLOR_WINDOW, theme::paper},  {COLOR_WINDOWTEXT, theme::text}, {COLOR_BTNFACE, theme::face},
    {COLOR_INFOTEXT, theme::text}, {COLOR_INFOBK, theme::paper},
};

} // namespace

int GetSystemMetrics(int index) {
    const Locked locked;
    const std::vector<Monitor> monitors = TheDesk().GetDisplay().GetMonitors();
    RECT all = monitors.front().place; // the main monitor comes first
    for (const Monitor& monitor : monitors)
        all = Union(all, monitor.place);
    switch (index) {
    case SM_CXSCREEN:
        return Width(monitors.front().place);
    case SM_CYSCREEN:
        return Height(monitors.front().place);
    case SM_CXVIRTUALSCREEN:
        return Width(all);
    case SM_CYVIRTUALSCREEN:
        return Height(all);
    case SM_XVIRTUALSCREEN:
        return all.left;
    case SM_YVIRTUALSCREEN:
        return all.top;
    case SM_CXVSCROLL:
        return scrollBarSize;
    case SM_CXICON:
    case SM_CYICON:
        return 32;
    }
    return 0;
}

DWORD GetSysColor(int index) {
    for (const SystemColor& entry : systemColors)
        if (entry.index == index) return entry.color;
    return 0;
}

HBRUSH GetSysColorBrush(int index) {
    static HBRUSH brushes[std::size(systemColors)];
    const Locked locked;
    for (size_t i = 0; i < std::size(systemColors); ++i) {
        if (systemColors[i].index != index) continue;
        if (!brushes[i])
            brushes[i] = static_cast<HBRUSH>(KeepForever(CreateSolidBrush(systemColors[i].color)));
        return brushes[i];
    }
    return nullptr;
}

BOOL MessageBeep(UINT) {
    const Locked locked;
    TheDesk().GetDisplay().Beep();
    return TRUE;
}

DWORD GetCurrentThreadId() { return static_cast<DWORD>(gettid()); }

size_t VirtualQuery(const void* address, MEMORY_BASIC_INFORMATION* information, size_t size) {
    Dl_info module;
    if (!address || !dladdr(address, &module) || !information || size < sizeof *information) return 0;
    *information = {const_cast<void*>(address), module.dli_fbase};
    return sizeof *information;
}

namespace platform {

RECT GetWorkArea(POINT screen) {
    const Locked locked;
    return TheDesk().GetDisplay().FindNearestMonitor(screen).work;
}

bool IsUnderPointer(HWND handle) {
    const Locked locked;
    const WindowRef window = TheDesk().Find(handle);
    return window && TheDesk().GetDisplay().IsUnderPointer(TopLevelOf(*window).handle);
}

RECT CenterOver(const RECT& part, SIZE size) {
    const LONG x = part.left + (Width(part) - size.cx) / 2, y = part.top + (Height(part) - size.cy) / 2;
    return FitInto(GetWorkArea(Middle(part)), {x, y, x + size.cx, y + size.cy});
}

uint64_t GetDisplayTime() {
    const Locked locked;
    return TheDesk().GetDisplay().Now();
}

} // namespace platform
