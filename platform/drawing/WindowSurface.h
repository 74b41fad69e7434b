// Functions for the rest of platform/ only: device contexts that draw to a window's part of a
// back buffer, and access to the objects behind some handles.
#pragma once

#include "platform/Handles.h"
#include "platform/Types.h"
#include "platform/drawing/Region.h"

#include <cstdint>
#include <memory>
#include <vector>

// 0xFFRRGGBB, the top row first.
struct PixelBuffer {
    std::vector<uint32_t> pixels;
    int width = 0;
    int height = 0;
};

struct WindowSurface {
    std::shared_ptr<PixelBuffer> buffer; // of the top-level window; null: nothing is drawn
    POINT origin;                        // of the window's client area in the buffer
    SIZE size;                           // of the client area
    Region visible;                      // limits all drawing; relative to the origin
};

// The buffer may be resized between calls that draw. `visible` isn't a clip region of the context, so
// GetClipRgn returns 0. A null window creates a context for the screen.
PLATFORM_API HDC CreateWindowDC(HWND window, const WindowSurface& surface);
// Must be called when the window was moved, resized or covered while it had a context.
PLATFORM_API void SetWindowSurface(HDC dc, const WindowSurface& surface);
PLATFORM_API BOOL DestroyWindowDC(HDC dc);
// Returns the bounds of everything drawn with this context since the last call, in buffer pixels.
PLATFORM_API RECT TakeChangedArea(HDC dc);

// Both return false if the handle is invalid.
PLATFORM_API bool ReadRegion(HRGN handle, Region& region);
PLATFORM_API bool WriteRegion(HRGN handle, const Region& region);

// Makes DeleteObject ignore this object, for example the brush of a system colour. Returns the object.
PLATFORM_API HGDIOBJ KeepForever(HGDIOBJ object);

struct IconImage {
    int standard = 0; // number of a standard cursor, such as IDC_ARROW, which has no pixels; otherwise 0
    SIZE size{};
    POINT hotSpot{};
    std::vector<uint32_t> pixels; // premultiplied 0xAARRGGBB, the top row first
};
// Returns null if the handle is invalid.
PLATFORM_API std::shared_ptr<const IconImage> FindIcon(HICON icon);

// Must be called when a window is destroyed, since SetPixelFormat may have stored a format for it.
PLATFORM_API void ForgetPixelFormat(HWND window);

// Prevents the computer's settings from choosing the default font and the replacement for unknown fonts.
// Otherwise, screenshots from different computers couldn't be compared.
PLATFORM_API void IgnoreFontSettings();
