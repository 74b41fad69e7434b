// Plays the scenarios in tests/host/scenarios/. Each file is a skin, followed by a comment with commands, one
// on each line. After "=>" is the result that the command must have:
//
//     click X Y                         a click at this position in the editor
//     double X Y, right X Y             a double-click, or a right click
//     press X Y, move X Y, release      the parts of a drag
//     wheel X Y NOTCHES                 turns the wheel up, or down if the number is negative
//     type TEXT, key CODE               types a text, or the key with this virtual key code
//     wait MS                           lets time pass
//     set N VALUE, get N                changes or returns the effect's parameter N, as a host would
//     held N                            1 while a user changes the parameter, otherwise 0
//     program N                         loads a factory preset
//     midi CHANNEL NUMBER VALUE         sends a controller
//     save, load                        saves the song, and loads it again
//     fresh                             loads the song into a new effect and opens its editor
//     close, open                       closes or opens the editor
//     pixel X Y                         returns a pixel's colour
#include "platform/streaming/FilterPresets.h"
#include "tests/host/EditorStage.h"

#include <fstream>
#include <iterator>
#include <map>
#include <sstream>

using namespace Host;
namespace headless = platform::headless;
namespace fs = std::filesystem;

namespace {

std::vector<fs::path> FindScenarios() {
    std::vector<fs::path> files(fs::directory_iterator(SCENARIOS_FOLDER), fs::directory_iterator{});
    std::sort(files.begin(), files.end());
    return files;
}

// The name of a test may contain only letters and digits.
std::string GetTestName(const testing::TestParamInfo<fs::path>& scenario) {
    std::string name;
    for (const char c : scenario.param.stem().string())
        if (c != '-') name += c;
    return name;
}

class SkinScenarios : public EditorStage, public testing::WithParamInterface<fs::path> {
protected:
    // Returns the command's result, or an empty string if it has none.
    std::string Run(const std::string& line) {
        std::istringstream in(line);
        std::ostringstream result;
        const auto read = [&in] {
            double number = 0;
            EXPECT_TRUE(in >> number) << "a number is missing";
            return number;
        };
        const auto readInt = [&read] { return static_cast<int>(read()); };
        const auto movePointer = [&] {
            const int x = readInt();
            MoveTo(GetGUI().GetWindowHandle(), x, readInt());
        };
        const auto press = [&] {
            headless::AdvanceClock(2000); // otherwise two clicks could be a double-click
            movePointer();
            headless::PressButton();
        };
        const auto click = [&] {
            press();
            headless::ReleaseButton();
        };
        const auto loadSong = [&] { EXPECT_EQ(plugin->Load(*plugin->effect, song_), S_OK); };
        const std::map<std::string, std::function<void()>> commands = {
            {"click", click},
            {"double",
             [&] {
                 click();
                 headless::PressButton();
                 headless::ReleaseButton();
             }},
            {"right",
             [&] {
                 movePointer();
                 headless::PressButton(headless::Button::Right);
                 headless::ReleaseButton(headless::Button::Right);
             }},
            {"press", press},
            {"move", movePointer},
            {"release", [] { headless::ReleaseButton(); }},
            {"wheel",
             [&] {
                 movePointer();
                 headless::TurnWheel(readInt());
             }},
            {"type",
             [&] {
                 std::string text;
                 std::getline(in >> std::ws, text);
                 headless::TypeText(text);
             }},
            {"key", [&] { headless::TypeKey(readInt()); }},
            {"wait",
             [&] {
                 // The plug-in's own threads use the real clock.
                 for (int remainingMs = readInt(); remainingMs > 0; remainingMs -= 20) {
                     std::this_thread::sleep_for(std::chrono::milliseconds(20));
                     headless::AdvanceClock(20);
                     headless::RunUntilIdle();
                 }
             }},
            {"set",
             [&] {
                 const int index = readInt();
                 GetConnections().inputParams->Get(index).SetValue(read());
             }},
            {"get", [&] { result << GetInput(readInt()); }},
            {"held", [&] { result << GetConnections().inputParams->Get(readInt()).IsCaptured(); }},
            {"program",
             [&] {
                 const auto presets = ComPtr<IStaticFilterPreset>::From(plugin->effect.Get());
                 EXPECT_EQ(presets->LoadPreset(readInt()), S_OK);
             }},
            {"midi",
             [&] {
                 const int channel = readInt(), number = readInt();
                 SendController(channel, number, readInt());
             }},
            {"save", [&] { song_ = Save(); }},
            {"load", loadSong},
            {"fresh",
             [&] {
                 editor.reset();
                 plugin->effect = plugin->library->CreateEffect(plugin->classId);
                 loadSong();
                 Open();
             }},
            {"close", [&] { editor.reset(); }},
            {"open", [&] { Open(); }},
            {"pixel",
             [&] {
                 const int x = readInt();
                 char color[8];
                 std::snprintf(color, sizeof color, "#%06X", TakePicture().At(x, readInt()));
                 result << color;
             }},
        };
        std::string name;
        in >> name;
        const auto command = commands.find(name);
        if (command == commands.end()) {
            ADD_FAILURE() << "unknown command";
        } else {
            command->second();
            Settle();
        }
        return result.str();
    }

private:
    std::string song_;
};

bool IsSameResult(const std::string& result, const std::string& expected) {
    char* end = nullptr;
    const double number = std::strtod(expected.c_str(), &end);
    if (expected.empty() || *end) return result == expected;
    return std::abs(std::strtod(result.c_str(), nullptr) - number) <= 0.002 * std::max(1.0, std::abs(number));
}

} // namespace

TEST_P(SkinScenarios, HaveTheExpectedResults) {
    std::ifstream file(GetParam());
    const std::string text(std::istreambuf_iterator<char>(file), {});
    const std::string start = "</SKIN>\n<!--\n";
    const size_t end = text.find(start);
    ASSERT_NE(end, text.npos) << "the commands are missing";
    folder.Write("ChorusStereo data/Skins/default.xml", text);
    const fs::path data = fs::path(CHORUSSTEREO_FILE).parent_path() / "ChorusStereo data";
    fs::copy(data / "Skins/default", folder.At("ChorusStereo data/Skins/default"),
             fs::copy_options::recursive);
    fs::remove_all(folder.At("ChorusStereo data/Presets"));
    fs::copy(data / "Presets", folder.At("ChorusStereo data/Presets"), fs::copy_options::recursive);
    Open();
    std::istringstream commands(text.substr(end + start.size()));
    for (std::string line; std::getline(commands, line) && line != "-->";) {
        const size_t arrow = line.find(" => ");
        const std::string expected = arrow == line.npos ? "" : line.substr(arrow + 4);
        const std::string result = Run(line.substr(0, arrow));
        EXPECT_TRUE(IsSameResult(result, expected)) << line << "\nbut it is " << result;
    }
}

INSTANTIATE_TEST_SUITE_P(, SkinScenarios, testing::ValuesIn(FindScenarios()), GetTestName);
