// When and where a window is painted. What is drawn there: platform/drawing/.
#pragma once

#include "platform/Handles.h"
#include "platform/Types.h"

struct PAINTSTRUCT {
    HDC hdc;
    BOOL fErase;
    RECT rcPaint;
};

// Null: the whole client area.
PLATFORM_API BOOL InvalidateRect(HWND window, const RECT* rect, BOOL erase);
// Paints at once when anything is invalid.
PLATFORM_API BOOL UpdateWindow(HWND window);
// In client coordinates; answers the kind of the region.
PLATFORM_API int GetUpdateRgn(HWND window, HRGN region, BOOL erase);
PLATFORM_API HDC BeginPaint(HWND window, PAINTSTRUCT* paint);
PLATFORM_API BOOL EndPaint(HWND window, const PAINTSTRUCT* paint);

// Null: the screen, which can be measured but not drawn on.
PLATFORM_API HDC GetDC(HWND window);
PLATFORM_API int ReleaseDC(HWND window, HDC dc);
