// Assigning MIDI controllers to parameters with the editor's Learn commands.
#include "tests/host/EditorStage.h"

using namespace Host;

namespace {

using EditorLearning = EditorStage;

} // namespace

// Follows one assignment from the menu command through the saved state to the knob, and then
// removes it again.
TEST_F(EditorLearning, LearnsAController) {
    Open();
    const std::string before = Save();
    Choose(Setup, "MIDI Learn");
    Settle();
    SendController(3, 123, 0); // "all notes off": some keyboards send it when the last key is released
    Settle();
    EXPECT_EQ(Save(), before);
    SendController(3, 74, 10);
    Settle();
    // The first movement only assigns the controller. The saved state then no longer claims the
    // default assignments and holds the number and channel that were received.
    const std::string state = Save();
    EXPECT_NE(state.find("MIDIInputDefault=\"0\""), state.npos);
    const size_t setting = state.find("<setting4");
    ASSERT_NE(setting, state.npos);
    // Cuts out this one element up to its closing bracket, so that attributes of other settings
    // can't satisfy the checks.
    const std::string stored = state.substr(setting, state.find('>', setting) - setting);
    for (const char* const part : {"number=\"74\"", "channel=\"3\"", "midiEnabled=\"1\""})
        EXPECT_NE(stored.find(part), stored.npos) << part << " in " << stored;

    SendController(3, 74, 127);
    // The shown knob follows with a delay, so the test waits for it. The highest controller value,
    // 127, gives 30 for parameter 4.
    EXPECT_TRUE(Becomes([&] { return GetShownFrame(Knob) == 10; })) << GetShownFrame(Knob);
    EXPECT_EQ(GetInput(4), 30);
    Choose(Setup, "MIDI Unlearn");
    Settle();
    // After Unlearn the controller has no effect, so the value stays at 30 instead of following to
    // the other end.
    SendController(3, 74, 0);
    EXPECT_EQ(GetInput(4), 30);

    Choose(Setup, "MIDI Learn");
    Settle();
    // Loaded while learning is still waiting for a controller.
    EXPECT_EQ(plugin->Load(*plugin->effect, before), S_OK);
    Settle();
    EXPECT_NE(Save().find("MIDIInputDefault=\"1\""), std::string::npos)
        << "loading a state must not count as the user's change";
}

TEST_F(EditorLearning, ChangesNothingUnlessAControllerIsMoved) {
    Open();
    const std::string before = Save();
    // Covers choosing the command repeatedly for the same knob as well as changing to another one
    // and back.
    for (const Cell cell : {Setup, Setup, OtherSetup, Setup, Setup}) {
        Choose(cell, "MIDI Learn");
        Settle();
        EXPECT_EQ(Save(), before);
    }
    Choose(OtherSetup, "Settings");
    Settle();
    // The first click turns learning on and the second one turns it off.
    for (int press = 0; press < 2; ++press)
        Click(FindByText(GetActiveWindow(), "Learn"));
    for (int stop = 0; stop < 5; ++stop) // moves the focus through all text boxes
        platform::headless::TypeKey(VK_TAB);
    platform::headless::TypeKey(VK_ESCAPE);
    Settle();
    Choose(Setup, "MIDI Unlearn");
    Settle();
    EXPECT_EQ(Save(), before);
    // Nothing is learning any more, so this controller must not be assigned to a parameter.
    SendController(1, 4, 127);
    Settle();
    EXPECT_EQ(Save(), before);

    // Loading another preset does not stop the learning.
    Choose(Setup, "MIDI Learn");
    Settle();
    Click(Next);
    // This movement is learned for parameter 4 although the preset changed in between; the next
    // one, with 127, sets the value.
    SendController(1, 74, 0);
    Settle();
    SendController(1, 74, 127);
    EXPECT_EQ(GetInput(4), 30);
    const std::string learned = Save();
    EXPECT_NE(learned.find("MIDIInputDefault=\"0\""), learned.npos);
    // A single undo takes back the assignment.
    Click(Undo);
    EXPECT_NE(Save().find("MIDIInputDefault=\"1\""), std::string::npos) << "learning is a separate undo step";
}

TEST_F(EditorLearning, OnlyOneParameterLearnsAtATime) {
    Open();
    const auto move = [this](int controller) {
        // Static, so that each call sends a new value, which counts as a movement.
        static int value = 0;
        SendController(1, controller, ++value);
        Settle();
    };
    const auto getNumbers = [this] {
        // Parameter 4 belongs to the Setup cell and parameter 5 to OtherSetup.
        auto& settings = GetConnections().midiController->GetInputSettings();
        return std::pair(settings.Get(4).GetNumber(), settings.Get(5).GetNumber());
    };
    Choose(Setup, "MIDI Learn");
    Settle();
    move(74);
    move(1);
    EXPECT_EQ(getNumbers().first, 74) << "the menu command learns only one controller";
    Choose(OtherSetup, "MIDI Learn");
    Settle();
    // Takes over the learning that OtherSetup had just begun, so controller 20 goes to parameter 4
    // alone.
    Choose(Setup, "MIDI Learn");
    Settle();
    move(20);
    const int before = getNumbers().second;
    EXPECT_EQ(getNumbers().first, 20);
    EXPECT_NE(before, 20);

    // The Learn button in the Settings dialog stays on until another parameter learns.
    const auto pressLearn = [this](Cell cell) {
        Choose(cell, "Settings");
        Settle();
        Click(FindByText(GetActiveWindow(), "Learn"));
        Settle();
    };
    // Learning begun from the menu must end when the dialog of the other parameter begins to
    // learn.
    Choose(Setup, "MIDI Learn");
    Settle();
    pressLearn(OtherSetup);
    move(21);
    // In the dialog each further controller replaces the one before, so 22 remains for parameter
    // 5, while parameter 4 keeps 20.
    move(22);
    EXPECT_EQ(getNumbers(), std::pair(20, 22));
    // Ends the lasting learning of parameter 5, which therefore keeps 22 when controller 23 is
    // moved.
    pressLearn(Setup);
    move(23);
    EXPECT_EQ(getNumbers(), std::pair(23, 22));
}
