// A message with buttons of one's own.
#pragma once

#include "platform/dialogs/MessageBox.h"

#include <string>
#include <vector>

namespace platform {

// Answers the index of the button, the first being the default one; -1 when the box
// was closed without any, which it does by itself after a timeout. Without buttons there
// is "OK", which closing the box presses, too. Ctrl+C copies all texts.
PLATFORM_API int Ask(HWND owner, const std::string& text, const std::string& caption, UINT icon,
                     const std::vector<std::string>& buttons, UINT timeoutMs = 0);

} // namespace platform
