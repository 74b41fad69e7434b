#include "datamodel/MTCaptureParam.h"

#include <gtest/gtest.h>

#include <chrono>
#include <future>

#include "tests/plugin/TestInstance.h"

namespace Ardel::Audio::Plugin {
namespace {

using CSharedParams =
    CoreUtilities::TDynamicCollection<DataModel::Objects::CMTCaptureParam, DataModel::ICaptureParam,
                                      Containers::IVector<DataModel::ICaptureParam>,
                                      Core::TNCDynamicVector<DataModel::Objects::CMTCaptureParam>>;

// The host stores its project while a preset is being loaded.
TEST(AudioPluginThreads, AStateIsReadBetweenLoads) {
    CTestInstance plugin;
    auto& level = plugin.inputs.At(CTestInstance::Level);
    auto& curve = plugin.GetConnections().inputCurves->Get(0);
    const auto set = [&](double value) {
        level.SetValue(value);
        curve.SetValue(Math::CConstantFunction(value));
    };
    set(4);
    const std::string preset = plugin.Save();
    set(1);
    std::string stored;
    std::future<void> reading;
    Core::CFunctionCommand store{[&] {
        EXPECT_TRUE(plugin.internals.IsLoadingState());
        reading = std::async(std::launch::async,
                             [&] { plugin.internals.ReadBetweenLoads([&] { stored = plugin.Save(); }); });
        reading.wait_for(std::chrono::milliseconds(50));
    }};
    level.GetValueChangedEvent().AddListener(store);
    plugin.Load(preset);
    reading.get();
    EXPECT_FALSE(plugin.internals.IsLoadingState());
    EXPECT_EQ(stored, preset);
    level.GetValueChangedEvent().RemoveListener(&store);
}

// The host plays, stores the project and starts again with other formats, the person turns
// everything, and the settings change: all at once.
TEST(AudioPluginThreads, EverybodyUsesOneInstance) {
    CEveryKindEffect::CLog log;
    CTestConfig config;
    CAudioPluginDefinition definition;
    definition.effect = std::make_unique<CEveryKindEffect>(log);
    CAudioPluginInternals plugin(std::move(definition), &config);
    CSharedParams inputs;
    inputs.store.SetCount(plugin.GetInputParamsInfo().GetCount(), true);
    for (int i = 0; i < inputs.GetCount(); ++i)
        inputs.At(i).GetInfo().CopyFrom(plugin.GetInputParamsInfo().Get(i));
    CConstParamsAdapter outputs(plugin.GetOutputParamsInfo());
    Core::CFunctionCommand publish([] {});
    plugin.Connect(inputs, outputs, nullptr, &publish);
    plugin.Prepare(1000, {.applyDefaultValues = false});
    const CGUIConnections all = plugin.GetGUIConnections();

    const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(700);
    std::vector<std::jthread> threads;
    const auto start = [&](auto work) {
        threads.emplace_back([=] {
            for (int i = 0; std::chrono::steady_clock::now() < end; ++i)
                work(i);
        });
    };
    const auto play = [&] {
        plugin.BeginProcessing();
        if (auto* const changes = plugin.GetParamsChanges(10, 10)) {
            plugin.LockDSPState();
            plugin.GetEffect()->SetParamsValues(changes->GetEndValues());
            plugin.UnlockDSPState();
            changes->Commit();
        }
        plugin.AdvanceOutputDataSync(10);
        plugin.EndProcessing();
        plugin.PublishOutputs(plugin.UpdateOutputs());
    };
    start([&](int) { play(); });
    start([&](int i) { // the editor
        all.inputParams->Get(1).SetValue(i % 10);
        all.inputStrings->Get(0).SetValue(i % 2 ? "one" : "two");
        all.inputCurves->Get(0).SetValue(Math::CConstantFunction(i));
        all.inputCustomProperties->Get(0).SetValue(CTestProperty(i));
        all.outputCurves->Get(0).CreateValue();
        all.outputStrings->Get(0).CreateValue();
    });
    start([&](int i) { // the host's projects
        Serialization::CXmlDataObject state("Preset");
        EXPECT_TRUE(plugin.SaveState(state));
        EXPECT_TRUE(plugin.LoadState(state));
        if (i % 5 == 0) plugin.Prepare(1000 + i, {.applyDefaultValues = false});
    });
    start([&](int i) {
        all.globalSettings->SetOutputRefreshRate(i % 100);
        all.globalSettings->SetInputCCSettings(all.midiController->GetInputSettings());
        all.presetsManager->RefreshPresets();
    });
    threads.clear();

    inputs.At(1).SetValue(inputs.At(1).GetValue() == 4 ? 5 : 4);
    all.inputCurves->Get(0).SetValue(Math::CConstantFunction(-1));
    play();
    EXPECT_EQ(log.level, inputs.At(1).GetValue());
    EXPECT_EQ(dynamic_cast<CEveryKindEffect&>(*plugin.GetEffect()).curveInUse, -1);
    plugin.Close();
}

} // namespace
} // namespace Ardel::Audio::Plugin
