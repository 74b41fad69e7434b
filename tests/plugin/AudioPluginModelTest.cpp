/*
 * Tests the models that a plug-in loads from XML text in its data folder: their saved state,
 * formulas, links, undo, and the models shared between instances. The fixture writes a model file,
 * opens an instance that reads it, and looks for fragments in the state the instance saves. A
 * model works asynchronously, so a change made through an input is awaited before it is checked.
 * Instances of one test use the same configuration folder, which lets them share models and
 * preferences. The last test runs several instances on different threads.
 */
#include <gtest/gtest.h>

#include "tests/Await.h"
#include "tests/plugin/TestInstance.h"

#include <thread>

namespace Ardel::Audio::Plugin {
namespace {

// Writes model files and creates plug-in instances that load them. In a model, "dsp.input0" is Bypass and
// "dsp.input1" is Level, from 0 to 10.
struct AudioPluginModel : testing::Test {
    void WriteModel(const std::string& file, const std::string& text) {
        config.GetFolder().Write("data/Model/" + file + ".model", text);
    }
    // The file must be written before the instance is created. Without an argument the file from
    // an earlier call stays in place, so the new instance opens the same model. The instances use
    // config, so they must be destroyed before the fixture.
    std::unique_ptr<CTestInstance> Open(const std::string& model = "") {
        if (!model.empty()) WriteModel("model", model);
        return std::make_unique<CTestInstance>(CPluginOptions(), nullptr, &config);
    }
    // Cuts out the part from the opening tag up to, but without, the closing one. An empty model
    // is saved as a single tag without a closing one and gives an empty string.
    static std::string GetModelState(CTestInstance& plugin) {
        const std::string state = plugin.Save();
        const size_t begin = state.find("<model");
        const size_t end = state.find("</model>");
        return end == std::string::npos ? "" : state.substr(begin, end - begin);
    }
    static bool Contains(const std::string& text, const char* part) {
        return text.find(part) != std::string::npos;
    }

    CTestConfig config;
};

TEST_F(AudioPluginModel, SavesItsPersistentObjectsInTheState) {
    const auto plugin = Open(R"(<MODEL id="M"><PARAM id="b" max="10" default="3" persistent="true"/>
        <PARAM id="a" max="10" default="2.5" persistent="true"/>
        <STRING id="s" default="hi" persistent="true"/></MODEL>)");
    const std::string state = GetModelState(*plugin);
    // The parameters are sorted by name: the model declares b before a, but a gets the index 0.
    for (const char* const part :
         {"<M>", "<state version=\"3\"", "<params pCount=\"2\"", "<p0 name=\"a\" value=\"2.5\"",
          "<p1 name=\"b\" value=\"3\"", "<curves cCount=\"0\"", "<surfaces sCount=\"0\"",
          "<strings sCount=\"1\"", "<s0 name=\"s\" value=\"hi\"", "<collectionCounts cCount=\"0\"",
          "<properties pCount=\"0\""})
        EXPECT_TRUE(Contains(state, part)) << part << '\n' << state;

    // Lists just one of the two parameters: a takes the stored 4, and b has its default.
    plugin->Load(R"(<Preset version="4"><model><M><state version="3"><params pCount="1">
        <p0 name="a" value="4"/></params><curves cCount="0"/><surfaces sCount="0"/><strings sCount="0"/>
        <collectionCounts cCount="0"/><properties pCount="0"/></state></M></model></Preset>)");
    EXPECT_TRUE(Contains(GetModelState(*plugin), "<p0 name=\"a\" value=\"4\""));
    EXPECT_TRUE(Contains(GetModelState(*plugin), "<p1 name=\"b\" value=\"3\""));
    // A state without data for the model must bring back the defaults, so the 4 loaded above may
    // not survive. The result equals the first state, in which a was 2.5.
    for (const char* const incomplete :
         {"<Preset version=\"4\"/>", "<Preset version=\"4\"><model><M/></model></Preset>"}) {
        plugin->Load(incomplete);
        EXPECT_EQ(GetModelState(*plugin), state);
    }
}

TEST_F(AudioPluginModel, FormulasAreComputedAfterAStateIsLoaded) {
    const auto plugin = Open(R"(<MODEL id="core"><PARAM id="a" max="10" default="2" persistent="true"/>
        <PARAM id="b" max="10" default="3" persistent="true"/><PARAM id="ab" max="100" persistent="true"/>
        <FORMULA_PARAM id="f" formula="a*b"/><PARAM_LINK from="f" to="ab"/><STRING id="txt" persistent="true"/>
        <PARAM_TO_STRING_LINK from="dsp.input1" to="txt" value_format="%.1f"/></MODEL>)");
    std::string state = plugin->Save();
    // 2 * 3 = 6. Sorted by name, ab comes between a and b and so has the index 1; the formula
    // itself isn't persistent and isn't stored.
    EXPECT_TRUE(Contains(state, "<p1 name=\"ab\" value=\"6\"")) << state;
    EXPECT_TRUE(Contains(state, "<s0 name=\"txt\" value=\"5")) << state;
    // The 13 characters are the quoted name, a space and the attribute with its quoted value. The
    // stored ab remains 6 in this text, so the 15 after loading can come from nothing but a new
    // computation of 5 * 3.
    state.replace(state.find("\"a\" value=\"2\""), 13, "\"a\" value=\"5\"");
    plugin->Load(state);
    EXPECT_TRUE(Contains(plugin->Save(), "<p1 name=\"ab\" value=\"15\"")) << plugin->Save();
}

TEST_F(AudioPluginModel, CurvesAreStoredWithTheirClass) {
    const auto plugin = Open(R"(<MODEL><CURVE id="c" y_max="1" y_default="0.5" persistent="true"/></MODEL>)");
    std::string state = plugin->Save();
    constexpr char content[] = "Y29udGVudHs3MkUyRTQ3NS01MjQ4LTQxY2ItQkJFMi05RTFGMUU0QkFGMzB9";
    EXPECT_TRUE(Contains(state, "isNull=\"0\" type=\"{72E2E475-5248-41cb-BBE2-9E1F1E4BAF30}\"")) << state;
    const size_t at = state.find(content);
    ASSERT_NE(at, std::string::npos) << state;
    // Loading must also accept the plain word in place of this string. The terminating zero is
    // part of sizeof and isn't in the text, hence the - 1.
    state.replace(at, sizeof content - 1, "content");
    // The search starts at the curve's content, so an equal attribute further up in the state
    // isn't changed by mistake.
    state.replace(state.find("value=\"0.5\"", at), 11, "value=\"0.25\"");
    plugin->Load(state);
    EXPECT_TRUE(Contains(GetModelState(*plugin), "value=\"0.25\"")) << plugin->Save();
}

// The state contains an element for the model, but these identifiers are not valid names for elements.
TEST_F(AudioPluginModel, TheStateIsReadableWithAnyIdentifier) {
    // A space, a leading digit, path characters and an empty text are each tried as the
    // identifier.
    for (const std::string id : {"my model", "1st", "a/../b", ""}) {
        const auto plugin =
            Open("<MODEL id=\"" + id + R"("><PARAM id="a" max="9" persistent="true"/></MODEL>)");
        std::string state = plugin->Save();
        EXPECT_TRUE(Contains(state, "<model>")) << state;
        state.replace(state.find("\"a\" value=\"0\""), 13, "\"a\" value=\"5\"");
        // Moves Level away from its default 5, so that its return shows that the whole state was
        // read and not just the part of the model.
        plugin->inputs.At(CTestInstance::Level).SetValue(1);
        plugin->Load(state);
        // Comparing the whole text shows that nothing is lost or reordered on the way through
        // loading and saving.
        EXPECT_EQ(plugin->Save(), state);
        EXPECT_EQ(plugin->inputs.At(CTestInstance::Level).GetValue(), 5);
    }
}

TEST_F(AudioPluginModel, CanUseTheVariablesOfThePlugin) {
    const auto plugin = Open(R"(<MODEL id="M"><STRING id="s" persistent="true"
        default="$PLUGIN_NAME$, $PLUGIN_INPUT_PARAMS_COUNT$, $PLUGIN_USER_DOCUMENTS_PATH$"/></MODEL>)");
    const CGUIConnections& connections = plugin->GetConnections();
    const std::string expected = std::string(connections.productInfo->GetName()) + ", " +
                                 std::to_string(plugin->inputs.GetCount()) + ", " +
                                 config.GetDataPath().GetUserFolder();
    EXPECT_TRUE(Contains(GetModelState(*plugin), expected.c_str())) << expected << GetModelState(*plugin);
}

TEST_F(AudioPluginModel, AFileWithErrorsGivesNoModel) {
    // The link leads to an object that doesn't exist. One such error discards the whole model,
    // including the valid parameter, but the plug-in still works and saves an empty element.
    const auto plugin = Open(R"(<MODEL id="M"><PARAM id="a"/><PARAM_LINK from="a" to="none"/></MODEL>)");
    EXPECT_EQ(plugin->GetConnections().model->GetModel(), nullptr);
    EXPECT_TRUE(plugin->GetConnections().model->IsEnabled());
    EXPECT_TRUE(Contains(plugin->Save(), "<model />"));
}

TEST_F(AudioPluginModel, UndoRevertsChangesOfTheModel) {
    const auto plugin = Open(R"(<MODEL id="M"><PARAM id="a" max="10" persistent="true"/>
        <PARAM id="b" max="10" persistent="true"/>
        <PARAM_LINK from="dsp.input1" to="a" trigger_condition="modify"/>
        <PARAM_LINK from="dsp.input0" to="b" trigger_condition="modify"/></MODEL>)");
    // The links take effect some time after an input changes, so the state is read repeatedly
    // until the value shows up.
    const auto shows = [&](const char* value) {
        return Await([&] { return Contains(GetModelState(*plugin), value); });
    };
    auto& history = plugin->internals.GetHistory();
    plugin->inputs.At(CTestInstance::Bypass).SetValue(1);
    // The change must have reached the model before StoreState is called. Otherwise the stored
    // step could still contain the old value, and undo would restore that one.
    ASSERT_TRUE(shows("\"b\" value=\"1\""));
    plugin->inputs.At(CTestInstance::Level).SetValue(7);
    ASSERT_TRUE(shows("\"a\" value=\"7\""));
    history.StoreState();
    plugin->inputs.At(CTestInstance::Level).SetValue(8);
    ASSERT_TRUE(shows("\"a\" value=\"8\""));
    history.StoreState();
    history.Undo();
    EXPECT_TRUE(shows("\"a\" value=\"7\"")) << GetModelState(*plugin);
    // b was changed before the first stored step, so undoing the second one must leave it at 1.
    EXPECT_TRUE(shows("\"b\" value=\"1\"")) << "not part of the undone step";
    EXPECT_EQ(plugin->inputs.At(CTestInstance::Level).GetValue(), 7);
}

TEST_F(AudioPluginModel, LinksInputsOfThePlugin) {
    const auto plugin = Open(R"(<MODEL><PARAM_LINK from="dsp.input1" to="dsp.input0" normalized="true"
        reverse="true" trigger_condition="modify"/></MODEL>)");
    // The link waits for a modification, so opening the instance alone must not change Bypass.
    EXPECT_EQ(plugin->inputs.At(CTestInstance::Bypass).GetValue(), 0);
    // Level 0 is 0 in normalized form, and its reverse is 1, which switches Bypass on.
    plugin->inputs.At(CTestInstance::Level).SetValue(0);
    EXPECT_TRUE(Await([&] { return plugin->inputs.At(CTestInstance::Bypass).GetValue() == 1; }));
}

TEST_F(AudioPluginModel, CanUseAllObjectsOfThePlugin) {
    // Reads or writes the plug-in's objects of many kinds through links. Values that aren't saved
    // themselves, such as the curve and the surface, are led into persistent parameters, because
    // the checks below look at the saved state.
    const auto plugin = Open(R"(<MODEL id="M">
        <STRING id="counts" persistent="true" default="$PLUGIN_AUDIO_INPUTS_COUNT$ $PLUGIN_INPUT_PARAMS_COUNT$ $PLUGIN_OUTPUT_CURVES_COUNT$ $PLUGIN_NAME$"/>
        <STRING id="title" persistent="true"/><STRING_LINK from="dsp.input_string0" to="title"/>
        <STRING id="text" persistent="true"/><STRING_LINK from="dsp.output_string0" to="text"/>
        <CURVE_VALUE_PARAM id="shape" curve_id="dsp.output_curve0" x_param_id="zero"/>
        <SURFACE_VALUE_PARAM id="relief" surface_id="dsp.output_surface0" x_param_id="zero" y_param_id="zero"/>
        <PARAM id="zero" max="1"/> <FORMULA_PARAM id="sum" formula="shape+relief"/>
        <PARAM id="sum_value" max="100" persistent="true"/><PARAM_LINK from="sum" to="sum_value"/>
        <PARAM id="cc" max="127" persistent="true"/><PARAM_LINK from="midi.last_message.cc" to="cc"/>
        <PARAM id="rate" max="1000000" persistent="true"/><PARAM_LINK from="dsp.sample_rate" to="rate"/>
        <PARAM id="channels" max="9" persistent="true"/>
        <PARAM_LINK from="dsp.connected_inputs_count" to="channels"/>
        <PARAM_LINK from="channels" to="midi.input1.channel"/>
        <PROPERTY_LINK from="dsp.output_property0" to="dsp.input_property0"/>
        <CURVE_LINK from="dsp.output_curve0" to="dsp.input_curve0"/>
        <PARAM id="paused" max="1" default="1"/><PARAM_LINK from="paused" to="dsp.output0.paused"/>
        <PARAM id="held" max="10" persistent="true"/><PARAM_LINK from="dsp.output0" to="held"/></MODEL>)");
    const auto shows = [&](const char* value) {
        return Await([&] { return Contains(GetModelState(*plugin), value); });
    };
    EXPECT_TRUE(shows("name=\"counts\" value=\"2 2 1 Every kind\"")) << GetModelState(*plugin);
    EXPECT_TRUE(shows("name=\"title\" value=\"untitled\""));
    EXPECT_TRUE(shows("name=\"text\" value=\"fresh\""));
    // The curve gives 0.25 at 0, which leaves 0.75 for the surface.
    EXPECT_TRUE(shows("name=\"sum_value\" value=\"1\""));
    EXPECT_TRUE(shows("name=\"channels\" value=\"2\""));
    const CGUIConnections& all = plugin->GetConnections();
    // The number of connected inputs went through the parameter channels into the MIDI setting of
    // the second input.
    EXPECT_EQ(all.midiController->GetInputSettings().Get(1).GetChannel(), 2);
    // The input curve and the input property now hold the values of the effect's outputs, which
    // two links copied.
    EXPECT_EQ(all.inputCurves->Get(0).CreateValue()->Evaluate(0), 0.25);
    EXPECT_EQ(dynamic_cast<CTestProperty&>(*all.inputCustomProperties->Get(0).CreateValue()).value, 3);

    // The link to held is fed by a paused output, so this 9 must not arrive in the model.
    plugin->outputs.At(0).SetValue(9);
    plugin->Prepare();
    EXPECT_TRUE(shows("name=\"rate\" value=\"1000\""));
    CMIDICCMessage message;
    message.SetNumber(74);
    plugin->internals.GetMIDIController().lastMessage.Set(message, true);
    EXPECT_TRUE(shows("name=\"cc\" value=\"74\""));
    // Nothing would signal that a change is missing, so this comes last: the sample rate and the
    // controller number, set after the output, have arrived by now, while held still shows 5.
    EXPECT_TRUE(Contains(GetModelState(*plugin), "name=\"held\" value=\"5\""));
}

TEST_F(AudioPluginModel, InstancesShareAModel) {
    // The shared file is written first, because the model of each instance refers to its parameter
    // g.
    WriteModel("shared", R"(<MODEL id="shared"><PARAM id="g" max="10" exposed="true"/></MODEL>)");
    auto first = Open(R"(<MODEL><PARAM_LINK from="dsp.input1" to="shared.g" trigger_condition="modify"/>
        <PARAM_LINK from="shared.g" to="dsp.input1" trigger_condition="modify"/></MODEL>)");
    const auto second = Open();
    const auto third = Open();
    // Both instances must hold the same object, not two copies with equal content.
    EXPECT_EQ(first->GetConnections().model->GetSharedModel(),
              third->GetConnections().model->GetSharedModel());
    const auto follows = [](CTestInstance& plugin, double value) {
        return Await([&] { return plugin.inputs.At(CTestInstance::Level).GetValue() == value; });
    };
    // The value goes from the first instance's Level to the shared g, and from there to the Level
    // of the other instances.
    first->inputs.At(CTestInstance::Level).SetValue(7.5);
    EXPECT_TRUE(follows(*second, 7.5));
    // The shared model must not depend on the instance that was opened first: the other two still
    // follow each other after it is gone.
    first.reset();
    second->inputs.At(CTestInstance::Level).SetValue(2.5);
    EXPECT_TRUE(follows(*third, 2.5));
}

TEST_F(AudioPluginModel, TheGlobalModelIsSavedInAFile) {
    // The identifier decides the file name and the element in it. With an empty one, both use a
    // default name. In the last case the path characters become underscores, which keeps the file
    // inside the settings folder, and the element gets the default name because the identifier
    // isn't a valid one.
    struct {
        const char* id;
        const char* file;
        const char* key;
    } const cases[] = {{"Prefs", "Prefs.xml", "<Prefs>"},
                       {"", "global.model.xml", "<global.model>"},
                       {"../../my prefs", "____my prefs.xml", "<global.model>"}};
    for (const auto& each : cases) {
        WriteModel("global", std::string("<MODEL id=\"") + each.id +
                                 R"("><PARAM id="p" max="10" persistent="true" exposed="true"/></MODEL>)");
        // Links name the preference with the model's identifier in front, or without a prefix if
        // there is none.
        const std::string name = *each.id ? std::string(each.id) + ".p" : "p";
        const std::string model =
            "<MODEL><PARAM_LINK from=\"dsp.input1\" to=\"" + name +
            R"(" trigger_condition="modify"/><PARAM id="copy" max="10" persistent="true"/>
                                  <PARAM_LINK from=")" +
            name + R"(" to="copy"/></MODEL>)";
        Open(model)->inputs.At(CTestInstance::Level).SetValue(5); // the default, so nothing changes
        {
            const auto plugin = Open(model);
            plugin->inputs.At(CTestInstance::Level).SetValue(4);
            // When copy shows 4, the value has passed from Level through the global parameter.
            EXPECT_TRUE(Await([&] { return Contains(GetModelState(*plugin), "\"copy\" value=\"4\""); }));
        }
        // The instance is closed at the end of the block above, before the file is read.
        const std::string file = config.GetFolder().Read(std::string("settings/") + each.file);
        EXPECT_TRUE(Contains(file, each.key)) << each.file << file;
        // The new instance has loaded no state, and its own Level wasn't changed, so the 4 must
        // come from the preferences file.
        EXPECT_TRUE(Contains(GetModelState(*Open()), "\"copy\" value=\"4\""));
    }
}

TEST_F(AudioPluginModel, SavingPreferencesKeepsThoseOfOtherPrograms) {
    WriteModel("global", R"(<MODEL id="Prefs"><PARAM id="a" max="10" persistent="true" exposed="true"/>
        <PARAM id="b" max="10" persistent="true"/></MODEL>)");
    const auto plugin =
        Open(R"(<MODEL><PARAM_LINK from="dsp.input1" to="Prefs.a" trigger_condition="modify"/></MODEL>)");
    const auto read = [&] { return config.GetFolder().Read("settings/Prefs.xml"); };
    // Returns after the new value has appeared in the file, so the next step can rely on a
    // finished save.
    const auto set = [&](double value, const char* stored) {
        plugin->inputs.At(CTestInstance::Level).SetValue(value);
        EXPECT_TRUE(Await([&] { return Contains(read(), stored); })) << read();
    };
    std::filesystem::remove_all(config.GetFolder().At("settings")); // saving creates it again
    set(4, "name=\"a\" value=\"4\"");
    std::string others = read();
    // Checks that the text to replace exists, because an edit that finds nothing would make the
    // final checks meaningless.
    const auto change = [&others](const std::string& from, const std::string& to) {
        ASSERT_NE(others.find(from), std::string::npos) << others;
        others.replace(others.find(from), from.size(), to);
    };
    // Plays the part of another program that has changed b and added a parameter unknown to this
    // model. The count is raised from 2 to 3 to match the added element.
    change("name=\"b\" value=\"0\" />", "name=\"b\" value=\"7\" /><p2 name=\"new\" value=\"8\" />");
    change("pCount=\"2\"", "pCount=\"3\"");
    config.GetFolder().Write("settings/Prefs.xml", others);
    set(3, "name=\"a\" value=\"3\"");
    // The plug-in itself last saved b as 0. Writing back its own values would lose the 7, so just
    // the changed preference may be replaced in the file.
    EXPECT_TRUE(Contains(read(), "name=\"b\" value=\"7\"")) << read();
    EXPECT_TRUE(Contains(read(), "name=\"new\" value=\"8\"")) << read();
}

TEST_F(AudioPluginModel, CustomPropertiesCanUsePreferences) {
    WriteModel("global", R"(<MODEL><STRING id="folder" default="/music" persistent="true"/></MODEL>)");
    const auto plugin = Open();
    auto& input = plugin->GetConnections().inputCustomProperties->Get(0);
    const std::string state = plugin->Save();
    input.SetValue(CTestProperty(1));
    // Loading replaces the value set above with a new property object, which must be connected to
    // the preference again.
    plugin->Load(state);
    // The value has to stay alive while its folder is read, because folder refers into it. A
    // property without a connection gives an empty text.
    const auto getFolder = [&]() -> std::string {
        const auto value = input.CreateValue();
        const auto& folder = dynamic_cast<const CTestProperty&>(*value).folder;
        return folder ? folder->GetValue() : "";
    };
    EXPECT_EQ(getFolder(), "/music");
    // The effect still uses the old value, which is connected to a preference. This must not make the plug-in
    // crash when it is closed, at the end of this test.
    plugin->Prepare();
    input.SetValue(CTestProperty(1));
}

TEST_F(AudioPluginModel, ReportsChangesAndEdits) {
    const auto plugin = Open(R"(<MODEL><PARAM id="a" max="10" persistent="true"/>
        <PARAM_LINK from="dsp.input1" to="a" trigger_condition="modify"/></MODEL>)");
    IAudioPluginModel& model = *plugin->GetConnections().model;
    // The model may report from its own thread, so the counters are atomic.
    std::atomic<int> changes = 0;
    std::atomic<int> edits = 0;
    std::atomic<int> switches = 0;
    Core::CFunctionCommand onChange([&] { ++changes; });
    Core::CFunctionCommand onEdit([&] { ++edits; });
    Core::CFunctionCommand onSwitch([&] { ++switches; });
    model.GetChangedEvent().AddListener(onChange);
    model.GetEditedEvent().AddListener(onEdit);
    model.GetEnableChangedEvent().AddListener(onSwitch);
    plugin->inputs.At(CTestInstance::Level).SetValue(1);
    EXPECT_TRUE(Await([&] { return changes > 0 && edits > 0; }));
    plugin->Load(plugin->Save());
    // Loading turns the model off and on again, which are two events. They are complete when Load
    // returns, so no waiting is needed.
    EXPECT_EQ(switches, 2);
    // The commands are declared after plugin and so are destroyed before it. A model that is still
    // running could otherwise call one that no longer exists.
    model.GetChangedEvent().RemoveListener(&onChange);
    model.GetEditedEvent().RemoveListener(&onEdit);
    model.GetEnableChangedEvent().RemoveListener(&onSwitch);
}

} // namespace

// States are saved and loaded while models are running, and while other instances are created and destroyed.
TEST(AudioPluginModelThreads, InstancesRunAtTheSameTime) {
    CTestConfig config;
    config.GetFolder().Write("data/Model/shared.model",
                             R"(<MODEL id="shared"><PARAM id="g" max="10" exposed="true"/></MODEL>)");
    config.GetFolder().Write("data/Model/model.model", R"(<MODEL><PARAM id="a" max="10" persistent="true"/>
        <PARAM_LINK from="dsp.input1" to="shared.g" trigger_condition="modify"/>
        <PARAM_LINK from="shared.g" to="a"/><PARAM_LINK from="midi.input1.cc" to="dsp.input1"/></MODEL>)");
    std::vector<std::thread> hosts;
    for (int host = 0; host < 3; ++host)
        hosts.emplace_back([&config, host] {
            for (int round = 0; round < 4; ++round) {
                CTestInstance plugin({}, nullptr, &config);
                plugin.Prepare();
                for (int i = 0; i < 10; ++i) {
                    // The remainder keeps the value between 0 and 9, inside the range of Level,
                    // and differs from thread to thread for the same i.
                    plugin.inputs.At(CTestInstance::Level).SetValue((host + i) % 10);
                    // A link in the model leads this number back to Level, so the model writes to
                    // the input while this thread saves and loads.
                    plugin.GetConnections().midiController->GetInputSettings().Get(1).SetNumber(i);
                    plugin.Load(plugin.Save());
                }
            }
        });
    // A std::thread that is destroyed without having been joined ends the whole program.
    for (std::thread& host : hosts)
        host.join();
}

} // namespace Ardel::Audio::Plugin
