// A message with an icon and buttons.
#pragma once

#include "platform/Handles.h"
#include "platform/Types.h"

#include <functional>
#include <string>
#include <vector>

constexpr UINT MB_ICONERROR = 0x10;
constexpr UINT MB_ICONQUESTION = 0x20;
constexpr UINT MB_ICONWARNING = 0x30;
constexpr UINT MB_ICONINFORMATION = 0x40;

namespace platform {

// Shows the message and answers its window. `then` gets the index of the pressed button, the first being the
// default one; -1 when the box went without any, which it does by itself after a timeout. Without
// buttons there is "OK", which closing the box presses, too. Ctrl+C copies all texts.
PLATFORM_API HWND Ask(HWND owner, const std::string& text, const std::string& caption, UINT icon,
                      const std::vector<std::string>& buttons, UINT timeoutMs, std::function<void(int)> then);

} // namespace platform
