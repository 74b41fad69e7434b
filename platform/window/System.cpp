#include "platform/window/System.h"
#include "platform/Shell.h"
#include "platform/Utf8.h"
#include "platform/controls/Theme.h"
#include "platform/window/Desk.h"

#include <cstdlib>
#include <cstring>
#include <dlfcn.h>
#include <link.h>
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

const void* ProgramBase() {
    const void* base = nullptr;
    dl_iterate_phdr(
        [](dl_phdr_info* info, size_t, void* result) {
            for (int i = 0; i < info->dlpi_phnum; ++i)
                if (info->dlpi_phdr[i].p_type == PT_PHDR)
                    *static_cast<const void**>(result) =
                        reinterpret_cast<const char*>(info->dlpi_phdr) - info->dlpi_phdr[i].p_offset;
            return 1; // the program comes first
        },
        &base);
    return base;
}

} // namespace

int GetSystemMetrics(int index) {
    const Locked locked;
    const std::vector<Monitor> monitors = TheDesk().Screen().Monitors();
    RECT all = monitors.front().place;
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

BOOL SystemParametersInfoA(UINT action, UINT, void* data, UINT) {
    if (action != SPI_GETNONCLIENTMETRICS || !data) return FALSE;
    NONCLIENTMETRICSA metrics{};
    metrics.cbSize = sizeof metrics;
    metrics.iScrollWidth = metrics.iScrollHeight = scrollBarSize;
    LOGFONTA font{};
    GetObjectA(GetStockObject(DEFAULT_GUI_FONT), sizeof font, &font);
    metrics.lfCaptionFont = metrics.lfSmCaptionFont = metrics.lfMenuFont = metrics.lfStatusFont =
        metrics.lfMessageFont = font;
    std::memcpy(data, &metrics, sizeof metrics);
    return TRUE;
}

LONG GetDialogBaseUnits() { return static_cast<LONG>(MAKELONG(8, 16)); }

BOOL MessageBeep(UINT) {
    const Locked locked;
    TheDesk().Screen().Beep();
    return TRUE;
}

DWORD GetCurrentThreadId() { return static_cast<DWORD>(gettid()); }

size_t VirtualQuery(const void* address, MEMORY_BASIC_INFORMATION* information, size_t size) {
    Dl_info module;
    if (!address || !dladdr(address, &module) || !information || size < sizeof *information) return 0;
    *information = {const_cast<void*>(address), module.dli_fbase};
    return sizeof *information;
}

HMODULE GetModuleHandleA(const char* name) {
    return name ? nullptr : static_cast<HMODULE>(const_cast<void*>(ProgramBase()));
}

DWORD GetModuleFileNameA(HMODULE module, char* path, DWORD capacity) {
    return static_cast<DWORD>(CopyText(GetModuleFileName(module), path, capacity));
}

DWORD GetVersion() { return 6 | 1 << 8; }

BOOL GetVersionExA(OSVERSIONINFOA* version) {
    if (!version) return FALSE;
    version->dwMajorVersion = 6;
    version->dwMinorVersion = 1;
    version->dwBuildNumber = 7601;
    version->dwPlatformId = 2;
    version->szCSDVersion[0] = 0;
    return TRUE;
}

int MulDiv(int a, int b, int c) {
    if (c == 0) return -1;
    const int64_t product = int64_t{a} * b;
    const int64_t divisor = c;
    const bool negative = (product < 0) != (divisor < 0);
    const int64_t size = (std::abs(product) + std::abs(divisor) / 2) / std::abs(divisor);
    if (size > INT32_MAX) return -1;
    return static_cast<int>(negative ? -size : size);
}

namespace platform {

RECT GetWorkArea(POINT screen) {
    const Locked locked;
    return TheDesk().Screen().MonitorAt(screen).work;
}

uint64_t GetDisplayTime() {
    const Locked locked;
    return TheDesk().Screen().Now();
}

} // namespace platform
