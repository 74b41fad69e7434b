// Which skin the editor shows, and when.
#include "tests/host/EditorStage.h"

#include <future>

using namespace Host;
using namespace std::chrono_literals;
namespace fs = std::filesystem;

namespace {

class EditorSkins : public EditorStage {
protected:
    // Returns the stored value of the parameter "own". `skin` is "skin" for the skin that is shown, or
    // "keptSkin" for one that can't be loaded.
    std::string GetOwn(const std::string& skin) const {
        const std::string state = SaveGUI(), name = "name=\"own\" value=\"";
        const size_t begin = state.find("<" + skin), end = state.find("</" + skin, begin);
        const size_t value = state.find(name, begin);
        return value < end ? state.substr(value + name.size(), 1) : "none";
    }
    void SetGlobalSkin(const char* name) {
        GetConnections().globalSettings->SetSkinFile(SkinPath(name).c_str());
        GetConnections().globalSettings->Save();
    }
    void CreateSkinFolder(const std::string& name) const {
        fs::create_directory(SkinPath(name));
        for (const char* const picture : {"/knob.png", "/mark.png"})
            fs::copy(SkinPath(picture), SkinPath(name + picture));
    }
    void CancelDialogs(int count) {
        for (int i = 0; i < count; ++i)
            Answer(VK_ESCAPE);
    }
    void StartAgain(const std::string& song) {
        editor.reset();
        plugin.reset();
        Load();
        EXPECT_EQ(plugin->Load(*plugin->effect, song), S_OK);
    }
};

} // namespace

TEST_F(EditorSkins, TheSkinOfThePresetIsSaved) {
    Open();
    std::string state = SaveGUI();
    for (const char* const part :
         {"version=\"1\"", "useDefault=\"1\"", "changedSincePresetLoaded=\"0\"", "<skin"})
        EXPECT_NE(state.find(part), state.npos) << part << " in " << state;
    EXPECT_EQ(state.find("skinFile"), state.npos);

    Choose(Menu, "Set Preset");
    Type(SkinPath("other.xml"));
    Settle();
    EXPECT_EQ(GetBackgroundColor(), yellow);
    state = SaveGUI();
    EXPECT_NE(state.find("useDefault=\"0\""), state.npos);
    EXPECT_NE(state.find("skinFile=\"Skins\\other.xml\""), state.npos) << state;
    EXPECT_NE(state.find("changedSincePresetLoaded=\"1\""), state.npos);

    // Opens the song on another computer, where the plug-in is in another folder.
    const std::string project = Save();
    editor.reset();
    plugin.reset();
    const CTestFolder elsewhere;
    fs::copy(folder.path, elsewhere.path, fs::copy_options::recursive);
    fs::remove_all(folder.path / "ChorusStereo data");
    plugin.emplace(elsewhere.At("ChorusStereo.so"));
    EXPECT_EQ(plugin->Load(*plugin->effect, project), S_OK);
    Open();
    EXPECT_EQ(GetBackgroundColor(), yellow);
    // A right click on the background opens the menu, even in skins without a menu button.
    MoveTo(GetGUI().GetWindowHandle(), SkinSize.cx - 2, SkinSize.cy - 2);
    platform::headless::PressButton(platform::headless::Button::Right);
    platform::headless::ReleaseButton(platform::headless::Button::Right);
    Type("Use Global");
    Settle();
    EXPECT_EQ(GetBackgroundColor(), white);
    EXPECT_NE(SaveGUI().find("useDefault=\"1\""), std::string::npos);
    editor.reset();
    plugin.reset();
}

TEST_F(EditorSkins, FallsBackFromOneSkinToTheNext) {
    Load();
    const std::string good = Save();
    const std::string broken =
        folder.Write("ChorusStereo data/Skins/broken.xml", "<SKIN><MENU_ITEM/></SKIN>");
    EXPECT_EQ(LoadChanged(good, "useDefault=\"1\"", "useDefault=\"0\" skinFile=\"Skins\\missing.xml\""),
              S_OK);
    const auto answerAll = [&](int count) {
        for (int i = 0; i < count; ++i)
            Answer(VK_ESCAPE);
    };
    answerAll(10);
    Open();
    EXPECT_EQ(GetBackgroundColor(), white);
    EXPECT_NE(SaveGUI().find("skinFile=\"Skins\\missing.xml\""), std::string::npos)
        << "the missing skin may be restored later";
    Texts texts = TakeDialogTitles();
    texts.erase(std::remove(texts.begin(), texts.end(), "Test"), texts.end());
    EXPECT_EQ(texts, (Texts{"Skin Parsing Error", "Error", "Choose skin for current preset", "Information"}));
    editor.reset();

    Open();
    EXPECT_EQ(GetBackgroundColor(), white);
    EXPECT_EQ(TakeDialogTitles(), Texts{}) << "the user is asked only once";
    fs::copy(SkinPath("other.xml"), SkinPath("missing.xml"));
    editor.reset();
    Open();
    EXPECT_EQ(GetBackgroundColor(), yellow);
    editor.reset();

    // If the global skin can't be loaded, the skin that came with the plug-in replaces it.
    GetConnections().globalSettings->SetSkinFile(broken.c_str());
    EXPECT_EQ(plugin->Load(*plugin->effect, good), S_OK);
    answerAll(10);
    Open();
    EXPECT_EQ(GetBackgroundColor(), white);
    EXPECT_EQ(GetConnections().globalSettings->GetSkinFile(), SkinPath("default.xml").c_str());
    texts = TakeDialogTitles();
    EXPECT_EQ(std::count(texts.begin(), texts.end(), "Choose global skin"), 1);
    Click(Knob, -10);
    Click(Undo);
    EXPECT_EQ(GetBackgroundColor(), white);
    EXPECT_EQ(TakeDialogTitles(), Texts{});
    editor.reset();

    // If no skin can be loaded, the editor still opens, and its state can be saved.
    folder.Write("ChorusStereo data/Skins/default.xml", "<SKIN");
    answerAll(12);
    Open();
    SaveGUI();
    editor.reset();

    // The user chooses another skin in the file dialog.
    answerAll(2);
    Type(SkinPath("other.xml"));
    Open();
    EXPECT_EQ(GetBackgroundColor(), yellow);
    EXPECT_EQ(GetConnections().globalSettings->GetSkinFile(), SkinPath("other.xml").c_str());
}

// The user puts the missing files back while the editor asks for another skin, and then chooses the same skin
// again.
TEST_F(EditorSkins, KeepTheirValuesWhenTheirFilesArePutBack) {
    Open();
    Click(Own);
    const std::string song = Save();
    editor.reset();
    const std::string included = "<INCLUDE file=\"part.xml\"/></SKIN>";
    folder.Write("ChorusStereo data/Skins/other.xml",
                 Replace(folder.Read("ChorusStereo data/Skins/other.xml"), "</SKIN>", included));
    const std::string skin = folder.Read("ChorusStereo data/Skins/other.xml");
    fs::remove(SkinPath("other.xml"));
    EXPECT_EQ(LoadChanged(song, "useDefault=\"1\"", "useDefault=\"0\" skinFile=\"Skins\\other.xml\""), S_OK);
    for (const auto& [name, content] :
         {std::pair("other.xml", skin), std::pair("part.xml", std::string("<ROW/>"))}) {
        Answer(VK_ESCAPE); // "Skin Parsing Error"
        Answer(VK_ESCAPE); // "Error"
        // clang before version 16 can't capture structured bindings directly
        platform::headless::Then([this, name = name, content = content] {
            folder.Write(std::string("ChorusStereo data/Skins/") + name, content);
        });
        Type(SkinPath("other.xml"));
    }
    Open();
    EXPECT_EQ(GetBackgroundColor(), yellow);
    EXPECT_NE(SaveGUI().find("name=\"own\" value=\"1\""), std::string::npos) << SaveGUI();
    EXPECT_EQ(TakeDialogTitles(), (Texts{"Skin Parsing Error", "Error", "Skin Parsing Error", "Error"}));
}

// Both skins have a parameter "own". If the new skin started with the value from the previous skin instead of
// the song's, its link from "own" would change the sound and report a wrong edit to the host.
TEST_F(EditorSkins, StartWithTheValuesOfTheirSong) {
    const std::string skin = "ChorusStereo data/Skins/other.xml", choice = "useDefault=\"1\"",
                      chosen = "useDefault=\"0\" skinFile=\"Skins\\other.xml\"";
    folder.Write(skin,
                 Replace(folder.Read(skin), "</SKIN>", R"(<PARAM_LINK from="own" to="dsp.input4"/></SKIN>)"));
    Open();
    Click(Own);
    const std::string first = Save();
    const std::string second = Replace(Replace(first, "name=\"own\" value=\"1\"", "name=\"own\" value=\"7\""),
                                       "p4=\"20\"", "p4=\"7\"");
    AutomationClient automation(plugin->effect.Get());
    EXPECT_EQ(LoadChanged(second, choice, chosen), S_OK);
    Settle();
    EXPECT_EQ(GetBackgroundColor(), yellow);
    EXPECT_EQ(GetInput(4), 7);
    for (const ParamEdit& edit : automation.TakeEdits())
        if (edit.index == 4 && edit.kind == ParamEdit::Change) {
            EXPECT_FLOAT_EQ(edit.value, 7 / 30.0f);
        }
}

// Text that is being typed is applied when the skin is unloaded. If the reason is that another song has been
// loaded, the text must not change that song.
TEST_F(EditorSkins, ApplyTypedTextButNotToTheNextSong) {
    folder.Write("ChorusStereo data/Skins/default.xml", R"(<SKIN width="300" height="40"
        internal_v_align="top"><STRING id="name" default="none" persistent="true"/><ROW h_align="left">
        <PARAM_TEXT_EDIT_BOX param_id="dsp.input4" width="60" height="20"/>
        <PARAM_TEXT_CONTROL param_id="dsp.input4" width="60" height="20"/>
        <TEXT_FIELD string_id="name" width="60" height="20"/></ROW></SKIN>)");
    Open();
    const std::string song = Save();
    const auto type = [this](int cell) {
        Click(static_cast<Cell>(cell));
        platform::headless::TypeText("1");
        platform::headless::RunUntilIdle();
    };
    const struct {
        const char* element;
        int cell;
    } places[] = {{"PARAM_TEXT_EDIT_BOX", 0}, {"PARAM_TEXT_CONTROL", 4}, {"TEXT_FIELD", 7}};
    for (const auto& place : places) {
        SCOPED_TRACE(place.element);
        EXPECT_EQ(plugin->Load(*plugin->effect, song), S_OK);
        Open();
        type(place.cell);
        editor.reset();
        const bool isNameTyped = SaveGUI().find("name=\"name\" value=\"1\"") != std::string::npos;
        EXPECT_TRUE(isNameTyped || GetInput(4) != 20);

        EXPECT_EQ(plugin->Load(*plugin->effect, song), S_OK);
        Open();
        type(place.cell);
        EXPECT_EQ(LoadChanged(song, "useDefault=\"1\"", "useDefault=\"0\" skinFile=\"Skins\\other.xml\""),
                  S_OK);
        Settle();
        EXPECT_EQ(GetBackgroundColor(), yellow);
        EXPECT_EQ(GetInput(4), 20);
        EXPECT_NE(SaveGUI().find("changedSincePresetLoaded=\"0\""), std::string::npos);
        editor.reset();
    }
}

// The skin of a song is missing, and the user doesn't choose another one. Later, the file is back.
TEST_F(EditorSkins, ReturnWithTheValuesOfTheirSong) {
    Open();
    const std::string song = Replace(Save(), "name=\"own\" value=\"0\"", "name=\"own\" value=\"7\"");
    const auto load = [&] {
        const std::string chosen = "useDefault=\"0\" skinFile=\"Skins\\other.xml\"";
        EXPECT_EQ(LoadChanged(song, "useDefault=\"1\"", chosen), S_OK);
        Settle();
    };
    // The global skin doesn't know the value.
    const std::string global = folder.Write("ChorusStereo data/Skins/plain.xml",
                                            R"(<SKIN width="300" height="40" background_color="#0000FF"/>)");
    GetConnections().globalSettings->SetSkinFile(global.c_str());
    fs::rename(SkinPath("other.xml"), SkinPath("aside.xml"));
    for (int i = 0; i < 4; ++i)
        Answer(VK_ESCAPE);
    load();
    EXPECT_EQ(GetBackgroundColor(), 0x0000FF);
    fs::rename(SkinPath("aside.xml"), SkinPath("other.xml"));
    load();
    EXPECT_EQ(GetBackgroundColor(), yellow);
    EXPECT_NE(SaveGUI().find("name=\"own\" value=\"7\""), std::string::npos) << SaveGUI();
}

// The user works with a substitute, because the song's skin is missing or contains an error. The substitute
// has a value with the same name, and sets the delay with it.
TEST_F(EditorSkins, KeepTheirValuesWhileASubstituteIsShown) {
    const std::string skin = folder.Read("ChorusStereo data/Skins/other.xml");
    folder.Write("ChorusStereo data/Skins/default.xml",
                 Replace(folder.Read("ChorusStereo data/Skins/default.xml"), "</SKIN>",
                         R"(<PARAM_LINK from="own" to="dsp.input4"/></SKIN>)"));
    Open();
    Choose(Menu, "Set Preset");
    Type(SkinPath("other.xml"));
    Click(Own);
    std::string song = Replace(Save(), "name=\"own\" value=\"1\"", "name=\"own\" value=\"7\"");
    for (const std::string problem : {"missing", "broken"}) {
        SCOPED_TRACE(problem);
        const bool isMissing = problem == "missing";
        if (isMissing)
            fs::remove(SkinPath("other.xml"));
        else
            folder.Write("ChorusStereo data/Skins/other.xml", "<SKIN");
        StartAgain(song);
        CancelDialogs(4);
        Open();
        EXPECT_EQ(GetBackgroundColor(), white);
        EXPECT_EQ(GetInput(4), 7);
        EXPECT_EQ(plugin->Load(*plugin->effect, song), S_OK); // for example with the host's own Undo
        Settle();
        Click(Own);
        const double edited = GetInput(4);
        EXPECT_NE(edited, 7);
        Click(Knob, -10);
        const double turned = GetInput(4);
        EXPECT_NE(turned, edited);
        Click(Undo);
        EXPECT_EQ(GetInput(4), edited);
        Click(Undo);
        EXPECT_EQ(GetInput(4), 7);
        Click(Redo);
        EXPECT_EQ(GetInput(4), edited);
        Choose(Presets, "Save As...");
        Type(folder.At(problem));
        Settle();
        Click(Next);
        EXPECT_EQ(GetOwn("keptSkin"), "none") << "this preset resets all skins";
        Click(Undo);
        EXPECT_EQ(GetOwn("keptSkin"), "7");
        Click(Next);
        Choose(Presets, "Load");
        Type(folder.At(problem));
        Settle();
        EXPECT_EQ(GetOwn("keptSkin"), "7");
        EXPECT_EQ(GetInput(4), edited);

        // Neither closing the editor nor loading the song changes the sound.
        editor.reset();
        EXPECT_EQ(GetOwn("keptSkin"), "7");
        CancelDialogs(isMissing ? 0 : 4);
        Open();
        EXPECT_EQ(GetInput(4), edited);
        song = Save();
        StartAgain(song);
        CancelDialogs(4);
        Open();
        EXPECT_EQ(GetInput(4), edited);
        EXPECT_EQ(GetOwn("keptSkin"), "7");

        Choose(Menu, "Use Global");
        Settle();
        EXPECT_EQ(GetInput(4), edited);
        QueueClick(Undo);
        CancelDialogs(isMissing ? 0 : 4);
        Settle();
        EXPECT_EQ(GetInput(4), edited);
        EXPECT_EQ(GetOwn("keptSkin"), "7");

        folder.Write("ChorusStereo data/Skins/other.xml", skin);
        editor.reset();
        Open();
        EXPECT_EQ(GetBackgroundColor(), yellow);
        EXPECT_EQ(GetOwn("skin"), "7");
        EXPECT_EQ(GetOwn("keptSkin"), "none");
        song = Save();
    }

    // The user has moved the file, and finds it only after working with the substitute.
    CreateSkinFolder("moved");
    fs::rename(SkinPath("other.xml"), SkinPath("moved/other.xml"));
    StartAgain(song);
    CancelDialogs(4);
    Open();
    Click(Own);
    Choose(Menu, "Set Preset");
    Type(SkinPath("default.xml"));
    Settle();
    EXPECT_EQ(GetOwn("skin"), "8") << "this skin was already shown";
    Click(Undo);
    Choose(Menu, "Set Preset");
    Type(SkinPath("moved/other.xml"));
    Settle();
    EXPECT_EQ(GetBackgroundColor(), yellow);
    EXPECT_EQ(GetOwn("skin"), "7");
}

// The skin is back, but the user had already chosen another one.
TEST_F(EditorSkins, KeepNoValuesOnceTheUserHasChosenASkin) {
    Open();
    const auto chooseOther = [this] {
        Choose(Menu, "Set Preset");
        Type(SkinPath("other.xml"));
        Settle();
        EXPECT_EQ(GetBackgroundColor(), yellow);
    };
    chooseOther();
    Click(Own);
    fs::rename(SkinPath("other.xml"), SkinPath("aside.xml"));
    editor.reset();
    CancelDialogs(4);
    Open();
    EXPECT_EQ(GetOwn("keptSkin"), "1");
    Choose(Menu, "Use Global");
    Settle();
    EXPECT_EQ(GetOwn("keptSkin"), "none");
    Click(Undo);
    EXPECT_EQ(GetOwn("keptSkin"), "1");
    Click(Redo);
    EXPECT_EQ(GetOwn("keptSkin"), "none");
    Click(Own);
    fs::rename(SkinPath("aside.xml"), SkinPath("other.xml"));
    chooseOther();
    EXPECT_EQ(GetOwn("skin"), "2");
    Click(Own);
    editor.reset();
    Open();
    EXPECT_EQ(GetOwn("skin"), "3");
    StartAgain(Save());
    Open();
    EXPECT_EQ(GetOwn("skin"), "3");
}

TEST_F(EditorSkins, DoNotGetBackWhatWasUndoneWhileTheyWereMissing) {
    Open();
    Choose(Menu, "Set Preset");
    Type(SkinPath("other.xml"));
    Settle();
    Click(Own);
    Click(Own);
    fs::rename(SkinPath("other.xml"), SkinPath("aside.xml"));
    editor.reset();
    CancelDialogs(4);
    Open();
    EXPECT_EQ(GetOwn("skin"), "2");
    Click(Undo);
    EXPECT_EQ(GetOwn("skin"), "1");
    fs::rename(SkinPath("aside.xml"), SkinPath("other.xml"));
    editor.reset();
    Open();
    EXPECT_EQ(GetBackgroundColor(), yellow);
    EXPECT_EQ(GetOwn("skin"), "1");
}

// Many skins begin as a copy of the factory default in another folder, and keep its name.
TEST_F(EditorSkins, AreNotTakenForOthersWithTheSameName) {
    CreateSkinFolder("mine");
    CreateSkinFolder("yours");
    fs::copy(SkinPath("default.xml"), SkinPath("yours/skin.xml"));
    for (const auto& [mine, global] :
         {std::pair("mine/default.xml", "default.xml"), std::pair("mine/skin.xml", "yours/skin.xml")}) {
        SCOPED_TRACE(mine);
        fs::copy(SkinPath("other.xml"), SkinPath(mine));
        Load();
        SetGlobalSkin(global);
        Open();
        Choose(Menu, "Set Preset");
        Type(SkinPath(mine));
        Click(Own);
        fs::remove(SkinPath(mine));
        for (int i = 0; i < 2; ++i) {
            StartAgain(Save());
            CancelDialogs(4);
            Open();
            EXPECT_EQ(GetBackgroundColor(), white);
            EXPECT_EQ(GetOwn("keptSkin"), "1");
            if (i == 0) Click(Own);
            EXPECT_EQ(GetOwn("skin"), "2");
        }
        Choose(Menu, "Use Global");
        Settle();
        EXPECT_EQ(GetOwn("skin"), "2");
        editor.reset();
        plugin.reset();
    }

    // The song was saved while the global skin was missing, and is opened on another computer.
    fs::copy(SkinPath("other.xml"), SkinPath("mine/default.xml"));
    Load();
    SetGlobalSkin("mine/default.xml");
    Open();
    Click(Own);
    fs::remove(SkinPath("mine/default.xml"));
    editor.reset();
    CancelDialogs(3);
    Open();
    Click(Own);
    const std::string song = Save();
    SetGlobalSkin("default.xml");
    StartAgain(song);
    Open();
    EXPECT_EQ(GetOwn("skin"), "2");
    EXPECT_EQ(GetOwn("keptSkin"), "1");
}

// Two presets have different skins, and both files are missing.
TEST_F(EditorSkins, AreAskedForOnlyOnce) {
    Open();
    const std::string song = Save();
    const auto load = [&](const std::string& skin) {
        const std::string chosen = "useDefault=\"0\" skinFile=\"Skins\\" + skin + "\"";
        EXPECT_EQ(LoadChanged(song, "useDefault=\"1\"", chosen), S_OK);
        Settle();
    };
    const Texts questions = {"Skin Parsing Error", "Error", "Choose skin for current preset", "Information"};
    for (const char* const missing : {"first.xml", "second.xml"}) {
        CancelDialogs(4);
        load(missing);
        EXPECT_EQ(TakeDialogTitles(), questions);
    }
    for (const char* const missing : {"first.xml", "second.xml", "first.xml"}) {
        load(missing);
        EXPECT_EQ(GetBackgroundColor(), white);
    }
    // The user has moved the skin of the third preset.
    CreateSkinFolder("moved");
    fs::copy(SkinPath("other.xml"), SkinPath("moved/third.xml"));
    CancelDialogs(2);
    Type(SkinPath("moved/third.xml"));
    load("third.xml");
    for (const auto& [missing, color] : {std::pair("second.xml", white), std::pair("third.xml", yellow)}) {
        load(missing);
        EXPECT_EQ(GetBackgroundColor(), color);
    }
    // For one preset, the user chooses a different skin. Other presets with the missing one don't lose it.
    CancelDialogs(2);
    Type(SkinPath("other.xml"));
    for (const auto color : {yellow, white}) {
        load("fourth.xml");
        EXPECT_EQ(GetBackgroundColor(), color);
    }
    // The factory default has the same name as the missing skin, but it is a different one.
    for (int i = 0; i < 2; ++i) {
        if (i == 0) {
            CancelDialogs(2);
            Type(SkinPath("default.xml"));
        }
        load("mine\\default.xml");
    }
    EXPECT_NE(Save().find("Skins\\mine"), std::string::npos);
    fs::copy(SkinPath("other.xml"), SkinPath("first.xml"));
    load("first.xml");
    EXPECT_EQ(GetBackgroundColor(), yellow);
}

// The global skin was missing once. In another instance, the user then chose a third skin, and later the
// first one.
TEST_F(EditorSkins, KeepNoValuesOnceAnotherGlobalSkinIsShown) {
    fs::copy(SkinPath("other.xml"), SkinPath("third.xml"));
    Load();
    SetGlobalSkin("other.xml");
    Open();
    Click(Own);
    fs::rename(SkinPath("other.xml"), SkinPath("aside.xml"));
    editor.reset();
    CancelDialogs(3);
    Open();
    EXPECT_EQ(GetOwn("keptSkin"), "1");
    fs::rename(SkinPath("aside.xml"), SkinPath("other.xml"));
    for (const char* const global : {"third.xml", "other.xml"}) {
        editor.reset();
        SetGlobalSkin(global);
        Open();
        EXPECT_EQ(GetBackgroundColor(), yellow);
        if (global == std::string("third.xml")) {
            EXPECT_EQ(GetOwn("keptSkin"), "1") << "nothing has been edited";
            Click(Own);
        }
        EXPECT_EQ(GetOwn("skin"), "2");
    }
}

// The global skin is on a drive that isn't connected, and two instances use it. The user is asked only once.
TEST_F(EditorSkins, TheFactoryDefaultReplacesAMissingGlobalSkin) {
    Load();
    SetGlobalSkin("other.xml");
    Open();
    Click(Own);
    EXPECT_EQ(GetBackgroundColor(), yellow);
    const std::string song = Save();
    fs::rename(SkinPath("other.xml"), SkinPath("aside.xml"));
    StartAgain(song);
    auto otherEffect = plugin->library->CreateEffect(plugin->classId);
    EXPECT_EQ(plugin->Load(*otherEffect, song), S_OK);
    CancelDialogs(3);
    Open();
    EXPECT_EQ(TakeDialogTitles(), (Texts{"Skin Parsing Error", "Error", "Choose global skin"}));
    for (int i = 0; i < 2; ++i) {
        EXPECT_EQ(GetBackgroundColor(), white);
        EXPECT_EQ(GetOwn("skin"), "1");
        editor.reset();
        std::swap(plugin->effect, otherEffect);
        Open();
    }
    otherEffect = {};
    StartAgain(song);
    Open();
    EXPECT_EQ(GetBackgroundColor(), white);
    Click(Own);
    EXPECT_EQ(GetOwn("skin"), "2");
    EXPECT_EQ(GetOwn("keptSkin"), "1");

    // The song is opened on another computer, where the factory default has always been the global skin.
    const std::string songWithKeptValues = Save();
    SetGlobalSkin("default.xml");
    StartAgain(songWithKeptValues);
    Open();
    EXPECT_EQ(GetOwn("skin"), "2");
    EXPECT_EQ(GetOwn("keptSkin"), "1");

    // The user finds the skin in another folder.
    CreateSkinFolder("moved");
    fs::rename(SkinPath("aside.xml"), SkinPath("moved/other.xml"));
    Choose(Menu, "Global");
    platform::headless::Then([&] {
        const HWND dialog = GetActiveWindow(), path = FindByText(dialog, SkinPath("default.xml"));
        SetWindowTextA(path, "");
        Click(path);
        platform::headless::TypeText(SkinPath("moved/other.xml"));
        platform::headless::RunUntilIdle();
        Click(FindByText(dialog, "Ok"));
    });
    Settle();
    EXPECT_EQ(GetBackgroundColor(), yellow);
    EXPECT_EQ(GetOwn("skin"), "1");
    Click(Own);
    StartAgain(Save());
    Open();
    EXPECT_EQ(GetOwn("skin"), "2");
}

// While the user is asked for another skin, the host loads a song with the global skin, or the user chooses a
// global skin in another instance.
TEST_F(EditorSkins, CancelDoesNotReplaceAGlobalSkinThatWorks) {
    Load();
    SetGlobalSkin("other.xml");
    const std::string song = Save();
    LoadChanged(song, "useDefault=\"1\"", "useDefault=\"0\" skinFile=\"missing.xml\"");
    CancelDialogs(2);
    platform::headless::Then([&] { plugin->Load(*plugin->effect, song); });
    CancelDialogs(2);
    Open();
    EXPECT_EQ(GetBackgroundColor(), yellow);
    EXPECT_EQ(GetConnections().globalSettings->GetSkinFile(), SkinPath("other.xml").c_str());

    SetGlobalSkin("missing.xml");
    StartAgain(song);
    CancelDialogs(2);
    platform::headless::Then([&] { SetGlobalSkin("other.xml"); });
    CancelDialogs(1);
    Open();
    EXPECT_EQ(GetBackgroundColor(), yellow);
    EXPECT_EQ(GetConnections().globalSettings->GetSkinFile(), SkinPath("other.xml").c_str());
}

// The host loads states with different skins without waiting until the editor has shown them.
TEST_F(EditorSkins, OnlyTheLastRequestedSkinIsLoadedAndOnlyOnce) {
    const auto write = [this](const std::string& name, const std::string& color, const std::string& content) {
        folder.Write("ChorusStereo data/Skins/" + name,
                     "<SKIN width=\"300\" height=\"40\" background_color=\"" + color + "\">" + content +
                         "</SKIN>");
    };
    const std::string slow = R"(<REPEAT count="1000" index_name="i"><TEXT text="$i$"/></REPEAT>)";
    write("telling.xml", "#0000FF", R"(<SCRIPT src="none"/>)");
    write("slow.xml", "#FFFFFF", slow);
    write("last.xml", "#FFFF00", slow);
    Open();
    const std::string state = Save();
    const auto load = [&](const std::string& skin) {
        const std::string file = "useDefault=\"0\" skinFile=\"Skins\\" + skin + "\"";
        EXPECT_EQ(LoadChanged(state, "useDefault=\"1\"", file), S_OK);
    };
    const auto countWarnings = [&] {
        for (int i = 0; i < 12; ++i)
            Answer(VK_ESCAPE);
        Settle();
        const Texts texts = TakeDialogTitles();
        return std::count(texts.begin(), texts.end(), "Skin Parsing Warning");
    };
    load("telling.xml");
    const auto once = countWarnings();
    EXPECT_GT(once, 0);
    load("default.xml");
    Settle();
    load("telling.xml");
    platform::headless::Then([&] { std::async(std::launch::async, load, "telling.xml").get(); });
    EXPECT_EQ(countWarnings(), once);

    // Even if the host keeps switching between two slow skins, the editor still handles input.
    std::atomic<bool> stop = false;
    std::atomic<int> turns = 0;
    std::thread host([&] {
        const auto end = std::chrono::steady_clock::now() + 10s;
        for (; !stop && std::chrono::steady_clock::now() < end; ++turns)
            for (const char* const skin : {"slow.xml", "last.xml"}) {
                load(skin);
                std::this_thread::sleep_for(20ms);
            }
        stop = true;
    });
    EXPECT_TRUE(Await([&] { return turns >= 2; }));
    bool isInputHandled = false;
    platform::headless::Then([&] { isInputHandled = !stop.exchange(true); });
    Settle();
    host.join();
    EXPECT_TRUE(isInputHandled);
    Settle();
    EXPECT_EQ(GetBackgroundColor(), yellow);
}

TEST_F(EditorSkins, TheDefaultSkinsControlsLetANewBackgroundShowThrough) {
    constexpr uint32_t oldColor = 0x2B2E33, newColor = 0x00FF00;
    fs::copy(fs::path(CHORUSSTEREO_FILE).parent_path() / "ChorusStereo data/Skins", SkinPath(""),
             fs::copy_options::recursive | fs::copy_options::overwrite_existing);
    const platform::headless::Picture background{760, 376, std::vector<uint32_t>(760 * 376, newColor)};
    ASSERT_TRUE(SavePng(background, SkinPath("default/background.png")));
    Open();
    const std::vector<uint32_t> pixels = TakePicture().pixels;
    EXPECT_GT(std::ranges::count(pixels, newColor), 760 * 376 / 2);
    EXPECT_EQ(std::ranges::count(pixels, oldColor), 0);
}
