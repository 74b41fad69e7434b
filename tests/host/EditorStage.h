// A fixture for tests of the editor. It shows a copy of the stereo chorus, with a small test skin, in a
// host's window, and simulates the user's input.
#pragma once

#include "dxwrapper/DXCustomData.h"
#include "host/EditorWindow.h"
#include "host/MfxContext.h"
#include "host/PrivateRegistry.h"
#include "platform/com/TaskMemory.h"
#include "platform/display/Headless.h"
#include "platform/window/Input.h"
#include "platform/window/SystemClass.h"
#include "platform/window/Window.h"
#include "tests/Await.h"
#include "tests/TestFolder.h"
#include "tests/host/BuiltPlugin.h"

#include <chrono>
#include <thread>

namespace Host {

class EditorStage : public testing::Test {
protected:
    // The parts of the skin from left to right, each 20 pixels wide.
    enum Cell { Menu, Presets, Undo, Redo, Next, Setup, Bypass, Own, Knob, Mark, OtherSetup };
    static constexpr int Side = 20;
    static constexpr SIZE SkinSize = {300, 40};
    static constexpr uint32_t white = 0xFFFFFF, yellow = 0xFFFF00; // backgrounds of default.xml and other.xml
    using Texts = std::vector<std::string>;

    EditorStage() {
        using namespace platform::headless;
        Start();
        helperWindow = CreateWindowExA(0, "Static", "", 0, 0, 0, 0, 0, nullptr, nullptr, nullptr, nullptr);
        for (const char* const name : {"config", "Documents"}) // the previous test may have left them
            std::filesystem::remove_all(std::filesystem::path(std::getenv("HOME")) / name);
        std::filesystem::copy_file(CHORUSSTEREO_FILE, file);
        WriteSkin("default.xml", "#FFFFFF");
        WriteSkin("other.xml", "#FFFF00");
        WritePicture("knob.png", 11);
        WritePicture("mark.png", 2);
        for (const auto& [name, delay] : {std::pair("Long", "30"), std::pair("Short", "0")})
            folder.Write(std::string("ChorusStereo data/Presets/") + name + ".preset",
                         "<Preset version=\"4\"><inputParams count=\"9\" p4=\"" + std::string(delay) +
                             "\"/></Preset>");
    }
    ~EditorStage() override {
        editor.reset();
        Settle();
        if (HasFailure()) CloseWindows();
        DestroyWindow(helperWindow);
    }

    std::string SkinPath(const std::string& name) const {
        return folder.At("ChorusStereo data/Skins/" + name);
    }
    void WriteSkin(const std::string& name, const std::string& color) const {
        const std::string button = "<INVISIBLE_ACTION_BUTTON width=\"20\" height=\"20\" action_id=\"";
        folder.Write("ChorusStereo data/Skins/" + name,
                     "<SKIN name=\"Test\" width=\"300\" height=\"40\" internal_v_align=\"top\" "
                     "background_color=\"" +
                         color + "\"><ROW h_align=\"left\">" + button + "OpenMenu\"/>" + button +
                         "OpenPresetsMenu\"/>" + button + "Undo\"/>" + button + "Redo\"/>" + button +
                         "NextPreset\"/>" + button + R"(Show_dsp.input4_ControlSetup"/>
        <INVISIBLE_PARAM_BUTTON width="20" height="20" param_id="dsp.input0"/>
        <INVISIBLE_PARAM_BUTTON width="20" height="20" param_id="own"/>
        <IMAGE_PARAM_KNOB param_id="dsp.input4" image="knob.png" images_count="11"/>
        <IMAGE_PARAM_METER param_id="current_preset.modified" image="mark.png" images_count="2"/>
        <INVISIBLE_ACTION_BUTTON width="20" height="20" action_id="Show_dsp.input5_ControlSetup"/>
        <TEXT string_id="current_preset.name"/></ROW>
        <PARAM id="own" type="integer" min="0" max="9" persistent="true"/>
        <PARAM id="assigned"/><PARAM_LINK from="midi.input4.enabled" to="assigned"/></SKIN>)");
    }
    // The frames are below each other. Their colours are 0x000010, 0x000020 and so on, so that GetShownFrame
    // can tell which one a widget shows.
    void WritePicture(const std::string& name, int frames) const {
        platform::headless::Picture picture{Side, Side * frames, {}};
        for (int frame = 0; frame < frames; ++frame)
            picture.pixels.insert(picture.pixels.end(), Side * Side, static_cast<uint32_t>(frame + 1) * 16);
        ASSERT_TRUE(SavePng(picture, SkinPath(name)));
    }

    static std::filesystem::path GetPreferencesFile() {
        return std::filesystem::path(std::getenv("HOME")) / "config/Quillon Audio/ChorusStereo/global.pref";
    }

    void Load() { plugin.emplace(file); }
    void Open() {
        if (!plugin) Load();
        std::string error;
        editor = EditorWindow::Open(*plugin->library, *plugin->effect, "Test", error);
        ASSERT_TRUE(editor) << error;
        Settle();
    }
    // For tests that show the page in a window of their own, instead of an EditorWindow.
    ComPtr<IPropertyPage> CreatePage(IBaseFilter& effect) const {
        CAUUID pages = {};
        ComPtr<ISpecifyPropertyPages>::From(&effect)->GetPages(&pages);
        ComPtr<IPropertyPage> page;
        EXPECT_EQ(plugin->library->Create(pages.pElems[0], IPropertyPage::iid, page.OutVoid()), S_OK);
        CoTaskMemFree(pages.pElems);
        IUnknown* object = &effect;
        EXPECT_EQ(page->SetObjects(1, &object), S_OK);
        return page;
    }
    ComPtr<IPropertyPage> CreatePage() const { return CreatePage(*plugin->effect); }
    static HWND CreateFrame() {
        return CreateWindowExA(0, "Static", "", WS_POPUP | WS_VISIBLE, 100, 100, 400, 200, nullptr, nullptr,
                               nullptr, nullptr);
    }
    // For tests that have failed while a window was open: Start would otherwise fail in all tests after them.
    static void CloseWindows() {
        std::vector<HWND> open;
        for (HWND window = GetWindow(helperWindow, GW_HWNDFIRST); window;
             window = GetWindow(window, GW_HWNDNEXT))
            if (IsWindowVisible(window)) open.push_back(window); // the plug-in still needs its hidden windows
        for (const HWND window : open)
            DestroyWindow(window);
    }
    static HWND FindModalDialog() {
        for (HWND window = GetWindow(helperWindow, GW_HWNDFIRST); window;
             window = GetWindow(window, GW_HWNDNEXT)) {
            const HWND owner = GetWindow(window, GW_OWNER);
            if (owner && !IsWindowEnabled(owner) && IsWindowEnabled(window) && IsWindowVisible(window))
                return window;
        }
        return nullptr;
    }
    // Handles all input, and lets some time pass: the editor and the plug-in exchange their values by timers.
    static void Settle() {
        // The simulated clock gets this far only while a dialog or menu waits for input that never comes.
        const UINT timeoutMs = failsOnOpenDialog ? 300000 : 10000;
        SetTimer(helperWindow, 1, timeoutMs, [](HWND, UINT, UINT_PTR, DWORD) {
            if (failsOnOpenDialog) {
                const std::string picture = std::filesystem::temp_directory_path() / "editor-left-open.png";
                SavePng(platform::headless::Screenshot(), picture);
                ADD_FAILURE() << "\"" << GetText(GetActiveWindow()) << "\" waits for an answer: " << picture;
            } else {
                // The host may have brought another window to the front.
                SetForegroundWindow(FindModalDialog());
            }
            platform::headless::TypeKey(VK_ESCAPE);
        });
        for (int i = 0; i < 4; ++i) {
            platform::headless::RunUntilIdle();
            platform::headless::AdvanceClock(60);
        }
        platform::headless::RunUntilIdle();
    }
    template <class F>
    static bool Becomes(F&& condition) {
        return Await([&] { return Settle(), condition(); });
    }

    auto& GetGUI() const {
        return *ComPtr<Ardel::Audio::DX::IDXCustomData>::From(plugin->effect.Get())->GetPluginGUI();
    }
    auto& GetConnections() const {
        return *ComPtr<Ardel::Audio::DX::IDXCustomData>::From(plugin->effect.Get())->GetGUIConnections();
    }
    double GetInput(int index) const { return GetConnections().inputParams->Get(index).GetValue(); }

    platform::headless::Picture TakePicture() const {
        return platform::headless::Screenshot(GetGUI().GetWindowHandle());
    }
    uint32_t GetColorAt(int cell) const { return TakePicture().At(cell * Side + Side / 2, Side / 2); }
    uint32_t GetBackgroundColor() const { return TakePicture().At(SkinSize.cx - 2, SkinSize.cy - 2); }
    int GetShownFrame(Cell cell) const { return static_cast<int>(GetColorAt(cell) / 16) - 1; }

    static void MoveTo(HWND window, int x, int y) {
        POINT point = {x, y};
        ClientToScreen(window, &point);
        platform::headless::MoveMouse(point.x, point.y);
    }
    // The input is handled only by the next message loop, for example in Settle.
    void QueueClick(Cell cell, int dragY = 0) const {
        platform::headless::AdvanceClock(2000); // no double-click
        const HWND window = GetGUI().GetWindowHandle();
        MoveTo(window, cell * Side + Side / 2, Side / 2);
        platform::headless::PressButton();
        if (dragY) MoveTo(window, cell * Side + Side / 2, Side / 2 + dragY);
        platform::headless::ReleaseButton();
    }
    void Click(Cell cell, int dragY = 0) const {
        QueueClick(cell, dragY);
        Settle();
    }
    static void Type(const std::string& text) {
        platform::headless::TypeText(text);
        platform::headless::TypeKey(VK_RETURN);
    }
    // Types the first letters of a menu item. Input for the dialog that it opens must be queued afterwards.
    void Choose(Cell menu, const std::string& item) const {
        QueueClick(menu);
        Type(item);
    }

    // Queues the answer to a dialog that is about to open. Before that, its title is added to `dialogTitles`.
    void Answer(int key) {
        platform::headless::Then([this] { dialogTitles.push_back(GetText(GetActiveWindow())); });
        platform::headless::TypeKey(key);
    }
    Texts TakeDialogTitles() { return std::exchange(dialogTitles, {}); }

    static std::string GetText(HWND window) {
        std::string text(static_cast<size_t>(GetWindowTextLengthA(window)) + 1, '\0');
        text.resize(static_cast<size_t>(GetWindowTextA(window, text.data(), static_cast<int>(text.size()))));
        return text;
    }
    // Adds the window and the child windows at every level, except for hidden ones.
    static void AddVisible(HWND window, std::vector<HWND>& found) {
        if (!IsWindowVisible(window)) return;
        found.push_back(window);
        for (HWND child = GetWindow(window, GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT))
            AddVisible(child, found);
    }
    static void Click(HWND window) {
        RECT area;
        GetClientRect(window, &area);
        platform::headless::AdvanceClock(2000);
        MoveTo(window, area.right / 2, area.bottom / 2);
        platform::headless::PressButton();
        platform::headless::ReleaseButton();
        platform::headless::RunUntilIdle();
    }
    static HWND FindByText(HWND window, const std::string& text) {
        std::vector<HWND> all;
        AddVisible(window, all);
        for (const HWND found : all)
            if (GetText(found) == text) return found;
        ADD_FAILURE() << "no visible window has the text " << text;
        return nullptr;
    }

    std::string Save() const { return plugin->Save(*plugin->effect); }
    // The editor's part of the state.
    std::string SaveGUI() const {
        const std::string state = Save();
        const size_t from = state.find("<GUI");
        return from == state.npos ? "" : state.substr(from, state.find("</GUI>") - from);
    }
    static std::string Replace(std::string text, const std::string& from, const std::string& to) {
        const size_t at = text.find(from);
        EXPECT_NE(at, text.npos) << from << " in " << text;
        return at == text.npos ? text : text.replace(at, from.size(), to);
    }
    // Also corrects the length, which is stored before the text.
    HRESULT LoadChanged(std::string state, const std::string& from, const std::string& to) const {
        state = Replace(std::move(state), from, to);
        constexpr size_t header = 24;
        const auto size = static_cast<ULONG>(state.size() - header - sizeof(ULONG));
        std::memcpy(state.data() + header, &size, sizeof size);
        return plugin->Load(*plugin->effect, state);
    }

    void SendController(int channel, int number, int value) const {
        const auto synth = ComPtr<IMfxSoftSynth>::From(plugin->effect.Get());
        const MfxData message = {0, static_cast<BYTE>(0xB0 + channel - 1), static_cast<BYTE>(number),
                                 static_cast<BYTE>(value), 0};
        EXPECT_EQ(synth->OnData(0, MakeComponent<MfxDataQueue>(std::vector{message}).Get()), S_OK);
    }

    static inline HWND helperWindow = nullptr;
    // Settle closes dialogs that a test has left open. If this is true, it also reports them as failures.
    static inline bool failsOnOpenDialog = true;
    const PrivateRegistry registry;
    const CTestFolder folder;
    const std::filesystem::path file = folder.path / "ChorusStereo.so";
    Texts dialogTitles;
    std::optional<BuiltPlugin> plugin;
    std::unique_ptr<EditorWindow> editor;
};

} // namespace Host
