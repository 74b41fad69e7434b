#pragma once

#include "platform/display/Xlib.h"
#include "platform/drawing/WindowSurface.h"

namespace platform {

// If `image` is null, the cursor is invisible. Each pixel of a picture is enlarged to `scale` x `scale` dots.
::Cursor CreateX11Cursor(::Display* connection, Visual* visual, const IconImage* image, int scale);

} // namespace platform
