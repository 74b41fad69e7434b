#pragma once

#include "platform/display/Xlib.h"

namespace platform {

// Returns 0 for an unknown key. `typed` is the symbol that the key types together with the held modifiers.
int GetVirtualKey(const XKeyEvent& event, KeySym typed);

} // namespace platform
