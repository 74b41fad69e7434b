// A message with buttons of one's own.
#pragma once

#include "platform/dialogs/MessageBox.h"

#include <string>
#include <vector>

namespace platform {

// Answers the index of the button, the first being the default one; -1 when the box
// was closed without any.
int Ask(HWND owner, const std::string& text, const std::string& caption, UINT icon,
        const std::vector<std::string>& buttons);

} // namespace platform
