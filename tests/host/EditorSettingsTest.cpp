// Tests which changes in the editor's settings dialogs are applied, and which are discarded.
#include "platform/controls/Controls.h"
#include "tests/host/EditorStage.h"

using namespace Host;
namespace fs = std::filesystem;

namespace {

class EditorSettings : public EditorStage {
protected:
    // Finds the tabs by their size, clicks on the first one, and selects the page with the arrow key.
    static void TurnTo(HWND dialog, int page) {
        std::vector<HWND> all;
        AddVisible(dialog, all);
        for (const HWND window : all) {
            RECT area;
            GetClientRect(window, &area);
            // The click on the first tab makes the number of keys independent of the page shown
            // before: page 2 takes two Rights. The size must match that of the tabs in the
            // dialogs, for if no window has it, no page is turned.
            if (area.right != 700 || area.bottom != 540) continue;
            MoveTo(window, 10, 10);
            platform::headless::PressButton();
            platform::headless::ReleaseButton();
            for (int i = 0; i < page; ++i)
                platform::headless::TypeKey(VK_RIGHT);
        }
        platform::headless::RunUntilIdle();
    }
    // Returns the settings on the current page, from top to bottom.
    static std::vector<HWND> GetControls(HWND dialog) {
        std::vector<HWND> controls;
        AddVisible(dialog, controls);
        // Leaves out the buttons and each window with children, which contains settings and is
        // none itself.
        std::erase_if(controls, [](HWND control) {
            const std::string text = GetText(control);
            return text == "Ok" || text == "Cancel" || text == "Browse..." || GetWindow(control, GW_CHILD);
        });
        const auto getPlace = [](HWND control) {
            RECT place;
            GetWindowRect(control, &place);
            // Pairs compare `top` first and `left` only if that is equal, so controls in one row
            // are sorted from left to right.
            return std::pair(place.top, place.left);
        };
        std::sort(controls.begin(), controls.end(),
                  [&](HWND a, HWND b) { return getPlace(a) < getPlace(b); });
        return controls;
    }
    static void ExpectNoOverlap(const std::vector<HWND>& controls) {
        for (const HWND first : controls)
            for (const HWND second : controls) {
                if (first == second) continue;
                RECT a, b;
                GetWindowRect(first, &a);
                GetWindowRect(second, &b);
                // A gap on one of the four sides is enough. Edges may touch, because right and
                // bottom lie just outside a window: a.right = 100 and b.left = 100 pass.
                EXPECT_TRUE(a.right <= b.left || b.right <= a.left || a.bottom <= b.top || b.bottom <= a.top)
                    << GetText(first) << " and " << GetText(second);
            }
    }
    // Returns the lists of responses. No other control on these pages is about 70 pixels wide.
    static std::vector<HWND> GetLists(HWND dialog) {
        std::vector<HWND> lists = GetControls(dialog);
        std::erase_if(lists, [](HWND control) {
            RECT area;
            GetClientRect(control, &area);
            // Widths from 66 to 74 remain, in the order of GetControls, so that callers can use
            // indexes.
            return area.right <= 65 || area.right >= 75;
        });
        return lists;
    }
    // Chooses a response on the "Control Input" page and presses "Ok", after `meanwhile` has changed
    // something elsewhere.
    void ChooseResponse(const char* menuItem, int input, const char* response,
                        const std::function<void()>& meanwhile = {}) {
        Choose(Menu, menuItem);
        // The step runs during Settle, when the dialog is the active window.
        platform::headless::Then([=] {
            const HWND dialog = GetActiveWindow();
            TurnTo(dialog, 1);
            const std::vector<HWND> lists = GetLists(dialog);
            // A failing ASSERT leaves only this step, but it protects the indexes used below.
            ASSERT_EQ(lists.size(), 10u) << "one for all parameters together, and one for each";
            if (!IsWindowEnabled(lists[0]))
                Click(GetControls(dialog)[0]); // switches "Use global setting" off
            EXPECT_TRUE(IsWindowEnabled(lists[0]));
            // List 0 is for all parameters, so input 4 is in list 5, and input -1 chooses list 0.
            Click(lists[static_cast<size_t>(input + 1)]);
            Type(response);
            // The choice must have arrived in the dialog before `meanwhile` changes the plug-in,
            // or the two changes would not overlap as the tests intend.
            platform::headless::RunUntilIdle();
            if (meanwhile) meanwhile();
            Click(FindByText(dialog, "Ok"));
        });
        Settle();
    }
    auto& GetInputSetting(int input) const {
        return GetConnections().midiController->GetInputSettings().Get(input);
    }
    static std::string ReadPreferences() {
        std::ifstream file(GetPreferencesFile());
        return {std::istreambuf_iterator<char>(file), {}};
    }
};

} // namespace

TEST_F(EditorSettings, CancellingADialogDiscardsAllChanges) {
    Open();
    const AutomationClient automation(plugin->effect.Get());
    const std::string state = Save();
    // Writes the file, so that there is something to compare with.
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
                const std::vector<HWND> controls = GetControls(dialog);
                ExpectNoOverlap(controls);
                for (const HWND control : controls) {
                    // Asked only when the loop gets here, because an earlier click may have
                    // enabled or disabled this control.
                    if (!IsWindowEnabled(control)) continue;
                    Click(control);
                    // The same input serves each kind of control: the click switches a check box,
                    // the digit changes a text box, and the arrow key moves the choice in a list.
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
    // Without this, the test would also pass if no control had been found.
    EXPECT_GT(edited, 50);
}

TEST_F(EditorSettings, OkAppliesTheSettings) {
    Open();
    const auto getCurve = [&](int input) { return GetInputSetting(input).GetCurve(); };
    Choose(Menu, "Preset Settings");
    platform::headless::TypeKey(VK_RETURN);
    Settle();
    EXPECT_EQ(GetShownFrame(Mark), 0) << "nothing was changed";
    EXPECT_FALSE(GetConnections().history->CanUndo());
    ChooseResponse("Preset Settings", 4, "Fast 3");
    // The codes of the curves in these tests are 0 for "Fast 5", 2 for "Fast 3", 6 for "Linear"
    // and 12 for "Slow 5".
    EXPECT_EQ(getCurve(4), 2);
    EXPECT_EQ(getCurve(3), 6);
    constexpr int allInputs = -1;
    ChooseResponse("Preset Settings", allInputs, "Linear");
    EXPECT_EQ(getCurve(4), 6) << "choosing the response that the list already shows must have an effect";
    Click(Undo);
    EXPECT_EQ(getCurve(4), 2);
    const std::string state = Save();
    EXPECT_NE(state.find("MIDIInputDefault=\"0\""), state.npos);
    EXPECT_EQ(GetShownFrame(Mark), 1);
    // One "Ok" is one step, however many inputs it changes: the first Undo took back "Linear" for
    // all, and this one takes back "Fast 3".
    Click(Undo);
    EXPECT_EQ(getCurve(4), 6);
    Click(Redo);
    EXPECT_EQ(getCurve(4), 2);

    ChooseResponse("Global", 3, "Slow 5");
    EXPECT_EQ(getCurve(3), 6) << "this preset has settings of its own";
    // A new effect has no settings of its own yet, so it shows what was stored globally.
    const auto second = plugin->library->CreateEffect(plugin->classId);
    EXPECT_EQ(ComPtr<Ardel::Audio::DX::IDXCustomData>::From(second.Get())
                  ->GetGUIConnections()
                  ->midiController->GetInputSettings()
                  .Get(3)
                  .GetCurve(),
              12);
}

TEST_F(EditorSettings, OkKeepsWhatHasChangedElsewhere) {
    Open();
    // Saved before any change, so loading it later sets input 4 back to code 6.
    const std::string song = Save();
    ChooseResponse("Preset Settings", 4, "Fast 5", [&] {
        // As if the user had learned a controller in the MIDI window of the same parameter.
        GetInputSetting(4).SetNumber(74);
        GetConnections().inputMIDIDefault->SetValue(false);
    });
    EXPECT_EQ(GetInputSetting(4).GetCurve(), 0);
    EXPECT_EQ(GetInputSetting(4).GetNumber(), 74);

    ChooseResponse("Preset Settings", 3, "Slow 5", [&] {
        EXPECT_EQ(LoadChanged(song, "useDefault=\"1\"", "useDefault=\"0\" skinFile=\"Skins\\other.xml\""),
                  S_OK);
    });
    EXPECT_TRUE(Becomes([&] { return GetBackgroundColor() == yellow; }));
    EXPECT_EQ(GetInputSetting(3).GetCurve(), 12);
    // The dialog was opened while input 4 had code 0. If "Ok" wrote back all that it shows, 0
    // would replace the 6 of the song. Only input 3, which the user has changed, may be written.
    EXPECT_EQ(GetInputSetting(4).GetCurve(), 6);
    EXPECT_FALSE(GetConnections().inputMIDIDefault->GetValue()) << "the preset has a setting of its own";
}

// While the dialog is open, a song with another channel and another minimum is loaded.
TEST_F(EditorSettings, OkAppliesValuesThatBelongTogether) {
    Open();
    auto& setting = GetInputSetting(4);
    setting.SetChannel(1);
    setting.SetNumber(74);
    GetConnections().inputMIDIDefault->SetValue(false);
    ChooseResponse("Preset Settings", 4, "Linear", [&] {
        const HWND dialog = GetActiveWindow(), number = FindByText(dialog, "74");
        Click(number);
        SendMessageA(number, EM_SETSEL, 0, -1); // selects the whole text, which typing then replaces
        platform::headless::TypeText("9");
        const HWND response = GetLists(dialog)[5];
        RECT area;
        GetClientRect(response, &area);
        MoveTo(response, area.right + 120, area.bottom / 2); // the field "Control Max"
        platform::headless::TurnWheel(-1);
        platform::headless::RunUntilIdle();
        setting.SetChannel(2);
        // The dialog still has the old minimum and the user's lowered maximum. The song's minimum
        // equals the old maximum, so together with the lowered one it would be out of order.
        setting.SetMin(setting.GetMax());
    });
    EXPECT_EQ(setting.GetNumber(), 9);
    // The user has typed only the number 9, but for channel 1, which the dialog showed. So the
    // channel is taken from the dialog too, not the 2 of the song. In the same way, the lowered
    // maximum brings its minimum along, which keeps the minimum below it.
    EXPECT_EQ(setting.GetChannel(), 1);
    EXPECT_LT(setting.GetMax(), GetConnections().inputParams->Get(4).GetInfo().GetMax());
    EXPECT_LT(setting.GetMin(), setting.GetMax());
}

// Earlier versions also offered "Fast 2" and "Slow 2". No curves exist for their codes, 3 and 9.
TEST_F(EditorSettings, ShowsResponsesWithoutACurveAsLinear) {
    Open();
    GetConnections().inputMIDIDefault->SetValue(false);
    for (const int curve : {3, 9}) {
        GetInputSetting(4).SetCurve(curve);
        Choose(Setup, "Settings");
        Settle();
        const std::vector<HWND> lists = GetLists(GetActiveWindow());
        ASSERT_EQ(lists.size(), 1u);
        constexpr int linear = 5; // after "Fast 5", "Fast 4", "Fast 3", "Fast 1" and "Fast"
        EXPECT_EQ(SendMessageA(lists[0], CB_GETCURSEL, 0, 0), linear);
        platform::headless::TypeKey(VK_ESCAPE);
        Settle();
        // Only the display falls back to "Linear"; closing the dialog must not write code 6 over 3
        // or 9.
        EXPECT_EQ(GetInputSetting(4).GetCurve(), curve) << "the song must sound as before";
    }
}

// While the user is typing, the wheel turns a field that is already at its maximum.
TEST_F(EditorSettings, KeepsTypedTextIfTheWheelTurnsAnotherField) {
    Open();
    Choose(Setup, "Settings");
    Settle();
    const HWND window = GetActiveWindow();
    Click(FindByText(window, "0")); // the text box for the channel
    platform::headless::TypeText("12");
    RECT area;
    GetClientRect(window, &area);
    MoveTo(window, area.right - 40, area.bottom - 20); // the field "Control Max"
    // The maximum can't go higher, so no setting changes. Even so, the dialog must not refresh its
    // fields from the settings, as that would put 0 back in place of the typed 12.
    platform::headless::TurnWheel(1);
    Settle();
    platform::headless::TypeKey(VK_RETURN);
    Settle();
    const std::string song = Save();
    EXPECT_NE(song.find("MIDIInputDefault=\"0\""), song.npos) << "otherwise, the song doesn't contain it";
    EXPECT_NE(song.find("channel=\"12\""), song.npos);
}

// The text box still has the focus, so it has not applied the text yet.
TEST_F(EditorSettings, AppliesTypedTextWhenTheHostClosesTheEditor) {
    Open();
    Choose(Setup, "Settings");
    Settle();
    ExpectNoOverlap(GetControls(GetActiveWindow()));
    Click(FindByText(GetActiveWindow(), "0")); // the text box for the channel; 0 means any channel
    platform::headless::TypeText("12");
    platform::headless::RunUntilIdle();
    // Closes the dialog along with the editor, with neither Return nor a change of focus before
    // it.
    editor.reset();
    EXPECT_EQ(GetConnections().midiController->GetInputSettings().Get(4).GetChannel(), 12);
    EXPECT_NE(Save().find("channel=\"12\""), std::string::npos) << Save();
}

// Another program changes the settings file before the dialog opens, and again while it is open.
TEST_F(EditorSettings, KeepsGlobalSettingsThatAnotherProgramHasChanged) {
    Open();
    GetConnections().globalSettings->Save();
    const auto change = [](const std::string& from, const std::string& to) {
        const std::string changed = Replace(ReadPreferences(), from, to);
        // The text is read into `changed` first, as opening the stream empties the file. The
        // temporary stream closes at the end of the statement, so the next reader finds the
        // complete text.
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
        // The dialog shows 33, not the 50 that the plug-in wrote, so it must have read the file
        // again on opening.
        EXPECT_EQ(std::count(texts.begin(), texts.end(), "33"), 1);
        change(skin, otherSkin);
        change("<item4 channel=\"0\"", "<item4 channel=\"7\"");
        // The user has changed nothing, so "Ok" must not overwrite the two new values with those
        // that the dialog read earlier.
        Click(FindByText(dialog, "Ok"));
    });
    Settle();
    const std::string preferences = ReadPreferences();
    for (const std::string& kept :
         {std::string("outputRefreshRate=\"33\""), otherSkin, std::string("<item4 channel=\"7\"")})
        EXPECT_NE(preferences.find(kept), preferences.npos) << kept << " in " << preferences;
    EXPECT_EQ(GetBackgroundColor(), yellow);
    EXPECT_EQ(GetConnections().midiController->GetInputSettings().Get(4).GetChannel(), 7);

    fs::remove(GetPreferencesFile());
    // A folder with the name of the file makes writing fail, even for a user with all rights.
    fs::create_directory(GetPreferencesFile());
    Choose(Menu, "Global");
    platform::headless::TypeKey(VK_RETURN);
    Answer(VK_RETURN);
    Settle();
    EXPECT_EQ(TakeDialogTitles(), Texts{"Save Settings Error"});
}

TEST_F(EditorSettings, ThePathOfTheSkinCanBeginWithATilde) {
    Open();
    // If the skin were HOME/a/other.xml, this would give "~/a/other.xml".
    const std::string path = "~/" + fs::relative(SkinPath("other.xml"), std::getenv("HOME")).string();
    Choose(Menu, "Global");
    platform::headless::Then([&] {
        const HWND dialog = GetActiveWindow(), box = FindByText(dialog, SkinPath("default.xml"));
        Click(box);
        SendMessageA(box, EM_SETSEL, 0, -1); // selects the whole text, which typing then replaces
        platform::headless::TypeText(path);
        platform::headless::RunUntilIdle();
        Click(FindByText(dialog, "Ok"));
    });
    Settle();
    EXPECT_EQ(GetBackgroundColor(), yellow);

    // Other paths remain as they are, so that "Ok" without a change has no effect.
    GetConnections().globalSettings->SetSkinFile(SkinPath("../Skins/default.xml").c_str());
    GetConnections().globalSettings->Save();
    const std::string preferences = ReadPreferences();
    Choose(Menu, "Global");
    platform::headless::TypeKey(VK_RETURN);
    Settle();
    EXPECT_EQ(ReadPreferences(), preferences);
}

TEST_F(EditorSettings, WithoutAPathTheGlobalSkinIsTheFactoryDefault) {
    Load();
    GetConnections().globalSettings->SetSkinFile(SkinPath("other.xml").c_str());
    GetConnections().globalSettings->Save();
    Open();
    EXPECT_EQ(GetBackgroundColor(), yellow);
    Choose(Menu, "Global");
    platform::headless::Then([&] {
        const HWND dialog = GetActiveWindow(), path = FindByText(dialog, SkinPath("other.xml"));
        Click(path);
        platform::headless::TypeKey(VK_END);
        // Each key must be handled before the text is read again, or the loop would queue more
        // keys than there are characters.
        while (!GetText(path).empty()) {
            platform::headless::TypeKey(VK_BACK);
            platform::headless::RunUntilIdle();
        }
        Click(FindByText(dialog, "Ok"));
    });
    Settle();
    EXPECT_EQ(GetBackgroundColor(), white);

    // Earlier versions stored the empty path.
    const std::string preferences = Replace(ReadPreferences(), "Skins\\default.xml", "");
    editor.reset();
    // The editor goes before the plug-in it belongs to, and both before the file is written, so
    // that Open loads a plug-in that reads the new text.
    plugin.reset();
    std::ofstream(GetPreferencesFile()) << preferences;
    Open();
    EXPECT_EQ(GetBackgroundColor(), white);
}
