// Loading, saving and undoing presets with the editor's menus and buttons.
#include "platform/streaming/FilterPresets.h"
#include "tests/host/EditorStage.h"

using namespace Host;

namespace {

class EditorPresets : public EditorStage {
protected:
    // HOME is read at each call. SaveAndLoadStartInTheUsersFolder deletes this folder with all it
    // contains, so HOME must name a folder made for the tests.
    static std::filesystem::path GetDocumentsFolder() {
        return std::filesystem::path(std::getenv("HOME")) / "Documents";
    }
    static std::filesystem::path GetPresetsFolder() {
        return GetDocumentsFolder() / "Quillon Audio/Chorus/Stereo/Presets";
    }
};

} // namespace

TEST_F(EditorPresets, UndoRestoresKnobsPresetsAndTheModifiedMark) {
    Open();
    AutomationClient automation(plugin->effect.Get());
    // Discards the edits made so far, so that the first one taken below is the knob's Begin.
    automation.TakeEdits();
    const auto atFirst = TakePicture();
    Click(Knob, -10);
    const double turned = GetInput(4);
    EXPECT_GT(turned, 21);
    EXPECT_LT(turned, 30);
    const auto edits = automation.TakeEdits();
    // Begin, at least one change, and End. front() and back() below need a list that is not empty,
    // hence ASSERT.
    ASSERT_GE(edits.size(), 3u);
    EXPECT_EQ(edits.front().kind, ParamEdit::Begin);
    EXPECT_EQ(edits.back().kind, ParamEdit::End);
    EXPECT_EQ(GetShownFrame(Mark), 1);
    const auto withKnob = TakePicture();

    Click(Next);
    EXPECT_TRUE(Becomes([&] { return GetShownFrame(Knob) == 10; }));
    EXPECT_EQ(GetInput(4), 30);
    EXPECT_EQ(GetShownFrame(Mark), 0);
    const auto withPreset = TakePicture();
    // If these pictures were equal, the comparisons after Undo and Redo would prove nothing.
    EXPECT_NE(withPreset.pixels, withKnob.pixels);

    const auto looks = [&](const platform::headless::Picture& picture) {
        return Becomes([&] { return TakePicture().pixels == picture.pixels; });
    };
    // Input 4 has gone from 20 to `turned` and then to 30. Each Undo goes back one step and each
    // Redo forward one, and the whole picture must follow, including the mark.
    Click(Undo);
    EXPECT_TRUE(looks(withKnob));
    EXPECT_EQ(GetInput(4), turned);
    Click(Undo);
    EXPECT_TRUE(looks(atFirst));
    EXPECT_EQ(GetInput(4), 20);
    Click(Redo);
    EXPECT_TRUE(looks(withKnob));
    EXPECT_EQ(GetInput(4), turned);
    Click(Redo);
    EXPECT_TRUE(looks(withPreset));
    EXPECT_EQ(GetInput(4), 30);
}

// While a menu or a dialog is open, the host's automation moves Depth. Undo reverts only the user's command.
TEST_F(EditorPresets, UndoingACommandDoesNotRevertAutomation) {
    Open();
    double depth = GetInput(5);
    const auto queueAutomation = [&] {
        // ++depth changes the outer variable at once, and the step carries a copy of it. So
        // `depth` is what the test expects later: if it starts at d, the first call sets d + 1 and
        // the second d + 2.
        platform::headless::Then(
            [this, value = ++depth] { GetConnections().inputParams->Get(5).SetValue(value); });
    };
    QueueClick(Presets);
    Type("Factory");
    queueAutomation();
    Type("Long");
    Settle();
    EXPECT_EQ(GetInput(4), 30);
    // The preset sets Depth to 50, over the automated value. Undo must bring back the value from
    // just before the preset was loaded, not the one from when the menu was opened, which is 1
    // less.
    EXPECT_EQ(GetInput(5), 50);
    Click(Undo);
    EXPECT_EQ(GetInput(4), 20);
    EXPECT_EQ(GetInput(5), depth);

    Choose(Menu, "Set Preset");
    queueAutomation();
    Type(SkinPath("other.xml"));
    Settle();
    EXPECT_EQ(GetBackgroundColor(), yellow);
    Click(Undo);
    EXPECT_TRUE(Becomes([&] { return GetBackgroundColor() == white; }));
    EXPECT_EQ(GetInput(5), depth);
}

TEST_F(EditorPresets, PresetsAreSavedLoadedAndCopied) {
    Open();
    Click(Knob, -10);
    const double turned = GetInput(4);
    Choose(Presets, "Save As...");
    Type(folder.At("mine"));
    Settle();
    // The knob was turned, but the file must already describe an unmodified preset, or it would
    // count as changed as soon as it is loaded.
    EXPECT_NE(folder.Read("mine.preset").find("changedSincePresetLoaded=\"0\""), std::string::npos);
    EXPECT_EQ(GetShownFrame(Mark), 0);
    Choose(Presets, "Copy");
    Settle();
    // Moves input 4 away from `turned`, so that Paste has something to restore. The same goes for
    // the Next before "Load".
    Click(Next);
    EXPECT_EQ(GetInput(4), 30);
    Choose(Presets, "Paste");
    Settle();
    EXPECT_EQ(GetInput(4), turned);
    Click(Next);
    Choose(Presets, "Load");
    Type(folder.At("mine"));
    Settle();
    EXPECT_EQ(GetInput(4), turned);

    Click(Knob, 10);
    Choose(Presets, "Save As...");
    // A path below the plug-in's own file, which is not a folder, so saving must fail. Return
    // closes the error message, and Escape the dialog that asked for the name.
    Type(folder.At("ChorusStereo.so/other"));
    Answer(VK_RETURN);
    platform::headless::TypeKey(VK_ESCAPE);
    Settle();
    EXPECT_EQ(GetShownFrame(Mark), 1) << "it was not saved";
    // The preset must not have taken the name "other" either.
    EXPECT_NE(Save().find("progName=\"mine\""), std::string::npos);
}

TEST_F(EditorPresets, SaveAndLoadStartInTheUsersFolder) {
    Open();
    Click(Knob, -10);
    const double turned = GetInput(4);
    std::filesystem::remove_all(GetDocumentsFolder()); // as if it could not be created until now
    Choose(Presets, "Save As...");
    Type("mine");
    Settle();
    // Saving has to create the missing folders as well.
    EXPECT_TRUE(std::filesystem::exists(GetPresetsFolder() / "mine.preset"));
    Click(Next);
    Choose(Presets, "Load");
    platform::headless::Then([] { EXPECT_EQ(GetText(GetFocus()), ""); });
    Type("mine");
    Settle();
    EXPECT_EQ(GetInput(4), turned);
}

TEST_F(EditorPresets, NewEffectsStartWithTheUsersDefault) {
    Open();
    Click(Knob, -10);
    // The value is copied before the temporary client is destroyed at the end of the statement.
    const MP_DATA turned = *AutomationClient(plugin->effect.Get()).Get(BuiltPlugin::Delay);
    Choose(Presets, "Save As Default");
    Settle();
    const auto effect = plugin->library->CreateEffect(plugin->classId);
    const AutomationClient automation(effect.Get());
    EXPECT_EQ(automation.Get(BuiltPlugin::Delay), turned);
    MP_PARAMINFO info;
    ASSERT_EQ(automation.info->GetParamInfo(BuiltPlugin::Delay, &info), S_OK);
    EXPECT_EQ(info.mpdNeutralValue, turned) << "the host resets the parameter to this value";
}

TEST_F(EditorPresets, SaveAsDefaultAsksBeforeItReplacesAPreset) {
    // Returns an empty string if the file does not exist, so the first check also shows that a
    // file was written.
    const auto read = [] {
        std::ifstream file(GetPresetsFolder() / "Default.preset");
        return std::string(std::istreambuf_iterator<char>(file), {});
    };
    Open();
    Choose(Presets, "Save As Default"); // there is nothing to replace
    Settle();
    const std::string first = read();
    EXPECT_NE(first, "");
    Click(Knob, -10);
    for (const int key : {VK_ESCAPE, VK_RETURN}) { // Return presses "Cancel"
        Choose(Presets, "Save As Default");
        Answer(key);
        Settle();
        EXPECT_EQ(TakeDialogTitles(), Texts{"Save As Default"});
        EXPECT_EQ(read(), first);
        EXPECT_EQ(GetShownFrame(Mark), 1);
    }
    Choose(Presets, "Save As Default");
    // "Cancel" has the focus at first; Tab moves on to the button that replaces the preset.
    platform::headless::TypeKey(VK_TAB);
    platform::headless::TypeKey(VK_RETURN);
    Settle();
    EXPECT_NE(read(), first);
    EXPECT_EQ(GetShownFrame(Mark), 0);
}

TEST_F(EditorPresets, ResetDefaultAsksBeforeItDeletesAPreset) {
    const std::filesystem::path preset = GetPresetsFolder() / "Default.preset";
    Open();
    Choose(Presets, "Reset Default"); // disabled, because there is nothing to delete
    // The question would be on the screen by now if the item had reacted.
    platform::headless::Then([] { EXPECT_EQ(FindModalDialog(), nullptr); });
    platform::headless::TypeKey(VK_ESCAPE); // closes the menu
    Settle();
    Choose(Presets, "Save As Default");
    Settle();
    for (const int key : {VK_ESCAPE, VK_RETURN}) { // Return presses "Cancel"
        Choose(Presets, "Reset Default");
        Answer(key);
        Settle();
        EXPECT_EQ(TakeDialogTitles(), Texts{"Reset Default"});
        EXPECT_TRUE(std::filesystem::exists(preset));
    }
    Choose(Presets, "Reset Default");
    platform::headless::TypeKey(VK_TAB);
    platform::headless::TypeKey(VK_RETURN);
    Settle();
    EXPECT_FALSE(std::filesystem::exists(preset));

    // The host closes the editor while the question is open.
    Choose(Presets, "Save As Default");
    Settle();
    Choose(Presets, "Reset Default");
    // Runs while the question is open and destroys the editor beneath it. That must count as a
    // refusal, so the file stays.
    platform::headless::Then([this] { editor.reset(); });
    Settle();
    EXPECT_TRUE(std::filesystem::exists(preset));
}

// A backslash in a preset's name must not be taken for a separator. "Bell.PRESET" comes from a system that
// ignores the case of file names.
TEST_F(EditorPresets, SavingAPresetAgainReplacesItsFile) {
    const Texts names = {"AC\\DC.preset", "Bell.PRESET"};
    // "Bell.PRESET" gives "Bell", which is the title both in the file and in the menu.
    const auto getTitle = [](const std::string& name) { return name.substr(0, name.find('.')); };
    std::filesystem::create_directories(GetPresetsFolder());
    for (const std::string& name : names)
        std::ofstream(GetPresetsFolder() / name) << "<Preset version=\"4\" progName=\"" << getTitle(name)
                                                 << "\"><inputParams count=\"9\" p4=\"30\"/></Preset>";
    Open();
    for (const std::string& name : names) {
        Choose(Presets, getTitle(name));
        Settle();
        EXPECT_EQ(GetInput(4), 30);
        // Changes the preset, so that the mark tells afterwards whether saving worked.
        Click(Knob, 10);
        Choose(Presets, "Save As...");
        platform::headless::TypeKey(VK_RETURN); // accepts the suggested name
        platform::headless::TypeKey(VK_TAB);
        platform::headless::TypeKey(VK_RETURN); // presses "Replace"
        Settle();
        EXPECT_EQ(GetShownFrame(Mark), 0);
    }
    Texts files;
    for (const auto& entry : std::filesystem::directory_iterator(GetPresetsFolder()))
        files.push_back(entry.path().filename());
    std::sort(files.begin(), files.end());
    // Exactly the two old names may remain. A second file "Bell.preset" or a folder "AC" would
    // lengthen the list. Sorting is needed because a directory is read in no fixed order.
    EXPECT_EQ(files, names);
}

// The factory skin has too little space for these names, so only its tooltip can tell them apart.
TEST_F(EditorPresets, TooltipShowsTheWholeName) {
    const std::filesystem::path skins =
        std::filesystem::path(CHORUSSTEREO_FILE).parent_path() / "ChorusStereo data/Skins";
    std::filesystem::copy(skins, folder.At("ChorusStereo data/Skins"),
                          std::filesystem::copy_options::recursive |
                              std::filesystem::copy_options::overwrite_existing);
    for (const std::string name : {"Wide and slow shimmering echo", "Wide and slow shimmering ensemble"})
        folder.Write("ChorusStereo data/Presets/" + name + ".preset",
                     "<Preset version=\"4\" progName=\"" + name + "\"/>");
    Open();
    const auto showPreset = [&](int index) {
        EXPECT_EQ(ComPtr<IStaticFilterPreset>::From(plugin->effect.Get())->LoadPreset(index), S_OK);
        Settle();
        return platform::headless::Screenshot().pixels;
    };
    constexpr int echo = 2, ensemble = 3;
    // Both names are cut off before they differ, so the screens are equal. Only this makes a later
    // difference evidence of the tooltip's text.
    EXPECT_TRUE(showPreset(echo) == showPreset(ensemble));
    MoveTo(GetGUI().GetWindowHandle(), 380, 27);
    Settle();
    // Lets the time pass that the mouse must rest before the tooltip appears.
    platform::headless::AdvanceClock(1000);
    const auto tipOfEcho = showPreset(echo);
    EXPECT_FALSE(tipOfEcho == showPreset(ensemble)) << "the tooltip must change while it is visible";
}

TEST_F(EditorPresets, ReportsPresetsThatItCannotRead) {
    // The tag is never closed, so the file is not valid XML.
    folder.Write("ChorusStereo data/Presets/Bad.preset", "<Preset");
    Open();
    Click(Knob, -10);
    const std::string turned = Save();
    const auto expectError = [&] {
        Answer(VK_RETURN);
        Settle();
        EXPECT_EQ(TakeDialogTitles(), Texts{"Load Preset Error"});
        // Compares the whole state: a preset that fails to load must leave no trace, neither in
        // the inputs nor in the preset's name.
        EXPECT_EQ(Save(), turned);
    };
    Choose(Presets, "Factory");
    Type("Bad");
    expectError();
    Choose(Presets, "Load");
    Type(folder.At("ChorusStereo data/Presets/Bad"));
    expectError();
    Click(Next);
    EXPECT_EQ(GetInput(4), 30) << "Next must skip the broken preset";
}
