// Reads small files, such as a saved state.
#pragma once

#include <string>

namespace Host {

// Throws an InputError on failure. Large files are refused, because reading a device such as /dev/zero would
// never end.
std::string ReadFile(const std::string& path);

} // namespace Host
