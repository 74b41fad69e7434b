#include "host/FileContent.h"

#include <fstream>

namespace Host {

std::optional<std::string> ReadFile(const std::string& path, std::string& error) {
    constexpr size_t maxBytes = 1 << 27; // 128 MB, more than any saved state needs
    std::ifstream file(path, std::ios::binary);
    std::string content;
    for (char part[1 << 14]; file.read(part, sizeof part), file.gcount() > 0;) {
        content.append(part, static_cast<size_t>(file.gcount()));
        if (content.size() > maxBytes) return error = path + ": file is too large", std::nullopt;
    }
    if (!file.eof()) return error = path + ": cannot be read", std::nullopt;
    return content;
}

} // namespace Host
