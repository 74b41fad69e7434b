// Message boxes with an icon and buttons.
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

// Opens a message box and returns its window immediately. When the box is closed, `then` gets the index of
// the pressed button, or -1 if none was pressed, for example after the timeout (0 means no timeout). The
// first button is the default one. If `buttons` is empty, there is an "OK" button, and closing the box counts
// as pressing it. Ctrl+C copies all texts.
PLATFORM_API HWND Ask(HWND owner, const std::string& text, const std::string& caption, UINT icon,
                      const std::vector<std::string>& buttons, UINT timeoutMs, std::function<void(int)> then);

} // namespace platform
