// Presets that the user chooses in the host's own list of presets, while the editor is open.
#include "platform/streaming/FilterPresets.h"
#include "tests/host/EditorStage.h"

using namespace Host;
namespace headless = platform::headless;

namespace {

class HostPresets : public EditorStage {
protected:
    enum { Long, Short }; // presets with a delay of 30 ms and 0 ms
    void SetPreset(int index) {
        EXPECT_EQ(ComPtr<IStaticFilterPreset>::From(plugin->effect.Get())->LoadPreset(index), S_OK);
    }
    void Automate(float control) {
        ComPtr<IMediaParams>::From(plugin->effect.Get())->SetParam(BuiltPlugin::Delay, control);
        Settle();
    }
    double GetDelayAfter(Cell button) {
        Click(button);
        return GetInput(BuiltPlugin::Delay);
    }
};

} // namespace

TEST_F(HostPresets, CanBeUndone) {
    Open();
    Automate(0.25f);
    SetPreset(Long);
    Settle();
    EXPECT_EQ(GetDelayAfter(Undo), 7.5);
    EXPECT_EQ(GetDelayAfter(Redo), 30);
    EXPECT_EQ(GetDelayAfter(Undo), 7.5);

    // If the second preset follows before the editor has shown the first one, they are a single undo step.
    SetPreset(Long);
    SetPreset(Short);
    Settle();
    EXPECT_EQ(GetDelayAfter(Undo), 7.5);
}

// The host closes the editor before it has shown the preset, and opens it again.
TEST_F(HostPresets, CanBeUndoneAfterTheEditorHasBeenReopened) {
    Open();
    Automate(0.25f);
    SetPreset(Long);
    editor.reset();
    Open();
    EXPECT_EQ(GetDelayAfter(Undo), 7.5);
    EXPECT_EQ(GetDelayAfter(Redo), 30);

    SetPreset(Short);
    editor.reset();
    SetPreset(Long);
    Open();
    EXPECT_EQ(GetDelayAfter(Undo), 0);
    EXPECT_EQ(GetDelayAfter(Undo), 30);

    // Automation is not an undo step. But when Redo has changed the automated value, Undo restores it.
    Automate(0.5f);
    editor.reset();
    Open();
    EXPECT_EQ(GetDelayAfter(Redo), 0);
    EXPECT_EQ(GetDelayAfter(Undo), 15);
}

TEST_F(HostPresets, DoNotEndADrag) {
    Open();
    Click(Knob, -3);
    const double before = GetInput(BuiltPlugin::Delay);
    AutomationClient automation(plugin->effect.Get());
    headless::AdvanceClock(2000);
    const HWND window = GetGUI().GetWindowHandle();
    const auto drag = [&](int y) {
        MoveTo(window, Knob * Side + Side / 2, Side / 2 - y);
        Settle();
    };
    drag(0);
    headless::PressButton();
    drag(4);
    SetPreset(Short);
    Settle();
    drag(8);
    const double after = GetInput(BuiltPlugin::Delay);
    EXPECT_GT(after, 0);
    headless::ReleaseButton();
    Settle();
    const std::vector<ParamEdit> edits = automation.TakeEdits();
    const ParamEdit end = {ParamEdit::End, BuiltPlugin::Delay, 0};
    EXPECT_EQ(std::ranges::count(edits, end), 1);
    EXPECT_EQ(edits.back(), end);
    EXPECT_EQ(GetDelayAfter(Undo), 0);
    EXPECT_EQ(GetDelayAfter(Undo), before);
    EXPECT_EQ(GetDelayAfter(Redo), 0);
    EXPECT_EQ(GetDelayAfter(Redo), after);
}

// The user is dragging a knob for a value that exists only in the skin.
TEST_F(HostPresets, AreUndoneTogetherWithTheGestureThatTheyInterrupt) {
    const std::string skin = "ChorusStereo data/Skins/default.xml";
    folder.Write(skin, Replace(folder.Read(skin), "KNOB param_id=\"dsp.input4\"", "KNOB param_id=\"own\""));
    Open();
    Click(Own);
    const std::string before = SaveGUI();
    headless::AdvanceClock(2000);
    MoveTo(GetGUI().GetWindowHandle(), Knob * Side + Side / 2, Side / 2);
    headless::PressButton();
    MoveTo(GetGUI().GetWindowHandle(), Knob * Side + Side / 2, -60);
    Settle();
    EXPECT_NE(SaveGUI(), before);
    SetPreset(Long);
    headless::ReleaseButton();
    Settle();
    EXPECT_EQ(GetDelayAfter(Undo), 20);
    EXPECT_EQ(SaveGUI(), before);
}
