// Opens files, folders and web addresses in the programs that the system uses for them.
#pragma once

#include "platform/Handles.h"

namespace Ardel::GUI {

// Shows an error message on failure; owner may be null.
void OpenDocument(HWND owner, const char* path);

} // namespace Ardel::GUI
