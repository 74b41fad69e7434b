// A hosted plug-in as the value of a custom property: it is copied, stored and brought back with the
// model that it is part of.
#pragma once

#include "foundation/core/Lock.h"
#include "plugin/AudioInit.h"
#include "pluginhost/AudioPlugin.h"
#include "pluginhost/StoredPluginState.h"

#include <memory>
#include <optional>

namespace Ardel::Audio::PluginHost {

// The preferences of the application and the audio setup may come at any time, and a value that
// never gets them does without.
class IAudioPluginPropertyValue : public virtual DataModel::Objects::IDynamicPropertyValue,
                                  public virtual IAudioInit,
                                  public virtual IPreferencesConnect {
public:
    static constexpr const char* InterfaceId = "{1CB9A905-C305-400d-8779-1D74B17255AB}";

    virtual Core::CCharString GetName() const = 0;
    virtual std::shared_ptr<Plugin::IAudioPlugin> GetPlugin() const = 0; // null when it could not be loaded
    // Meanwhile the steps of a history keep the state that the plug-in had before.
    virtual void SetBeingEdited(bool edited) = 0;
};

// Copies share all that they have, also the plug-in that is loaded for one of them later. It goes with the
// last one.
class CAudioPluginPropertyValue : public virtual IAudioPluginPropertyValue {
public:
    static constexpr const char* InterfaceId = "{5E522DDD-C426-466f-ACBD-6CBAA35C2FE6}";

    void* QueryInterface(const char* interfaceId) override;
    const void* QueryInterface(const char* interfaceId) const override;
    std::shared_ptr<Plugin::IAudioPlugin> GetPlugin() const override { return GetContent().plugin; }
    void SetBeingEdited(bool edited) override;

    void Initialize(const CAudioSetup& setup) override;
    void Connect(Runtime::INamedObjectsFactory& preferences) override;
    void Disconnect() override; // the folder stays as it was last

    Core::CCharString GetPluginsFolder() const { return GetPluginsFolder(GetContent()); }
    bool IsFolderPreferred() const { return GetContent().folder != nullptr; } // chosen in the preferences

protected:
    class CFolder;
    struct CContent {
        std::optional<CAudioSetup> setup;
        std::shared_ptr<CFolder> folder;
        Core::CCharString path; // of the library: absolute, or below the folder of the plug-ins
        int32_t pluginId = 0;
        std::shared_ptr<Plugin::IAudioPlugin> plugin;
        std::shared_ptr<const CStoredPluginState> stored; // for the plug-in that is not there
        bool isWaiting = false;                           // for its setup, to be loaded
        bool isBeingEdited = false;
    };
    CContent GetContent() const;
    void SetContent(CContent content);     // for all copies
    void ReplaceContent(CContent content); // for this one
    static Core::CCharString GetPluginsFolder(const CContent& content);
    static void InitializePlugin(const CContent& content);

private:
    struct CShared {
        System::CCriticalSection lock; // no code of a plug-in runs under it
        CContent content;
    };
    std::shared_ptr<CShared> shared_ = std::make_shared<CShared>();
};

// Reading loads the plug-in only once there is an audio setup: who has none may be any thread, and the
// plug-in's own code runs then. What could not be loaded is stored again as it was read.
class CVSTAudioPluginPropertyValue : public CAudioPluginPropertyValue {
public:
    static constexpr const char* TypeId = "{37B3E375-2258-4189-8507-350088B68F4C}";
    static constexpr const char* InterfaceId = TypeId;

    void* QueryInterface(const char* interfaceId) override;
    const void* QueryInterface(const char* interfaceId) const override;
    const char* GetTypeId() const override { return TypeId; }
    Core::CCharString GetName() const override;
    Core::CCharString GetPath() const { return GetPath(GetContent()); } // of the library

    bool Load(const char* path, int32_t pluginId); // 0: not one of a shell
    void Initialize(const CAudioSetup& setup) override;
    // Takes the plug-in of another value if this one waits for the same; else nothing.
    void ShareFrom(const CVSTAudioPluginPropertyValue& other);
    // Takes the settings of another value whose plug-in is this one and was not found; else nothing.
    bool TakeSettingsFrom(const CVSTAudioPluginPropertyValue& missing);

    bool SerializeTo(Serialization::IWriteDataStream& writer) const override;
    bool DeSerializeFrom(const Serialization::IReadDataStream& reader) override;
    std::unique_ptr<IDynamicPropertyValue> Clone() const override;
    bool IsEqual(const IDynamicPropertyValue& other) const override;

private:
    static Core::CCharString GetPath(const CContent& content);
    bool LoadLibrary();
};

} // namespace Ardel::Audio::PluginHost
