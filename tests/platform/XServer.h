// Runs a test with its own X server. The test needs a separate process, because a process chooses its display
// only once.
#pragma once

#include "platform/display/Headless.h"

#include <chrono>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <gtest/gtest.h>
#include <string>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

// Starts Xvfb on a free display number and sets DISPLAY. If that fails, the process ends: the test must not
// move the mouse on the user's own display. The server ends when the object is destroyed or the thread that
// created it ends. After a crash, the test library waits until no process of the test is left.
class XServer {
public:
    // With a file of keys, as ~/.Xauthority, the server accepts only programs that know one of them.
    explicit XServer(const char* screen = "640x480x24", const char* keys = nullptr) {
        unsetenv("PLATFORM_DISPLAY");
        // Xvfb can't choose the number if /tmp/.X11-unix is read-only, as in Linux on Windows. If the given
        // number is already in use, Xvfb ends, and the next number is tried. Users' own displays have low
        // numbers.
        const int first = 100 + getpid() % 50000;
        constexpr int attempts = 10;
        for (int number = first; number < first + attempts; ++number) {
            const std::string display = ":" + std::to_string(number);
            if (!Start(display.c_str(), screen, keys)) continue;
            setenv("DISPLAY", display.c_str(), 1);
            return;
        }
        std::fputs("Xvfb could not be started, so this test has no display.\n", stderr);
        std::exit(EXIT_FAILURE);
    }
    ~XServer() { Stop(); }

private:
    // Returns true when the server accepts connections.
    bool Start(const char* display, const char* screen, const char* keys) {
        int pipeEnds[2];
        if (pipe(pipeEnds) != 0) return false;
        const pid_t test = getpid();
        process = fork();
        if (process == 0) {
            prctl(PR_SET_PDEATHSIG, SIGTERM);
            if (getppid() != test) _exit(1); // the test has already crashed: no signal will come
            const std::string end = std::to_string(pipeEnds[1]);
            execlp("Xvfb", "Xvfb", display, "-displayfd", end.c_str(), "-screen", "0", screen, "-nolisten",
                   "tcp", keys ? "-auth" : nullptr, keys, static_cast<char*>(nullptr));
            perror("Xvfb");
            _exit(1);
        }
        close(pipeEnds[1]);
        if (process < 0) { // there are too many processes
            close(pipeEnds[0]);
            return false;
        }
        FILE* const answer = fdopen(pipeEnds[0], "r");
        int number = 0; // the server writes its number as soon as it accepts connections
        const bool isReady = fscanf(answer, "%d", &number) == 1;
        fclose(answer);
        if (!isReady) Stop();
        return isReady;
    }
    void Stop() {
        kill(process, SIGTERM);
        waitpid(process, nullptr, 0);
    }

    pid_t process = 0;
};

// Prints the failed assertions of a test in a separate process, which the test library doesn't show. Returns
// the exit status.
inline int ReportFailures() {
    const testing::TestResult& result = *testing::UnitTest::GetInstance()->current_test_info()->result();
    for (int i = 0; i < result.total_part_count(); ++i)
        fprintf(stderr, "line %d: %s\n", result.GetTestPartResult(i).line_number(),
                result.GetTestPartResult(i).message());
    return result.Failed() ? 1 : 0;
}

// Handles messages until the condition is true, if only for a moment. Returns false after a minute.
template <typename Condition>
bool RunUntil(Condition condition, void (*run)() = platform::headless::RunUntilIdle) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::minutes(1);
    while (!condition()) {
        if (std::chrono::steady_clock::now() > end) return false;
        run();
        usleep(1000);
    }
    return true;
}

inline bool IsInstalled(const std::string& program) {
    return system(("command -v " + program + " >/dev/null").c_str()) == 0;
}

inline void RunOnXServer(void (*test)(), const char* screen = "640x480x24") {
    ASSERT_TRUE(IsInstalled("Xvfb") && IsInstalled("xdotool")) << "run tools/prepare to install them";
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    EXPECT_EXIT(
        {
            {
                const XServer server(screen);
                test();
            }
            std::exit(ReportFailures()); // also destroys static objects, such as the private home folder
        },
        testing::ExitedWithCode(0), "");
}
