// Files, folders and web addresses in the programs that the desktop has for them.
#pragma once

#include "platform/Handles.h"

namespace Ardel::GUI {

// Tells when that fails. The owner of the message may be null.
void OpenDocument(HWND owner, const char* path);

} // namespace Ardel::GUI
