// Text between UTF-8, the desktop's 8-bit code page here, and UTF-16.
#pragma once

#include "platform/Types.h"

#include <string>
#include <string_view>

// Invalid parts become U+FFFD, one for each byte or unit.
PLATFORM_API std::u16string MultiByteToWideChar(std::string_view text);
PLATFORM_API std::string WideCharToMultiByte(std::u16string_view text);

// Writes as many whole characters as fit into size units with the end zero, which is
// always written when size is positive. Answers the units written without it.
PLATFORM_API int MultiByteToWideChar(std::string_view text, WCHAR* out, int size);
