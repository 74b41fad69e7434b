// Tests the action in a skin, mostly by choosing items from its menu like a user.
#include "pluginhost/LoadAudioPluginAction.h"

#include "foundation/serialization/MemDataObject.h"
#include "platform/window/Input.h"
#include "pluginhost/vst/PluginAdapter.h"
#include "tests/gui/widget/HostWindow.h"
#include "tests/pluginhost/Guests.h"

namespace Ardel::Audio::PluginHost {

using namespace platform::headless;
using DataModel::ICaptureCustomProperty;
using DataModel::ICaptureParam;
using DataModel::ICaptureString;

namespace {

// The skin gives the action an object for each id that it can use. There are two knobs for the
// guest's three parameters, so the controls can run out. The first knob ranges to 10 while plug-in
// parameters range to 1, which makes the scaling visible. The default 9999999 of x and y means
// that no editor position is stored.
constexpr char Skin[] = R"(<SKIN width="100" height="50"><MODEL>
    <PARAM id="dsp.sample_rate" max="200000" default="48000"/> <PARAM id="dsp.max_block_size" max="9999"/>
    <PARAM id="dsp.connected_inputs_count" max="9" default="2"/>
    <PARAM id="dsp.connected_outputs_count" max="9" default="2"/>
    <PROPERTY id="dsp.input_property0" persistent="true"/> <PROPERTY id="map" persistent="true"/>
    <STRING id="name"/> <STRING id="message"/> <STRING id="folder"/> <PARAM id="error" max="1"/>
    <PARAM id="bypass" max="1"/> <PARAM id="loaded" max="1"/>
    <PARAM id="knob0" name="First" max="10" persistent="true"/> <PARAM id="knob1" name="Second" max="1"/>
    <STRING id="label0" default="free"/> <STRING id="label1" default="free"/>
    <PARAM id="on0" max="1"/> <PARAM id="on1" max="1"/>
    <PARAM id="shown" max="1"/> <PARAM id="x" min="-99999" max="9999999" default="9999999"/>
    <PARAM id="y" min="-99999" max="9999999" default="9999999"/>
    <ACTION id="load" type="load_plugin_action" plugin_property_id="dsp.input_property0"
        plugin_name_string_id="name" message_string_id="message" plugin_error_param_id="error"
        vst_path_string_id="folder" plugin_bypass_param_id="bypass" plugin_loaded_param_id="loaded"
        plugin_show_editor_param_id="shown" plugin_editor_h_position_param_id="x"
        plugin_editor_v_position_param_id="y" display_prefix="Skin: " param_mapping_property_id="map" mapping_parameters_ids="knob0;knob1"
        mapping_parameters_names_strings_ids="label0;label1" mapping_enabled_param_ids="on0;on1"/>
    </MODEL><INVISIBLE_ACTION_BUTTON action="load" width="10" height="10"/></SKIN>)";

// Opens the skin in a test window and drives it through the action's menu, the skin's objects and
// the callbacks of the guest. The library stays loaded during the whole test, so its record tells
// how many plug-ins were created and how many are open.
class LoadPluginAction : public testing::Test {
protected:
    LoadPluginAction() {
        // The factory must be registered before the skin is opened, because the model in the skin
        // contains an action of this type.
        EXPECT_TRUE(skin.GetFactory().GetModelFactory().RegisterCustomActionFactory(
            CLoadAudioPluginActionFactory::ActionType,
            new CLoadAudioPluginActionFactory({skin, skin.GetStateChangedCommand(), connections}), true));
        history.SetIncremental(true);
        // The action and the skin must use the same history, or plug-in edits and skin changes
        // would not be undone in one sequence.
        connections.history = &history;
        skin.SetHistoryManager(&history);
        Open();
    }
    // Destroys the skin while the host window, the connections and the history still exist. Tests
    // may have destroyed it before, so a second call must do no harm.
    ~LoadPluginAction() override { skin.Destroy(); }

    // Tests call this again after Destroy, to open the skin a second time with a state that was
    // read in between.
    void Open() {
        const std::string file = folder.Write("skin.xml", Skin);
        ASSERT_TRUE(skin.PreParseSkin(file.c_str()));
        ASSERT_TRUE(skin.OpenSkin(&host.widget, file.c_str(), true));
        Wait();
    }
    // Lets timers and posted calls run.
    static void Wait() {
        // The clock comes first, so that timers are due when the waiting calls are run.
        AdvanceClock(200);
        RunUntilIdle();
    }
    template <class I>
    I& Get(const char* id) {
        // The id must exist in the skin with the interface I, since the result is dereferenced.
        return *skin.GetSkinModel().GetObjects().GetObject<I>(id);
    }
    double GetNumber(const char* id) { return Get<ICaptureParam>(id).GetValue(); }
    std::string GetText(const char* id) { return Get<ICaptureString>(id).GetValue(); }
    ICaptureCustomProperty& GetProperty() { return Get<ICaptureCustomProperty>("dsp.input_property0"); }

    // Chooses from the menu. Each text begins the name of an item; all but the last item open submenus.
    void Choose(std::initializer_list<const char*> items) {
        // The keys are queued before the menu exists. Execute then opens it, and the menu takes
        // them from the queue. Typing after Execute would be too late, as the menu would wait
        // without input.
        for (const char* const item : items) {
            TypeText(item);
            TypeKey(VK_RETURN);
        }
        Run();
    }
    void Run() {
        Get<DataModel::Objects::IConstAction>("load").Execute();
        Wait();
    }
    void Load(const std::string& path) {
        // Loads the plug-in without the menu. The local value ends here, but the property shares
        // its plug-in, so only one is created. The path is absolute, so no preferences have to be
        // connected.
        CVSTAudioPluginPropertyValue value;
        value.Initialize({48000, 0, 2, 2});
        ASSERT_TRUE(value.Load(path.c_str(), 0));
        GetProperty().SetValue(value);
        Wait();
    }
    std::vector<std::pair<int, int>> GetMapping() {
        std::vector<std::pair<int, int>> entries;
        const auto* const table =
            Runtime::Query<CParamsMappingTable>(Get<ICaptureCustomProperty>("map").GetValue());
        // Without a table the result is empty. A control that was mapped and freed again still has
        // an entry, {-1, -1}.
        for (const auto& entry :
             table ? table->entries : std::vector<CParamsMappingTable::PluginParamIndex>())
            entries.emplace_back(entry.plugin, entry.param);
        return entries;
    }
    // Acts as if the user moved a control in the guest's own editor.
    static void Move(CGuest& guest, int32_t param, float value) {
        // The order is that of a real gesture: begin, new value, report, end. The value is written
        // straight into the guest, so the host learns of it only through the callbacks.
        VSTHost::HostCallback(&guest.effect, VSTHost::audioMasterBeginEdit, param, 0, nullptr, 0);
        guest.params[static_cast<size_t>(param)] = value;
        VSTHost::HostCallback(&guest.effect, VSTHost::audioMasterAutomate, param, 0, nullptr, value);
        VSTHost::HostCallback(&guest.effect, VSTHost::audioMasterEndEdit, param, 0, nullptr, 0);
        Wait();
    }

    CGuestFolder folder;
    // The order of the members matters: the path needs the folder, the library needs the path, and
    // the history needs the skin.
    const std::string path = folder.Install("Effect", "Effect.so");
    const CGuestLibrary library{path};
    GUI::CHostWindow host;
    Plugin::CGUIConnections connections;
    AppEngine::CGUISkinWindow skin;
    Serialization::CIncrementalHistoryManager history{&skin};
};

} // namespace

TEST_F(LoadPluginAction, ShowsTheLoadedPlugin) {
    EXPECT_EQ(GetText("name"), "No Plug-in");
    EXPECT_EQ(GetNumber("loaded"), 0);
    Load(path);
    EXPECT_EQ(GetText("name"), "Doubler");
    EXPECT_EQ(GetNumber("loaded"), 1);
    Choose({"Bypass"});
    EXPECT_EQ(GetNumber("bypass"), 1);
    // The parameter works in both directions: the menu has set it, and now it switches the bypass
    // off without the menu.
    Get<ICaptureParam>("bypass").SetValue(0);
    const auto& value = *Runtime::Query<IAudioPluginPropertyValue>(GetProperty().GetValue());
    EXPECT_FALSE(value.GetPlugin()->GetProcessor().IsBypassed());
    Choose({"Presets", "Program 1"});
    EXPECT_EQ(library.record.last->program, 1);
    // The beginning is enough to select "No Plug-in", which removes the plug-in.
    Choose({"No"});
    EXPECT_EQ(GetText("name"), "No Plug-in");
    skin.GetState(); // replaces the last stored state, which still contains the plug-in
    EXPECT_EQ(library.record.open, 0);
}

TEST_F(LoadPluginAction, ShowsTheEditorAtItsLastPosition) {
    // Finds the editor by the title of the active window, which is the display prefix followed by
    // the plug-in's name. Null means that no editor is active.
    const auto getEditor = [] {
        const HWND window = GetActiveWindow();
        char title[100] = "";
        GetWindowTextA(window, title, sizeof title);
        return Core::AreStringsEqual(title, "Skin: Doubler") ? window : nullptr;
    };
    Load(path);
    EXPECT_FALSE(getEditor());
    Choose({"Show"});
    const HWND window = getEditor();
    ASSERT_TRUE(window);
    EXPECT_EQ(GetNumber("shown"), 1);

    // A move by the user is stored in x and y, so that the editor can open there again.
    PlaceByUser(window, 120, 130, 200, 100);
    Wait();
    EXPECT_EQ(GetNumber("x"), 120);
    EXPECT_EQ(GetNumber("y"), 130);
    // Closing the window must also reset the parameter, or setting it to 1 below would change
    // nothing.
    CloseBox(window);
    Wait();
    EXPECT_FALSE(getEditor());
    EXPECT_EQ(GetNumber("shown"), 0);

    Get<ICaptureParam>("shown").SetValue(1);
    Wait();
    RECT place{};
    GetWindowRect(getEditor(), &place);
    EXPECT_EQ(place.left, 120);
    EXPECT_EQ(place.top, 130);
    // This direction works as well, and at once: the window has moved before any waiting call is
    // run.
    Get<ICaptureParam>("x").SetValue(40);
    GetWindowRect(getEditor(), &place);
    EXPECT_EQ(place.left, 40);

    Choose({"No"});
    EXPECT_FALSE(getEditor());
    EXPECT_EQ(GetNumber("shown"), 0);
    // Removing the plug-in also clears the stored position, so the next plug-in doesn't inherit
    // it.
    EXPECT_EQ(GetNumber("x"), 9999999);
}

TEST_F(LoadPluginAction, LoadsAFile) {
    Get<ICaptureString>("folder").SetValue(folder.path.c_str());
    // Queues the input for the menu, the file dialog and, in `answer`, the menu of a library with
    // several plug-ins, in the order in which they open.
    const auto load = [this](const std::string& file, std::initializer_list<int> answer) {
        TypeText("Load");
        TypeKey(VK_RETURN);
        TypeText(file);
        TypeKey(VK_RETURN);
        for (const int key : answer)
            TypeKey(key);
        Run();
        return GetText("name");
    };
    EXPECT_EQ(load(path, {}), "Doubler");
    // If a library contains several plug-ins, another menu asks which one to load.
    const std::string shell = folder.Install("Shell", "Synths.so");
    // Cancelling the second menu must leave the previous plug-in in place.
    EXPECT_EQ(load(shell, {VK_ESCAPE}), "Doubler");
    EXPECT_EQ(load(shell, {VK_DOWN, VK_RETURN}), "Synths");
    Serialization::CMemDataObject stored;
    // The name is that of the library for both plug-ins, so the stored ID has to show which one
    // was chosen.
    GetProperty().GetValue().SerializeTo(stored);
    int32_t id = 0;
    EXPECT_TRUE(stored.ReadInt("pluginID", id));
    EXPECT_EQ(id, 1002) << "the second one";
}

TEST_F(LoadPluginAction, PasteCreatesASeparateInstance) {
    Load(path);
    // Written behind the host's back, so the copy must ask the plug-in for its current state.
    library.record.last->params[0] = 0.75F;
    CGuest* const first = library.record.last;
    // Keeps the first plug-in open. Otherwise it could be closed by the paste, and the count of 2
    // would not show that a second one was created.
    const auto kept = GetProperty().GetValue().Clone();
    Choose({"Copy"});
    Choose({"Paste"});
    EXPECT_EQ(library.record.open, 2);
    ASSERT_NE(library.record.last, first);
    EXPECT_EQ(library.record.last->params[0], 0.75F);
}

TEST_F(LoadPluginAction, MapsParametersToControls) {
    Load(path);
    Choose({"Params", "Map"});
    // The three parameters meet two controls, so the first two are mapped in order and the message
    // tells about the rest.
    EXPECT_EQ(GetMapping(), (std::vector<std::pair<int, int>>{{0, 0}, {0, 1}}));
    EXPECT_EQ(GetText("message"), "Not enough controls for all parameters.");
    EXPECT_EQ(GetText("label0") + GetText("label1"), "GainTone");
    EXPECT_EQ(GetNumber("on0"), 1);
    EXPECT_FLOAT_EQ(static_cast<float>(GetNumber("knob0")), 1); // 0.1 of the knob's range
    Move(*library.record.last, 0, 0.5F);
    // 0.5 of the knob's range from 0 to 10 is 5.
    EXPECT_EQ(GetNumber("knob0"), 5);

    // The same item maps a parameter and, if it is mapped already, releases it. The first control
    // becomes free and the second keeps its parameter.
    Choose({"Params", "Gain"});
    EXPECT_EQ(GetMapping(), (std::vector<std::pair<int, int>>{{-1, -1}, {0, 1}}));
    EXPECT_EQ(GetText("label0"), "free");
    EXPECT_EQ(GetNumber("on0"), 0);
    Move(*library.record.last, 0, 0.25F);
    // The parameter is no longer connected. Otherwise the knob would now show 2.5.
    EXPECT_EQ(GetNumber("knob0"), 5);
}

TEST_F(LoadPluginAction, LearnModeMapsParametersThatTheUserMoves) {
    Load(path);
    Choose({"Params", "Learn"});
    Move(*library.record.last, 2, 0.5F);
    // The first parameter that moves gets the first free control, regardless of its own number.
    EXPECT_EQ(GetMapping(), (std::vector<std::pair<int, int>>{{0, 2}}));
    EXPECT_EQ(GetText("message"), "Width mapped to First");
    Move(*library.record.last, 2, 0.75F);
    EXPECT_EQ(GetNumber("knob0"), 7.5) << "the parameter remains mapped";
    // This takes the second and last control, so the next parameter finds none and the table stays
    // as it is.
    Move(*library.record.last, 0, 0.5F);
    Move(*library.record.last, 1, 0.5F);
    EXPECT_EQ(GetText("message"), "Mapping failed: no control available.");
    EXPECT_EQ(GetMapping(), (std::vector<std::pair<int, int>>{{0, 2}, {0, 0}}));
}

TEST_F(LoadPluginAction, LearnModeIgnoresUndoAndProgramChanges) {
    Load(path);
    // Stores a state with the loaded plug-in, to which the first undo can return.
    history.UpdateCurrentState();
    Move(*library.record.last, 2, 0.5F);
    Choose({"Params", "Learn"});
    // Undo moves parameter 2 back and the program change sets all of them. Neither is a gesture in
    // the plug-in, so nothing may be mapped.
    history.Undo();
    Wait();
    Choose({"Presets", "Program 1"});
    history.Undo();
    Wait();
    EXPECT_TRUE(GetMapping().empty());
    // A real gesture is still mapped, so learn mode was on the whole time and the empty table
    // above means something.
    Move(*library.record.last, 1, 0.75F);
    EXPECT_EQ(GetMapping(), (std::vector<std::pair<int, int>>{{0, 1}}));
}

// A plug-in may report the values of a restored state some time later. They are not edits by the user.
TEST_F(LoadPluginAction, LearnModeIgnoresValuesThatAreReportedLate) {
    Load(path);
    CGuest& guest = *library.record.last;
    // From now on the guest holds back its reports until TellValues is called.
    guest.isLate = true;
    history.UpdateCurrentState();
    Move(guest, 2, 0.5F);
    Choose({"Show"});
    const HWND editor = GetActiveWindow();
    // Takes the focus from the editor. While it is active, reports without a gesture would count
    // as edits by the user.
    SetFocus(GetWindow(editor, GW_OWNER));
    Choose({"Params", "Learn"});
    history.Undo();
    Wait();
    // Makes sure that the undo has really left values to report; otherwise the empty table would
    // prove nothing.
    EXPECT_TRUE(guest.hasNews);
    guest.TellValues();
    Wait();
    EXPECT_TRUE(GetMapping().empty());
    // Some plug-ins report no gestures. While their editor is active, their changes count as the user's.
    SetFocus(editor);
    // Sends the report alone, without the beginning and the end of a gesture. The active editor is
    // now what makes it count.
    VSTHost::HostCallback(&guest.effect, VSTHost::audioMasterAutomate, 1, 0, nullptr, 0);
    Wait();
    EXPECT_EQ(GetMapping(), (std::vector<std::pair<int, int>>{{0, 1}}));
}

TEST_F(LoadPluginAction, BypassCanBeUndone) {
    Load(path);
    const auto isBypassed = [this] {
        const auto& value = *Runtime::Query<IAudioPluginPropertyValue>(GetProperty().GetValue());
        return value.GetPlugin()->GetProcessor().IsBypassed();
    };
    history.UpdateCurrentState();
    Choose({"Bypass"});
    EXPECT_TRUE(isBypassed());
    history.Undo();
    // Undo and redo reach the processor directly, so no waiting is needed before the check.
    EXPECT_FALSE(isBypassed());
    EXPECT_EQ(GetNumber("bypass"), 0);
    history.Redo();
    EXPECT_TRUE(isBypassed());
    EXPECT_EQ(GetNumber("bypass"), 1);
}

TEST_F(LoadPluginAction, OffersNoEditorIfThePluginHasNone) {
    // The hook changes each new guest before the host sees it, so it must be set before loading.
    // Without flags, the guest doesn't claim to have an editor.
    library.record.prepare = [](CGuest& guest) { guest.effect.flags = 0; };
    Load(path);
    Get<ICaptureParam>("shown").SetValue(1); // skins can do this even if there is no editor
    for (const char* const item : {"Hide", "Show", "Center"}) {
        TypeText(item);
        TypeKey(VK_RETURN);
        TypeKey(VK_ESCAPE); // the item can't be chosen, so the menu is still open
        Run();
        // If "Hide" could be chosen, it would set the parameter to 0.
        EXPECT_EQ(GetNumber("shown"), 1) << item;
    }
}

TEST_F(LoadPluginAction, RestoresTheSettingsOfAPluginThatWasMoved) {
    const std::string file = folder.Install("Effect", "Old/Moved.so");
    Load(file);
    Choose({"Params", "Gain"});
    {
        const auto& value = *Runtime::Query<IAudioPluginPropertyValue>(GetProperty().GetValue());
        // Parameter 1 is changed and parameter 0 is mapped, so both the plug-in's state and the
        // mapping have something to restore.
        value.GetPlugin()->GetProcessor().GetParams().Get(1).SetValue(0.875);
    }
    Serialization::CMemDataObject song;
    skin.SerializeTo(song);
    // The skin must release the library before its file is moved, as when a song is closed.
    skin.Destroy();
    std::filesystem::create_directories(folder.At("New"));
    const std::string moved = folder.At("New/Moved.so");
    std::filesystem::rename(file, moved);
    // The state is read before the skin is opened, so the plug-in is searched for at its old place
    // and reported as missing.
    skin.DeSerializeFrom(song);
    Open();
    EXPECT_EQ(GetText("name"), "Plug-In Missing!");

    const auto load = [this](const std::string& name) {
        TypeText("Load");
        TypeKey(VK_RETURN);
        TypeText(name);
        TypeKey(VK_RETURN);
        Run();
    };
    // Choosing the file at its new place must give the plug-in the state that the missing one has
    // kept, instead of starting with initial values.
    load(moved);
    const auto& value = *Runtime::Query<IAudioPluginPropertyValue>(GetProperty().GetValue());
    ASSERT_TRUE(value.GetPlugin());
    EXPECT_EQ(value.GetPlugin()->GetProcessor().GetParams().Get(1).GetValue(), 0.875);
    EXPECT_EQ(GetMapping(), (std::vector<std::pair<int, int>>{{0, 0}}));

    const std::string near = folder.Install("Effect", "New/Near.so");
    load("Near.so"); // the file dialog starts in the folder of the last plug-in
    // A name without a folder is enough for the dialog, but the value reports the whole path.
    EXPECT_EQ(Runtime::Query<CVSTAudioPluginPropertyValue>(GetProperty().GetValue())->GetPath(),
              near.c_str());
}

TEST_F(LoadPluginAction, KeepsTheStateOfAMissingPlugin) {
    const std::string file =
        folder.Install("Effect", "Gone.so"); // unlike `path`, not kept loaded by `library`
    const auto getParam = [this]() -> ICaptureParam& {
        const auto& value = *Runtime::Query<IAudioPluginPropertyValue>(GetProperty().GetValue());
        return value.GetPlugin()->GetProcessor().GetParams().Get(1);
    };
    Load(file);
    // 0.875 is exact as a float and differs from the guest's initial 0.2, so it can only come from
    // the stored state.
    getParam().SetValue(0.875);
    Serialization::CMemDataObject song;
    skin.SerializeTo(song);
    skin.Destroy();
    // The file is renamed and not deleted, so the same library can return later.
    std::filesystem::rename(file, folder.At("away"));

    skin.DeSerializeFrom(song);
    Open();
    EXPECT_EQ(GetText("name"), "Plug-In Missing!");
    EXPECT_EQ(GetNumber("error"), 1);
    // This item opens a message box. The queued function runs while the box is active, reads its
    // title and closes it with the return key. Without that key the box would stay open and Run
    // would not return.
    TypeText("More");
    TypeKey(VK_RETURN);
    char title[100] = "";
    Then([&title] {
        GetWindowTextA(GetActiveWindow(), title, sizeof title);
        TypeKey(VK_RETURN);
    });
    Run();
    EXPECT_STREQ(title, "Error Loading Gone");
    song.Clear();
    // The song is saved again while the plug-in is missing. The state must survive this second
    // round, or opening and saving a song without the plug-in would lose its settings.
    skin.SerializeTo(song);
    skin.Destroy();

    std::filesystem::rename(folder.At("away"), file);
    skin.DeSerializeFrom(song);
    Open();
    EXPECT_EQ(GetText("name"), "Doubler");
    // The error is cleared again once the plug-in has been found.
    EXPECT_EQ(GetNumber("error"), 0);
    EXPECT_EQ(getParam().GetValue(), 0.875);
}

TEST_F(LoadPluginAction, LoadsAStateIntoTheExistingPlugin) {
    Load(path);
    Serialization::CMemDataObject song;
    skin.SerializeTo(song);
    // Changes the guest directly, so that reading the song has a visible effect: the value must
    // return to 0.1.
    library.record.last->params[0] = 1;
    skin.DeSerializeFrom(song);
    Wait();
    EXPECT_EQ(library.record.last->params[0], 0.1F);
    // The skin was not destroyed, so the open plug-in receives the state and no second one is
    // created.
    EXPECT_EQ(library.record.entered, 1);
}

TEST_F(LoadPluginAction, EditsWithinThePluginCanBeUndone) {
    Load(path);
    history.UpdateCurrentState();
    Move(*library.record.last, 0, 0.75F);
    ASSERT_TRUE(history.CanUndo());
    history.Undo();
    // The history step contains the plug-in's own state: undo puts back the initial 0.1 and redo
    // the edited 0.75, both in the same plug-in.
    EXPECT_EQ(library.record.last->params[0], 0.1F);
    history.Redo();
    EXPECT_EQ(library.record.last->params[0], 0.75F);
    EXPECT_EQ(library.record.entered, 1) << "the plug-in was created only once";
}

// A plug-in may not report the end of a gesture if its window is closed while the user drags a knob.
TEST_F(LoadPluginAction, UndoKeepsEditsAfterAGestureWithoutAnEnd) {
    Load(path);
    history.UpdateCurrentState();
    // This gesture is never finished. The two moves after it are complete and must still get into
    // the history.
    VSTHost::HostCallback(&library.record.last->effect, VSTHost::audioMasterBeginEdit, 0, 0, nullptr, 0);
    Wait();
    Move(*library.record.last, 1, 0.75F);
    Move(*library.record.last, 2, 0.5F);
    // The skin has a capture of its own while the plug-in is removed, so two unfinished gestures
    // overlap here.
    skin.GetSkinUI()->BeginCapture(); // like the button that runs the action
    Choose({"No Plug"});
    skin.GetSkinUI()->EndCapture();
    history.Undo();
    Wait();
    ASSERT_EQ(GetText("name"), "Doubler");
    // Undo brings the plug-in back with both finished edits. If the open gesture had held up the
    // history, the state from before them, {0.1, 0.2, 0.3}, would return.
    EXPECT_EQ(library.record.last->params, (std::vector<float>{0.1F, 0.75F, 0.5F}));
}

TEST_F(LoadPluginAction, UndoOfAnEditInLearnModeKeepsTheMapping) {
    Load(path);
    history.UpdateCurrentState();
    Choose({"Params", "Learn"});
    Move(*library.record.last, 1, 0.75F);
    ASSERT_EQ(GetMapping().size(), 1u);
    history.Undo();
    // The edit itself is undone, from 0.75 back to 0.2, but the mapping that it caused in learn
    // mode stays.
    EXPECT_EQ(library.record.last->params[1], 0.2F);
    EXPECT_EQ(GetMapping().size(), 1u);
}

TEST_F(LoadPluginAction, ProgramChangesCanBeUndone) {
    Load(path);
    history.UpdateCurrentState();
    CGuest& guest = *library.record.last;
    Move(guest, 1, 0.75F);
    guest.params[0] = 0.25F; // not an edit by the user, so no undo step contains it
    Choose({"Presets", "Program 1"});
    history.Undo();
    EXPECT_EQ(guest.program, 0);
    // The state is taken from the plug-in just before the program changes, so undo also restores
    // the 0.25 that no step had recorded.
    EXPECT_EQ(guest.params, (std::vector<float>{0.25F, 0.75F, 0.3F}));
    history.Redo();
    EXPECT_EQ(guest.program, 1);
    // Program 1 sets each parameter to 0.5, which replaces both changed values.
    EXPECT_EQ(guest.params, (std::vector<float>{0.5F, 0.5F, 0.5F}));

    Choose({"Track"}); // switches off "Track Undo"
    Choose({"Presets", "Program 0"});
    history.Undo();
    // The change from program 1 to 0 was not recorded. Otherwise undo would bring back program 1
    // here.
    EXPECT_EQ(guest.program, 0);
}

TEST_F(LoadPluginAction, ProgramChangesUpdateMappedControls) {
    Load(path);
    Choose({"Params", "Gain"});
    // Sets the mapped parameter to 0.7 through the knob. This is the value that undo must bring
    // back.
    Get<ICaptureParam>("knob0").SetValue(7);
    Choose({"Presets", "Program 1"});
    // The program sets the parameter to 0.5, and the knob follows although no gesture was
    // reported.
    EXPECT_EQ(GetNumber("knob0"), 5);
    history.Undo();
    // The knob gets its value through calls that run later, so the test has to wait before it
    // reads it.
    Wait();
    EXPECT_EQ(GetNumber("knob0"), 7);
    history.Redo();
    Wait();
    EXPECT_EQ(GetNumber("knob0"), 5);
}

TEST_F(LoadPluginAction, SurvivesWhenTheSkinIsDestroyedWhileItsMenuIsOpen) {
    Load(path);
    // Runs while the menu waits for input. The action continues after its skin has been destroyed,
    // so it must not use the skin's objects when the menu returns.
    Then([this] { skin.Destroy(); });
    Get<DataModel::Objects::IConstAction>("load").Execute();
    Wait();
    EXPECT_FALSE(skin.IsCreated());
}

} // namespace Ardel::Audio::PluginHost
