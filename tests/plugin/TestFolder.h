// A plug-in's files in a folder that goes with the test.
#pragma once

#include "plugin/AudioPluginFilePaths.h"

#include <cstdio>
#include <filesystem>
#include <fstream>
#include <random>
#include <string>

namespace Ardel::Audio::Plugin {

class CTestFolder {
public:
    // The random number keeps tests that run at the same time apart, and the space in the name
    // means that paths with spaces are covered too.
    CTestFolder()
        : path(std::filesystem::temp_directory_path() /
               ("plugin test " + std::to_string(std::random_device()()))) {
        std::filesystem::create_directories(path);
    }
    // A copy would delete the same folder in its destructor while the original still uses it.
    CTestFolder(const CTestFolder&) = delete;
    CTestFolder& operator=(const CTestFolder&) = delete;
    ~CTestFolder() { std::filesystem::remove_all(path); }

    void Write(const std::string& name, const std::string& text) const {
        // The name may contain subfolders, as in "New/a.xml". They are created first because a
        // stream creates no folders.
        std::filesystem::create_directories((path / name).parent_path());
        std::ofstream(path / name, std::ios::binary) << text;
    }
    std::string Read(const std::string& name) const {
        // A file that can't be opened gives an empty text.
        std::ifstream file(path / name, std::ios::binary);
        return {std::istreambuf_iterator<char>(file), {}};
    }

    const std::filesystem::path path;
};

// "data", "settings" and "user" in that folder.
class CTestFilePaths : public CAudioPluginFilePathsBase {
public:
    explicit CTestFilePaths(const CTestFolder& folder) {
        SetDataFolder((folder.path / "data").c_str());
        std::filesystem::create_directories(folder.path / "settings");
        SetUserDataFolder((folder.path / "settings").c_str());
        SetUserFolder((folder.path / "user").c_str());
    }
};

} // namespace Ardel::Audio::Plugin
