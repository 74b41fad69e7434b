// Conversion between UTF-16 and UTF-8, which all 8-bit texts of the platform use.
#pragma once

#include "platform/Types.h"

#include <string>
#include <string_view>

// Each invalid byte or 16-bit unit becomes U+FFFD.
PLATFORM_API std::u16string MultiByteToWideChar(std::string_view text);
PLATFORM_API std::string WideCharToMultiByte(std::u16string_view text);

// Writes as many whole characters as fit into `size` units together with a terminating zero. Returns the
// number of units without the zero.
PLATFORM_API int MultiByteToWideChar(std::string_view text, WCHAR* out, int size);
