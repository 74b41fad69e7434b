// Hosts that close, release or load something while the editor calls them or waits for the user's answer.
#include "platform/com/TaskMemory.h"
#include "platform/streaming/FilterPresets.h"
#include "tests/host/EditorStage.h"

using namespace Host;
namespace headless = platform::headless;

namespace {

// Calls a function once, when the host is notified of an edit of the given kind.
class RudeListener final : public CUnknown, public IMediaParamsUICallback {
public:
    // Edits of other kinds are ignored, so a test can choose the exact moment at which its host
    // becomes rude.
    RudeListener(ParamEdit::Kind kind, std::function<void()> act)
        : CUnknown(nullptr), kind_(kind), act_(std::move(act)) {}
    DECLARE_IUNKNOWN

    HRESULT ParamsBeginCapture(DWORD*, DWORD) override { return OnEdit(ParamEdit::Begin); }
    HRESULT ParamsChanged(DWORD*, DWORD, MP_DATA*) override { return OnEdit(ParamEdit::Change); }
    HRESULT ParamsEndCapture(DWORD*, DWORD) override { return OnEdit(ParamEdit::End); }

private:
    // Takes the function out of the member before calling it. An edit that is notified during the
    // call then finds nothing to do, and the function and its captured variables survive even if
    // the call releases this listener. No member may be used after the call, for the same reason.
    HRESULT OnEdit(ParamEdit::Kind kind) {
        if (kind == kind_)
            if (const auto act = std::exchange(act_, nullptr)) act();
        return S_OK;
    }

    const ParamEdit::Kind kind_;
    // Empty as soon as the function has been taken out for its only call.
    std::function<void()> act_;
};

// Released only when the program ends, like objects in a host's global variables.
std::vector<ComPtr<IUnknown>> globals;

// Adds the user's side to the stage: the ways to edit a parameter, chosen by name. A test first
// tells the effect which listener to notify, then starts an edit and lets the stage settle, and
// the listener acts in the middle of it.
class RudeHost : public EditorStage {
protected:
    // Starts an edit in the way that the name describes. Much of the input is only queued here, so
    // the caller has to call Settle before it looks at the result.
    void Edit(const std::string& how) const {
        if (how == "drag") return QueueClick(Knob, -10);
        if (how == "button") return QueueClick(Bypass);
        if (how == "preset") return QueueClick(Next);
        headless::AdvanceClock(2000);
        // The cells of the test skin lie side by side and are Side wide, so this is the centre of
        // the knob.
        MoveTo(GetGUI().GetWindowHandle(), Knob * Side + Side / 2, Side / 2);
        if (how == "wheel") {
            // Lets the editor handle the mouse movement first, so that it knows the knob under the
            // pointer when the wheel turns.
            headless::RunUntilIdle();
            headless::TurnWheel(1);
        } else if (how == "reset") {
            headless::PressButton(headless::Button::Right);
            headless::ReleaseButton(headless::Button::Right);
        } else if (how == "key") {
            headless::RunUntilIdle();
            headless::TypeKey(VK_UP);
        } else if (how == "typed") {
            headless::RunUntilIdle();
            headless::TypeText("e");
            headless::RunUntilIdle();
            Type("25");
        } else if (how == "hidden") {
            // Begins like the typed edit, but leaves the number unconfirmed in its field. Hiding
            // the page has to finish the edit.
            headless::RunUntilIdle();
            headless::TypeText("e");
            headless::RunUntilIdle();
            headless::TypeText("25");
            headless::RunUntilIdle();
            // The listener may already have closed the editor while the messages above were
            // handled.
            if (editor) editor->GetPage().Show(SW_HIDE);
        }
    }

    // The page allocates the title and the caller frees it. The structure starts with zeros, so if
    // the call fails without setting a title, a null pointer is freed, which does nothing.
    static HRESULT GetInfo(IPropertyPage& page) {
        PROPPAGEINFO info = {};
        const HRESULT result = page.GetPageInfo(&info);
        CoTaskMemFree(info.pszTitle);
        return result;
    }
};

// Tries 48 combinations: eight ways to edit, three notifications, and closing the editor with or
// without the effect. The code that sends the notification is still running when its editor
// disappears, so it must not touch anything that has been destroyed once the listener returns.
TEST_F(RudeHost, MayCloseTheEditorDuringAnEdit) {
    for (const std::string how : {"drag", "button", "preset", "wheel", "reset", "key", "typed", "hidden"})
        for (const auto kind : {ParamEdit::Begin, ParamEdit::Change, ParamEdit::End})
            for (const bool withEffect : {false, true}) {
                SCOPED_TRACE(how + " " + std::to_string(kind) + (withEffect ? " with the effect" : ""));
                // Rounds that release the effect also unload the plug-in, so the next round needs
                // a new one. The other rounds keep it.
                if (!plugin) Load();
                Open();
                bool acted = false;
                const auto act = [&] {
                    acted = true;
                    editor.reset();
                    if (withEffect) plugin->effect = {};
                    // The host may also show a dialog in this call. Its message loop handles all messages.
                    headless::AdvanceClock(100);
                    headless::RunUntilIdle();
                    // Even if the host has released everything, the plug-in's own functions are
                    // still waiting for this call to return. Unloading the library now would
                    // remove their code.
                    EXPECT_FALSE(plugin->library->CanUnload());
                };
                // The test keeps no reference to the listener, which therefore lives only as long
                // as the effect holds on to it.
                ComPtr<IMediaParamsSetUICallback>::From(plugin->effect.Get())
                    ->SetUICallback(MakeComponent<RudeListener>(kind, act).Get());
                Edit(how);
                Settle();
                // Also makes sure that each way of editing sends all three kinds of notification.
                // Otherwise, a round would pass without having tested anything.
                EXPECT_TRUE(acted);
                editor.reset();
                if (!withEffect) continue;
                // Now that no call is running any more, nothing may be left that keeps the library
                // in memory.
                EXPECT_TRUE(plugin->library->CanUnload());
                plugin.reset();
            }
}

// For its own undo history, a host may save the plug-in's state whenever it is notified of an edit.
TEST_F(RudeHost, MaySaveTheStateDuringAnEdit) {
    Open();
    // The order of the cells matters: Next makes the change that Undo takes back and Redo repeats.
    // Each of them may change several parameters at once.
    for (const auto kind : {ParamEdit::Begin, ParamEdit::Change, ParamEdit::End})
        for (const Cell cell : {Next, Undo, Redo}) {
            SCOPED_TRACE(std::to_string(kind) + " " + std::to_string(cell));
            std::string stored;
            ComPtr<IMediaParamsSetUICallback>::From(plugin->effect.Get())
                ->SetUICallback(MakeComponent<RudeListener>(kind, [&] { stored = Save(); }).Get());
            Click(cell);
            // Cuts out the element with the parameters, up to its end. The rest of the state may
            // differ between the two moments. If the listener was never called, stored is empty
            // and the comparison fails.
            const auto getParams = [](const std::string& state) {
                const size_t from = state.find("<inputParams");
                return from == state.npos ? "" : state.substr(from, state.find("/>", from) - from);
            };
            // Holds for the first notification too: all parameters must already have their new
            // values when the host hears of the beginning of the edit.
            EXPECT_EQ(getParams(stored), getParams(Save()));
        }
}

// While the skin is being opened, one of its links edits a parameter. The host responds by loading a preset.
TEST_F(RudeHost, MayLoadAPresetWhileTheEditorOpens) {
    const std::string skin = "ChorusStereo data/Skins/default.xml";
    folder.Write(skin, Replace(folder.Read(skin), "</SKIN>", R"(<PARAM id="nine" default="9" max="9"/>
        <PARAM_LINK from="nine" to="dsp.input5"/></SKIN>)"));
    Load();
    const auto setPreset = [this] {
        EXPECT_EQ(ComPtr<IStaticFilterPreset>::From(plugin->effect.Get())->LoadPreset(0), S_OK);
    };
    // Has to be set before the editor opens, because the edit in question happens during Open.
    ComPtr<IMediaParamsSetUICallback>::From(plugin->effect.Get())
        ->SetUICallback(MakeComponent<RudeListener>(ParamEdit::Change, setPreset).Get());
    Open();
    // The preset's delay of 30 must survive the rest of the opening. A single Undo then returns to
    // 20, the delay of a new effect, so the preset counts as one step.
    EXPECT_EQ(GetInput(BuiltPlugin::Delay), 30);
    Click(Undo);
    EXPECT_EQ(GetInput(BuiltPlugin::Delay), 20);
}

// A later window message would destroy the rest of the editor, but the program ends before it handles that.
TEST_F(RudeHost, MayEndTheProgramAfterClosingTheEditorDuringAnEdit) {
    // EXPECT_EXIT runs this in a child process, so std::exit doesn't end the other tests.
    const auto run = [this] {
        Open();
        bool acted = false;
        const auto act = [&] {
            acted = true;
            editor.reset();
            plugin->effect = {};
        };
        ComPtr<IMediaParamsSetUICallback>::From(plugin->effect.Get())
            ->SetUICallback(MakeComponent<RudeListener>(ParamEdit::Change, act).Get());
        Edit("drag");
        MSG message;
        // Settle would handle all messages, including the one that must remain. This loop stops
        // right after the message in which the listener has acted.
        while (!acted && GetMessageA(&message, nullptr, 0, 0))
            DispatchMessageA(&message);
        // Destroys global objects, including those of the loaded library, but neither the fixture
        // nor local variables. A crash during that would change the exit code.
        std::exit(0);
    };
    EXPECT_EXIT(run(), testing::ExitedWithCode(0), "");
}

// The host releases the page and the effect only when its global variables are destroyed.
TEST_F(RudeHost, MayEndTheProgramWithAnOpenPage) {
    // The words stand for growing demands: no page at all, an open page after a drag, and the same
    // page with a menu item chosen.
    for (const std::string open : {"nothing", "page", "About", "Global", "Set Preset"}) {
        const auto run = [&] {
            constexpr RECT place = {0, 0, 300, 40};
            const std::string skin = "ChorusStereo data/Skins/default.xml";
            folder.Write(skin, Replace(folder.Read(skin), "</SKIN>",
                                       "<POPUP_MENU><MENU_ITEM action_id=\"Undo\"/></POPUP_MENU></SKIN>"));
            Load();
            if (open != "nothing") {
                const auto page = CreatePage();
                EXPECT_EQ(page->Activate(CreateFrame(), &place, FALSE), S_OK);
                Settle();
                Edit("drag");
                Settle();
                if (open != "page") Choose(Menu, open);
                Settle();
                // The vector takes a reference of its own, so the page stays open when the local
                // variable is destroyed at the end of this block.
                globals.emplace_back(page.Get());
            }
            // Leaves the plug-in object without an effect. The reference in the vector is then the
            // host's last one, and it is released during exit.
            globals.emplace_back(std::exchange(plugin->effect, {}).Get());
            // The parent process sees only the exit code. Without this, a failed check in the
            // child would go unnoticed.
            std::exit(testing::Test::HasFailure());
        };
        EXPECT_EXIT(run(), testing::ExitedWithCode(0), "") << open;
    }
}

// The song's skin is missing, so the editor opens four dialogs, one after another. While one of them is open,
// the host releases the page or something that the page needs.
TEST_F(RudeHost, MayCloseTheEditorWhileItAsksForASkin) {
    constexpr RECT place = {0, 0, 300, 40};
    Load();
    // Saved before any skin is missing, so that each round can start from the same state.
    const std::string good = Save();
    int projects = 0;
    for (const bool onlyInfo : {true, false})
        for (const std::string what : {"objects", "page", "frame", "frame, then another page", "everything"})
            for (int answered = 0; answered < 4; ++answered) {
                SCOPED_TRACE((onlyInfo ? "info: " : "activation: ") + what + " after " +
                             std::to_string(answered));
                if (!plugin) Load();
                // A new name each time, because the editor doesn't ask for the same missing skin again.
                const std::string skin = "missing" + std::to_string(projects++) + ".xml";
                EXPECT_EQ(LoadChanged(good, "useDefault=\"1\"",
                                      "useDefault=\"0\" skinFile=\"Skins\\" + skin + "\""),
                          S_OK);
                ComPtr<IPropertyPage> page = CreatePage(), other;
                HWND frame = CreateFrame(), otherFrame = nullptr;
                bool acted = false;
                for (int i = 0; i < answered; ++i)
                    headless::TypeKey(VK_ESCAPE);
                // Queued between the keys, so that it runs after the first dialogs have been
                // answered and before the next key closes the current one.
                headless::Then([&] {
                    acted = true;
                    // Takes the effect away from the page, which itself remains open.
                    if (what == "objects") page->SetObjects(0, nullptr);
                    if (what == "page") page = {};
                    // Sets the variable to null, so that the cleanup below doesn't destroy the
                    // same window again.
                    if (what != "objects" && what != "page") DestroyWindow(std::exchange(frame, nullptr));
                    if (what == "frame, then another page") {
                        // Activate below may open dialogs itself, and the test can't answer them
                        // while it waits for that call. The answers must therefore be queued
                        // before it.
                        for (int i = 0; i < 8; ++i)
                            headless::TypeKey(VK_ESCAPE);
                        other = CreatePage();
                        otherFrame = CreateFrame();
                        EXPECT_EQ(other->Activate(otherFrame, &place, FALSE), S_OK);
                    }
                    if (what == "everything") {
                        page = {};
                        plugin->effect = {};
                        // The call that opened the dialog hasn't returned yet, so the library is
                        // still needed although the host has no references left.
                        EXPECT_FALSE(plugin->library->CanUnload());
                    }
                });
                // More keys than there can be dialogs left, so that no round waits for an answer
                // forever.
                for (int i = 0; i < 8; ++i)
                    headless::TypeKey(VK_ESCAPE);
                // The function above may empty the variable page during the call. The host then
                // has no reference to the page that it is calling, and the page must keep itself
                // alive until it returns.
                IPropertyPage* const called = page.Get();
                if (onlyInfo)
                    GetInfo(*called);
                else
                    called->Activate(frame, &place, FALSE);
                Settle();
                EXPECT_TRUE(acted);
                // The second page was opened inside the first one's dialog and must still show its
                // editor after the first call has ended.
                if (other) {
                    EXPECT_EQ(GetBackgroundColor(), 0xFFFFFFu);
                }
                page = other = {};
                // A null handle is allowed here: DestroyWindow just fails.
                for (const HWND left : {frame, otherFrame})
                    DestroyWindow(left);
                // In the other cases, the host still has the effect, and the plug-in is used for
                // the next round.
                if (what != "everything") continue;
                Settle();
                EXPECT_TRUE(plugin->library->CanUnload());
                plugin.reset();
            }
}

TEST_F(RudeHost, MayCloseOneOfTwoEditorsInAWindowWhileTheOtherHasADialogOpen) {
    // The two places don't overlap, so both editors are visible in the same window.
    constexpr RECT upper = {0, 0, 300, 40}, lower = {0, 50, 300, 90};
    const auto loadMissingSkin = [this] {
        EXPECT_EQ(LoadChanged(Save(), "useDefault=\"1\"", "useDefault=\"0\" skinFile=\"none.xml\""), S_OK);
        Settle();
    };
    // The second editor gets its missing skin when it is already open or before it opens. In the
    // last case, the first editor has been given a missing skin as well.
    for (const std::string how : {"while open", "while opening", "after the other one"}) {
        SCOPED_TRACE(how);
        Load();
        const HWND frame = CreateFrame();
        const auto closed = CreatePage();
        ASSERT_EQ(closed->Activate(frame, &upper, FALSE), S_OK);
        if (how == "after the other one") loadMissingSkin();
        // The page created before keeps the first effect. From here on, CreatePage and the saved
        // states refer to the new one.
        plugin->effect = plugin->library->CreateEffect(plugin->classId);
        const auto asking = CreatePage();
        if (how == "while open") asking->Activate(frame, &lower, FALSE);
        loadMissingSkin();
        // Closes the first editor at a time when the dialogs have been opened but not yet
        // answered.
        headless::Then([&] { closed->Deactivate(); });
        for (int i = 0; i < 4; ++i)
            Answer(VK_ESCAPE);
        if (how != "while open") asking->Activate(frame, &lower, FALSE);
        Settle();
        // The exact list shows that closing the neighbour has neither cut the questions short nor
        // caused any of them to be asked again.
        EXPECT_EQ(TakeDialogTitles(),
                  (std::vector<std::string>{"Skin Parsing Error", "Error", "Choose skin for current preset",
                                            "Information"}));
        ASSERT_EQ(GetBackgroundColor(), 0xFFFFFFu);
        // A modal dialog disables the window that owns it. If that weren't undone, the user could
        // no longer use the host's window.
        EXPECT_TRUE(IsWindowEnabled(frame));
        DestroyWindow(frame);
        Settle();
    }
}

TEST_F(RudeHost, MayOpenASecondEditorInAWindowWhileTheFirstHasADialogOpen) {
    constexpr RECT upper = {0, 0, 300, 40}, lower = {0, 50, 300, 90};
    Load();
    const HWND frame = CreateFrame();
    const auto asking = CreatePage();
    ASSERT_EQ(asking->Activate(frame, &upper, FALSE), S_OK);
    Choose(Menu, "Global");
    Settle();
    const HWND dialog = GetActiveWindow();
    // Makes sure that the active window really is a dialog of the first editor, because the checks
    // below would mean nothing for another window.
    ASSERT_EQ(GetWindow(dialog, GW_OWNER), frame);
    plugin->effect = plugin->library->CreateEffect(plugin->classId);
    const auto page = CreatePage();
    // The second round shows that closing the second editor has left the window fit for opening it
    // again, still under the first one's dialog.
    for (int i = 0; i < 2; ++i) {
        ASSERT_EQ(page->Activate(frame, &lower, FALSE), S_OK);
        EXPECT_TRUE(IsWindow(dialog)) << "the first editor's dialog must stay open";
        Settle();
        EXPECT_EQ(GetBackgroundColor(), 0xFFFFFFu);
        page->Deactivate();
    }
    DestroyWindow(frame);
}

// Two editors share a window, and a skin's dialogs don't always specify which of the two has opened them.
TEST_F(RudeHost, ClosesASkinsDialogsOnlyTogetherWithTheirOwnEditor) {
    constexpr RECT upper = {0, 0, 300, 40}, lower = {0, 50, 300, 90};
    const std::string skins = "ChorusStereo data/Skins/", skin = folder.Read(skins + "default.xml");
    // Two variables with the same ID make the skin usable but worth a warning, which is one of the
    // dialogs tested below.
    folder.Write(skins + "warns.xml",
                 Replace(skin, "</SKIN>", R"(<VARIABLE id="v"/><VARIABLE id="v"/></SKIN>)"));
    // Gives two existing buttons new actions that open dialogs. The third addition is a row with
    // an unknown parameter. It is created only when the link raises the number of rows, so the
    // mistake isn't found while the skin is loaded.
    folder.Write(skins + "default.xml",
                 Replace(Replace(Replace(skin, "NextPreset", "file"), "Show_dsp.input4_ControlSetup", "box"),
                         "</SKIN>", R"(<ACTION id="file" type="DisplayFileOpenDialog"/>
                             <ACTION id="box" type="DisplayMessageBox"/>
                             <COLLECTION id="rows"><PARAM_TEXT param_id="none"/></COLLECTION>
                             <PARAM_LINK from="own" to="rows.count"/></SKIN>)"));
    // Each function leads to one open dialog of the second editor. They differ in where the skin
    // opens it: in an action, in a row created later, or while loading.
    const std::pair<const char*, std::function<void()>> dialogs[] = {
        {"file", [this] { Click(Next); }},
        {"box", [this] { Click(Setup); }},
        {"mistake in a row",
         [this] {
             Click(Own);
             headless::AdvanceClock(1000); // the mistake is reported a little later
         }},
        {"warning", [this] {
             LoadChanged(Save(), "useDefault=\"1\"", "useDefault=\"0\" skinFile=\"Skins\\warns.xml\"");
         }}};
    for (const auto& [name, open] : dialogs) {
        SCOPED_TRACE(name);
        Load();
        const HWND second = CreateFrame(), first = CreateFrame();
        const auto neighbour = CreatePage();
        ASSERT_EQ(neighbour->Activate(first, &upper, FALSE), S_OK);
        Click(Undo); // gives the neighbour the focus
        plugin->effect = plugin->library->CreateEffect(plugin->classId);
        // Both pages belong to the second effect, which has only one editor. The neighbour has
        // another effect and so an editor of its own.
        auto page = CreatePage(), next = CreatePage();
        ASSERT_EQ(page->Activate(first, &lower, FALSE), S_OK);
        open();
        Settle();
        const HWND dialog = GetActiveWindow();
        ASSERT_NE(dialog, first);
        // Closing the wrong editor in the same window must leave the dialog open.
        neighbour->Deactivate();
        EXPECT_TRUE(IsWindow(dialog));
        // Moves the dialog's editor to the other window first. The dialog must still be closed
        // with it, although the two no longer share a window.
        ASSERT_EQ(next->Activate(second, &upper, FALSE), S_OK);
        page = next = {};
        EXPECT_FALSE(IsWindow(dialog));
        for (const HWND frame : {first, second})
            DestroyWindow(frame);
    }
}

TEST_F(RudeHost, MayMoveTheEditorToAnotherWindowAndReleaseItDuringADialog) {
    constexpr RECT place = {0, 0, 300, 40};
    // Gives the About item a small skin to show.
    folder.Write("ChorusStereo data/About/about.xml", R"(<SKIN width="50" height="50"/>)");
    for (const char* const item : {"Preset Settings", "Global", "About", "Set Preset"}) {
        SCOPED_TRACE(item);
        Load();
        const HWND second = CreateFrame(), first = CreateFrame();
        auto page = CreatePage(), next = CreatePage();
        ASSERT_EQ(page->Activate(first, &place, FALSE), S_OK);
        Choose(Menu, item);
        Settle();
        const HWND dialog = GetActiveWindow();
        ASSERT_EQ(GetWindow(dialog, GW_OWNER), first);
        // The second page takes over the editor of the same effect, while the dialog is still
        // owned by the first window.
        ASSERT_EQ(next->Activate(second, &place, FALSE), S_OK);
        page = {};
        next = {};
        plugin->effect = {};
        Settle();
        ASSERT_FALSE(IsWindow(dialog));
        // The dialog has disappeared without an answer, so it had no chance to enable its owner in
        // the usual way.
        EXPECT_TRUE(IsWindowEnabled(first));
        EXPECT_TRUE(plugin->library->CanUnload());
        for (const HWND frame : {first, second})
            DestroyWindow(frame);
    }
}

// An effect has one editor, which goes to the page that was activated last and returns to the
// earlier page when that one is deactivated.
TEST_F(RudeHost, MovesTheEditorToASecondPageUntilThatIsClosed) {
    constexpr RECT place = {0, 0, 300, 40};
    Open();
    // Checks the colour too, because a window in the right place could still have stayed empty.
    const auto isIn = [this](HWND window) {
        Settle();
        const HWND shown = GetGUI().GetWindowHandle();
        return GetParent(shown) == window && IsWindowVisible(shown) && GetBackgroundColor() == 0xFFFFFF;
    };
    const HWND first = editor->GetHandle(), second = CreateFrame();
    ComPtr<IPropertyPage> page = CreatePage();
    // Asking for the size must not take the editor away from the page that shows it, nor may
    // releasing such a page.
    EXPECT_EQ(GetInfo(*page), S_OK);
    EXPECT_TRUE(isIn(first));
    page = {};
    EXPECT_TRUE(isIn(first));

    page = CreatePage();
    EXPECT_EQ(page->Activate(second, &place, FALSE), S_OK);
    EXPECT_TRUE(isIn(second));
    // The first page no longer has the editor, so hiding it must not hide what the second page
    // shows.
    EXPECT_EQ(editor->GetPage().Show(SW_HIDE), S_OK);
    EXPECT_TRUE(isIn(second));
    EXPECT_EQ(editor->GetPage().Show(SW_SHOW), S_OK);
    EXPECT_EQ(page->Deactivate(), S_OK);
    EXPECT_TRUE(isIn(first));

    EXPECT_EQ(page->Activate(second, &place, FALSE), S_OK);
    // This time, the page to which the editor would return is closed first. The editor stays where
    // it is, and the next Deactivate has to destroy it.
    editor.reset();
    EXPECT_TRUE(isIn(second));
    EXPECT_EQ(page->Deactivate(), S_OK);
    EXPECT_EQ(GetGUI().GetWindowHandle(), nullptr);
    page = {};
    DestroyWindow(second);
}

TEST_F(RudeHost, FindsEachWindowAsTranslucentAsBeforeWhenTheEditorHasLeftIt) {
    constexpr RECT place = {0, 0, 300, 40};
    const auto isTranslucent = [](HWND window) {
        return (GetWindowLongA(window, GWL_EXSTYLE) & WS_EX_LAYERED) != 0;
    };
    const std::string file = "ChorusStereo data/Skins/default.xml", skin = folder.Read(file);
    // The second skin asks for a translucent window. The host's opaque window may be layered only
    // while that skin is in it, and its translucent window has to remain layered in both rounds.
    for (const std::string opacity : {"", " window.opacity=\"0.5\""}) {
        SCOPED_TRACE(opacity);
        // Puts the attribute into the opening tag. With an empty string, the skin is restored to
        // its original text.
        folder.Write(file, Replace(skin, "<SKIN", "<SKIN" + opacity));
        Load();
        const HWND translucent = CreateFrame(), opaque = CreateFrame();
        SetWindowLongA(translucent, GWL_EXSTYLE, WS_EX_LAYERED);
        const auto first = CreatePage(), second = CreatePage();
        EXPECT_EQ(GetInfo(*first), S_OK); // opens the editor in a hidden window of the page
        ASSERT_EQ(first->Activate(translucent, &place, FALSE), S_OK);
        EXPECT_TRUE(isTranslucent(translucent));
        // Moves the editor out of the translucent window, which must then get back its own style
        // and not that of the skin.
        ASSERT_EQ(second->Activate(opaque, &place, FALSE), S_OK);
        EXPECT_EQ(isTranslucent(opaque), !opacity.empty());
        EXPECT_EQ(second->Deactivate(), S_OK);
        EXPECT_FALSE(isTranslucent(opaque));
        EXPECT_EQ(first->Deactivate(), S_OK);
        EXPECT_TRUE(isTranslucent(translucent));
        for (const HWND frame : {translucent, opaque})
            DestroyWindow(frame);
    }
}

// When the page is closed, it must still remove the first effect's editor from the window.
TEST_F(RudeHost, MayGiveAnOpenPageAnotherEffectOrNone) {
    constexpr RECT place = {0, 0, 300, 40};
    Load();
    const auto other = plugin->library->CreateEffect(plugin->classId);
    const HWND frame = CreateFrame();
    for (const bool withOther : {false, true})
        for (const bool released : {false, true}) {
            SCOPED_TRACE((withOther ? "another effect, " : "no effect, ") +
                         std::string(released ? "released" : "deactivated"));
            auto page = CreatePage();
            EXPECT_EQ(page->Activate(frame, &place, FALSE), S_OK);
            IUnknown* object = other.Get();
            // The flag serves as the number of objects: 1 with another effect, or 0, in which case
            // the pointer isn't needed.
            EXPECT_EQ(page->SetObjects(withOther, &object), S_OK);
            if (released)
                page = {};
            else
                page->Deactivate();
            Settle();
            EXPECT_EQ(GetGUI().GetWindowHandle(), nullptr);
            // Looks at the window itself, because the page's new effect could report no editor
            // while the old one is still there.
            EXPECT_EQ(GetWindow(frame, GW_CHILD), nullptr);
            if (!page) continue;
            // The page can be used again with the other effect. Without any effect, both calls
            // have to fail, but without harm.
            EXPECT_EQ(page->Activate(frame, &place, FALSE), withOther ? S_OK : E_FAIL);
            EXPECT_EQ(page->Deactivate(), withOther ? S_OK : E_FAIL);
        }
    DestroyWindow(frame);
}

TEST_F(RudeHost, MayReleaseThePageWhileItIsClosing) {
    constexpr RECT place = {0, 0, 300, 40};
    Load();
    const HWND frame = CreateFrame();
    // Closing the page has to end either kind of edit: typed text is applied, which the host sees
    // as a change, and a drag is ended.
    for (const bool isTyping : {false, true}) { // otherwise, the user is dragging
        auto page = CreatePage();
        EXPECT_EQ(page->Activate(frame, &place, FALSE), S_OK);
        Settle();
        MoveTo(GetGUI().GetWindowHandle(), Knob * Side + Side / 2, Side / 2);
        if (isTyping) {
            Settle();
            headless::TypeText("e");
            Settle();
            headless::TypeText("25");
        } else {
            headless::PressButton();
            MoveTo(GetGUI().GetWindowHandle(), Knob * Side + Side / 2, 0);
        }
        Settle();
        // Set only now, when the edit is already in progress, so that the listener reacts to what
        // closing the page causes.
        ComPtr<IMediaParamsSetUICallback>::From(plugin->effect.Get())
            ->SetUICallback(MakeComponent<RudeListener>(isTyping ? ParamEdit::Change : ParamEdit::End, [&] {
                                page = {};
                            }).Get());
        // Calls through the plain pointer, because the listener empties the variable during the
        // call. The page must stay alive until Deactivate returns.
        EXPECT_EQ(page.Get()->Deactivate(), S_OK);
        // Shows that the listener was called at all.
        EXPECT_FALSE(page);
        Settle();
        EXPECT_EQ(GetGUI().GetWindowHandle(), nullptr);
        headless::ReleaseButton();
    }
    DestroyWindow(frame);
}

// Before the editor shows the skin of a newly loaded song, it ends the user's drag. The host is notified of
// that and closes the editor, which must then not report that the new skin is broken.
TEST_F(RudeHost, MayCloseTheEditorBeforeItLoadsABrokenSkin) {
    folder.Write("ChorusStereo data/Skins/broken.xml", "<SKIN>");
    Open();
    MoveTo(GetGUI().GetWindowHandle(), Knob * Side + Side / 2, Side / 2);
    headless::PressButton();
    MoveTo(GetGUI().GetWindowHandle(), Knob * Side + Side / 2, 0);
    Settle();
    const std::string broken = "useDefault=\"0\" skinFile=\"Skins\\broken.xml\"";
    // The editor takes over the new skin only when messages are handled. The listener below is
    // therefore set in time, although the state is loaded first.
    EXPECT_EQ(LoadChanged(Save(), "useDefault=\"1\"", broken), S_OK);
    ComPtr<IMediaParamsSetUICallback>::From(plugin->effect.Get())
        ->SetUICallback(MakeComponent<RudeListener>(ParamEdit::End, [&] { editor.reset(); }).Get());
    Settle();
    EXPECT_FALSE(editor);
    // A dialog would be the active window and have a title.
    EXPECT_EQ(GetText(GetActiveWindow()), "") << "the closed editor has opened a dialog";
    headless::ReleaseButton();
    plugin->effect = {};
    EXPECT_TRUE(plugin->library->CanUnload());
}

TEST_F(RudeHost, EndsADragByHidingThePage) {
    Open();
    AutomationClient automation(plugin->effect.Get());
    // The host may hide the page itself or only the window around it. Either way, the user can't
    // finish the drag any more.
    for (const bool withFrame : {false, true}) {
        MoveTo(GetGUI().GetWindowHandle(), Knob * Side + Side / 2, Side / 2);
        headless::PressButton();
        MoveTo(GetGUI().GetWindowHandle(), Knob * Side + Side / 2, 0);
        Settle();
        // Makes sure that the drag is still going on. Otherwise, the end found below could be an
        // earlier one.
        ASSERT_NE(automation.TakeEdits().back().kind, ParamEdit::End);
        if (withFrame)
            ShowWindow(editor->GetHandle(), SW_HIDE);
        else
            editor->GetPage().Show(SW_HIDE);
        Settle();
        const auto edits = automation.TakeEdits();
        ASSERT_FALSE(edits.empty());
        EXPECT_EQ(edits.back().kind, ParamEdit::End);
        headless::ReleaseButton();
        editor->GetPage().Show(SW_SHOW);
        Settle();
    }
}

// Needs a separate process: a page that is released on another thread can't destroy its hidden window.
TEST_F(RudeHost, MayReleaseEverythingOnAnotherThreadWhileAMenuIsOpen) {
    const auto run = [this] {
        constexpr RECT place = {0, 0, 300, 40};
        Load();
        const HWND frame = CreateFrame();
        auto page = CreatePage();
        page->Activate(frame, &place, FALSE);
        Settle();
        QueueClick(Setup);
        // Runs while the menu is open. The window is destroyed here and not in the thread, since
        // only the thread that created a window can destroy it.
        headless::Then([&] {
            DestroyWindow(frame);
            // Waiting for the thread keeps the captured variables valid and makes sure that
            // everything is released before the menu's code continues.
            std::thread([&] {
                page = {};
                plugin->effect = {};
            }).join();
        });
        Settle();
        // Checks in the exit code that the function above has really run, since it empties the
        // effect, and that nothing keeps the library in memory.
        std::exit(!plugin->effect && plugin->library->CanUnload() ? 0 : 1);
    };
    EXPECT_EXIT(run(), testing::ExitedWithCode(0), "");
}

} // namespace
