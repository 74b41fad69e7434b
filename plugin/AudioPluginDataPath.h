#pragma once

namespace Ardel::Audio::Plugin {

// Paths of a plug-in's files and folders. An unknown path is empty; callers must check for this before they
// read, write or delete files.
class IAudioPluginDataPath {
public:
    virtual const char* GetModelFilePath() const = 0;
    virtual const char* GetSharedModelFilePath() const = 0;
    virtual const char* GetGlobalModelFilePath() const = 0;
    virtual const char* GetUserManualPath() const = 0;
    virtual const char* GetAboutFilePath() const = 0;
    virtual const char* GetFactoryPresetsFolder() const = 0;
    virtual const char* GetDefaultSkinPath() const = 0;
    virtual const char* GetLegalFolder() const = 0;
    virtual const char* GetGlobalSettingsFilePath() const = 0;
    virtual const char* GetUserDataFolder() const = 0;
    virtual const char* GetUserFolder() const = 0; // in the user's documents folder
    virtual const char* GetUserPresetsFolder() const = 0;
    virtual ~IAudioPluginDataPath() = default;
};

} // namespace Ardel::Audio::Plugin
