// Invalidating and painting windows. The drawing functions are in platform/drawing/.
#pragma once

#include "platform/Handles.h"
#include "platform/Types.h"

struct PAINTSTRUCT {
    HDC hdc;
    BOOL fErase;
    RECT rcPaint;
};

// If `rect` is null, the whole client area becomes invalid.
PLATFORM_API BOOL InvalidateRect(HWND window, const RECT* rect, BOOL erase);
// Repaints the invalid parts immediately, not when the thread next waits for messages.
PLATFORM_API BOOL UpdateWindow(HWND window);
// Copies the invalid part, in client coordinates, to `region`. Returns RGN_ERROR, NULLREGION and so on.
PLATFORM_API int GetUpdateRgn(HWND window, HRGN region, BOOL erase);
PLATFORM_API HDC BeginPaint(HWND window, PAINTSTRUCT* paint);
PLATFORM_API BOOL EndPaint(HWND window, const PAINTSTRUCT* paint);

// If `window` is null, the context is that of the screen: it can be measured but not drawn on.
PLATFORM_API HDC GetDC(HWND window);
// For drawing on the window's frame: the origin is the outer corner, and the client area doesn't change.
PLATFORM_API HDC GetWindowDC(HWND window);
PLATFORM_API int ReleaseDC(HWND window, HDC dc);
