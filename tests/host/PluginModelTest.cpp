// The built plug-in with model files in its data folder.
#include "host/PrivateRegistry.h"
#include "tests/Await.h"
#include "tests/TestFolder.h"
#include "tests/host/BuiltPlugin.h"

#include <chrono>
#include <cmath>
#include <thread>

namespace fs = std::filesystem;
using namespace Host;

namespace {

// Uses a copy of the plug-in, because it looks for its data folder next to its own file.
class PluginModel : public testing::Test {
protected:
    static constexpr DWORD Gain = 1;

    // The Model folder has to exist before Write runs, because an ofstream does not create missing
    // folders. The copied plug-in lands beside "Chorus data", which is where it looks for its
    // models.
    PluginModel() {
        fs::create_directories(models);
        fs::copy_file(CHORUSSTEREO_FILE, file);
    }

    // The temporary stream is destroyed at the end of the statement, which closes the file. So the
    // text is on disk by the time a test constructs its BuiltPlugin. A failure to open or write is
    // not reported here.
    void Write(const char* name, const char* text) { std::ofstream(models / name) << text; }

    // Waits for the change, because models run on a thread of their own.
    static bool Becomes(const AutomationClient& automation, DWORD row, float value) {
        // The tolerance absorbs single-precision rounding. If the row has no value, value() throws
        // and the test fails at once instead of waiting.
        return Await([&] { return std::fabs(automation.Get(row).value() - value) < 1e-5f; });
    }

    const PrivateRegistry registry;
    // Members are initialized in the order of their declaration. The two paths below are built
    // from folder.path, so they must stay after this line.
    const CTestFolder folder;
    const fs::path models = folder.path / "Chorus data" / "Model";
    const fs::path file = folder.path / "Chorus.so";
};

} // namespace

TEST_F(PluginModel, IsSavedWithTheHostsProject) {
    // The parameter "ab" has no default. The 6 expected below has to come through the link from
    // the formula: 2 * 3.
    Write("model.model", R"(<MODEL id="core">
        <PARAM id="a" min="0" max="10" default="2" persistent="true"/>
        <PARAM id="b" min="0" max="10" default="3" persistent="true"/>
        <PARAM id="ab" min="0" max="100" persistent="true"/><FORMULA_PARAM id="f" formula="a*b"/>
        <PARAM_LINK from="f" to="ab"/><STRING id="txt" persistent="true"/>
        <PARAM_TO_STRING_LINK from="dsp.input1" to="txt"/></MODEL>)");
    const BuiltPlugin plugin(file);
    std::string state = plugin.Save(*plugin.effect.Get());
    for (const char* const part : {"<core>", "name=\"a\" value=\"2\"", "name=\"ab\" value=\"6\"",
                                   "name=\"b\" value=\"3\"", "name=\"txt\" value=\"+0.0 dB\""})
        EXPECT_NE(state.find(part), std::string::npos) << part << '\n' << state;
    // Both texts have 18 characters, so the rest of the state stays as it was. If the text were
    // not found, replace would throw std::out_of_range.
    state.replace(state.find("name=\"a\" value=\"2\""), 18, "name=\"a\" value=\"5\"");
    EXPECT_EQ(plugin.Load(*plugin.effect.Get(), state), S_OK);
    // The edited state still contains 6 for "ab". Getting 15 shows that the formula ran again with
    // the loaded value: 5 * 3.
    EXPECT_NE(plugin.Save(*plugin.effect.Get()).find("name=\"ab\" value=\"15\""), std::string::npos);
}

TEST_F(PluginModel, SetsParametersOfANewInstance) {
    Write("model.model", R"(<MODEL><PARAM id="a" min="0" max="100" default="30"/>
        <PARAM_LINK from="a" to="dsp.input2"/></MODEL>)");
    const BuiltPlugin plugin(file);
    // The model counts from 0 to 100, while the host sees values from 0 to 1, so 30 arrives as
    // 0.3.
    EXPECT_NEAR(AutomationClient(plugin.effect.Get()).Get(BuiltPlugin::Dry).value(), 0.3, 1e-6);
}

// The host rounds values to single precision. This must not make the parameters correct each other forever.
TEST_F(PluginModel, ConnectsParameters) {
    Write("model.model", R"(<MODEL><PARAM_CONNECTION id1="dsp.input2" id2="dsp.input3" normalized="true"
        response_curve="square"/></MODEL>)");
    const BuiltPlugin plugin(file);
    AutomationClient automation(plugin.effect.Get());
    automation.params->SetParam(BuiltPlugin::Dry, 0.5f);
    EXPECT_TRUE(Becomes(automation, BuiltPlugin::Wet, 0.25f));
    // Removes the edits that belong to the change itself, so that the count below covers just the
    // following half second.
    automation.TakeEdits();
    std::this_thread::sleep_for(std::chrono::milliseconds(500));
    // The comparison is exact: the connection must not write a recalculated root of 0.25 back to
    // the parameter that the host has set.
    EXPECT_EQ(automation.Get(BuiltPlugin::Dry), 0.5f);
    EXPECT_LE(automation.TakeEdits().size(), 2u);
    // The opposite direction uses the inverse of the curve: the square root of 0.64 is 0.8.
    automation.params->SetParam(BuiltPlugin::Wet, 0.64f);
    EXPECT_TRUE(Becomes(automation, BuiltPlugin::Dry, 0.8f));
}

TEST_F(PluginModel, ConnectsInstances) {
    Write("shared.model", R"(<MODEL id="shared"><PARAM id="g" min="-20" max="20" exposed="true"/></MODEL>)");
    Write("model.model", R"(<MODEL><PARAM_LINK from="dsp.input1" to="shared.g" trigger_condition="modify"/>
        <PARAM_LINK from="shared.g" to="dsp.input1" trigger_condition="modify"/></MODEL>)");
    const BuiltPlugin plugin(file);
    const auto second = plugin.library->CreateEffect(plugin.classId);
    const AutomationClient secondAutomation(second.Get());
    {
        // This instance is released at the end of the block. The remaining two must stay connected
        // through shared.g, which the change after the block checks.
        const auto first = plugin.library->CreateEffect(plugin.classId);
        const AutomationClient automation(first.Get());
        automation.params->SetParam(Gain, 0.75f);
        EXPECT_TRUE(Becomes(secondAutomation, Gain, 0.75f));
    }
    secondAutomation.params->SetParam(Gain, 0.25f);
    EXPECT_TRUE(Becomes(AutomationClient(plugin.effect.Get()), Gain, 0.25f));
}

// In the second instance, even links react that only transfer changes (trigger_condition="modify").
TEST_F(PluginModel, LoadingASongInOneInstanceChangesTheInstancesThatAreConnectedToIt) {
    Write("shared.model", R"(<MODEL id="shared"><PARAM id="g" max="100" exposed="true"/></MODEL>)");
    Write("model.model", R"(<MODEL><PARAM id="a" max="100" default="30" persistent="true"/>
        <PARAM_LINK from="a" to="shared.g"/><PARAM_LINK from="shared.g" to="dsp.input2"/>
        <PARAM_LINK from="shared.g" to="dsp.input3" trigger_condition="modify"/></MODEL>)");
    const BuiltPlugin plugin(file);
    std::string song = plugin.Save(*plugin.effect.Get());
    // The search text has 19 characters, one more than in the test with a single-digit value, and
    // its replacement is equally long.
    song.replace(song.find("name=\"a\" value=\"30\""), 19, "name=\"a\" value=\"70\"");
    const auto second = plugin.library->CreateEffect(plugin.classId);
    const AutomationClient automation(second.Get());
    // The song sets "a" to 70 in the first instance, its link passes this to shared.g, and the
    // second instance shows 70 of 100 as 0.7. Nothing is loaded into the second instance itself.
    EXPECT_EQ(plugin.Load(*plugin.effect.Get(), song), S_OK);
    EXPECT_TRUE(Becomes(automation, BuiltPlugin::Dry, 0.7f));
    EXPECT_TRUE(Becomes(automation, BuiltPlugin::Wet, 0.7f));
}
