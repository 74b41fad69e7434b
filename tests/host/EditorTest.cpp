// The editor of the built plug-in: how it works with the host, and with other editors on the same screen.
#include "platform/com/TaskMemory.h"
#include "tests/host/EditorStage.h"

#include <dlfcn.h>
#include <future>
#include <sys/stat.h>

using namespace Host;
using namespace std::chrono_literals;
namespace fs = std::filesystem;

namespace {

// Adds what tests with two editors need. Simulated clicks go to screen positions, so each window
// must have a place where the other doesn't cover it.
class Editor : public EditorStage {
protected:
    // SWP_NOSIZE makes the two zeros after y ineffective. The z-order is not excluded, and nullptr
    // equals HWND_TOP, so the window also comes to the front.
    static void PlaceWindow(EditorWindow& editor, int y) {
        SetWindowPos(editor.GetHandle(), nullptr, 0, y, 0, 0, SWP_NOSIZE);
        platform::headless::RunUntilIdle();
    }
};

// The host's side of a property page. It records each status that the page reports, in order, so
// that a test can compare the first and the last one.
class Site final : public CUnknown, public IPropertyPageSite {
public:
    Site() : CUnknown(nullptr) {}
    DECLARE_IUNKNOWN
    HRESULT OnStatusChange(DWORD flags) override { return statuses.push_back(flags), S_OK; }
    HRESULT GetLocaleID(DWORD*) override { return E_NOTIMPL; }
    HRESULT GetPageContainer(IUnknown**) override { return E_NOTIMPL; }
    // S_FALSE tells the page that the host has not used the key.
    HRESULT TranslateAccelerator(MSG*) override { return S_FALSE; }
    std::vector<DWORD> statuses;
};

} // namespace

// Takes one page through its whole life: without an effect, with one, active, hidden, deactivated,
// active again, and finally released. The steps depend on this order, since most of the error
// codes show what the page refuses in its current state.
TEST_F(Editor, ThePropertyPageShowsItAndReportsChanges) {
    Load();
    CAUUID pages = {};
    ASSERT_EQ(ComPtr<ISpecifyPropertyPages>::From(plugin->effect.Get())->GetPages(&pages), S_OK);
    ComPtr<IPropertyPage> page;
    ASSERT_EQ(plugin->library->Create(pages.pElems[0], IPropertyPage::iid, page.OutVoid()), S_OK);
    CoTaskMemFree(pages.pElems);

    const HWND frame = CreateFrame();
    const RECT place = {10, 20, 310, 60};
    PROPPAGEINFO info = {};
    // The missing rectangle doesn't matter yet: without an effect the result is E_FAIL, while the
    // same call gives E_POINTER once SetObjects has succeeded.
    EXPECT_EQ(page->Activate(frame, nullptr, FALSE), E_FAIL);
    EXPECT_EQ(page->GetPageInfo(&info), E_FAIL);
    EXPECT_EQ(page->IsPageDirty(), E_FAIL);

    const auto site = MakeComponent<Site>();
    // There is no site to remove yet. Setting a second site without removing the first is refused
    // with the same code.
    EXPECT_EQ(page->SetPageSite(nullptr), E_UNEXPECTED);
    EXPECT_EQ(page->SetPageSite(site.Get()), S_OK);
    EXPECT_EQ(page->SetPageSite(site.Get()), E_UNEXPECTED);
    // The first object is not an effect, so the page has to look further in the array to find the
    // one it can edit.
    IUnknown* objects[] = {static_cast<IPropertyPageSite*>(site.Get()), plugin->effect.Get()};
    EXPECT_EQ(page->SetObjects(2, objects), S_OK);

    ASSERT_EQ(page->GetPageInfo(&info), S_OK);
    EXPECT_EQ(info.size.cx, SkinSize.cx);
    EXPECT_EQ(info.size.cy, SkinSize.cy);
    // The title is empty but still allocated, so the caller must free it after every successful
    // GetPageInfo.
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
    // The frame is a popup without a border at (100, 100), so the place (10, 20) inside it becomes
    // (110, 120) on the screen.
    EXPECT_EQ(area.left, 110);
    EXPECT_EQ(area.top, 120);
    EXPECT_EQ(GetBackgroundColor(), white);

    EXPECT_EQ(page->Show(2), E_INVALIDARG);
    // Starts from a clean page and an empty record, so that the statuses checked below come from
    // the click and the Apply after it.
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
    // Deactivate destroys the window, whereas Show(SW_HIDE) above merely made it invisible.
    EXPECT_FALSE(IsWindow(shown));
    EXPECT_EQ(page->Activate(frame, &place, FALSE), S_OK) << "a page can be activated again";
    EXPECT_EQ(GetBackgroundColor(), white);
    // The effect outlives the page here, so its GUI can still be asked, and must no longer have a
    // window.
    page = {}; // released while it is still active
    EXPECT_EQ(GetGUI().GetWindowHandle(), nullptr);
    Settle();
    DestroyWindow(frame);
}

// Covers the time between a load and the moment when the editor takes over the loaded values. In
// that time, neither saving nor closing may bring back the editor's older values.
TEST_F(Editor, KeepsAStateThatWasLoadedOnAnotherThreadWhenItsWindowIsClosed) {
    Open();
    Click(Own);
    const std::string state = Save();
    const std::string one = "name=\"own\" value=\"1\"", seven = "name=\"own\" value=\"7\"";
    const auto load = [&] {
        // Waiting for the result blocks the thread of the window, so the load must finish without
        // any message being handled there.
        EXPECT_EQ(std::async(std::launch::async, [&] { return LoadChanged(state, one, seven); }).get(), S_OK);
    };
    load();
    EXPECT_NE(Save().find(seven), std::string::npos) << "must be saved even before the editor shows it";
    Click(Own); // by now, the editor shows the loaded state
    EXPECT_NE(Save().find("name=\"own\" value=\"8\""), std::string::npos) << SaveGUI();
    // Nothing settles between this load and the closing, so the editor still has the old value 8
    // when it goes away.
    load();
    editor.reset();
    EXPECT_NE(Save().find(seven), std::string::npos) << SaveGUI();
    Open();
    EXPECT_NE(Save().find(seven), std::string::npos) << SaveGUI();
}

// If the drag ended, the parameter's automation would move the knob.
TEST_F(Editor, ADragContinuesWhenTheHostStopsPlaying) {
    Open();
    AutomationClient automation(plugin->effect.Get());
    // The automation holds the delay at 0. A greater value after playing therefore proves that the
    // drag still has control of the parameter.
    automation.AddSegment(BuiltPlugin::Delay, MP_CURVE_LINEAR, 0, 1000000000, 0, 0);
    Player player({.types = {MakeType(SampleFormat::Float32, 2)}}, plugin->effect.Get(), {});
    ASSERT_EQ(player.Connect(), S_OK);
    // Each call plays a new stream of three blocks, then S_FALSE ends it. A block of 4096 bytes is
    // 512 frames of two 4-byte samples. The delay is read after the editor has settled.
    const auto play = [&] {
        EXPECT_EQ(player.Run(), S_OK);
        player.Start([silence = std::vector<BYTE>(4096), blocks = 0](SourceFilter& source) mutable {
            return blocks++ < 3 ? source.Push({.data = silence}) : S_FALSE;
        });
        player.Finish();
        Settle();
        return GetInput(BuiltPlugin::Delay);
    };
    // A positive y is upwards. drag(16) puts the pointer at 10 - 16 = -6, above the window, so the
    // knob gets this move only because it has captured the mouse.
    const auto drag = [this](int y) {
        MoveTo(GetGUI().GetWindowHandle(), Knob * Side + Side / 2, Side / 2 - y);
        Settle();
    };
    EXPECT_EQ(play(), 0);
    // Drops what has been recorded so far, so that the edits counted below belong to the drag.
    automation.TakeEdits();
    drag(0);
    platform::headless::PressButton();
    drag(8);
    const double before = play();
    EXPECT_GT(before, 0);
    EXPECT_EQ(player.Stop(), S_OK);
    drag(16);
    EXPECT_GT(play(), before);
    platform::headless::ReleaseButton();
    Settle();
    const std::vector<ParamEdit> edits = automation.TakeEdits();
    const ParamEdit end = {ParamEdit::End, BuiltPlugin::Delay, 0};
    // One End at the very end means that stopping the host did not finish the gesture early, and
    // that releasing the button did not finish it twice.
    EXPECT_EQ(std::ranges::count(edits, end), 1);
    EXPECT_EQ(edits.back(), end);
    EXPECT_EQ(play(), 0);

    // This gesture does not come from the editor, so it ends when the host stops.
    auto& input = GetConnections().inputParams->Get(BuiltPlugin::Delay);
    input.BeginCapture();
    EXPECT_EQ(player.Stop(), S_OK);
    EXPECT_FALSE(input.IsCaptured());
}

TEST_F(Editor, AcceptsATypedValueIfTheHostHidesThePage) {
    Open();
    MoveTo(GetGUI().GetWindowHandle(), Knob * Side + Side / 2, Side / 2);
    // Settling before each text ensures that the key "e" has opened the field before the digits
    // arrive. No Return follows, so the value 12 is still pending when the page is hidden.
    for (const char* const typed : {"e", "12"}) {
        Settle();
        platform::headless::TypeText(typed);
    }
    Settle();
    const auto& input = GetConnections().inputParams->Get(BuiltPlugin::Delay);
    EXPECT_TRUE(input.IsCaptured());
    EXPECT_EQ(editor->GetPage().Show(SW_HIDE), S_OK);
    Settle();
    EXPECT_FALSE(input.IsCaptured());
    EXPECT_EQ(input.GetValue(), 12);

    // Another editor in the same window, or the host itself, may also have such a field.
    EXPECT_EQ(editor->GetPage().Show(SW_SHOW), S_OK);
    RECT place;
    GetWindowRect(editor->GetHandle(), &place);
    const HWND otherField = CreateWindowExA(0, "Static", "", WS_POPUP | WS_VISIBLE, place.left, place.bottom,
                                            50, 20, editor->GetHandle(), nullptr, nullptr, nullptr);
    SetFocus(otherField);
    // This time the focus is in a field that doesn't belong to the page, so hiding the page must
    // leave it there.
    EXPECT_EQ(editor->GetPage().Show(SW_HIDE), S_OK);
    EXPECT_EQ(GetFocus(), otherField);
    DestroyWindow(otherField);
}

TEST_F(Editor, DoesNotAccessParametersWhileAnotherThreadLoadsAState) {
    Open();
    // Runs the operation on another thread, as a loading host would, but waits for it, so that the
    // steps of the test keep their order.
    const auto call = [this](void (Ardel::Audio::Plugin::IPluginGUI::*operation)()) {
        std::async(std::launch::async, [&] { (GetGUI().*operation)(); }).get();
    };
    call(&Ardel::Audio::Plugin::IPluginGUI::DisableGUI);
    Click(Knob, -10);
    // 20 is the initial delay: the drag has had no effect while the GUI is disabled.
    EXPECT_EQ(GetInput(4), 20);
    GetConnections().inputParams->Get(4).SetValue(30);
    Settle();
    EXPECT_LT(GetShownFrame(Knob), 10) << "the other values may not have been loaded yet";
    call(&Ardel::Audio::Plugin::IPluginGUI::EnableGUI);
    // Frame 10 is the last of the knob's 11 pictures and belongs to the value 30. It may appear
    // only now, although the value was set before.
    EXPECT_TRUE(Becomes([&] { return GetShownFrame(Knob) == 10; }));
    Click(Knob, 10);
    EXPECT_LT(GetInput(4), 30);
}

TEST_F(Editor, TheHostCanSaveLoadAndPlayWhileADialogOrMenuIsOpen) {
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
    // Must be called after the input that opens the dialog or menu. The queued function then runs
    // inside its message loop, and the Escape after it closes it.
    const auto saveMeanwhile = [&] {
        platform::headless::Then([&] {
            ++asked;
            EXPECT_NE(SaveGUI().find("useDefault=\"1\""), std::string::npos);
            auto served =
                std::async(std::launch::async, [&] { return plugin->Load(*plugin->effect, Save()) == S_OK; });
            // This blocks the window's thread too, so loading and saving must not depend on its
            // messages. The limit merely reports a hang: the destructor of the future still waits
            // for the thread.
            EXPECT_EQ(served.wait_for(5s), std::future_status::ready);
            const int before = blocks;
            // Ten more blocks show that the sound goes on while the dialog or menu is open, not
            // just that it had started.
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
        QueueClick(menu);
        saveMeanwhile();
        Settle();
    }
    // Four dialogs and three menus. Without this count, a function that never ran would go
    // unnoticed.
    EXPECT_EQ(asked, 7);
    stop = true;
    player.Stop();
}

TEST_F(Editor, ItsMenusOpenAtThePointer) {
    Open();
    for (const Cell cell : {Menu, Presets, Setup}) {
        QueueClick(cell);
        POINT pointer = {};
        RECT menu = {};
        // The position must be read while the menu is open. The menu has the mouse capture during
        // that time, which is how its window is found.
        platform::headless::Then([&] {
            GetCursorPos(&pointer);
            GetWindowRect(GetCapture(), &menu);
        });
        platform::headless::TypeKey(VK_ESCAPE);
        Settle();
        EXPECT_EQ(std::pair(menu.left, menu.top), std::pair(pointer.x, pointer.y)) << cell;
    }
}

TEST_F(Editor, ReportsModelsThatCannotBeLoadedAndKeepsTheirState) {
    const std::string good = R"(<MODEL id="core"><PARAM id="a" max="9" persistent="true"/></MODEL>)";
    folder.Write("ChorusStereo data/Model/model.model", good);
    Load();
    const std::string seven = "value=\"7\"";
    EXPECT_EQ(LoadChanged(Save(), "name=\"a\" value=\"0\"", "name=\"a\" " + seven), S_OK);
    const std::string project = Save();
    ASSERT_NE(project.find(seven), project.npos) << project;
    // Unloads the plug-in before the model file is replaced, so that the next Load has to read the
    // broken text.
    plugin.reset();

    folder.Write("ChorusStereo data/Model/model.model", "<MODEL id=\"core\"><PARAM");
    Load();
    EXPECT_EQ(plugin->Load(*plugin->effect, project), S_OK);
    EXPECT_NE(Save().find(seven), std::string::npos);
    // Must be queued before Open, which settles while the error dialog is already waiting for an
    // answer.
    Answer(VK_ESCAPE);
    Open();
    EXPECT_EQ(TakeDialogTitles(), Texts{"Error"});
    EXPECT_NE(Save().find(seven), std::string::npos);
    Click(Next);
    EXPECT_EQ(Save().find(seven), std::string::npos) << "the preset contains no state for the model";
    // Undo must restore even the state of a model that could not be loaded. It is saved from here
    // and given to the repaired model below.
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

TEST_F(Editor, WorksAfterTheMonoVersionsEditorHasBeenClosedAndUnloaded) {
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
    // RTLD_NOLOAD finds a library only if it is still in memory, so null proves that the mono
    // version is really gone before the stereo editor is used again.
    EXPECT_EQ(dlopen(folder.At("ChorusMono.so").c_str(), RTLD_NOLOAD | RTLD_LAZY), nullptr);
    Click(Own);
    Click(Knob, -20);
    EXPECT_NE(SaveGUI().find("name=\"own\" value=\"2\""), std::string::npos) << SaveGUI();
    EXPECT_GT(GetInput(4), 20);
    Click(Undo);
    EXPECT_EQ(GetInput(4), 20);
}

TEST_F(Editor, CanBeUsedWhileAnotherEditorHasADialogOpen) {
    Open();
    PlaceWindow(*editor, 0);
    auto second = plugin->library->CreateEffect(plugin->classId);
    std::string error;
    const auto secondEditor = EditorWindow::Open(*plugin->library, *second, "Second", error);
    ASSERT_TRUE(secondEditor) << error;
    PlaceWindow(*secondEditor, 700); // so that its dialogs don't cover the first editor

    for (const char* const item : {"About", "Global", "Set Preset"}) {
        SCOPED_TRACE(item);
        Choose(Presets, "Save As...");
        Settle();
        const HWND save = GetActiveWindow();
        // Choose clicks in the editor of plugin->effect, so the effects are swapped while the
        // second editor is meant, and swapped back at once.
        std::swap(plugin->effect, second);
        Choose(Menu, item);
        Settle();
        std::swap(plugin->effect, second);
        const HWND other = GetActiveWindow();
        ASSERT_EQ(GetWindow(other, GW_OWNER), secondEditor->GetHandle());

        // The dialog that opened first is answered first, while the later one of the other editor
        // stays open. The item serves as the file name, which gives each round its own preset.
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

TEST_F(Editor, CanBeClosedWhileAnyOfItsMenusOrDialogsIsOpen) {
    Load();
    // Without an item, the menu itself is open when the editor is closed.
    const std::pair<Cell, const char*> questions[] = {
        {Menu, nullptr},           {Presets, nullptr},  {Setup, nullptr}, {Menu, "Set Preset"},
        {Menu, "Preset Settings"}, {Menu, "Global"},    {Menu, "About"},  {Presets, "Load"},
        {Presets, "Save As..."},   {Setup, "Settings"},
    };
    // The first pass closes just the editor and keeps the plug-in for the next question. The
    // second also releases the effect, and then unloads the library each time.
    for (const bool withEffect : {false, true})
        for (const auto& [cell, item] : questions) {
            SCOPED_TRACE(item ? item : "menu");
            if (!plugin) Load();
            Open();
            if (item)
                Choose(cell, item);
            else
                QueueClick(cell);
            bool gone = false;
            // clang before version 16 can't capture structured bindings directly
            platform::headless::Then([&, item = item] {
                editor.reset();
                if (withEffect) plugin->effect = {};
                const bool isModal = !item || std::string(item) != "Settings";
                // Inside a modal dialog or a menu, the library's code is still running beneath
                // this function, so it must refuse to be unloaded even without an effect.
                // "Settings" is not modal and doesn't hold it.
                EXPECT_EQ(plugin->library->CanUnload(), withEffect && !isModal);
                gone = true;
            });
            // No Escape is queued: the menu or dialog has to end by itself once its editor is
            // gone.
            Settle();
            EXPECT_TRUE(gone);
            if (!withEffect) continue;
            EXPECT_TRUE(plugin->library->CanUnload());
            plugin.reset();
            EXPECT_EQ(dlopen(file.c_str(), RTLD_NOLOAD | RTLD_LAZY), nullptr);
        }
}

// Any program could create pipes with the names of these files. Opening a pipe may block forever.
TEST_F(Editor, DoesNotWaitForPipesInPlaceOfItsFiles) {
    const fs::path presets = fs::path(std::getenv("HOME")) / "Documents/Quillon Audio/Chorus/Stereo/Presets";
    for (const fs::path& file : {GetPreferencesFile(), presets / "Default.preset",
                                 fs::path(SkinPath("knob.png")), fs::path(SkinPath("mark.png"))}) {
        fs::create_directories(file.parent_path());
        // mkfifo fails if the name exists, and the stage has already written the two pictures.
        fs::remove(file);
        ASSERT_EQ(mkfifo(file.c_str(), 0600), 0) << file;
    }
    // Nothing ever writes to the pipes, so an ordinary blocking open for reading would hang here
    // instead of failing a check.
    Open();
    EXPECT_EQ(GetBackgroundColor(), white);
}
