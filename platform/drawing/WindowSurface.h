// What the window layer uses of the drawing layer, inside platform/ only: contexts that
// draw into a window's part of a back buffer, and the insides of some handles.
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
    Region visible;                      // what may be drawn, relative to the origin
};

// The context's coordinates start at the window's origin. `visible` bounds all drawing and
// is no clip region of the context: GetClipRgn still answers 0. The buffer may be resized
// in place at any time. A null window gives a context for the screen.
PLATFORM_API HDC CreateWindowDC(HWND window, const WindowSurface& surface);
// For a context that is held while its window moves, is resized or covered.
PLATFORM_API void SetWindowSurface(HDC dc, const WindowSurface& surface);
PLATFORM_API BOOL DestroyWindowDC(HDC dc);
// The box of what was drawn through this context since the last call, in buffer pixels.
PLATFORM_API RECT TakeDamage(HDC dc);

// The region behind a handle; false for a dead one.
PLATFORM_API bool ReadRegion(HRGN handle, Region& region);
PLATFORM_API bool WriteRegion(HRGN handle, const Region& region);

// An object that DeleteObject leaves alone, such as a system colour's brush.
PLATFORM_API HGDIOBJ KeepForever(HGDIOBJ object);

// A cursor's or icon's picture.
struct IconImage {
    int standard = 0; // the number of a standard cursor (32512 is the arrow); it has no pixels
    SIZE size{};
    POINT hotSpot{};
    std::vector<uint32_t> pixels; // premultiplied 0xAARRGGBB, the top row first
};
// Null for a dead handle.
PLATFORM_API std::shared_ptr<const IconImage> FindIcon(HICON icon);

// Lets go of the pixel format that OpenGL keeps for a window: call it when the window ends.
PLATFORM_API void ForgetPixelFormat(HWND window);

// From now on the default face and the one in place of unknown faces is the same
// everywhere, whatever the machine prefers: pictures can be compared.
PLATFORM_API void UseFixedFonts();
