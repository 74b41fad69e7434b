/*
 * Lets threads load, save, play and edit at the same time, and checks that a half-loaded state is
 * not saved and that nothing blocks for good. Saving waits for a load to end (ReadBetweenLoads),
 * whereas work for the sound is skipped during a load (RunUnlessLoading). To overlap reliably, two
 * tests start the competing work from inside a load, through a listener or a state object that
 * calls back. The last test lets four threads work freely for a while and then checks that a
 * change still reaches the effect.
 */
#include "datamodel/MTCaptureParam.h"

#include <gtest/gtest.h>

#include <chrono>
#include <functional>
#include <future>

#include "tests/plugin/TestInstance.h"

namespace Ardel::Audio::Plugin {
namespace {

using CSharedParams =
    CoreUtilities::TDynamicCollection<DataModel::Objects::CMTCaptureParam, DataModel::ICaptureParam,
                                      Containers::IVector<DataModel::ICaptureParam>,
                                      Core::TNCDynamicVector<DataModel::Objects::CMTCaptureParam>>;

// A project, preset or undo step that is saved during a load must contain the complete new state.
TEST(AudioPluginThreads, SavingWaitsUntilAStateIsLoaded) {
    CTestInstance plugin;
    auto& level = plugin.inputs.At(CTestInstance::Level);
    auto& curve = plugin.GetConnections().inputCurves->Get(0);
    // Both inputs get the same number, so a state saved in the middle of a load would show itself
    // by two different ones, such as level 4 with curve 1.
    const auto set = [&](double value) {
        level.SetValue(value);
        curve.SetValue(Math::CConstantFunction(value));
    };
    // Drops the text before the inputs, such as the program name, so that the comparison covers
    // the inputs and what follows them.
    const auto getInputs = [&] {
        const std::string state = plugin.Save();
        return state.substr(state.find("<inputParams"));
    };
    auto& history = plugin.internals.GetHistory();
    auto& presets = plugin.internals.GetPresetsManager();
    const std::string file = plugin.config.GetFolder().At("stored.preset");
    std::string project;
    // Each way stores the current state on another thread during a load, and later restores what
    // it has stored: as a project's text, as a preset file or as a step of the history.
    const struct {
        std::function<void()> store, restore;
    } ways[] = {
        {[&] { plugin.internals.ReadBetweenLoads([&] { project = plugin.Save(); }); },
         [&] { plugin.Load(project); }},
        {[&] { EXPECT_TRUE(presets.SavePreset(file.c_str())); },
         [&] { EXPECT_TRUE(presets.LoadPreset(file.c_str())); }},
        {[&] { history.StoreState(); },
         [&] {
             // Makes the change to 9 a step of its own, so that Undo returns to the state stored
             // during the load.
             history.StoreState();
             history.Undo();
         }},
    };
    set(4);
    const std::string preset = plugin.Save();
    const std::string inputs = getInputs();
    for (const auto& way : ways) {
        set(1);
        history.StoreState();
        std::future<void> storing;
        Core::CFunctionCommand store{[&] {
            // Load changes the level and thereby calls this listener on its own thread, so the
            // load is still going on here.
            EXPECT_TRUE(plugin.internals.GetLoadingLock().IsLoading());
            // This needs another thread: the store waits for the load, which cannot continue until
            // this listener returns.
            storing = std::async(std::launch::async, way.store);
            // Gives the other thread time to reach the lock. The wait needs a limit, because the
            // store cannot finish before the load does.
            storing.wait_for(std::chrono::milliseconds(50));
        }};
        level.GetValueChangedEvent().AddListener(store);
        plugin.Load(preset);
        // Otherwise set(9) below would call the listener again, outside a load, and start another
        // store.
        level.GetValueChangedEvent().RemoveListener(&store);
        // The store must be finished before set(9), or it could store 9 instead of the loaded 4.
        storing.get();
        EXPECT_FALSE(plugin.internals.GetLoadingLock().IsLoading());
        set(9);
        way.restore();
        EXPECT_EQ(getInputs(), inputs);
    }
    // While the sound is paused, a timer updates the outputs. It has also ticked during the loads above.
    const auto playing = std::async(std::launch::async, [&] {
        plugin.internals.BeginProcessing();
        plugin.internals.EndProcessing();
    });
    if (playing.wait_for(std::chrono::seconds(20)) == std::future_status::ready) return;
    ADD_FAILURE() << "the host cannot play any more";
    // Returning would not help, because the destructor of a future from std::async waits for its
    // thread.
    std::abort(); // the test could never end
}

TEST(AudioPluginThreads, SavingDoesNotDelayChangesOfTheSound) {
    CLoadingLock lock;
    std::atomic<int> stored = 0;
    // Declared after lock and stored, so the thread is stopped and joined before they are
    // destroyed.
    const std::jthread storing([&](const std::stop_token& stop) {
        while (!stop.stop_requested())
            lock.ReadBetweenLoads([&] { ++stored; });
    });
    int blocks = 0, served = 0;
    // Goes on until the other thread has read 20000 times. Reading must not count as loading, so
    // each block has to be served.
    for (; stored < 20000; ++blocks)
        lock.RunUnlessLoading([&] { ++served; });
    EXPECT_EQ(served, blocks);
    // Declared last and therefore destroyed first. This ends the loading, so that the storing
    // thread can leave ReadBetweenLoads, see the stop request and be joined.
    const CLoadingGuard loading(lock);
    lock.RunUnlessLoading([] { ADD_FAILURE() << "called while a state is being loaded"; });
}

namespace {

// Calls a function when half of the state has been loaded.
struct CInterruptedState : Serialization::CXmlDataObject {
    explicit CInterruptedState(std::function<void()> interrupt)
        : CXmlDataObject("Preset"), interrupt(std::move(interrupt)) {}
    bool ReadObject(const char* key, Serialization::IDeSerialize& object) const override {
        // A load asks for each part by its key. The function runs on the loading thread just
        // before the curves are read.
        if (Core::AreStringsEqual(key, "inputCurves")) interrupt();
        return CXmlDataObject::ReadObject(key, object);
    }
    const std::function<void()> interrupt;
};

} // namespace

// The user chooses a preset while the host is loading a song.
TEST(AudioPluginThreads, APresetIsLoadedAfterTheSong) {
    CTestInstance plugin;
    auto& presets = plugin.internals.GetPresetsManager();
    const std::string file = plugin.config.GetFolder().At("stored.preset");
    const auto set = [&](double value) {
        plugin.inputs.At(CTestInstance::Level).SetValue(value);
        plugin.GetConnections().inputCurves->Get(0).SetValue(Math::CConstantFunction(value));
    };
    set(6);
    ASSERT_TRUE(presets.SavePreset(file.c_str()));
    const std::string preset = plugin.Save();
    set(4);
    std::future<bool> chosen;
    CInterruptedState song([&] {
        // LoadPreset has to wait for the song, so it runs on another thread, and the wait below
        // has a limit. Waiting for its result here would block both loads.
        chosen = std::async(std::launch::async, [&] { return presets.LoadPreset(file.c_str()); });
        chosen.wait_for(std::chrono::milliseconds(50));
    });
    // Fills the song with the current value 4. LoadState then reads it through ReadObject, which
    // starts the preset in between.
    ASSERT_TRUE(plugin.internals.SaveState(song));
    EXPECT_TRUE(plugin.internals.LoadState(song));
    EXPECT_TRUE(chosen.get());
    // The preset came second and must win completely: 6 for both the level and the curve, without
    // a 4 from the song.
    EXPECT_EQ(plugin.Save(), preset);

    const auto start = std::chrono::steady_clock::now();
    EXPECT_TRUE(presets.LoadPreset(file.c_str()));
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(2))
        << "without another load, there is nothing to wait for";
}

// At the same time, one thread plays, one edits all inputs, one saves and loads states and changes the sample
// rate, and one changes the settings.
TEST(AudioPluginThreads, SeveralThreadsUseOneInstance) {
    // Declared before plugin, because the effect writes to the log even in its destructor.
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
        // Copies work, since the parameter ends with this call while the thread goes on. What work
        // itself refers to must live until the threads are joined.
        threads.emplace_back([=] {
            for (int i = 0; std::chrono::steady_clock::now() < end; ++i)
                work(i);
        });
    };
    // Plays one block. If there are changes, the effect takes them while the DSP state is locked,
    // and they are committed afterwards. The outputs are published after EndProcessing.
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
        // Every fifth round changes the sample rate: 1000, 1005, 1010 and so on.
        if (i % 5 == 0) plugin.Prepare(1000 + i, {.applyDefaultValues = false});
    });
    start([&](int i) {
        all.globalSettings->SetOutputRefreshRate(i % 100);
        all.globalSettings->SetInputCCSettings(all.midiController->GetInputSettings());
        all.presetsManager->RefreshPresets();
    });
    // Destroying the threads joins them. They stop by themselves once end is reached, and the
    // checks below need the instance for themselves.
    threads.clear();

    // Chooses a value that surely differs from the current one, so that there is a change to pass
    // on: 5 if it is 4, otherwise 4.
    inputs.At(1).SetValue(inputs.At(1).GetValue() == 4 ? 5 : 4);
    all.inputCurves->Get(0).SetValue(Math::CConstantFunction(-1));
    play();
    // Input 1 of the plugin is parameter 0 of the effect, which is the one that the log records.
    EXPECT_EQ(log.level, inputs.At(1).GetValue());
    EXPECT_EQ(dynamic_cast<CEveryKindEffect&>(*plugin.GetEffect()).curveInUse, -1);
    // Must come before the end of the test, because inputs, outputs and publish are destroyed
    // earlier than plugin, which is connected to them.
    plugin.Close();
}

} // namespace
} // namespace Ardel::Audio::Plugin
