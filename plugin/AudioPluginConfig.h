// The file paths and default settings that all instances of the plug-in in a process share.
#pragma once

#include "plugin/AudioPluginDefaultSettings.h"
#include "plugin/AudioPluginFilePaths.h"

#include <mutex>

namespace Ardel::Audio::Plugin {

class IStaticSettings {
public:
    using IParamInfos = CAudioPluginDefaultSettings::IParamInfos;

    // The first call loads the settings; later calls do nothing.
    virtual void InitializeSettings(const IParamInfos& inputs, const IParamInfos& outputs) = 0;
    virtual CAudioPluginDefaultSettings& GetDefaultSettings() = 0;
    virtual const IAudioPluginDataPath& GetDataPath() const = 0;
    virtual ~IStaticSettings() = default;
};

template <class Paths>
class TAudioPluginConfig : public virtual IStaticSettings {
public:
    explicit TAudioPluginConfig(const IPackageInfo* packageInfo) : paths_(packageInfo), settings_(paths_) {}

    void InitializeSettings(const IParamInfos& inputs, const IParamInfos& outputs) override {
        std::call_once(initialized_, [&] {
            settings_.Initialize(inputs, outputs);
            settings_.Load();
        });
    }
    CAudioPluginDefaultSettings& GetDefaultSettings() override { return settings_; }
    const IAudioPluginDataPath& GetDataPath() const override { return paths_; }

private:
    std::once_flag initialized_;
    Paths paths_;
    CAudioPluginDefaultSettings settings_;
};

// The first call creates the object, with folders named after the package. Later calls ignore the argument.
IStaticSettings& GetAudioPluginConfig(const IPackageInfo* packageInfo);

} // namespace Ardel::Audio::Plugin
