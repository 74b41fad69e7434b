// Keys of an X server as virtual keys.
#pragma once

#include "platform/display/Xlib.h"

namespace platform {

// `typed` is the symbol with the modifiers that were down. 0 for an unknown key.
int VirtualKey(const XKeyEvent& event, KeySym typed);

} // namespace platform
