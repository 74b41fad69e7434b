// Joins the clipboard to that of the other programs on an X display.
#pragma once

namespace platform {

// Opens a connection of its own to the display that DISPLAY names; further calls do
// nothing. Without a display the clipboard stays within the process.
void ConnectX11Clipboard();

} // namespace platform
