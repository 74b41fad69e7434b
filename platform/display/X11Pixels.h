// Draws pictures in windows of an X server, and converts them to the pixel format of the window if necessary.
#pragma once

#include "platform/Types.h"
#include "platform/display/Xlib.h"

#include <cstdint>
#include <optional>

namespace platform {

// Chooses the pixel format for new windows. Returns nothing if the screen supports only colour palettes.
std::optional<XVisualInfo> FindVisual(::Display* connection);

struct X11Target {
    ::Display* connection;
    const XVisualInfo& visual;
    Drawable drawable;
    GC graphics;
};
// Draws a part of a picture at `at`. The whole picture is `width` pixels wide, and each pixel is 0x__RRGGBB.
void PutPixels(const X11Target& target, POINT at, const uint32_t* pixels, int width, const RECT& part);

} // namespace platform
