// Converts texts from the world's other encodings.
#pragma once

#include "platform/Types.h"

#include <optional>
#include <string>
#include <string_view>

// Converts a text to UTF-8. `encoding` is its name in XML documents, for example "windows-1250". Each invalid
// byte becomes U+FFFD. Returns nothing if the encoding is unknown.
PLATFORM_API std::optional<std::string> ConvertToUtf8(std::string_view text, const std::string& encoding);
