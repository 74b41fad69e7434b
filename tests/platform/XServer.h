// An X server for one test, and the means to use it in a process of its own: a
// process chooses its display only once.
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

// On a free display number, which becomes DISPLAY. It ends with the object, or with the thread that made it:
// a test that crashes is over for the test library only when nothing that it has started is left.
class XServer {
public:
    explicit XServer(const char* screen = "640x480x24") {
        int pipeEnds[2];
        if (pipe(pipeEnds) != 0) return;
        const pid_t test = getpid();
        process = fork();
        if (process == 0) {
            prctl(PR_SET_PDEATHSIG, SIGTERM);
            if (getppid() != test) _exit(1); // it has crashed before that
            const std::string end = std::to_string(pipeEnds[1]);
            if (!freopen("/dev/null", "w", stderr)) _exit(1);
            execlp("Xvfb", "Xvfb", "-displayfd", end.c_str(), "-screen", "0", screen, "-nolisten", "tcp",
                   static_cast<char*>(nullptr));
            _exit(1);
        }
        close(pipeEnds[1]);
        std::string number; // and the end of its line, which comes apart from it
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

// Failures of a process of its own are not shown by themselves.
inline int ReportFailures() {
    const testing::TestResult& result = *testing::UnitTest::GetInstance()->current_test_info()->result();
    for (int i = 0; i < result.total_part_count(); ++i)
        fprintf(stderr, "line %d: %s\n", result.GetTestPartResult(i).line_number(),
                result.GetTestPartResult(i).message());
    return result.Failed() ? 1 : 0;
}

// Handles messages until something holds, which may be in passing: for a minute at the most.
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

// Runs a function with an X server in a process of its own.
inline void RunOnXServer(void (*test)(), const char* screen = "640x480x24") {
    if (!IsInstalled("Xvfb") || !IsInstalled("xdotool")) GTEST_SKIP() << "Xvfb and xdotool are not installed";
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    EXPECT_EXIT(
        {
            {
                const XServer server(screen);
                test();
            }
            std::exit(ReportFailures()); // the folder that is the process's home goes with it
        },
        testing::ExitedWithCode(0), "");
}
