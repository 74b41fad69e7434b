// Cursors of an X server, the standard ones and pictures.
#pragma once

#include "platform/display/Xlib.h"
#include "platform/drawing/WindowSurface.h"

namespace platform {

// Without an image the pointer is invisible. Pictures are enlarged by the scale.
::Cursor MakeX11Cursor(::Display* connection, Visual* visual, const IconImage* image, int scale);

} // namespace platform
