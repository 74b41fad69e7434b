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

// Starts Xvfb on a free display number and sets DISPLAY. The server ends when the object is destroyed or the
// thread that created it ends. After a crash, the test library waits until no process of the test is left.
class XServer {
public:
    // With a file of keys, as ~/.Xauthority, the server accepts only programs that know one of them.
    explicit XServer(const char* screen = "640x480x24", const char* keys = nullptr) {
        int pipeEnds[2];
        if (pipe(pipeEnds) != 0) return;
        const pid_t test = getpid();
        process = fork();
        if (process == 0) {
            prctl(PR_SET_PDEATHSIG, SIGTERM);
            if (getppid() != test) _exit(1); // the test has already crashed: no signal will come
            const std::string end = std::to_string(pipeEnds[1]);
            if (!freopen("/dev/null", "w", stderr)) _exit(1);
            execlp("Xvfb", "Xvfb", "-displayfd", end.c_str(), "-screen", "0", screen, "-nolisten", "tcp",
                   keys ? "-auth" : nullptr, keys, static_cast<char*>(nullptr));
            _exit(1);
        }
        close(pipeEnds[1]);
        std::string number; // read up to the line end, which may arrive later than the digits
        for (char c = 0; read(pipeEnds[0], &c, 1) == 1 && c != '\n';)
            number += c;
        close(pipeEnds[0]);
        if (!number.empty()) setenv("DISPLAY", (":" + number).c_str(), 1);
        unsetenv("PLATFORM_DISPLAY");
    }
    ~XServer() {
        kill(process, SIGTERM);
        waitpid(process, nullptr, 0);
    }

private:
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
    if (!IsInstalled("Xvfb") || !IsInstalled("xdotool")) GTEST_SKIP() << "Xvfb and xdotool are not installed";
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
