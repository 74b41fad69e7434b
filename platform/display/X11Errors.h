// Xlib calls the same error handlers for all connections of a process. The default ones end the process.
#pragma once

#include "platform/display/Xlib.h"

namespace platform {

// From now on, errors of this connection are ignored, and its loss throws DisplayLost from the current Xlib
// function. Errors of other connections are passed to the host's handlers.
void StartHandlingErrors(::Display* connection);
// Must be called when the connection is closed, because a new one may get the same address.
void StopHandlingErrors(::Display* connection);

} // namespace platform
