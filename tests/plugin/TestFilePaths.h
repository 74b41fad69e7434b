// Places a plug-in's files in the subfolders "data", "settings" and "user" of a test's folder.
#pragma once

#include "plugin/AudioPluginFilePaths.h"
#include "tests/TestFolder.h"

namespace Ardel::Audio::Plugin {

class CTestFilePaths : public CAudioPluginFilePathsBase {
public:
    explicit CTestFilePaths(const CTestFolder& folder) {
        SetDataFolder((folder.path / "data").c_str());
        std::filesystem::create_directories(folder.path / "settings");
        SetUserDataFolder((folder.path / "settings").c_str());
        SetUserFolder((folder.path / "user").c_str());
    }
};

class CNoFilePaths : public CAudioPluginFilePathsBase {};

} // namespace Ardel::Audio::Plugin
