#include "host/FileContent.h"

#include "host/InputError.h"

#include <fstream>

namespace Host {

std::string ReadFile(const std::string& path) {
    constexpr size_t maxBytes = 1 << 27; // 128 MB, more than any saved state needs
    std::ifstream file(path, std::ios::binary);
    std::string content;
    char part[1 << 14];
    while (file) {
        file.read(part, sizeof part); // reads less if the file ends, and makes `file` false
        content.append(part, static_cast<size_t>(file.gcount()));
        if (content.size() > maxBytes) throw InputError(path + ": file is too large");
    }
    if (!file.eof()) throw InputError(path + ": cannot be read");
    return content;
}

} // namespace Host
