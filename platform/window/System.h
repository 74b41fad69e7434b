// The system around the windows: measures, colours, threads and modules.
#pragma once

#include "platform/Clipboard.h" // memory blocks
#include "platform/drawing/Gdi.h"

#include <cstddef>

// ---- measures and colours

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
// Shared: deleting it does nothing.
PLATFORM_API HBRUSH GetSysColorBrush(int index);

PLATFORM_API BOOL MessageBeep(UINT type);

// ---- threads and modules

PLATFORM_API DWORD GetCurrentThreadId();

struct MEMORY_BASIC_INFORMATION {
    void* BaseAddress;
    void* AllocationBase; // the module that holds the address
};
// Answers 0 for an address outside every module.
PLATFORM_API size_t VirtualQuery(const void* address, MEMORY_BASIC_INFORMATION* information, size_t size);
