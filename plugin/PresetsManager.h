// Finds, loads and saves the presets of one plug-in instance, and keeps track of the current one.
#pragma once

#include "datamodel/CaptureObject.h"
#include "dsp/filter/LegacyPresets.h"
#include "foundation/containers/Collections.h"
#include "foundation/core/Lock.h"
#include "plugin/AudioPluginDataPath.h"
#include "plugin/LoadingLock.h"
#include "plugin/Preset.h"
#include "plugin/XMLPresetFile.h"

#include <filesystem>
#include <memory>
#include <vector>

namespace Ardel::Audio::Plugin {

class IPresetsManager {
public:
    using IPresets = Containers::IVector<IPreset>;
    using IPresetsFolder = Containers::IFolder<int>; // the items are indices of the list of presets

    virtual IPresets& GetFactoryPresets() = 0;
    virtual IPresetsFolder& GetFactoryPresetsRoot() = 0;
    virtual IPresets& GetUserPresets() = 0;
    virtual IPresetsFolder& GetUserPresetsRoot() = 0;
    virtual void RefreshPresets() = 0; // searches the user's folder again
    virtual Core::CCharString GetProgramName() const = 0;
    virtual bool PreviousPreset() = 0; // loads it; after a failure, the next call skips the faulty preset
    virtual bool NextPreset() = 0;
    virtual Core::IEventProvider& GetProgramChangedEvent() = 0;
    virtual bool SavePreset(const char* path) = 0;
    virtual bool LoadPreset(const char* path) = 0;
    virtual bool SaveAsDefaultPreset() = 0; // new instances of the plug-in start with this preset
    virtual void LoadDefaultSettings() = 0;
    virtual bool HasUserDefault() const = 0; // whether the user has saved a default preset
    virtual bool ResetDefaultPreset() = 0;   // deletes the user's default preset; false if that fails
    virtual ~IPresetsManager() = default;
};

// Indices of the plug-in's inputs: "Bypass" comes first, followed by the parameters of the effect.
constexpr int BypassInput = 0;
constexpr int FirstEffectInput = 1;

// The part of a plug-in that presets use. Serialization reads and writes the plug-in's complete state.
class IPresetsTarget : public virtual Serialization::ISerializable {
public:
    virtual const DSP::ILegacyPresets* GetLegacyPresets() const = 0;             // null if there is no effect
    virtual Containers::IVector<DataModel::ICaptureParam>* GetInputParams() = 0; // null when not connected
    virtual void ResetInputs() = 0;
    // Until the result is destroyed, the effect keeps its old inputs. Then it gets all new ones together.
    [[nodiscard]] virtual std::unique_ptr<CLoadingGuard> BeginLoading() = 0;
    virtual void ReadBetweenLoads(const std::function<void()>& read) = 0;
};

// A *program* is a preset's number in both lists together: the factory presets come first, then the user's.
// The constructor calls the target's GetLegacyPresets, so the target's effect must be created first.
class CPresetsManager : public virtual IPresetsManager {
public:
    CPresetsManager(IPresetsTarget& target, const IAudioPluginDataPath& dataPath, bool savesState);

    IPresets& GetFactoryPresets() override { return *factoryPresets_; }
    IPresetsFolder& GetFactoryPresetsRoot() override { return factoryRoot_; }
    IPresets& GetUserPresets() override { return userPresets_; }
    IPresetsFolder& GetUserPresetsRoot() override { return userRoot_; }
    void RefreshPresets() override;
    Core::CCharString GetProgramName() const override;
    bool PreviousPreset() override { return LoadAdjacentPreset(-1); }
    bool NextPreset() override { return LoadAdjacentPreset(1); }
    Core::IEventProvider& GetProgramChangedEvent() override { return programChanged_; }
    bool SavePreset(const char* path) override;
    bool LoadPreset(const char* path) override;
    bool SaveAsDefaultPreset() override;
    void LoadDefaultSettings() override;
    bool HasUserDefault() const override;
    bool ResetDefaultPreset() override;

    void SetProgramName(const char* name); // notifies listeners even if the name doesn't change
    void SetCurrentProgram(int program);   // called when a preset that is built into the effect is loaded
    IPresetsTarget& GetTarget() { return target_; }

private:
    using CFolder = Containers::Folder<int, int>;
    using CPresetFiles =
        CoreUtilities::TDynamicCollection<CXMLPresetFile, IPreset, IPresets,
                                          Core::TDynamicVector<CXMLPresetFile, Core::CExpGrowthStrategy>>;

    bool LoadAdjacentPreset(int direction);
    bool LoadProgram(int program);
    int GetProgramsCount() const { return factoryPresets_->GetCount() + userPresets_.GetCount(); }
    const IPreset& GetProgram(int program) const;
    template <class Condition>
    int FindProgram(Condition&& condition) const; // -1: none
    int FindProgramByPath(const char* path) const;
    int FindDefaultProgram() const;
    void UpdatePosition();
    void SetCurrentFile(const char* path);
    Core::CCharString GetDefaultPresetPath() const; // the user's; empty if the folder is unknown
    void ScanPresetsFolder(const char* path, CFolder& folder, CPresetFiles& presets,
                           std::vector<std::filesystem::path>& openFolders);

    IPresetsTarget& target_;
    const IAudioPluginDataPath& dataPath_;
    const bool savesState_;
    mutable System::CCriticalSection programLock_; // protects the members from userPresets_ to position_
    std::unique_ptr<IPresets> factoryPresets_;
    CFolder factoryRoot_{"Factory Presets"};
    CPresetFiles userPresets_;
    CFolder userRoot_{"User Presets"};
    int defaultProgram_ = -1; // new instances start with it; -1: none
    Core::CCharString programName_ = "Default Settings";
    // Where PreviousPreset and NextPreset start.
    struct CPosition {
        Core::CCharString name; // if programName_ differs, the position is out of date
        int program = 0;
        bool isBetween = true; // the position is between the preceding program and this one
    } position_;
    System::CMTEventProvider programChanged_;
};

} // namespace Ardel::Audio::Plugin
