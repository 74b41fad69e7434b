/*
 * Checks how the state of a plugin instance is saved as text, loaded again and undone. The fixture
 * gives each test a new instance and a list of its values before any change. A test changes
 * inputs, goes through Save and Load or through the history, and compares GetValues with a list
 * that it expects. The tests address that list by position: 0 Bypass, 1 Level, 2 length of the
 * text, 3 curve, 4 surface, 5 custom property, 6 the effect's memory.
 */
#include <gtest/gtest.h>

#include "tests/plugin/TestInstance.h"

namespace Ardel::Audio::Plugin {
namespace {

using Math::CConstantFunction;

struct AudioPluginState : testing::Test {
    static void ChangeEverything(CTestInstance& plugin) {
        const CGUIConnections& all = plugin.GetConnections();
        plugin.inputs.At(CTestInstance::Bypass).SetValue(1);
        plugin.inputs.At(CTestInstance::Level).SetValue(2.5);
        // Letters outside ASCII and the characters that XML reserves show whether encoding and
        // escaping survive a round trip.
        all.inputStrings->Get(0).SetValue("Ünï & <co>");
        all.inputCurves->Get(0).SetValue(CConstantFunction(0.125));
        all.inputSurfaces->Get(0).SetValue(Math::CConstantBinaryFunction(0.5));
        all.inputCustomProperties->Get(0).SetValue(CTestProperty(42));
        // This is not an input but the effect's own state, which is saved separately as
        // internalDSPState.
        plugin.GetEffect().memory = 11;
    }
    // Returns the values that ChangeEverything changes, in the same order. For texts, that is the length.
    static std::vector<double> GetValues(CTestInstance& plugin) {
        const CGUIConnections& all = plugin.GetConnections();
        const auto property = all.inputCustomProperties->Get(0).CreateValue();
        // Tests change single positions of this list, so its order must stay. The curve and
        // surface are constant here, so one evaluation is enough to compare them.
        return {plugin.inputs.At(0).GetValue(),
                plugin.inputs.At(1).GetValue(),
                static_cast<double>(all.inputStrings->Get(0).CreateValue().GetLength()),
                all.inputCurves->Get(0).CreateValue()->Evaluate(0),
                all.inputSurfaces->Get(0).CreateValue()->Evaluate(0, 0),
                static_cast<double>(dynamic_cast<const CTestProperty&>(*property).value),
                static_cast<double>(plugin.GetEffect().memory)};
    }

    CTestInstance plugin;
    // Must be declared after plugin, because members are initialized in the order of their
    // declaration and GetValues reads plugin.
    const std::vector<double> defaults = GetValues(plugin);
};

TEST_F(AudioPluginState, CanBeLoadedIntoAnotherInstance) {
    ChangeEverything(plugin);
    const std::string state = plugin.Save();
    CTestInstance other;
    other.Load(state);
    EXPECT_EQ(GetValues(other), GetValues(plugin));
    // This also compares what GetValues shortens, such as the text, of which it returns just the
    // length.
    EXPECT_EQ(other.Save(), state);
    for (const char* part : {"version=\"4\"", "progName=\"Default Settings\"", "MIDIInputDefault=\"1\"",
                             "MIDIOutputDefault=\"1\"", "<inputParams count=\"2\" p0=\"1\" p1=\"2.5\"",
                             "<model />", "<internalDSPState memory=\"11\""})
        EXPECT_NE(state.find(part), std::string::npos) << part << '\n' << state;
}

TEST_F(AudioPluginState, MissingInputsGetTheirDefaults) {
    ChangeEverything(plugin);
    // p0 is missing and p1 is not a number, and both parameters get their defaults. The same holds
    // for the other kinds of inputs, whose elements are missing altogether.
    plugin.Load("<Preset version=\"4\"><inputParams count=\"2\" p1=\"nan\"/></Preset>");
    auto expected = defaults;
    expected.back() = 11; // the effect's internal state has no default, so it remains
    EXPECT_EQ(GetValues(plugin), expected);
    EXPECT_EQ(plugin.internals.GetPresetsManager().GetProgramName(), "Default");
    plugin.Load("<Preset version=\"4\"><inputParams p1=\"1e9\"/></Preset>"); // `count` is optional
    // 1e9 is limited to 10, the maximum of Level.
    EXPECT_EQ(plugin.inputs.At(CTestInstance::Level).GetValue(), 10);
}

TEST_F(AudioPluginState, FromOldStatesOnlyParametersAreLoaded) {
    ChangeEverything(plugin);
    std::string state = plugin.Save();
    // 11 is the length of version="4", so the number changes and the rest of the text stays as it
    // was saved.
    state.replace(state.find("version=\"4\""), 11, "version=\"2\"");
    // The saved text contains 11. If 12 remains after loading, the internal state was not taken
    // from the old version.
    plugin.GetEffect().memory = 12;
    plugin.Load(state);
    auto expected = defaults;
    expected[0] = 1;
    expected[1] = 2.5;
    expected.back() = 12;
    EXPECT_EQ(GetValues(plugin), expected);
}

// Undo reverts only changes between the calls of StoreState. Later changes of other inputs remain.
TEST_F(AudioPluginState, UndoRevertsOnlyStoredChanges) {
    Serialization::IHistoryManager& history = plugin.internals.GetHistory();
    const CGUIConnections& all = plugin.GetConnections();
    history.StoreState();
    plugin.inputs.At(CTestInstance::Level).SetValue(1);
    all.inputCustomProperties->Get(0).SetValue(CTestProperty(42));
    // The step between the two calls contains Level 1 and property 42. Undo takes both back to
    // their defaults, while Bypass and the curve, changed afterwards, keep 1 and 0.125.
    history.StoreState();
    plugin.inputs.At(CTestInstance::Bypass).SetValue(1);
    all.inputCurves->Get(0).SetValue(CConstantFunction(0.125));
    history.Undo();
    auto expected = defaults;
    expected[0] = 1;
    expected[3] = 0.125;
    EXPECT_EQ(GetValues(plugin), expected);
    EXPECT_EQ(plugin.internals.GetPresetsManager().GetProgramName(), "Default Settings");
    history.Redo();
    expected[1] = 1;
    expected[5] = 42;
    EXPECT_EQ(GetValues(plugin), expected);
}

TEST_F(AudioPluginState, MIDISettingsAreGlobalOrBelongToTheInstance) {
    const CGUIConnections& all = plugin.GetConnections();
    auto& globalSettings = plugin.config.GetDefaultSettings();
    IMIDICCSetting& level = all.midiController->GetInputSettings().Get(CTestInstance::Level);
    // Reads all global settings into a collection with one item per parameter, changes the number
    // for Level and writes all of them back.
    const auto setGlobalNumber = [&](int number) {
        TMIDICCSettings<CInputMIDICCSetting> settings;
        settings.store.SetCount(2, true);
        globalSettings.GetInputCCSettings(settings);
        settings.At(CTestInstance::Level).SetNumber(number);
        globalSettings.SetInputCCSettings(settings);
    };
    setGlobalNumber(20);
    EXPECT_EQ(level.GetNumber(), 20);
    // From here on the instance has its own settings. They start with the 20 that applied until
    // now, and the global 21 does not reach them.
    all.inputMIDIDefault->SetValue(false);
    setGlobalNumber(21);
    EXPECT_EQ(level.GetNumber(), 20);

    const std::string state = plugin.Save();
    // The number and the switch both differ from the saved state now, so Load has to restore both.
    level.SetNumber(5);
    all.inputMIDIDefault->SetValue(true);
    plugin.Load(state);
    EXPECT_FALSE(all.inputMIDIDefault->GetValue());
    EXPECT_EQ(level.GetNumber(), 20);
    // With the switch on, the instance follows the global settings again, including the 21 set
    // while it was off.
    plugin.Load("<Preset version=\"4\" MIDIInputDefault=\"1\"/>");
    EXPECT_EQ(level.GetNumber(), 21);
}

TEST_F(AudioPluginState, IsNotSavedIfAnOptionForbidsIt) {
    CTestInstance other({.savesState = false});
    EXPECT_EQ(other.Save().find("version=\"4\""), std::string::npos);
}

} // namespace
} // namespace Ardel::Audio::Plugin
