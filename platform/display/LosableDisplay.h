// A display whose connection may be lost while the program goes on. All windows are then reported as lost,
// including those shown later.
#pragma once

#include "platform/display/Display.h"

namespace platform {

// Thrown by a display when its connection is lost. No function of the display may be called after that.
struct DisplayLost {};

// The returned display handles DisplayLost, so its functions can still be called after a loss.
std::unique_ptr<Display> MakeLosable(std::unique_ptr<Display> display);

} // namespace platform
