// A plug-in instance with the effect CEveryKindEffect. The parameters and the folder with its files are
// created by the test instead of the host's wrapper.
#pragma once

#include "plugin/ParamsAdapter.h"
#include "tests/plugin/EveryKindEffect.h"
#include "tests/plugin/StateText.h"
#include "tests/plugin/TestFilePaths.h"

namespace Ardel::Audio::Plugin {

class CTestConfig : public virtual IStaticSettings {
public:
    void InitializeSettings(const IParamInfos& inputs, const IParamInfos& outputs) override {
        // Instances that share this configuration all come here, but the settings are initialized
        // once, with the parameters of the first caller.
        std::call_once(initialized_, [&] { settings_.Initialize(inputs, outputs); });
    }
    CAudioPluginDefaultSettings& GetDefaultSettings() override { return settings_; }
    const IAudioPluginDataPath& GetDataPath() const override { return paths_; }
    const CTestFolder& GetFolder() const { return folder_; }

private:
    std::once_flag initialized_;
    // The order of these members matters: the paths are made from the folder and the settings from
    // the paths. They are destroyed in reverse, so the folder outlives both.
    CTestFolder folder_;
    CTestFilePaths paths_{folder_};
    CAudioPluginDefaultSettings settings_{paths_};
};

class CTestInstance {
public:
    static constexpr int Bypass = 0, Level = 1;

    // Instances with the same `shared` configuration use the same files.
    explicit CTestInstance(CPluginOptions options = {}, std::unique_ptr<IPluginGUI> gui = nullptr,
                           CTestConfig* shared = nullptr)
        : ownConfig_(shared ? nullptr : std::make_unique<CTestConfig>()),
          config(shared ? *shared : *ownConfig_), internals(Define(options, std::move(gui)), &config),
          inputs(internals.GetInputParamsInfo()), outputs(internals.GetOutputParamsInfo()) {
        // The adapters were constructed from the parameter infos of internals, so they can be
        // connected only now, in the body.
        internals.Connect(inputs, outputs, nullptr, &publish);
    }
    // Closes the instance while the adapters and the command it was connected to still exist. They
    // are members, so they are destroyed after this body.
    ~CTestInstance() { internals.Close(); }

    void Prepare() { internals.Prepare(1000, {.applyDefaultValues = false}); }
    CEveryKindEffect& GetEffect() { return dynamic_cast<CEveryKindEffect&>(*internals.GetEffect()); }
    const CGUIConnections& GetConnections() { return internals.GetGUIConnections(); }

    std::string Save() { return SaveState(internals); }
    void Load(const std::string& text) { LoadState(internals, text); }

private:
    // Declared before config, which refers to it unless a shared configuration is given. In that
    // case it is null.
    const std::unique_ptr<CTestConfig> ownConfig_;

public:
    // Must stay above internals, because Define passes it to the effect while internals is being
    // constructed.
    CEveryKindEffect::CLog log;
    // Counts the executions of the command below. It is atomic, so the command may run on another
    // thread.
    std::atomic<int> published = 0;
    Core::CFunctionCommand publish{[this] { ++published; }};
    CTestConfig& config;
    CAudioPluginInternals internals;
    CParamsAdapter inputs;
    CConstParamsAdapter outputs;

private:
    CAudioPluginDefinition Define(CPluginOptions options, std::unique_ptr<IPluginGUI> gui) {
        CAudioPluginDefinition definition;
        definition.effect = std::make_unique<CEveryKindEffect>(log);
        definition.gui = std::move(gui);
        definition.options = options;
        return definition;
    }
};

} // namespace Ardel::Audio::Plugin
