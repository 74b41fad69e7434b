// A temporary folder, which is deleted together with its CTestFolder object.
#pragma once

#include <filesystem>
#include <fstream>
#include <iterator>
#include <random>
#include <string>

class CTestFolder {
public:
    CTestFolder() { std::filesystem::create_directories(path); }
    CTestFolder(const CTestFolder&) = delete;
    CTestFolder& operator=(const CTestFolder&) = delete;
    ~CTestFolder() { std::filesystem::remove_all(path); }

    std::string At(const std::string& name) const { return path / name; }
    // Also creates the folders in the name. Returns the file's path.
    std::string Write(const std::string& name, const std::string& content = "") const {
        std::filesystem::create_directories((path / name).parent_path());
        std::ofstream(path / name, std::ios::binary) << content;
        return At(name);
    }
    std::string Read(const std::string& name) const {
        std::ifstream file(path / name, std::ios::binary);
        return {std::istreambuf_iterator<char>(file), {}};
    }

    const std::filesystem::path path =
        std::filesystem::temp_directory_path() / ("test-" + std::to_string(std::random_device()()));
};
