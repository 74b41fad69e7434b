// Adapts a VST 2 plug-in to the interface IAudioPlugin, and handles the calls that it makes to its host.
#pragma once

#include "dsp/filter/FilterProductInfo.h"
#include "pluginhost/AudioPlugin.h"
#include "pluginhost/vst/AudioProcessor.h"
#include "pluginhost/vst/EditorAdapter.h"
#include "pluginhost/vst/StateLock.h"

#include <memory>
#include <vector>

namespace Ardel::Audio::VSTHost {

inline constexpr char LibraryExtension[] = ".so";

// Plug-ins call this function, on any thread, to notify their host or to ask it something.
VstIntPtr HostCallback(AEffect* effect, int32_t opcode, int32_t index, VstIntPtr value, void* pointer,
                       float option);

struct CShellPlugin {
    int32_t id = 0;
    Core::CCharString name;
};
// A *shell* is a library that contains several plug-ins. Any other usable library has one, with the id 0.
std::vector<CShellPlugin> EnumerateShellPlugins(const char* path);

class CVSTPreset : public virtual Plugin::IPreset {
public:
    CVSTPreset(AEffect& effect, CStateLock& lock, int32_t index)
        : effect_(effect), lock_(lock), index_(index) {}
    const char* GetName() const override;
    bool Load() override;

private:
    AEffect& effect_;
    CStateLock& lock_;
    const int32_t index_;
    mutable Core::CCharString name_;
};

class CVSTPluginAdapter : public virtual Plugin::IAudioPlugin {
public:
    // Returns null if the library doesn't exist or has no usable plug-in. `shellId` selects a plug-in of a
    // shell. If the UI thread loads a plug-in, it also destroys it, even if another thread releases it last.
    static std::shared_ptr<CVSTPluginAdapter> Load(const char* path, int32_t shellId);
    CVSTPluginAdapter(const CVSTPluginAdapter&) = delete;
    CVSTPluginAdapter& operator=(const CVSTPluginAdapter&) = delete;
    ~CVSTPluginAdapter() override;

    int32_t GetUniqueId() const { return effect_.uniqueID; }
    const DSP::CFilterProductInfo& GetInfo() const override { return info_; }
    CVSTAudioProcessor& GetProcessor() override { return processor_; }
    CVSTEditorAdapter* GetEditor() override { return editor_.get(); }
    Containers::IVector<Plugin::IPreset>& GetPresets() override { return presets_; }
    bool IsStateChanging() const override { return stateLock_.IsStateChanging(); }

    bool SerializeTo(Serialization::IWriteDataStream& writer) const override;
    // Returns false for the state of another plug-in.
    bool DeSerializeFrom(const Serialization::IReadDataStream& reader) override;

private:
    struct CPresets : public virtual Containers::IVector<Plugin::IPreset> {
        int32_t GetCount() const override { return static_cast<int32_t>(presets.size()); }
        const Plugin::IPreset& Get(int32_t index) const override {
            return presets[static_cast<size_t>(index)];
        }
        Plugin::IPreset& Get(int32_t index) override { return presets[static_cast<size_t>(index)]; }
        std::vector<CVSTPreset> presets;
    };

    class CUIThread;
    CVSTPluginAdapter(AEffect& effect, void* library, const char* name);
    static void DestroyOnLoadingThread(CVSTPluginAdapter* plugin);
    void ReadInfo(const char* name);
    bool UsesChunks() const { return (effect_.flags & effFlagsProgramChunks) != 0; }
    bool ReadChunk(const Serialization::IReadDataStream& reader, int32_t program);
    bool ReadParams(const Serialization::IReadDataStream& reader, int32_t program);
    void ChooseProgram(int32_t program); // does nothing if the plug-in has no such program

    const std::unique_ptr<CUIThread> uiThread_; // null if another thread has loaded the plug-in
    void* const library_;
    AEffect& effect_;
    mutable CStateLock stateLock_;
    DSP::CFilterProductInfo info_;
    CVSTAudioProcessor processor_;
    std::unique_ptr<CVSTEditorAdapter> editor_;
    CPresets presets_;
    int32_t stateVersion_ = 2;
};

} // namespace Ardel::Audio::VSTHost
