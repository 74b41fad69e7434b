// Cursors, icons and picture files.
#pragma once

#include "platform/Handles.h"
#include "platform/Types.h"

#include <cstdint>

// Names of the system's own cursors and icons are small numbers in place of text.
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

// Reads a BMP file into a DIB section (HBITMAP) or a cursor file (HCURSOR), both in
// their real size; null for anything else.
PLATFORM_API HANDLE LoadImageA(HINSTANCE module, const char* path, UINT type, int width, int height,
                               UINT flags);

// Standard cursors and icons are shared: loading one twice gives the same handle, and
// destroying it does nothing.
PLATFORM_API HCURSOR LoadCursorA(HINSTANCE module, const char* name);
PLATFORM_API HCURSOR LoadCursorFromFileA(const char* path);
// Premultiplied 0xAARRGGBB, the top row first.
PLATFORM_API HCURSOR CreateCursorFromPixels(SIZE size, POINT hotSpot, const uint32_t* pixels);
PLATFORM_API BOOL DestroyCursor(HCURSOR cursor);

PLATFORM_API HICON LoadIconA(HINSTANCE module, const char* name);
PLATFORM_API BOOL DrawIcon(HDC dc, int x, int y, HICON icon); // 32 x 32
