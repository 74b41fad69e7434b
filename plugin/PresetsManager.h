// The presets of one plug-in instance: those that it came with, the person's own, and which
// one is current.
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
    using IPresetsFolder = Containers::IFolder<int>; // its items are positions in the flat list

    virtual IPresets& GetFactoryPresets() = 0;
    virtual IPresetsFolder& GetFactoryPresetsRoot() = 0;
    virtual IPresets& GetUserPresets() = 0;
    virtual IPresetsFolder& GetUserPresetsRoot() = 0;
    virtual void RefreshPresets() = 0; // looks for the person's presets again
    virtual Core::CCharString GetProgramName() const = 0;
    virtual bool PreviousPreset() = 0; // false when it can't be read; the next step gets past it
    virtual bool NextPreset() = 0;
    virtual Core::IEventProvider& GetProgramChangedEvent() = 0;
    virtual bool SavePreset(const char* path) = 0;
    virtual bool LoadPreset(const char* path) = 0;
    virtual bool SaveAsDefaultPreset() = 0; // what new instances start with
    virtual void LoadDefaultSettings() = 0;
    virtual bool ResetDefaultPreset() = 0; // true as well when there is none
    virtual ~IPresetsManager() = default;
};

// What presets are loaded into. It serializes the whole state.
class IPresetsTarget : public virtual Serialization::ISerializable {
public:
    virtual const DSP::ILegacyPresets* GetLegacyPresets() const = 0;             // null without an effect
    virtual Containers::IVector<DataModel::ICaptureParam>* GetInputParams() = 0; // null when not connected
    virtual void ResetInputs() = 0;
    // Meanwhile the sound keeps the inputs that it has. Then it gets the new ones at once.
    [[nodiscard]] virtual std::unique_ptr<CLoadingGuard> BeginLoading() = 0;
    virtual void ReadBetweenLoads(const std::function<void()>& read) = 0;
};

// Programs are numbered through both lists, the factory's first. Making a manager already asks
// the target for its legacy presets.
class CPresetsManager : public virtual IPresetsManager {
public:
    CPresetsManager(IPresetsTarget& target, const IAudioPluginDataPath& dataPath, bool savesState);

    IPresets& GetFactoryPresets() override { return *factoryPresets_; }
    IPresetsFolder& GetFactoryPresetsRoot() override { return factoryRoot_; }
    IPresets& GetUserPresets() override { return userPresets_; }
    IPresetsFolder& GetUserPresetsRoot() override { return userRoot_; }
    void RefreshPresets() override;
    Core::CCharString GetProgramName() const override;
    bool PreviousPreset() override { return Step(-1); }
    bool NextPreset() override { return Step(1); }
    Core::IEventProvider& GetProgramChangedEvent() override { return programChanged_; }
    bool SavePreset(const char* path) override;
    bool LoadPreset(const char* path) override;
    bool SaveAsDefaultPreset() override;
    void LoadDefaultSettings() override;
    bool ResetDefaultPreset() override;

    void SetProgramName(const char* name); // notifies every time
    void SetCurrentProgram(int program);   // by a built-in preset that loads itself
    IPresetsTarget& GetTarget() { return target_; }

private:
    using CFolder = Containers::Folder<int, int>;
    using CPresetFiles =
        CoreUtilities::TDynamicCollection<CXMLPresetFile, IPreset, IPresets,
                                          Core::TDynamicVector<CXMLPresetFile, Core::CExpGrowthStrategy>>;

    bool Step(int direction);
    bool LoadProgram(int program);
    int GetProgramsCount() const { return factoryPresets_->GetCount() + userPresets_.GetCount(); }
    const IPreset& GetProgram(int program) const;
    template <class Condition>
    int FindProgram(Condition&& condition) const; // -1: none
    int FindFile(const char* path) const;
    void FindPosition();
    void SetCurrentFile(const char* path);
    Core::CCharString GetDefaultPresetPath() const; // empty without a folder of the person
    void ScanPresetsFolder(const char* path, CFolder& folder, CPresetFiles& presets,
                           std::vector<std::filesystem::path>& openFolders);

    IPresetsTarget& target_;
    const IAudioPluginDataPath& dataPath_;
    const bool savesState_;
    mutable System::CCriticalSection programLock_; // of the members that follow
    std::unique_ptr<IPresets> factoryPresets_;
    CFolder factoryRoot_{"Factory Presets"};
    CPresetFiles userPresets_;
    CFolder userRoot_{"User Presets"};
    int defaultProgram_ = -1; // what new instances start with
    Core::CCharString programName_ = "Default Settings";
    // Where the steps go on from.
    struct CPosition {
        Core::CCharString name; // it counts as long as the current program has that
        int program = 0;
        bool isBetween = true; // that program and the one before it
    } position_;
    System::CMTEventProvider programChanged_;
};

} // namespace Ardel::Audio::Plugin
