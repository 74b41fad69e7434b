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
};

// Copies share the plug-in: it goes with the last of them.
class CAudioPluginPropertyValue : public virtual IAudioPluginPropertyValue {
public:
    static constexpr const char* InterfaceId = "{5E522DDD-C426-466f-ACBD-6CBAA35C2FE6}";

    void* QueryInterface(const char* interfaceId) override;
    const void* QueryInterface(const char* interfaceId) const override;
    std::shared_ptr<Plugin::IAudioPlugin> GetPlugin() const override { return plugin_; }

    void Initialize(const CAudioSetup& setup) override;
    void Connect(Runtime::INamedObjectsFactory& preferences) override;
    // Copies let go, too, since the preferences are about to end. The folder stays as it was last.
    void Disconnect() override;

    Core::CCharString GetPluginsFolder() const;

protected:
    void SetPlugin(std::shared_ptr<Plugin::IAudioPlugin> plugin);
    bool IsSetUp() const { return setup_.has_value(); }

private:
    class CFolder;
    void InitializePlugin();

    std::optional<CAudioSetup> setup_;
    std::shared_ptr<Plugin::IAudioPlugin> plugin_;
    std::shared_ptr<CFolder> folder_;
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
    Core::CCharString GetPath() const { return Resolve(path_); } // of the library

    bool Load(const char* path, int32_t pluginId); // 0: not one of a shell
    void Initialize(const CAudioSetup& setup) override;
    // Takes the plug-in of another value if this one waits for the same; else nothing.
    void ShareFrom(const CVSTAudioPluginPropertyValue& other);

    bool SerializeTo(Serialization::IWriteDataStream& writer) const override;
    bool DeSerializeFrom(const Serialization::IReadDataStream& reader) override;
    std::unique_ptr<IDynamicPropertyValue> Clone() const override;
    bool IsEqual(const IDynamicPropertyValue& other) const override;

private:
    Core::CCharString Resolve(Core::CCharString path) const;
    bool LoadLibrary();
    void ApplyStoredState();

    Core::CCharString path_; // absolute, or below the folder of the plug-ins
    int32_t pluginId_ = 0;
    // For the plug-in that is not there; copies share it, since it may be large.
    std::shared_ptr<const CStoredPluginState> stored_;
    bool isWaiting_ = false; // for its setup, to be loaded
};

} // namespace Ardel::Audio::PluginHost
