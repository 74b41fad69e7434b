#pragma once

namespace Ardel::Audio::Plugin {

// Where a plug-in's files are. A path that is unknown is empty: nothing may be read, written
// or deleted there.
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
    virtual const char* GetUserFolder() const = 0; // among the person's documents
    virtual const char* GetUserPresetsFolder() const = 0;
    virtual ~IAudioPluginDataPath() = default;
};

} // namespace Ardel::Audio::Plugin
