#include "host/FileContent.h"

#include <fstream>

namespace Host {

std::optional<std::string> ReadFile(const std::string& path, std::string& error) {
    constexpr size_t maxBytes = 1 << 27; // 128 MB, more than any saved state needs
    std::ifstream file(path, std::ios::binary);
    std::string content;
    char part[1 << 14];
    while (file) {
        file.read(part, sizeof part); // reads less if the file ends, and makes `file` false
        content.append(part, static_cast<size_t>(file.gcount()));
        if (content.size() > maxBytes) {
            error = path + ": file is too large";
            return {};
        }
    }
    if (!file.eof()) {
        error = path + ": cannot be read";
        return {};
    }
    return content;
}

} // namespace Host
