// Reads small files, such as a saved state.
#pragma once

#include <optional>
#include <string>

namespace Host {

// On failure, returns nothing and sets error to one line that says why. Large files are refused, because
// reading a device such as /dev/zero would never end.
std::optional<std::string> ReadFile(const std::string& path, std::string& error);

} // namespace Host
