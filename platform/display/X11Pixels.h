// How pixels come to a window of an X server, whatever its own look like.
#pragma once

#include "platform/Types.h"
#include "platform/display/Xlib.h"

#include <cstdint>
#include <optional>

namespace platform {

// None where colours can't be written as such.
std::optional<XVisualInfo> FindVisual(::Display* connection);

struct X11Target {
    ::Display* connection;
    const XVisualInfo& visual;
    Drawable drawable;
    GC graphics;
};
// A part of a picture, whose rows hold 0x__RRGGBB one after the other.
void PutPixels(const X11Target& target, POINT at, const uint32_t* pixels, int width, const RECT& part);

} // namespace platform
