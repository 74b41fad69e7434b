#pragma once

#include "platform/Handles.h"
#include "platform/Types.h"

#include <cstdint>

// The system's own cursors and icons have small numbers, which are passed in place of a pointer to a name.
inline const char* MAKEINTRESOURCEA(int id) {
    return reinterpret_cast<const char*>(static_cast<UINT_PTR>(id));
}

inline const char* const IDC_ARROW = MAKEINTRESOURCEA(32512);
inline const char* const IDC_IBEAM = MAKEINTRESOURCEA(32513);
inline const char* const IDC_WAIT = MAKEINTRESOURCEA(32514);
inline const char* const IDC_CROSS = MAKEINTRESOURCEA(32515);
inline const char* const IDC_UPARROW = MAKEINTRESOURCEA(32516);
inline const char* const IDC_SIZENWSE = MAKEINTRESOURCEA(32642);
inline const char* const IDC_SIZENESW = MAKEINTRESOURCEA(32643);
inline const char* const IDC_SIZEWE = MAKEINTRESOURCEA(32644);
inline const char* const IDC_SIZENS = MAKEINTRESOURCEA(32645);
inline const char* const IDC_SIZEALL = MAKEINTRESOURCEA(32646);
inline const char* const IDC_NO = MAKEINTRESOURCEA(32648);
inline const char* const IDC_HAND = MAKEINTRESOURCEA(32649);
inline const char* const IDC_APPSTARTING = MAKEINTRESOURCEA(32650);

inline const char* const IDI_HAND = MAKEINTRESOURCEA(32513);
inline const char* const IDI_QUESTION = MAKEINTRESOURCEA(32514);
inline const char* const IDI_EXCLAMATION = MAKEINTRESOURCEA(32515);
inline const char* const IDI_ASTERISK = MAKEINTRESOURCEA(32516);

constexpr UINT IMAGE_BITMAP = 0, IMAGE_CURSOR = 2;
constexpr UINT LR_LOADFROMFILE = 0x10, LR_DEFAULTSIZE = 0x40, LR_CREATEDIBSECTION = 0x2000;

// Loads a BMP file as a DIB section (HBITMAP), or a cursor file as an HCURSOR, always in
// the original size. Returns null for other types and for pictures that aren't in a file.
PLATFORM_API HANDLE LoadImageA(HINSTANCE module, const char* path, UINT type, int width, int height,
                               UINT flags);

// Standard cursors and icons are shared: loading one twice gives the same handle, and
// destroying it does nothing.
PLATFORM_API HCURSOR LoadCursorA(HINSTANCE module, const char* name);
PLATFORM_API HCURSOR LoadCursorFromFileA(const char* path);
// The pixels are premultiplied 0xAARRGGBB, the top row first.
PLATFORM_API HCURSOR CreateCursorFromPixels(SIZE size, POINT hotSpot, const uint32_t* pixels);
PLATFORM_API BOOL DestroyCursor(HCURSOR cursor);

PLATFORM_API HICON LoadIconA(HINSTANCE module, const char* name);
PLATFORM_API BOOL DrawIcon(HDC dc, int x, int y, HICON icon);
