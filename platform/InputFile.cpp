#include "platform/InputFile.h"

#include <filesystem>

std::ifstream OpenInputFile(const std::string& path) {
    std::error_code error;
    std::ifstream file;
    if (std::filesystem::is_regular_file(path, error))
        file.open(path, std::ios::binary);
    else
        file.setstate(std::ios::failbit);
    return file;
}
