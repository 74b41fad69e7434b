// Runs the script ./run in a folder where everything has already been built, and uses the editor that it
// opens.
#include "tests/TestFolder.h"
#include "tests/platform/XServer.h"

namespace fs = std::filesystem;

namespace {

// Replaces everything that ./run uses to build the programs. They are those of this test's build.
void PrepareFolder(const CTestFolder& folder) {
    for (const char* const unused : {"tools/configure", "tools/jobs"})
        folder.Write(unused);
    for (const char* const used : {"run", "tools/alone"})
        fs::copy_file(fs::path(PROJECT_FOLDER) / used, folder.path / used);
    fs::create_directories(folder.path / "build/release");
    fs::create_symlink(fs::path(PLUGHOST_FILE).parent_path(), folder.path / "build/release/bin");
    fs::create_directory(folder.path / "programs");
    fs::create_symlink("/bin/true", folder.path / "programs/cmake");
    setenv("PATH", (folder.At("programs:") + std::getenv("PATH")).c_str(), 1);
    setenv("HOME", folder.path.c_str(), 1);
    fs::current_path(folder.path);
}

void TurnAKnob() {
    const CTestFolder folder;
    PrepareFolder(folder);
    // Without the search for leaks: the X libraries free their memory only when the display is closed.
    setenv("ASAN_OPTIONS", "detect_leaks=0", 1);
    ASSERT_EQ(system("openbox --startup 'touch ready' >openbox.log 2>&1 &"), 0);
    ASSERT_TRUE(RunUntil([] { return fs::exists("ready"); }));

    // Returns the script's exit status.
    const auto run = [&](const std::string& input) {
        // "script" provides the terminal without which ./run doesn't open the editor.
        // The window manager may miss the first Alt+F4, because the window is new.
        const std::string command =
            "script -qec 'sh run' log </dev/null >/dev/null & timeout 60 xdotool search --sync "
            "--onlyvisible --name ChorusStereo windowactivate --sync " +
            input + "; while kill -0 $! 2>/dev/null; do xdotool key alt+F4; sleep 1; done; wait $!";
        return system(command.c_str());
    };
    EXPECT_NE(system("flock run sh run 2>log"), 0) << "it must not run twice at the same time";
    EXPECT_TRUE(folder.Read("log").starts_with("./run is still running")) << folder.Read("log");

    folder.Write("build/example/settings", "from a version with another format");
    constexpr char turnRate[] = "mousemove --window %1 80 265 click 4";
    folder.Write("build/example/yours.wav/cannot be replaced");
    EXPECT_NE(run(turnRate), 0);
    EXPECT_TRUE(folder.Read("log").find("Your settings are saved.") != std::string::npos)
        << folder.Read("log");
    fs::remove_all("build/example/yours.wav");
    EXPECT_EQ(run(""), 0) << folder.Read("log");
    const std::string sound = folder.Read("build/example/yours.wav");
    EXPECT_FALSE(sound.empty());
    EXPECT_NE(sound, folder.Read("build/example/chorus.wav")) << "the next editor has the same settings";
    EXPECT_TRUE(folder.Read("log").find("yours.wav\r\n") != std::string::npos) << folder.Read("log");
}

} // namespace

TEST(Run, PlaysTheExampleThroughTheSettingsMadeInTheEditor) { RunOnXServer(TurnAKnob, "1280x960x24"); }
