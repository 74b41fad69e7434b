// The content of the small files that a person names.
#pragma once

#include <optional>
#include <string>

namespace Host {

// Nothing, with the reason as one line, for what cannot be read or never ends.
std::optional<std::string> ReadFile(const std::string& path, std::string& error);

} // namespace Host
