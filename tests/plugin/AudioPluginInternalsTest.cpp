/*
 * Runs a whole plug-in instance with a test effect and checks what its internals promise to the
 * editor, to presets and states, and to the audio processing. Input values travel from the
 * parameters through Prepare or GetParamsChanges to the effect, while outputs travel back through
 * PublishOutputs to the editor's connections. A fake editor writes the calls it gets into a log,
 * so that their order can be compared as one string. Several tests depend on threads: outputs are
 * also updated in the background, and loading a state must not block others. Logs and callbacks
 * are shared by reference between a test and its instance.
 */
#include "plugin/AudioPluginInternals.h"

#include <gtest/gtest.h>

#include <chrono>
#include <functional>
#include <future>
#include <thread>

#include "tests/Await.h"
#include "tests/plugin/TestInstance.h"

namespace Ardel::Audio::Plugin {
namespace {

// Records calls, and whether they came after the effect had been deleted ("too late").
class CTestGUI : public virtual IPluginGUI {
public:
    // Belongs to the test and is declared before the plug-in there, because the editor refers to
    // it until the plug-in is destroyed. Each call adds a word and a space to calls, so a test can
    // compare the whole sequence at once.
    struct CLog {
        std::string calls;
        // Points to a flag inside the plug-in's own log, or is null if the moment of deletion
        // doesn't matter.
        const bool* isEffectDeleted = nullptr;
        // Lets a test act in the middle of loading, while the editor is disabled. The empty
        // default makes it callable without a check.
        std::function<void()> onDisable = [] {};
    };
    explicit CTestGUI(CLog& log) : log_(log) {}

    void SetConnections(IPluginGUIConnections* connections) override {
        log_.calls += connections ? "connect " : "disconnect ";
        if (log_.isEffectDeleted && *log_.isEffectDeleted) log_.calls += "too late ";
    }
    bool Open(HWND) override { return false; }
    void Close() override {}
    void SetVisible(bool) override {}
    void SetPosition(const Core::C2DRectangle&) override {}
    void Invalidate() override {}
    Core::C2DSize GetSize() const override { return {}; }
    const char* GetTitle() const override { return ""; }
    HWND GetWindowHandle() const override { return {}; }
    Core::IEventProvider& GetSizeChangedEvent() override { return event_; }
    Core::IEventProvider& GetStateChangedEvent() override { return event_; }
    double GetOpacity() const override { return 1; }
    Core::IEventProvider& GetOpacityChangedEvent() override { return event_; }
    void DisableGUI() override {
        log_.calls += "disable ";
        log_.onDisable();
    }
    void EnableGUI() override { log_.calls += "enable "; }
    bool IsInGesture() const override { return false; }
    bool PostStoreUndoState() override { return false; }
    bool SerializeTo(Serialization::IWriteDataStream& writer) const override {
        return writer.WriteInt("page", 3);
    }
    // A state without a page, such as one that lacks the editor's element, is logged as "reset".
    // The call is still expected then, so that the editor can go back to its defaults.
    bool DeSerializeFrom(const Serialization::IReadDataStream& reader) override {
        int32_t page = 0;
        log_.calls += reader.ReadInt("page", page) ? "read " : "reset ";
        return page != 0;
    }

private:
    CLog& log_;
    Core::CEventProvider event_;
};

TEST(AudioPluginInternals, ProvideWhatTheEditorNeeds) {
    CTestInstance plugin({.savesState = false});
    const auto& infos = plugin.internals.GetInputParamsInfo();
    ASSERT_EQ(infos.GetCount(), 2);
    EXPECT_STREQ(infos.Get(0).GetName(), "Bypass");
    EXPECT_EQ(infos.Get(0).GetValueToText().ValueToText(1), "On");
    EXPECT_STREQ(plugin.internals.GetProductInfo().GetName(), "Every kind");
    const CGUIConnections& all = plugin.GetConnections();
    EXPECT_EQ(all.connectedInputsCount->GetValue(), 2);
    // The counts of five kinds are added up, so this fails if one kind is missing, but not if one
    // is missing and another has one too many.
    EXPECT_EQ(all.inputCurves->GetCount() + all.inputSurfaces->GetCount() + all.inputStrings->GetCount() +
                  all.inputCustomProperties->GetCount() + all.privateOutputParams->GetCount(),
              5);
    EXPECT_EQ(all.outputCurves->Get(0).CreateValue()->Evaluate(0), 0.25);

    EXPECT_FALSE(plugin.internals.GetOptions().savesState);
    // A default thread id stands for no thread. The two comparisons below therefore show that the
    // command has run when Send returns, and that it ran on a thread other than the test's.
    std::thread::id thread;
    Core::CFunctionCommand look([&thread] { thread = std::this_thread::get_id(); });
    EXPECT_TRUE(plugin.internals.GetMessageLoop().Send(&look, false));
    EXPECT_NE(thread, std::thread::id());
    EXPECT_NE(thread, std::this_thread::get_id());
}

TEST(AudioPluginInternals, TheEditorIsDisconnectedBeforeTheEffectIsDeleted) {
    CTestGUI::CLog gui;
    {
        // The inner block includes the destruction of the plug-in in the test: neither the second
        // Close nor the destructor may add another "disconnect" to the log.
        CTestInstance plugin({}, std::make_unique<CTestGUI>(gui));
        gui.isEffectDeleted = &plugin.log.isDeleted;
        // The counter is static and may still hold disconnections from earlier instances.
        CTestProperty::disconnections = 0;
        plugin.internals.Close();
        EXPECT_TRUE(plugin.log.isDeleted);
        EXPECT_EQ(CTestProperty::disconnections, 2);
        plugin.internals.Close();
        // The flag is part of plugin, so the pointer must not be used while plugin is being
        // destroyed.
        gui.isEffectDeleted = nullptr;
    }
    EXPECT_EQ(gui.calls, "connect disconnect ");
}

TEST(AudioPluginInternals, TheEditorIsDisabledWhileAStateIsLoaded) {
    CTestGUI::CLog gui;
    CTestInstance plugin({}, std::make_unique<CTestGUI>(gui));
    const std::string state = plugin.Save();
    EXPECT_NE(state.find("<GUI page=\"3\""), std::string::npos) << state;
    plugin.Load(state);
    // This state has no element for the editor, which leads to "reset" in the log, while the first
    // one leads to "read". Both lie between "disable" and "enable".
    plugin.Load("<Preset version=\"4\"/>");
    EXPECT_EQ(gui.calls, "connect disable read enable disable reset enable ");
}

TEST(AudioPluginInternals, BuiltInPresetsOfTheEffectSetItsInputs) {
    CTestInstance plugin;
    IPresetsManager& presets = plugin.internals.GetPresetsManager();
    ASSERT_EQ(presets.GetFactoryPresets().GetCount(), 2);
    int gestures = 0;
    Core::CFunctionCommand count([&gestures] { ++gestures; });
    // Counts finished gestures of Level. A preset must set the input within one gesture, so that
    // listeners such as a host see a complete edit.
    plugin.inputs.At(CTestInstance::Level).GetEndCaptureEvent().AddListener(count);
    // Moves Bypass away from 0, so that the check below proves that the preset sets it back.
    plugin.inputs.At(CTestInstance::Bypass).SetValue(1);
    presets.NextPreset();
    EXPECT_EQ(presets.GetProgramName(), "Soft");
    EXPECT_EQ(plugin.inputs.At(CTestInstance::Bypass).GetValue(), 0);
    EXPECT_EQ(plugin.inputs.At(CTestInstance::Level).GetValue(), 2);
    EXPECT_EQ(gestures, 1);
}

TEST(AudioPluginProcessing, PassesOnlyChangesToThePreparedEffect) {
    CTestInstance plugin;
    CAudioPluginInternals& internals = plugin.internals;
    plugin.inputs.At(CTestInstance::Level).SetValue(3);
    // Prepare hands over the complete set of inputs, not just differences: the second round
    // reports all kinds as new although nothing has changed in between.
    for (int i = 0; i < 2; ++i) {
        plugin.Prepare();
        EXPECT_EQ(plugin.log.level, 3);
        EXPECT_EQ(plugin.log.newValues, DSP::InputKindsCount);
    }
    // Without changes the result is null, which spares the effect any work for this block.
    EXPECT_FALSE(internals.GetParamsChanges(10, 10));
    // Bypass is not among the effect's own values, so changing it gives no changes either. That is
    // also why index 0 below means Level.
    plugin.inputs.At(CTestInstance::Bypass).SetValue(1);
    EXPECT_FALSE(internals.GetParamsChanges(10, 10));

    plugin.inputs.At(CTestInstance::Level).SetValue(4);
    plugin.GetConnections().inputCurves->Get(0).SetValue(Math::CConstantFunction(0.5));
    auto* const changes = internals.GetParamsChanges(10, 10);
    ASSERT_TRUE(changes);
    EXPECT_EQ(changes->GetStartValues().GetParamsValues().GetValue(0), 3);
    // Level goes from 3 to 4 over 10 steps, so the variation is (4 - 3) / 10 = 0.1 per step.
    EXPECT_DOUBLE_EQ(changes->GetVariations(DSP::InputParams).Get(0).GetValue(0), 0.1);
    EXPECT_EQ(changes->GetEndValues().GetCurvesValues().GetValue(0)->GetValue().Evaluate(0), 0.5);
    EXPECT_FALSE(changes->GetEndValues().HasChanges(DSP::InputStrings));
    // Makes the end values the new start values. Without it the same changes would be reported
    // again by the next call.
    changes->Commit();
    EXPECT_FALSE(internals.GetParamsChanges(10, 10));
}

// Until a state is complete, the effect continues to use the old one: a mixture could be far too loud.
TEST(AudioPluginProcessing, AStateReachesTheEffectOnlyWhenItIsComplete) {
    CTestInstance plugin;
    CAudioPluginInternals& internals = plugin.internals;
    auto& level = plugin.inputs.At(CTestInstance::Level);
    auto& curve = plugin.GetConnections().inputCurves->Get(0);
    level.SetValue(4);
    curve.SetValue(Math::CConstantFunction(0.5));
    const std::string state = plugin.Save();
    level.SetValue(1);
    curve.SetValue(Math::CConstantFunction(0.25));
    // Makes 1 and 0.25 the values that the effect knows, so that the 4 and 0.5 of the saved state
    // count as changes later.
    plugin.Prepare();

    int blocks = 0;
    // Plays a block from inside the loading, at the moment when Level has changed but the state is
    // not complete. The result must be null there, although Level already differs from what the
    // effect knows.
    Core::CFunctionCommand play{[&] {
        ++blocks;
        EXPECT_FALSE(internals.GetParamsChanges(10, 10));
    }};
    level.GetValueChangedEvent().AddListener(play);
    plugin.Load(state);
    level.GetValueChangedEvent().RemoveListener(&play);
    // Proves that the listener was called. Otherwise the check inside it would have passed without
    // being run.
    EXPECT_GT(blocks, 0);
    auto* const changes = internals.GetParamsChanges(10, 10);
    ASSERT_TRUE(changes);
    EXPECT_EQ(changes->GetEndValues().GetParamsValues().GetValue(0), 4);
    EXPECT_EQ(changes->GetEndValues().GetCurvesValues().GetValue(0)->GetValue().Evaluate(0), 0.5);
}

TEST(AudioPluginProcessing, CustomPropertiesGetTheAudioSetup) {
    CTestInstance plugin;
    plugin.internals.Prepare(44100, {.applyDefaultValues = false, .maxBlockSize = 64});
    const auto value = plugin.GetConnections().inputCustomProperties->Get(0).CreateValue();
    // A cast to a reference throws if the value has another type, so the test fails here instead
    // of reading a null pointer.
    const auto& property = dynamic_cast<const CTestProperty&>(*value);
    EXPECT_EQ(property.value, 7);
    EXPECT_EQ(property.sampleRate, 44100);
    EXPECT_EQ(property.setup.maxBlockSize, 64);
    EXPECT_EQ(property.setup.inputsCount, 2);

    // The new value must be used even though IsEqual, which ignores the block size, returns true.
    plugin.internals.Prepare(44100, {.applyDefaultValues = false, .maxBlockSize = 128});
    const auto next = plugin.GetConnections().inputCustomProperties->Get(0).CreateValue();
    EXPECT_EQ(dynamic_cast<const CTestProperty&>(*next).setup.maxBlockSize, 128);
}

// Loading a state may need the editor's thread, for example for a hosted plug-in. So that thread must not be
// blocked meanwhile when it uses settings or inputs.
TEST(AudioPluginProcessing, PrepareDoesNotBlockOtherThreads) {
    CTestGUI::CLog gui;
    CTestInstance plugin({}, std::make_unique<CTestGUI>(gui));
    // Gives the second Prepare a default state to load. That loading disables the editor and so
    // triggers onDisable.
    ASSERT_TRUE(plugin.internals.GetPresetsManager().SaveAsDefaultPreset());
    std::vector<std::future<void>> tasks; // kept, because the destructor of a future waits for its task
    int answers = 0;
    // Starts work on another thread while the calling thread is still inside Prepare, and counts
    // it if it ends within five seconds. If Prepare held a lock that the work needs, the wait
    // would time out and the answer would be missing, but the test would still come to its end and
    // fail.
    const auto askAnotherThread = [&](auto work) {
        tasks.push_back(std::async(std::launch::async, work));
        answers += tasks.back().wait_for(std::chrono::seconds(5)) == std::future_status::ready;
    };
    gui.onDisable = [&] {
        askAnotherThread([&] { plugin.config.GetDefaultSettings().SetOutputRefreshRate(20); });
    };
    auto& property = plugin.GetConnections().inputCustomProperties->Get(0);
    Core::CFunctionCommand read([&] { askAnotherThread([&] { property.CreateValue(); }); });
    // The first Prepare comes before the listener is added, so its own change of the property
    // isn't counted. The second uses another sample rate and applies the default state: one answer
    // comes from onDisable, one from the property.
    plugin.internals.Prepare(1000, {.applyDefaultValues = false});
    property.GetValueChangedEvent().AddListener(read);
    plugin.internals.Prepare(2000, {.applyDefaultValues = true});
    EXPECT_EQ(answers, 2);
}

TEST(AudioPluginProcessing, OutputsAreUpdatedAtTheRefreshRate) {
    CTestInstance plugin; // 50 updates a second: at 1000 Hz, one every 20 frames
    plugin.Prepare();
    CAudioPluginInternals& internals = plugin.internals;
    CEveryKindEffect& effect = plugin.GetEffect();
    EXPECT_TRUE(internals.UpdateOutputs());
    // 19 frames are one short of the interval of 20, and the next single frame completes it.
    internals.AdvanceOutputDataSync(19);
    EXPECT_FALSE(internals.UpdateOutputs());
    internals.AdvanceOutputDataSync(1);
    EXPECT_TRUE(internals.UpdateOutputs());

    auto& text = plugin.GetConnections().outputStrings->Get(0);
    int notifications = 0;
    Core::CFunctionCommand count([&notifications] { ++notifications; });
    text.GetValueChangedEvent().AddListener(count);
    effect.text.SetValue(0, "news");
    effect.privateParams.SetValue(0, 8);
    internals.PublishOutputs(true);
    EXPECT_EQ(text.CreateValue(), "fresh"); // the effect hasn't marked the text as changed yet
    EXPECT_EQ(plugin.GetConnections().privateOutputParams->Get(0).GetValue(), 8);
    // Strings are copied when their change flag is set, whereas the private parameter above
    // arrived without one. The first of the next two calls uses the flag up, so the second brings
    // no further notification.
    effect.changes[0].Get(0).SetDirty();
    internals.PublishOutputs(true);
    internals.PublishOutputs(true);
    EXPECT_EQ(text.CreateValue(), "news");
    EXPECT_EQ(notifications, 1);

    plugin.config.GetDefaultSettings().SetOutputRefreshRate(0); // no limit
    EXPECT_TRUE(internals.UpdateOutputs());
    EXPECT_TRUE(internals.UpdateOutputs());
}

// The author of an effect may have written only one of the two functions that an output needs.
TEST(EffectOutputs, AreIgnoredUnlessTheyHaveValuesAndChanges) {
    // With hasValues, strings and curves have values but the base class's changes; without it, the
    // other way round. Private parameters lack values in both cases, while surfaces stay complete
    // as a control.
    struct CDeclaring : CEveryKindEffect {
        CDeclaring(CLog& log, bool hasValues) : CEveryKindEffect(log), hasValues(hasValues) {}
        const IValues<const char*>& GetOutputStringsValues() const override {
            return hasValues ? text : CBaseCoreDSPFilter::GetOutputStringsValues();
        }
        const IValues<const Math::IFunction&>& GetOutputCurvesValues() const override {
            return hasValues ? CEveryKindEffect::GetOutputCurvesValues()
                             : CBaseCoreDSPFilter::GetOutputCurvesValues();
        }
        const IValues<double>& GetPrivateOutputParamsValues() const override {
            return CBaseCoreDSPFilter::GetPrivateOutputParamsValues();
        }
        IChanges& GetOutputStringsChanges() override {
            return hasValues ? CBaseCoreDSPFilter::GetOutputStringsChanges() : changes[0];
        }
        IChanges& GetOutputCurvesChanges() override {
            return hasValues ? CBaseCoreDSPFilter::GetOutputCurvesChanges() : changes[1];
        }
        const bool hasValues;
    };
    for (const bool hasValues : {false, true}) {
        CEveryKindEffect::CLog log;
        CDeclaring effect(log, hasValues);
        CEffectOutputs outputs(effect);
        System::CCriticalSection lock;
        EXPECT_TRUE(outputs.Publish(effect, lock, true));
        EXPECT_EQ(outputs.strings.GetCount(), 0);
        EXPECT_EQ(outputs.curves.GetCount(), 0);
        EXPECT_EQ(outputs.surfaces.GetCount(), 1);
        // The parameter still exists for the editor and reads 0, even though the effect supplies
        // no values.
        EXPECT_EQ(outputs.privateParams.Get(0).GetValue(), 0);
    }
}

// An editor may be open before the host plays for the first time.
TEST(AudioPluginProcessing, UpdatesOutputsBeforeTheFirstBlock) {
    CTestInstance plugin;
    EXPECT_TRUE(Await([&] { return plugin.published > 0; }));
    EXPECT_TRUE(
        Await([&] { return plugin.GetConnections().outputStrings->Get(0).CreateValue() == "fresh"; }));
    plugin.inputs.At(CTestInstance::Level).SetValue(7);
    const int before = plugin.published;
    // Waits for two further updates, because the first may have begun before Level was set. No
    // Prepare is called here, so the new value must reach the effect through these background
    // updates.
    EXPECT_TRUE(Await([&] { return plugin.published > before + 1; }));
    plugin.internals.Close(); // no more updates
    EXPECT_EQ(plugin.log.level, 7);
}

// While blocks may arrive, outputs are left to the processing. Background updates start again
// after a pause of at least 1.4 seconds without blocks, and a single block stops them again.
TEST(AudioPluginProcessing, UpdatesOutputsAgainIfNoMoreBlocksArrive) {
    using namespace std::chrono;
    CTestInstance plugin;
    plugin.Prepare();
    const auto start = steady_clock::now();
    const auto isUpdated = [&plugin] {
        // The count is captured when isUpdated is called, so each call waits for an update that
        // comes after it.
        return Await([&plugin, before = plugin.published.load()] { return plugin.published > before; });
    };
    ASSERT_TRUE(isUpdated());
    EXPECT_GE(steady_clock::now() - start, milliseconds(1400));
    EXPECT_TRUE(isUpdated());
    plugin.internals.BeginProcessing();
    plugin.internals.EndProcessing();
    const int before = plugin.published;
    // 300 ms is far below the pause of 1400 ms, so an update in this time would mean that the
    // block didn't restart the waiting.
    std::this_thread::sleep_for(milliseconds(300));
    EXPECT_EQ(plugin.published, before);
}

} // namespace
} // namespace Ardel::Audio::Plugin
