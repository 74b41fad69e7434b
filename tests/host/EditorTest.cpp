// The editor of the built plug-in, as hosts and people use it.
#include "platform/com/TaskMemory.h"
#include "tests/host/EditorStage.h"

#include <dlfcn.h>
#include <future>
#include <sys/stat.h>

using namespace Host;
using namespace std::chrono_literals;
namespace fs = std::filesystem;

namespace {

class Editor : public EditorStage {
protected:
    // The settings dialog's pages, and what can be set on the one that is shown.
    static void TurnTo(HWND dialog, int page) {
        std::vector<HWND> all;
        AddVisible(dialog, all);
        for (const HWND window : all) {
            RECT area;
            GetClientRect(window, &area);
            if (area.right != 700 || area.bottom != 540) continue;
            MoveTo(window, 10, 10);
            platform::headless::PressButton();
            platform::headless::ReleaseButton();
            for (int i = 0; i < page; ++i)
                platform::headless::TypeKey(VK_RIGHT);
        }
        platform::headless::RunUntilIdle();
    }
    static std::vector<HWND> GetControls(HWND dialog) {
        std::vector<HWND> controls;
        AddVisible(dialog, controls);
        std::erase_if(controls, [](HWND control) {
            const std::string text = GetText(control);
            return text == "Ok" || text == "Cancel" || text == "Browse..." || GetWindow(control, GW_CHILD);
        });
        const auto getPlace = [](HWND control) {
            RECT place;
            GetWindowRect(control, &place);
            return std::pair(place.top, place.left);
        };
        std::sort(controls.begin(), controls.end(),
                  [&](HWND a, HWND b) { return getPlace(a) < getPlace(b); });
        return controls;
    }
    static void PlaceWindow(EditorWindow& editor, int y) {
        SetWindowPos(editor.GetHandle(), nullptr, 0, y, 0, 0, SWP_NOSIZE);
        platform::headless::RunUntilIdle();
    }
};
using Texts = std::vector<std::string>;

fs::path GetPreferencesFile() {
    return fs::path(std::getenv("HOME")) / "config/Quillon Audio/ChorusStereo/global.pref";
}
std::string ReadPreferences() {
    std::ifstream file(GetPreferencesFile());
    return {std::istreambuf_iterator<char>(file), {}};
}

constexpr uint32_t white = 0xFFFFFF, yellow = 0xFFFF00;

class Site final : public CUnknown, public IPropertyPageSite {
public:
    Site() : CUnknown(nullptr) {}
    DECLARE_IUNKNOWN
    HRESULT OnStatusChange(DWORD flags) override { return statuses.push_back(flags), S_OK; }
    HRESULT GetLocaleID(DWORD*) override { return E_NOTIMPL; }
    HRESULT GetPageContainer(IUnknown**) override { return E_NOTIMPL; }
    HRESULT TranslateAccelerator(MSG*) override { return S_FALSE; }
    std::vector<DWORD> statuses;
};

TEST_F(Editor, PageServesItsHost) {
    Load();
    CAUUID pages = {};
    ASSERT_EQ(ComPtr<ISpecifyPropertyPages>::From(plugin->effect.Get())->GetPages(&pages), S_OK);
    ComPtr<IPropertyPage> page;
    ASSERT_EQ(plugin->library->Create(pages.pElems[0], IPropertyPage::iid, page.OutVoid()), S_OK);
    CoTaskMemFree(pages.pElems);

    const HWND frame = CreateFrame();
    const RECT place = {10, 20, 310, 60};
    PROPPAGEINFO info = {};
    EXPECT_EQ(page->Activate(frame, nullptr, FALSE), E_FAIL);
    EXPECT_EQ(page->GetPageInfo(&info), E_FAIL);
    EXPECT_EQ(page->IsPageDirty(), E_FAIL);

    const auto site = MakeComponent<Site>();
    EXPECT_EQ(page->SetPageSite(nullptr), E_UNEXPECTED);
    EXPECT_EQ(page->SetPageSite(site.Get()), S_OK);
    EXPECT_EQ(page->SetPageSite(site.Get()), E_UNEXPECTED);
    IUnknown* objects[] = {static_cast<IPropertyPageSite*>(site.Get()), plugin->effect.Get()};
    EXPECT_EQ(page->SetObjects(2, objects), S_OK);

    ASSERT_EQ(page->GetPageInfo(&info), S_OK);
    EXPECT_EQ(info.size.cx, SkinSize.cx);
    EXPECT_EQ(info.size.cy, SkinSize.cy);
    EXPECT_EQ(info.pszTitle[0], 0);
    CoTaskMemFree(info.pszTitle);
    EXPECT_FALSE(IsWindowVisible(GetGUI().GetWindowHandle()));

    EXPECT_EQ(page->Activate(frame, nullptr, FALSE), E_POINTER);
    ASSERT_EQ(page->Activate(frame, &place, FALSE), S_OK);
    EXPECT_EQ(page->Activate(frame, &place, FALSE), E_UNEXPECTED);
    EXPECT_EQ(page->GetPageInfo(&info), S_OK);
    CoTaskMemFree(info.pszTitle);
    Settle();
    const HWND shown = GetGUI().GetWindowHandle();
    EXPECT_TRUE(IsWindowVisible(shown));
    EXPECT_EQ(GetParent(shown), frame);
    RECT area;
    GetWindowRect(shown, &area);
    EXPECT_EQ(area.left, 110);
    EXPECT_EQ(area.top, 120);
    EXPECT_EQ(LookAtBackground(), white);

    EXPECT_EQ(page->Show(2), E_INVALIDARG);
    EXPECT_EQ(page->Apply(), S_OK);
    EXPECT_EQ(page->IsPageDirty(), S_FALSE);
    site->statuses.clear();
    Click(Own);
    EXPECT_NE(SaveGUI().find("name=\"own\" value=\"1\""), std::string::npos) << SaveGUI();
    EXPECT_EQ(page->IsPageDirty(), S_OK);
    EXPECT_EQ(page->Apply(), S_OK);
    EXPECT_EQ(page->IsPageDirty(), S_FALSE);
    ASSERT_FALSE(site->statuses.empty());
    EXPECT_EQ(site->statuses.front(), PROPPAGESTATUS_DIRTY);
    EXPECT_EQ(site->statuses.back(), PROPPAGESTATUS_CLEAN);

    EXPECT_EQ(page->Show(SW_HIDE), S_OK);
    Settle();
    EXPECT_FALSE(IsWindowVisible(shown));
    EXPECT_EQ(page->Deactivate(), S_OK);
    EXPECT_FALSE(IsWindow(shown));
    EXPECT_EQ(page->Activate(frame, &place, FALSE), S_OK) << "again";
    EXPECT_EQ(LookAtBackground(), white);
    page = {}; // still active
    EXPECT_EQ(GetGUI().GetWindowHandle(), nullptr);
    Settle();
    DestroyWindow(frame);
}

TEST_F(Editor, SkinOfThePresetIsStored) {
    Open();
    std::string state = SaveGUI();
    for (const char* const part :
         {"version=\"1\"", "useDefault=\"1\"", "changedSincePresetLoaded=\"0\"", "<skin"})
        EXPECT_NE(state.find(part), state.npos) << part << " in " << state;
    EXPECT_EQ(state.find("skinFile"), state.npos);

    Choose(Menu, "Set Preset");
    Type(SkinPath("other.xml"));
    Settle();
    EXPECT_EQ(LookAtBackground(), yellow);
    state = SaveGUI();
    EXPECT_NE(state.find("useDefault=\"0\""), state.npos);
    EXPECT_NE(state.find("skinFile=\"Skins\\other.xml\""), state.npos) << state;
    EXPECT_NE(state.find("changedSincePresetLoaded=\"1\""), state.npos);

    // On another computer, where the plug-in lies elsewhere.
    const std::string project = Save();
    editor.reset();
    plugin.reset();
    const CTestFolder elsewhere;
    fs::copy(folder.path, elsewhere.path, fs::copy_options::recursive);
    fs::remove_all(folder.path / "ChorusStereo data");
    plugin.emplace(elsewhere.At("ChorusStereo.so"));
    EXPECT_EQ(plugin->Load(*plugin->effect, project), S_OK);
    Open();
    EXPECT_EQ(LookAtBackground(), yellow);
    MoveTo(GetGUI().GetWindowHandle(), SkinSize.cx - 2, SkinSize.cy - 2); // as in a skin without a menu
    platform::headless::PressButton(platform::headless::Button::Right);
    platform::headless::ReleaseButton(platform::headless::Button::Right);
    Type("Use Global");
    Settle();
    EXPECT_EQ(LookAtBackground(), white);
    EXPECT_NE(SaveGUI().find("useDefault=\"1\""), std::string::npos);
    editor.reset();
    plugin.reset();
}

TEST_F(Editor, StateLoadedElsewhereOutlivesTheWindow) {
    Open();
    Click(Own);
    const std::string state = Save();
    const std::string one = "name=\"own\" value=\"1\"", seven = "name=\"own\" value=\"7\"";
    const auto load = [&] {
        EXPECT_EQ(std::async(std::launch::async, [&] { return LoadChanged(state, one, seven); }).get(), S_OK);
    };
    load();
    EXPECT_NE(Save().find(seven), std::string::npos) << "saved at once";
    Click(Own); // it is shown by now
    EXPECT_NE(Save().find("name=\"own\" value=\"8\""), std::string::npos) << SaveGUI();
    load();
    editor.reset();
    EXPECT_NE(Save().find(seven), std::string::npos) << SaveGUI();
    Open();
    EXPECT_NE(Save().find(seven), std::string::npos) << SaveGUI();
}

TEST_F(Editor, KeepsOffTheInputsWhileAStateIsLoadedElsewhere) {
    Open();
    const auto call = [this](void (Ardel::Audio::Plugin::IPluginGUI::*operation)()) {
        std::async(std::launch::async, [&] { (GetGUI().*operation)(); }).get();
    };
    call(&Ardel::Audio::Plugin::IPluginGUI::DisableGUI);
    Click(Knob, -10);
    EXPECT_EQ(GetInput(4), 20);
    GetConnections().inputParams->Get(4).SetValue(30);
    Settle();
    EXPECT_LT(LookAtFrame(Knob), 10) << "the rest may be missing";
    call(&Ardel::Audio::Plugin::IPluginGUI::EnableGUI);
    EXPECT_TRUE(Becomes([&] { return LookAtFrame(Knob) == 10; }));
    Click(Knob, 10);
    EXPECT_LT(GetInput(4), 30);
}

// Whatever waits for the person's answer: the host saves and the sound goes on.
TEST_F(Editor, QuestionsHoldUpNobody) {
    Open();
    std::atomic<int> blocks = 0;
    const AutomationClient automation(plugin->effect.Get());
    Player player({.types = {MakeType(SampleFormat::Float32, 2)}}, plugin->effect.Get(),
                  {.onData = [&](auto) { ++blocks; }});
    ASSERT_EQ(player.Connect(), S_OK);
    player.Run();
    std::atomic<bool> stop = false;
    const std::vector<BYTE> silence(4096);
    player.Start([&](SourceFilter& source) { return stop ? S_FALSE : source.Push({.data = silence}); });

    int asked = 0;
    const auto saveMeanwhile = [&] {
        platform::headless::Then([&] {
            ++asked;
            EXPECT_NE(SaveGUI().find("useDefault=\"1\""), std::string::npos);
            auto served =
                std::async(std::launch::async, [&] { return plugin->Load(*plugin->effect, Save()) == S_OK; });
            EXPECT_EQ(served.wait_for(5s), std::future_status::ready);
            const int before = blocks;
            EXPECT_TRUE(Await([&] { return blocks >= before + 10; }));
        });
        platform::headless::TypeKey(VK_ESCAPE);
    };
    for (const char* const item : {"Set Preset", "Preset Settings", "Global", "About"}) {
        Choose(Menu, item);
        saveMeanwhile();
        Settle();
        EXPECT_FALSE(IsWindow(GetWindow(editor->GetHandle(), GW_OWNER)));
    }
    for (const Cell menu : {Menu, Presets, Setup}) {
        Touch(menu);
        saveMeanwhile();
        Settle();
    }
    EXPECT_EQ(asked, 7);
    stop = true;
    player.Stop();
}

TEST_F(Editor, LearnsAController) {
    Open();
    const std::string before = Save();
    Choose(Setup, "MIDI Learn");
    Settle();
    SendController(3, 74, 10);
    Settle();
    const std::string state = Save();
    EXPECT_NE(state.find("MIDIInputDefault=\"0\""), state.npos);
    const size_t setting = state.find("<setting4");
    ASSERT_NE(setting, state.npos);
    const std::string stored = state.substr(setting, state.find('>', setting) - setting);
    for (const char* const part : {"number=\"74\"", "channel=\"3\"", "midiEnabled=\"1\""})
        EXPECT_NE(stored.find(part), stored.npos) << part << " in " << stored;

    SendController(3, 74, 127);
    EXPECT_TRUE(Becomes([&] { return LookAtFrame(Knob) == 10; })) << LookAtFrame(Knob);
    EXPECT_EQ(GetInput(4), 30);
    Choose(Setup, "MIDI Unlearn");
    Settle();
    SendController(3, 74, 0);
    EXPECT_EQ(GetInput(4), 30);

    Choose(Setup, "MIDI Learn");
    Settle();
    EXPECT_EQ(plugin->Load(*plugin->effect, before), S_OK);
    Settle();
    EXPECT_NE(Save().find("MIDIInputDefault=\"1\""), std::string::npos) << "what the skin shows is no choice";
}

// Where no controller was moved, nothing was learned.
TEST_F(Editor, LearningThatIsGivenUpChangesNothing) {
    Open();
    const std::string before = Save();
    for (const Cell cell : {Setup, Setup, OtherSetup, Setup, Setup}) {
        Choose(cell, "MIDI Learn");
        Settle();
        EXPECT_EQ(Save(), before);
    }
    Choose(OtherSetup, "Settings");
    Settle();
    for (int press = 0; press < 2; ++press)
        Click(FindByText(GetActiveWindow(), "Learn"));
    for (int stop = 0; stop < 5; ++stop) // once through all boxes
        platform::headless::TypeKey(VK_TAB);
    platform::headless::TypeKey(VK_ESCAPE);
    Settle();
    Choose(Setup, "MIDI Unlearn");
    Settle();
    EXPECT_EQ(Save(), before);
    SendController(1, 4, 127);
    Settle();
    EXPECT_EQ(Save(), before);

    // Another preset comes while it learns.
    Choose(Setup, "MIDI Learn");
    Settle();
    Click(Next);
    SendController(1, 74, 0);
    Settle();
    SendController(1, 74, 127);
    EXPECT_EQ(GetInput(4), 30);
    const std::string learned = Save();
    EXPECT_NE(learned.find("MIDIInputDefault=\"0\""), learned.npos);
    Click(Undo);
    EXPECT_NE(Save().find("MIDIInputDefault=\"1\""), std::string::npos) << "learning is a step of its own";
}

TEST_F(Editor, OneParameterLearnsAtATime) {
    Open();
    const auto move = [this](int controller) {
        static int value = 0;
        SendController(1, controller, ++value);
        Settle();
    };
    const auto getNumbers = [this] {
        auto& settings = GetConnections().midiController->GetInputSettings();
        return std::pair(settings.Get(4).GetNumber(), settings.Get(5).GetNumber());
    };
    Choose(Setup, "MIDI Learn");
    Settle();
    move(74);
    move(1);
    EXPECT_EQ(getNumbers().first, 74) << "learned is learned";
    Choose(OtherSetup, "MIDI Learn");
    Settle();
    Choose(Setup, "MIDI Learn");
    Settle();
    move(20);
    const int before = getNumbers().second;
    EXPECT_EQ(getNumbers().first, 20);
    EXPECT_NE(before, 20);

    // A switch in a dialog stays on until somebody else learns.
    const auto pressLearn = [this](Cell cell) {
        Choose(cell, "Settings");
        Settle();
        Click(FindByText(GetActiveWindow(), "Learn"));
        Settle();
    };
    Choose(Setup, "MIDI Learn");
    Settle();
    pressLearn(OtherSetup);
    move(21);
    move(22);
    EXPECT_EQ(getNumbers(), std::pair(20, 22));
    pressLearn(Setup);
    move(23);
    EXPECT_EQ(getNumbers(), std::pair(23, 22));
}

TEST_F(Editor, KnobsPresetsAndTheirMarkAreUndone) {
    Open();
    AutomationClient automation(plugin->effect.Get());
    automation.TakeEdits();
    const auto atFirst = Look();
    Click(Knob, -10);
    const double turned = GetInput(4);
    EXPECT_GT(turned, 21);
    EXPECT_LT(turned, 30);
    const auto edits = automation.TakeEdits();
    ASSERT_GE(edits.size(), 3u);
    EXPECT_EQ(edits.front().kind, ParamEdit::Begin);
    EXPECT_EQ(edits.back().kind, ParamEdit::End);
    EXPECT_EQ(LookAtFrame(Mark), 1);
    const auto withKnob = Look();

    Click(Next);
    EXPECT_TRUE(Becomes([&] { return LookAtFrame(Knob) == 10; }));
    EXPECT_EQ(GetInput(4), 30);
    EXPECT_EQ(LookAtFrame(Mark), 0);
    const auto withPreset = Look();
    EXPECT_NE(withPreset.pixels, withKnob.pixels);

    const auto looks = [&](const platform::headless::Picture& picture) {
        return Becomes([&] { return Look().pixels == picture.pixels; });
    };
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

TEST_F(Editor, PresetsAreSavedLoadedAndCopied) {
    Open();
    Click(Knob, -10);
    const double turned = GetInput(4);
    Choose(Presets, "Save As...");
    Type(folder.At("mine"));
    Settle();
    EXPECT_NE(folder.Read("mine.preset").find("changedSincePresetLoaded=\"0\""), std::string::npos);
    EXPECT_EQ(LookAtFrame(Mark), 0);
    Choose(Presets, "Copy");
    Settle();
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
    Type(folder.At("ChorusStereo.so/other"));
    Answer(VK_RETURN);
    platform::headless::TypeKey(VK_ESCAPE);
    Settle();
    EXPECT_EQ(LookAtFrame(Mark), 1) << "it was not saved";
    EXPECT_NE(Save().find("progName=\"mine\""), std::string::npos);
}

TEST_F(Editor, TellsOfPresetsThatItCannotRead) {
    folder.Write("ChorusStereo data/Presets/Bad.preset", "<Preset");
    Open();
    Click(Knob, -10);
    const std::string turned = Save();
    const auto expectTold = [&] {
        Answer(VK_RETURN);
        Settle();
        EXPECT_EQ(TakeTold(), Texts{"Load Preset Error"});
        EXPECT_EQ(Save(), turned);
    };
    Choose(Presets, "Factory");
    Type("Bad");
    expectTold();
    Choose(Presets, "Load");
    Type(folder.At("ChorusStereo data/Presets/Bad"));
    expectTold();
    Click(Next);
    EXPECT_EQ(GetInput(4), 30) << "the one after it";
}

TEST_F(Editor, SettingsDialogEditsCopies) {
    Open();
    const AutomationClient automation(plugin->effect.Get());
    const std::string state = Save();
    GetConnections().globalSettings->Save();
    const std::string global = ReadPreferences();
    EXPECT_NE(global, "");

    int edited = 0;
    for (const char* const item : {"Preset Settings", "Global"}) {
        Choose(Menu, item);
        platform::headless::Then([&] {
            const HWND dialog = GetActiveWindow();
            for (int page = 0; page < 3; ++page) {
                TurnTo(dialog, page);
                for (const HWND control : GetControls(dialog)) {
                    if (!IsWindowEnabled(control)) continue;
                    Click(control);
                    platform::headless::TypeText("3");
                    platform::headless::TypeKey(VK_DOWN);
                    platform::headless::RunUntilIdle();
                    ++edited;
                }
            }
            Click(FindByText(dialog, "Cancel"));
        });
        Settle();
        EXPECT_EQ(Save(), state);
        EXPECT_EQ(ReadPreferences(), global);
    }
    EXPECT_GT(edited, 50);
}

TEST_F(Editor, SettingsAreTakenWithOk) {
    Open();
    const auto chooseResponse = [&](const char* menuItem, int input, const char* response) {
        Choose(Menu, menuItem);
        platform::headless::Then([=, this] {
            const HWND dialog = GetActiveWindow();
            TurnTo(dialog, 1);
            std::vector<HWND> lists, others;
            for (const HWND control : GetControls(dialog)) {
                RECT area;
                GetClientRect(control, &area);
                (area.right > 65 && area.right < 75 ? lists : others).push_back(control);
            }
            ASSERT_EQ(lists.size(), 10u) << "all parameters, and each";
            if (!IsWindowEnabled(lists[0])) Click(others[0]); // the global settings are not to be used
            EXPECT_TRUE(IsWindowEnabled(lists[0]));
            Click(lists[static_cast<size_t>(input + 1)]);
            Type(response);
            platform::headless::RunUntilIdle();
            Click(FindByText(dialog, "Ok"));
        });
        Settle();
    };
    const auto getCurve = [&](int input) {
        return GetConnections().midiController->GetInputSettings().Get(input).GetCurve();
    };
    Choose(Menu, "Preset Settings");
    platform::headless::TypeKey(VK_RETURN);
    Settle();
    EXPECT_EQ(LookAtFrame(Mark), 0) << "nothing was changed";
    EXPECT_FALSE(GetConnections().history->CanUndo());
    chooseResponse("Preset Settings", 4, "Fast 2");
    EXPECT_EQ(getCurve(4), 3);
    EXPECT_EQ(getCurve(3), 6);
    constexpr int allInputs = -1;
    chooseResponse("Preset Settings", allInputs, "Linear");
    EXPECT_EQ(getCurve(4), 6) << "what is shown there already is chosen, too";
    Click(Undo);
    EXPECT_EQ(getCurve(4), 3);
    const std::string state = Save();
    EXPECT_NE(state.find("MIDIInputDefault=\"0\""), state.npos);
    EXPECT_EQ(LookAtFrame(Mark), 1);
    Click(Undo);
    EXPECT_EQ(getCurve(4), 6);
    Click(Redo);
    EXPECT_EQ(getCurve(4), 3);

    chooseResponse("Global", 3, "Slow 5");
    EXPECT_EQ(getCurve(3), 6) << "this preset has its own";
    const auto second = plugin->library->CreateEffect(plugin->classId);
    EXPECT_EQ(ComPtr<Ardel::Audio::DX::IDXCustomData>::From(second.Get())
                  ->GetGUIConnections()
                  ->midiController->GetInputSettings()
                  .Get(3)
                  .GetCurve(),
              12);
}

// Another program changes them before the dialog opens, and again while it is open.
TEST_F(Editor, LeavesTheGlobalSettingsOfOtherProgramsAlone) {
    Open();
    GetConnections().globalSettings->Save();
    const auto change = [](const std::string& from, const std::string& to) {
        const std::string changed = Replace(ReadPreferences(), from, to);
        std::ofstream(GetPreferencesFile()) << changed;
    };
    const std::string skin = "skinFile=\"Skins\\default.xml\"", otherSkin = "skinFile=\"Skins\\other.xml\"";
    change("outputRefreshRate=\"50\"", "outputRefreshRate=\"33\"");
    Choose(Menu, "Global");
    platform::headless::Then([&] {
        const HWND dialog = GetActiveWindow();
        Texts texts;
        for (const HWND control : GetControls(dialog))
            texts.push_back(GetText(control));
        EXPECT_EQ(std::count(texts.begin(), texts.end(), "33"), 1);
        change(skin, otherSkin);
        change("<item4 channel=\"0\"", "<item4 channel=\"7\"");
        Click(FindByText(dialog, "Ok"));
    });
    Settle();
    const std::string preferences = ReadPreferences();
    for (const std::string& kept :
         {std::string("outputRefreshRate=\"33\""), otherSkin, std::string("<item4 channel=\"7\"")})
        EXPECT_NE(preferences.find(kept), preferences.npos) << kept << " in " << preferences;
    EXPECT_EQ(LookAtBackground(), yellow);
    EXPECT_EQ(GetConnections().midiController->GetInputSettings().Get(4).GetChannel(), 7);

    fs::remove(GetPreferencesFile());
    fs::create_directory(GetPreferencesFile());
    Choose(Menu, "Global");
    platform::headless::TypeKey(VK_RETURN);
    Answer(VK_RETURN);
    Settle();
    EXPECT_EQ(TakeTold(), Texts{"Save Settings Error"});
}

TEST_F(Editor, FallsBackFromOneSkinToTheNext) {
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
    EXPECT_EQ(LookAtBackground(), white);
    EXPECT_NE(SaveGUI().find("skinFile=\"Skins\\missing.xml\""), std::string::npos) << "it may come back";
    Texts texts = TakeTold();
    texts.erase(std::remove(texts.begin(), texts.end(), "Test"), texts.end());
    EXPECT_EQ(texts, (Texts{"Skin Parsing Error", "Error", "Choose skin for current preset", "Information"}));
    editor.reset();

    Open();
    EXPECT_EQ(LookAtBackground(), white);
    EXPECT_EQ(TakeTold(), Texts{}) << "asked once is enough";
    fs::copy(SkinPath("other.xml"), SkinPath("missing.xml"));
    editor.reset();
    Open();
    EXPECT_EQ(LookAtBackground(), yellow);
    editor.reset();

    // The global skin, too: what the plug-in came with stands in for it.
    GetConnections().globalSettings->SetSkinFile(broken.c_str());
    EXPECT_EQ(plugin->Load(*plugin->effect, good), S_OK);
    answerAll(10);
    Open();
    EXPECT_EQ(LookAtBackground(), white);
    EXPECT_EQ(GetConnections().globalSettings->GetSkinFile(), broken.c_str());
    texts = TakeTold();
    EXPECT_EQ(std::count(texts.begin(), texts.end(), "Choose global skin"), 1);
    Click(Knob, -10);
    Click(Undo);
    EXPECT_EQ(LookAtBackground(), white);
    EXPECT_EQ(TakeTold(), Texts{});
    editor.reset();

    // Nothing at all can be shown; the page stands and the plug-in works.
    folder.Write("ChorusStereo data/Skins/default.xml", "<SKIN");
    answerAll(12);
    Open();
    SaveGUI();
    editor.reset();

    // The person chooses another one.
    answerAll(2);
    Type(SkinPath("other.xml"));
    Open();
    EXPECT_EQ(LookAtBackground(), yellow);
    EXPECT_EQ(GetConnections().globalSettings->GetSkinFile(), SkinPath("other.xml").c_str());
}

// The host loads while a skin is being loaded, and doesn't wait for it.
TEST_F(Editor, LoadsOnlyTheLastSkinAndThatOnce) {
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
    const auto countTold = [&] {
        for (int i = 0; i < 12; ++i)
            Answer(VK_ESCAPE);
        Settle();
        const Texts texts = TakeTold();
        return std::count(texts.begin(), texts.end(), "Skin Parsing Warning");
    };
    load("telling.xml");
    const auto once = countTold();
    EXPECT_GT(once, 0);
    load("default.xml");
    Settle();
    load("telling.xml");
    platform::headless::Then([&] { std::async(std::launch::async, load, "telling.xml").get(); });
    EXPECT_EQ(countTold(), once);

    // Two take turns, and the person still gets a word in.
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
    bool heard = false;
    platform::headless::Then([&] { heard = !stop.exchange(true); });
    Settle();
    host.join();
    EXPECT_TRUE(heard);
    Settle();
    EXPECT_EQ(LookAtBackground(), yellow);
}

TEST_F(Editor, TellsOfModelsThatItCannotLoad) {
    const std::string good = R"(<MODEL id="core"><PARAM id="a" max="9" persistent="true"/></MODEL>)";
    folder.Write("ChorusStereo data/Model/model.model", good);
    Load();
    const std::string seven = "value=\"7\"";
    EXPECT_EQ(LoadChanged(Save(), "name=\"a\" value=\"0\"", "name=\"a\" " + seven), S_OK);
    const std::string project = Save();
    ASSERT_NE(project.find(seven), project.npos) << project;
    plugin.reset();

    folder.Write("ChorusStereo data/Model/model.model", "<MODEL id=\"core\"><PARAM");
    Load();
    EXPECT_EQ(plugin->Load(*plugin->effect, project), S_OK);
    EXPECT_NE(Save().find(seven), std::string::npos);
    Answer(VK_ESCAPE);
    Open();
    EXPECT_EQ(TakeTold(), Texts{"Error"});
    EXPECT_NE(Save().find(seven), std::string::npos);
    Click(Next);
    EXPECT_EQ(Save().find(seven), std::string::npos) << "the preset is silent about it";
    Click(Undo);
    const std::string kept = Save();
    EXPECT_NE(kept.find(seven), kept.npos) << kept;
    editor.reset();
    plugin.reset();

    folder.Write("ChorusStereo data/Model/model.model", good);
    Load();
    EXPECT_EQ(plugin->Load(*plugin->effect, kept), S_OK);
    EXPECT_NE(Save().find(seven), std::string::npos);
}

TEST_F(Editor, SharesTheScreenWithItsTwin) {
    Open();
    fs::copy_file(CHORUSMONO_FILE, folder.At("ChorusMono.so"));
    fs::copy(folder.At("ChorusStereo data"), folder.At("ChorusMono data"), fs::copy_options::recursive);
    std::optional<BuiltPlugin> mono(folder.At("ChorusMono.so"));
    std::string error;
    auto monoEditor = EditorWindow::Open(*mono->library, *mono->effect, "Mono", error);
    ASSERT_TRUE(monoEditor) << error;
    Settle();
    PlaceWindow(*editor, 0);
    PlaceWindow(*monoEditor, 200);
    Click(Own);
    monoEditor.reset();
    mono.reset();
    EXPECT_EQ(dlopen(folder.At("ChorusMono.so").c_str(), RTLD_NOLOAD | RTLD_LAZY), nullptr);
    Click(Own);
    Click(Knob, -20);
    EXPECT_NE(SaveGUI().find("name=\"own\" value=\"2\""), std::string::npos) << SaveGUI();
    EXPECT_GT(GetInput(4), 20);
    Click(Undo);
    EXPECT_EQ(GetInput(4), 20);
}

TEST_F(Editor, SharesTheScreenWithAnotherOneThatAsks) {
    Open();
    PlaceWindow(*editor, 0);
    auto second = plugin->library->CreateEffect(plugin->classId);
    std::string error;
    const auto secondEditor = EditorWindow::Open(*plugin->library, *second, "Second", error);
    ASSERT_TRUE(secondEditor) << error;
    PlaceWindow(*secondEditor, 700); // their dialogs leave the other one free

    for (const char* const item : {"About", "Global", "Set Preset"}) {
        SCOPED_TRACE(item);
        Choose(Presets, "Save As...");
        Settle();
        const HWND save = GetActiveWindow();
        std::swap(plugin->effect, second);
        Choose(Menu, item);
        Settle();
        std::swap(plugin->effect, second);
        const HWND other = GetActiveWindow();
        ASSERT_EQ(GetWindow(other, GW_OWNER), secondEditor->GetHandle());

        SetForegroundWindow(save);
        Type(folder.At(item));
        Settle();
        EXPECT_NE(folder.Read(std::string(item) + ".preset"), "");
        EXPECT_EQ(GetActiveWindow(), editor->GetHandle());
        const double before = GetInput(4);
        Click(Next);
        EXPECT_NE(GetInput(4), before) << "it can be used";
        EXPECT_TRUE(IsWindow(other));

        SetForegroundWindow(other);
        platform::headless::TypeKey(VK_ESCAPE);
        Settle();
        EXPECT_EQ(GetActiveWindow(), secondEditor->GetHandle());
        SetForegroundWindow(editor->GetHandle());
    }
}

// Everything of the editor may be open when the host lets go of the plug-in.
TEST_F(Editor, GoesWithAllThatIsOpen) {
    Load();
    const std::pair<Cell, const char*> questions[] = {
        {Menu, nullptr},           {Presets, nullptr},  {Setup, nullptr}, {Menu, "Set Preset"},
        {Menu, "Preset Settings"}, {Menu, "Global"},    {Menu, "About"},  {Presets, "Load"},
        {Presets, "Save As..."},   {Setup, "Settings"},
    };
    for (const bool withEffect : {false, true})
        for (const auto& [cell, item] : questions) {
            SCOPED_TRACE(item ? item : "menu");
            if (!plugin) Load();
            Open();
            if (item)
                Choose(cell, item);
            else
                Touch(cell);
            bool gone = false;
            platform::headless::Then([&] {
                editor.reset();
                if (withEffect) plugin->effect = {};
                const bool isModal = !item || std::string(item) != "Settings";
                EXPECT_EQ(plugin->library->CanUnload(), withEffect && !isModal);
                gone = true;
            });
            Settle();
            EXPECT_TRUE(gone);
            if (!withEffect) continue;
            EXPECT_TRUE(plugin->library->CanUnload());
            plugin.reset();
            EXPECT_EQ(dlopen(file.c_str(), RTLD_NOLOAD | RTLD_LAZY), nullptr);
        }
}

} // namespace

// Under names that everybody knows.
TEST_F(Editor, WaitsForNoPipes) {
    const fs::path presets = fs::path(std::getenv("HOME")) / "Documents/Quillon Audio/Chorus/Stereo/Presets";
    for (const fs::path& file : {GetPreferencesFile(), presets / "Default.preset",
                                 fs::path(SkinPath("knob.png")), fs::path(SkinPath("mark.png"))}) {
        fs::create_directories(file.parent_path());
        fs::remove(file);
        ASSERT_EQ(mkfifo(file.c_str(), 0600), 0) << file;
    }
    Open();
    EXPECT_EQ(LookAtBackground(), white);
}
