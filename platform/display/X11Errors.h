// Errors and lost connections. Xlib has one handler of each for the whole process; its own ones end it.
#pragma once

#include "platform/display/Xlib.h"

namespace platform {

// From now on errors of this connection are ignored, and its loss leaves Xlib as DisplayLost. Those of others
// go to the host's handlers.
void AdoptErrors(::Display* connection);
void ReleaseErrors(::Display* connection); // before another connection may have its address

} // namespace platform
