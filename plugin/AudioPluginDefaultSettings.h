// The global settings: all instances of the plug-in share them, even in different host programs.
#pragma once

#include "foundation/description/ParamInfo.h"
#include "plugin/AudioPluginDataPath.h"
#include "plugin/MIDICCSetting.h"

#include <atomic>
#include <vector>

namespace Ardel::Audio::Plugin {

// Thread-safe.
class IAudioPluginDefaultSettings {
public:
    // Reads the file again, because another program may have changed it. Does nothing if the last Save has
    // failed, so that the unsaved changes aren't lost.
    virtual void Load() = 0;
    // Overwrites the whole file. Call Load before changing a setting, to keep changes by other programs.
    virtual bool Save() = 0;

    virtual void SetSkinFile(const char* path) = 0; // an empty path means the factory default
    // Makes the factory default the global skin, because the chosen one can't be loaded.
    virtual void ReplaceSkin() = 0;
    // The skin that ReplaceSkin has replaced, or an empty string if SetSkinFile was called since. Songs keep
    // the values of this skin.
    virtual Core::CCharString GetReplacedSkinFile() const = 0;
    virtual void SetInputCCSettings(const IConstMIDICCSettings& settings) = 0;
    virtual void SetOutputCCSettings(const IConstMIDICCSettings& settings) = 0;
    virtual void SetOutputRefreshRate(double rateHz) = 0;

    virtual Core::CCharString GetSkinFile() const = 0;
    virtual void GetInputCCSettings(IMIDICCSettings& settings) const = 0;
    virtual void GetOutputCCSettings(IMIDICCSettings& settings) const = 0;
    virtual double GetOutputRefreshRate() const = 0;

    virtual Core::CCharString GetDefaultSkinFile() const = 0;
    virtual void AssignDefaultInputCCSettings(IMIDICCSettings& settings) const = 0;
    virtual void AssignDefaultOutputCCSettings(IMIDICCSettings& settings) const = 0;
    virtual double GetDefaultOutputRefreshRate() const = 0;

    virtual Core::IEventProvider& GetInputCCSettingsChangedEvent() = 0;
    virtual Core::IEventProvider& GetOutputCCSettingsChangedEvent() = 0;
    virtual Core::IEventProvider& GetSkinFileChangedEvent() = 0;
    virtual Core::IEventProvider& GetOutputRefreshRateChangedEvent() = 0;
    virtual ~IAudioPluginDefaultSettings() = default;
};

class CAudioPluginDefaultSettings : public virtual IAudioPluginDefaultSettings,
                                    public virtual Serialization::ISerializable {
public:
    using IParamInfos = Containers::IConstVector<DataModel::Objects::IConstParamInfo>;

    explicit CAudioPluginDefaultSettings(const IAudioPluginDataPath& dataPath);

    // Creates a setting for each parameter and assigns a default MIDI controller to it.
    void Initialize(const IParamInfos& inputs, const IParamInfos& outputs);
    void SetDefaultOutputRefreshRate(double rateHz) { defaultOutputRefreshRate_ = rateHz; }

    void Load() override;
    bool Save() override;
    void SetSkinFile(const char* path) override;
    void ReplaceSkin() override;
    Core::CCharString GetReplacedSkinFile() const override;
    void SetInputCCSettings(const IConstMIDICCSettings& settings) override;
    void SetOutputCCSettings(const IConstMIDICCSettings& settings) override;
    void SetOutputRefreshRate(double rateHz) override;
    Core::CCharString GetSkinFile() const override;
    void GetInputCCSettings(IMIDICCSettings& settings) const override;
    void GetOutputCCSettings(IMIDICCSettings& settings) const override;
    double GetOutputRefreshRate() const override { return outputRefreshRate_; }
    Core::CCharString GetDefaultSkinFile() const override { return dataPath_.GetDefaultSkinPath(); }
    void AssignDefaultInputCCSettings(IMIDICCSettings& settings) const override;
    void AssignDefaultOutputCCSettings(IMIDICCSettings& settings) const override;
    double GetDefaultOutputRefreshRate() const override { return defaultOutputRefreshRate_; }
    Core::IEventProvider& GetInputCCSettingsChangedEvent() override { return inputs_.changed; }
    Core::IEventProvider& GetOutputCCSettingsChangedEvent() override { return outputs_.changed; }
    Core::IEventProvider& GetSkinFileChangedEvent() override { return skinFileChanged_; }
    Core::IEventProvider& GetOutputRefreshRateChangedEvent() override { return outputRefreshRateChanged_; }

    bool SerializeTo(Serialization::IWriteDataStream& writer) const override;
    bool DeSerializeFrom(const Serialization::IReadDataStream& reader) override;

private:
    struct CRange {
        double min;
        double max;
    };
    // The settings of all inputs or of all outputs.
    struct CSharedCCSettings {
        explicit CSharedCCSettings(bool input) : isInput(input) {}

        const bool isInput;
        TMIDICCSettings<CMIDICCSetting> settings;
        std::vector<CRange> paramRanges;
        System::CMTEventProvider changed;
        mutable System::CCriticalSection lock;

        void Initialize(const IParamInfos& infos);
        void AssignDefaults(IMIDICCSettings& destination) const;
        void Set(const IConstMIDICCSettings& source);
        void Get(IMIDICCSettings& destination) const;
        bool SerializeTo(Serialization::IWriteDataStream& writer, const char* key) const;
        bool DeSerializeFrom(const Serialization::IReadDataStream& reader, const char* key);
    };

    void SetSkinFiles(const char* path, const char* replacedPath); // replacedPath: see GetReplacedSkinFile
    bool ReadSkinFiles(const Serialization::IReadDataStream& reader);
    bool ReadOutputRefreshRate(const Serialization::IReadDataStream& reader);

    const IAudioPluginDataPath& dataPath_;
    const Core::CCharString dataFolder_;
    CSharedCCSettings inputs_{true};
    CSharedCCSettings outputs_{false};
    Core::CCharString skinFile_;
    Core::CCharString replacedSkinFile_;
    mutable System::CCriticalSection skinFileLock_;
    System::CMTEventProvider skinFileChanged_;
    std::atomic<double> outputRefreshRate_ = 50;
    std::atomic<double> defaultOutputRefreshRate_ = 50;
    System::CMTEventProvider outputRefreshRateChanged_;
    std::atomic<bool> hasUnsavedChanges_ = false;
};

} // namespace Ardel::Audio::Plugin
