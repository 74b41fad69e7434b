#pragma once

#include "platform/Handles.h"
#include "platform/Types.h"

constexpr UINT MB_OK = 0x00;
constexpr UINT MB_ICONERROR = 0x10;
constexpr UINT MB_ICONQUESTION = 0x20;
constexpr UINT MB_ICONWARNING = 0x30;
constexpr UINT MB_ICONINFORMATION = 0x40;

// A message with an icon and "OK". Answers 1, and 0 when it could not be shown.
PLATFORM_API int MessageBoxA(HWND owner, const char* text, const char* caption, UINT type);
