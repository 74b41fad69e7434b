// If a process is killed while it saves a preset, the file must contain the complete old or new preset.
#include "tests/plugin/PresetsTarget.h"
#include "tests/plugin/TestFilePaths.h"

#include <gtest/gtest.h>

#include <csignal>
#include <cstdlib>
#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>
#include <vector>

namespace Ardel::Audio::Plugin {
namespace {

constexpr int ParamsCount = 500;

// In each preset, all parameters have the same value. So a mixture of two presets would be noticed.
[[noreturn]] void SaveUntilKilled(const char* path) {
    const CNoFilePaths noPaths;
    CTestPresetsTarget target(ParamsCount);
    CPresetsManager presets(target, noPaths, true);
    for (int i = 0;; ++i) {
        target.SetAll(i % 10 + 0.125);
        if (!presets.SavePreset(path)) std::_Exit(1);
        if (i == 0 && write(STDOUT_FILENO, "!", 1) != 1) std::_Exit(2);
    }
}

// Starts this program again, as the process that will be killed, and waits until it has saved once.
pid_t StartSaving(const std::string& path, int& output) {
    int ends[2];
    EXPECT_EQ(pipe2(ends, O_CLOEXEC), 0);
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_adddup2(&actions, ends[1], STDOUT_FILENO);
    std::string program = "/proc/self/exe";
    std::string filter = "--gtest_filter=InterruptedSaveTest.*";
    std::string variable = "PRESET_TO_SAVE=" + path;
    char* const arguments[] = {program.data(), filter.data(), nullptr};
    char* const environment[] = {variable.data(), nullptr};
    pid_t child = 0;
    EXPECT_EQ(posix_spawn(&child, program.c_str(), &actions, nullptr, arguments, environment), 0);
    posix_spawn_file_actions_destroy(&actions);
    close(ends[1]);
    char byte = 0;
    while (byte != '!' && read(ends[0], &byte, 1) == 1) {
    }
    output = ends[0];
    return child;
}

void KillWhileSaving(const std::string& path, int rounds) {
    const CNoFilePaths noPaths;
    CTestPresetsTarget target(ParamsCount);
    CPresetsManager presets(target, noPaths, true);
    std::minstd_rand random(std::random_device{}());
    for (int round = 0; round < rounds; ++round) {
        int output = -1;
        const pid_t child = StartSaving(path, output);
        ASSERT_GT(child, 0);
        usleep(random() % 5000);
        kill(child, SIGKILL);
        int status = 0;
        waitpid(child, &status, 0);
        close(output);
        ASSERT_TRUE(WIFSIGNALED(status)) << "the process ended by itself: " << status;

        ASSERT_TRUE(presets.LoadPreset(path.c_str()));
        const double sound = target.params.Get(0).GetValue();
        ASSERT_NE(sound, 0);
        for (int i = 1; i < ParamsCount; ++i)
            ASSERT_EQ(target.params.Get(i).GetValue(), sound);
    }
    EXPECT_TRUE(presets.SavePreset(path.c_str()));
}

TEST(InterruptedSaveTest, LeavesACompletePreset) {
    if (const char* const path = std::getenv("PRESET_TO_SAVE")) SaveUntilKilled(path);
    CTestFolder folder;
    std::vector<std::thread> killers;
    for (int i = 0; i < 5; ++i)
        killers.emplace_back(KillWhileSaving, folder.path / (std::to_string(i) + ".preset"), 20);
    for (std::thread& killer : killers)
        killer.join();
}

} // namespace
} // namespace Ardel::Audio::Plugin
