// The dialogs that a skin opens, and what their answers do.
#include "tests/host/EditorStage.h"

using namespace Host;

namespace {

// Fixture for skins that define their own dialogs. A test writes a skin, opens the editor, clicks
// the button that starts the dialog and answers it. The saved state or the parameters then show
// what the answer changed.
class SkinDialogs : public EditorStage {
protected:
    static constexpr Cell Ask = Next; // this cell contains the button that opens the dialog

    // Writes a skin with the first four buttons of EditorStage's skin, followed by the content.
    void WriteAskingSkin(const std::string& name, const std::string& content) const {
        // The four buttons are 20 pixels wide each and fill the first 80, so the cells Menu,
        // Presets, Undo and Redo still hit them and the first button in the content lands on Next.
        std::string row;
        for (const char* const action : {"OpenMenu", "OpenPresetsMenu", "Undo", "Redo"})
            row += GetButton(action);
        folder.Write("ChorusStereo data/Skins/" + name,
                     R"(<SKIN width="300" height="40" internal_v_align="top"><ROW h_align="left">)" + row +
                         content + "</ROW></SKIN>");
    }
    static std::string GetButton(const std::string& action) {
        return R"(<INVISIBLE_ACTION_BUTTON width="20" height="20" action=")" + action + "\"/>";
    }
    bool IsStored(const std::string& text) const { return SaveGUI().find(text) != std::string::npos; }
};

} // namespace

TEST_F(SkinDialogs, AnswersCanBeUndoneEvenInSkinsThatWereLoadedLater) {
    const std::string chosenFile = folder.Write("Chosen/file.txt", "x"), chosenFolder = folder.At("Chosen");
    const struct {
        // The closing quote after the folder matters: the default path is the same folder followed
        // by /none, so the bare folder would match it too. The message box's 0 stands for button0
        // and differs from the default 9.
        std::string action, typed, result;
    } dialogs[] = {
        {R"(type="DisplayMessageBox" button0="Yes" result_param_id="pressed")", "", R"("pressed" value="0")"},
        {R"(type="DisplayFileOpenDialog" file_path_string_id="path")", chosenFile, chosenFile},
        {R"(type="DisplayFolderSelectDialog" file_path_string_id="path")", "", chosenFolder + "\""}};
    for (const auto& dialog : dialogs)
        for (const bool isReopened : {false, true}) {
            SCOPED_TRACE(dialog.action + (isReopened ? " after reopening" : " after a change of skin"));
            WriteAskingSkin("asks.xml", GetButton("ask") + "<ACTION id=\"ask\" " + dialog.action + R"(/>
                <PARAM id="pressed" max="9" default="9" persistent="true"/>
                <STRING id="path" persistent="true" default=")" +
                                            chosenFolder + "/none\"/>");
            Open();
            Choose(Menu, "Set Preset");
            Type(SkinPath("asks.xml"));
            Settle();
            // A reopened editor builds the skin from the saved state, while the other round keeps
            // the editor in which the skin was exchanged.
            if (isReopened) {
                editor.reset();
                Open();
            }
            const std::string before = Save();
            ASSERT_FALSE(IsStored(dialog.result));
            Click(Ask);
            Type(dialog.typed);
            Settle();
            EXPECT_TRUE(IsStored(dialog.result)) << SaveGUI();
            Click(Undo);
            // Compares the whole song, so Undo must go back exactly to the state after the change
            // of skin.
            EXPECT_EQ(Save(), before);
            Click(Redo);
            EXPECT_TRUE(IsStored(dialog.result)) << SaveGUI();
            editor.reset();
            plugin.reset();
        }
}

// The answer switches the effect's Bypass on. This removes the row that contains the dialog's action.
TEST_F(SkinDialogs, AnAnswerMayRemoveItsOwnAction) {
    // The formula 1-x gives one row while input 0 is 0. Escape counts as button1, whose number 1
    // goes to input 0, and 1-1 leaves no rows.
    WriteAskingSkin("default.xml", R"(<INVISIBLE_PARAM_BUTTON width="20" height="20" param_id="own"/>
        <PARAM id="own" type="integer" max="9" persistent="true"/>
        <PARAM_LINK from="dsp.input0" to="rows.count" formula="1-x"/>
        <COLLECTION id="rows"><ACTION id="$item_id$.delete" type="DisplayMessageBox" button0="Keep"
            button1="Delete" close_button="button1" result_param_id="dsp.input0"/>)" +
                                       GetButton("$item_id$.delete") + "</COLLECTION>");
    constexpr Cell own = Next, row = Setup;
    Open();
    AutomationClient automation(plugin->effect.Get());
    Click(row);
    platform::headless::TypeKey(VK_ESCAPE);
    Settle();
    const auto edits = automation.TakeEdits();
    ASSERT_FALSE(edits.empty());
    // The action has gone with its row, yet the edit that it began must still be ended, or the
    // host would take the parameter as held by the user.
    EXPECT_EQ(edits.back().kind, ParamEdit::End);
    Click(own);
    EXPECT_TRUE(IsStored(R"("own" value="1")"));
    // The two changes are separate steps: the first Undo takes back only the click on the other
    // button, and input 0 stays at 1 until the second.
    Click(Undo);
    EXPECT_TRUE(IsStored(R"("own" value="0")"));
    EXPECT_EQ(GetInput(0), 1);
    Click(Undo);
    EXPECT_EQ(GetInput(0), 0);
}

// The button opens the dialog when it is pressed. The user releases it only after that.
TEST_F(SkinDialogs, AFileDialogStaysInFrontWhenItsButtonIsReleased) {
    WriteAskingSkin("default.xml", R"(<INVISIBLE_ACTION_BUTTON width="20" height="20" action="ask"
        execute_on_mouse_down="true"/><ACTION id="ask" type="DisplayFileOpenDialog"/>)");
    Open();
    Click(Ask);
    EXPECT_EQ(GetText(GetActiveWindow()), "Open");
}

TEST_F(SkinDialogs, ErrorMessagesAppearEvenWhileAFileDialogIsOpen) {
    WriteAskingSkin("default.xml", GetButton("ask") + R"(<ACTION id="ask" type="DisplayFileOpenDialog"/>)");
    Open();
    Click(Ask);
    const HWND asking = GetActiveWindow();
    // Moves the dialog away from the editor's buttons, since the next step has to click on
    // Presets.
    platform::headless::PlaceByUser(asking, 600, 600, 400, 160);
    Choose(Presets, "Save As...");
    // No file can be created in /proc, so saving is bound to fail.
    Type("/proc/none.preset");
    Settle();
    EXPECT_EQ(GetText(GetActiveWindow()), "Save Preset Error");
    EXPECT_TRUE(IsWindow(asking));
    editor.reset();
    EXPECT_FALSE(IsWindow(asking));
}

TEST_F(SkinDialogs, TheAboutBoxShowsTheSameLanguageVersionForEverySkin) {
    folder.Write("ChorusStereo data/About/about.xml", R"(<SKIN width="90" height="30" text_color="#FFFFFF">
        <TEXT value="$SKIN_ENGINE_VERSION$"/></SKIN>)");
    // Each call writes its skin before it opens the editor and closes the editor at the end, so
    // the two calls below may run in either order.
    const auto showAbout = [this](const std::string& attributes) {
        folder.Write("ChorusStereo data/Skins/default.xml",
                     "<SKIN " + attributes + ">" + GetButton("OpenMenu") + "</SKIN>");
        Open();
        Choose(Menu, "About");
        Settle();
        EXPECT_EQ(GetText(GetActiveWindow()), "About Chorus Stereo");
        const auto picture = platform::headless::Screenshot(GetActiveWindow());
        editor.reset();
        return picture.pixels;
    };
    EXPECT_EQ(showAbout(""), showAbout(R"(language_version="1.9.2")"));
}

TEST_F(SkinDialogs, ErrorsInTheAboutBoxAreReported) {
    folder.Write("ChorusStereo data/About/about.xml", R"(<SKIN><PARAM_TEXT param_id="none"/></SKIN>)");
    Open();
    Choose(Menu, "About");
    // Two dialogs are expected, the error and the about box. Settle lets each one appear before
    // Escape closes it.
    for (int i = 0; i < 2; ++i) {
        Settle();
        Answer(VK_ESCAPE);
    }
    Settle();
    EXPECT_EQ(TakeDialogTitles(), (std::vector<std::string>{"Skin Parsing Error", "About Chorus Stereo"}));
}
