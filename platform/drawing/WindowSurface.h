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
HDC CreateWindowDC(HWND window, const WindowSurface& surface);
// For a context that is held while its window moves, is resized or covered.
void SetWindowSurface(HDC dc, const WindowSurface& surface);
BOOL DestroyWindowDC(HDC dc);
// The box of what was drawn through this context since the last call, in buffer pixels.
RECT TakeDamage(HDC dc);

// The region behind a handle; false for a dead one.
bool ReadRegion(HRGN handle, Region& region);
bool WriteRegion(HRGN handle, const Region& region);

// An object that DeleteObject leaves alone, such as a system colour's brush.
HGDIOBJ KeepForever(HGDIOBJ object);

// A cursor's or icon's picture.
struct IconImage {
    int standard = 0; // the number of a standard cursor (32512 is the arrow); it has no pixels
    SIZE size{};
    POINT hotSpot{};
    std::vector<uint32_t> pixels; // premultiplied 0xAARRGGBB, the top row first
};
// Null for a dead handle.
std::shared_ptr<const IconImage> FindIcon(HICON icon);

// Lets go of the pixel format that OpenGL keeps for a window: call it when the window ends.
void ForgetPixelFormat(HWND window);

// From now on the default face and the one in place of unknown faces is the same
// everywhere, whatever the machine prefers: pictures can be compared.
void UseFixedFonts();
