// Shares the clipboard with the other programs on an X display.
#pragma once

namespace platform {

// Opens a separate connection to the display that the environment variable DISPLAY names. Without such a
// display, the clipboard works only within the process. Further calls do nothing.
void ConnectX11Clipboard();

} // namespace platform
