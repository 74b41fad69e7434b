// System metrics and colours, threads and modules.
#pragma once

#include "platform/Clipboard.h" // for GlobalAlloc
#include "platform/drawing/Gdi.h"

#include <cstddef>

// ---- metrics and colours

constexpr int SM_CXSCREEN = 0;
constexpr int SM_CYSCREEN = 1;
constexpr int SM_CXVSCROLL = 2;
constexpr int SM_CXICON = 11;
constexpr int SM_CYICON = 12;
constexpr int SM_XVIRTUALSCREEN = 76;
constexpr int SM_YVIRTUALSCREEN = 77;
constexpr int SM_CXVIRTUALSCREEN = 78;
constexpr int SM_CYVIRTUALSCREEN = 79;
PLATFORM_API int GetSystemMetrics(int index);

constexpr int COLOR_WINDOW = 5;
constexpr int COLOR_WINDOWTEXT = 8;
constexpr int COLOR_BTNFACE = 15;
constexpr int COLOR_INFOTEXT = 23;
constexpr int COLOR_INFOBK = 24;
PLATFORM_API DWORD GetSysColor(int index);
// The brush is shared. Deleting it has no effect.
PLATFORM_API HBRUSH GetSysColorBrush(int index);

PLATFORM_API BOOL MessageBeep(UINT type);

// ---- threads and modules

PLATFORM_API DWORD GetCurrentThreadId();

struct MEMORY_BASIC_INFORMATION {
    void* BaseAddress;
    void* AllocationBase; // the start of the program or library that contains the address
};
// Returns 0 if the address isn't in any program or library.
PLATFORM_API size_t VirtualQuery(const void* address, MEMORY_BASIC_INFORMATION* information, size_t size);
