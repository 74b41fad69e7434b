// Finds a plug-in's installed files and the user's own files.
#pragma once

#include "dsp/filter/PackageInfo.h"
#include "foundation/core/CharString.h"
#include "plugin/AudioPluginDataPath.h"

namespace Ardel::Audio::Plugin {

class CAudioPluginFilePathsBase : public virtual IAudioPluginDataPath {
public:
    const char* GetModelFilePath() const override { return modelFile_.GetString(); }
    const char* GetSharedModelFilePath() const override { return sharedModelFile_.GetString(); }
    const char* GetGlobalModelFilePath() const override { return globalModelFile_.GetString(); }
    const char* GetUserManualPath() const override { return userManual_.GetString(); }
    const char* GetAboutFilePath() const override { return aboutFile_.GetString(); }
    const char* GetFactoryPresetsFolder() const override { return factoryPresetsFolder_.GetString(); }
    const char* GetDefaultSkinPath() const override { return defaultSkin_.GetString(); }
    const char* GetLegalFolder() const override { return legalFolder_.GetString(); }
    const char* GetGlobalSettingsFilePath() const override { return globalSettingsFile_.GetString(); }
    const char* GetUserDataFolder() const override { return userDataFolder_.GetString(); }
    const char* GetUserFolder() const override { return userFolder_.GetString(); }
    const char* GetUserPresetsFolder() const override { return userPresetsFolder_.GetString(); }

protected:
    void SetDataFolder(const char* folder);     // contains the installed files
    void SetUserDataFolder(const char* folder); // contains the global settings
    void SetUserFolder(const char* folder);     // creates folders for the user's presets and skins in it

private:
    Core::CCharString modelFile_;
    Core::CCharString sharedModelFile_;
    Core::CCharString globalModelFile_;
    Core::CCharString userManual_;
    Core::CCharString aboutFile_;
    Core::CCharString factoryPresetsFolder_;
    Core::CCharString defaultSkin_;
    Core::CCharString legalFolder_;
    Core::CCharString globalSettingsFile_;
    Core::CCharString userDataFolder_;
    Core::CCharString userFolder_;
    Core::CCharString userPresetsFolder_;
};

// The files of the plug-in library that contains this code. If the package has no product name, the user
// folder is unknown.
class CAudioPluginDllFilePaths : public CAudioPluginFilePathsBase {
public:
    explicit CAudioPluginDllFilePaths(const IPackageInfo* packageInfo);
};

} // namespace Ardel::Audio::Plugin
