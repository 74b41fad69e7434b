// A display that can be lost while the program goes on: its windows are gone then, and so is every one
// that is shown later.
#pragma once

#include "platform/display/Display.h"

namespace platform {

// What a display throws that must not be asked for anything any more.
struct DisplayLost {};

std::unique_ptr<Display> MakeLosable(std::unique_ptr<Display> display);

} // namespace platform
