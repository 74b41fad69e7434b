// A hosted plug-in as the value of a custom property, which is saved and restored together with its model.
#pragma once

#include "foundation/core/Lock.h"
#include "plugin/AudioInit.h"
#include "pluginhost/AudioPlugin.h"
#include "pluginhost/StoredPluginState.h"

#include <memory>
#include <optional>

namespace Ardel::Audio::PluginHost {

// Works without preferences (Connect) or an audio setup (Initialize). Both can be provided at any time.
class IAudioPluginPropertyValue : public virtual DataModel::Objects::IDynamicPropertyValue,
                                  public virtual IAudioInit,
                                  public virtual IPreferencesConnect {
public:
    static constexpr const char* InterfaceId = "{1CB9A905-C305-400d-8779-1D74B17255AB}";

    virtual Core::CCharString GetName() const = 0;
    virtual std::shared_ptr<Plugin::IAudioPlugin> GetPlugin() const = 0; // null if it isn't loaded
    // While this is set, new undo steps contain the plug-in's state from the previous step, so that they
    // don't include an unfinished edit.
    virtual void SetBeingEdited(bool edited) = 0;
};

// Copies share their content, including a plug-in that is loaded for one of them later. Load and
// DeSerializeFrom can separate a copy from the others.
class CAudioPluginPropertyValue : public virtual IAudioPluginPropertyValue {
public:
    static constexpr const char* InterfaceId = "{5E522DDD-C426-466f-ACBD-6CBAA35C2FE6}";

    void* QueryInterface(const char* interfaceId) override;
    const void* QueryInterface(const char* interfaceId) const override;
    std::shared_ptr<Plugin::IAudioPlugin> GetPlugin() const override { return GetContent().plugin; }
    void SetBeingEdited(bool edited) override;

    void Initialize(const CAudioSetup& setup) override;
    void Connect(Runtime::INamedObjectsFactory& preferences) override;
    void Disconnect() override; // the last known folder remains in use

    Core::CCharString GetPluginsFolder() const { return GetPluginsFolder(GetContent()); }
    bool IsFolderFromPreferences() const { return GetContent().folder != nullptr; }

protected:
    class CPluginsFolder;
    struct CContent {
        std::optional<CAudioSetup> setup;
        std::shared_ptr<CPluginsFolder> folder;
        Core::CCharString path; // of the library; absolute or relative to the plug-ins folder
        int32_t pluginId = 0;
        std::shared_ptr<Plugin::IAudioPlugin> plugin;
        std::shared_ptr<const CStoredPluginState> storedState; // of a plug-in that isn't loaded
        bool isLoadPending = false; // the plug-in is loaded as soon as there is an audio setup
        bool isBeingEdited = false;
    };
    CContent GetContent() const;
    void SetContentOfAllCopies(CContent content);
    void SeparateFromCopies(CContent newContent);
    static Core::CCharString GetPluginsFolder(const CContent& content);
    static void InitializePlugin(const CContent& content);

private:
    struct CShared {
        System::CCriticalSection lock; // must not be held while a plug-in's code runs
        CContent content;
    };
    std::shared_ptr<CShared> shared_ = std::make_shared<CShared>();
};

// A value that is deserialized without an audio setup doesn't load its plug-in until Initialize is called:
// DeSerializeFrom may run on any thread, but loading runs the plug-in's code. The state of a plug-in that
// can't be loaded is kept.
class CVSTAudioPluginPropertyValue : public CAudioPluginPropertyValue {
public:
    static constexpr const char* TypeId = "{37B3E375-2258-4189-8507-350088B68F4C}";
    static constexpr const char* InterfaceId = TypeId;

    void* QueryInterface(const char* interfaceId) override;
    const void* QueryInterface(const char* interfaceId) const override;
    const char* GetTypeId() const override { return TypeId; }
    Core::CCharString GetName() const override;
    Core::CCharString GetPath() const { return GetPath(GetContent()); } // the library's absolute path

    // `pluginId` selects a plug-in from a shell (a library that contains several). Otherwise, it is 0.
    bool Load(const char* path, int32_t pluginId);
    void Initialize(const CAudioSetup& setup) override;
    // If this value still has to load the plug-in that `other` has loaded, uses that instance instead, and
    // applies this value's state to it.
    void ShareLoadedPlugin(const CVSTAudioPluginPropertyValue& other);
    // `missing` may contain the state of a plug-in that it couldn't load. If so, and if this value has loaded
    // the same plug-in, applies the state to it. Otherwise, returns false.
    bool ApplyStateOfMissing(const CVSTAudioPluginPropertyValue& missing);

    bool SerializeTo(Serialization::IWriteDataStream& writer) const override;
    bool DeSerializeFrom(const Serialization::IReadDataStream& reader) override;
    std::unique_ptr<IDynamicPropertyValue> Clone() const override;
    bool IsEqual(const IDynamicPropertyValue& other) const override;

private:
    static Core::CCharString GetPath(const CContent& content);
    static bool IsSamePlugin(const CContent& a, const CContent& b);
    bool LoadLibrary();
};

} // namespace Ardel::Audio::PluginHost
