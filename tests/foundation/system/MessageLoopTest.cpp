/*
 * Runs commands and timers on the thread of a message loop. Post only queues a command, while Send
 * returns after it has run, so a test can then read plain variables that the command has set. The
 * tests start CMessageLoop explicitly but use CMessageLoopThread without calling Start. The flag
 * passed with a command tells whether it is deleted afterwards. Some commands hold a shared
 * pointer, whose use count shows when that happens.
 */
#include "foundation/system/MessageLoop.h"

#include "tests/Await.h"

#include <gtest/gtest.h>

#include <array>
#include <atomic>
#include <ctime>

using namespace Ardel::System;
using Ardel::Core::CFunctionCommand;
using Ardel::Core::ICommand;

namespace {

ICommand* Call(std::function<void()> function) { return new CFunctionCommand(std::move(function)); }

} // namespace

TEST(MessageLoopThreads, RunCommandsInOrder) {
    CMessageLoop loop;
    std::string order;
    CFunctionCommand kept([&] { order += "1"; });
    loop.Post(&kept, false); // runs only after Start
    loop.Post(Call([&] {
                  order += "2";
                  // This already runs on the loop's thread, which would block forever if it waited
                  // for itself. So the command runs inside this call, and 3 comes before 4.
                  loop.Send(Call([&] { order += "3"; }), true); // runs immediately
                  order += "4";
              }),
              true);
    EXPECT_FALSE(loop.IsActive());
    EXPECT_TRUE(loop.Start());
    EXPECT_TRUE(loop.IsActive());
    EXPECT_TRUE(loop.Start());
    EXPECT_TRUE(loop.Send(Call([&] { order += "5"; }), true));
    EXPECT_TRUE(loop.Send(&kept, false));
    EXPECT_EQ(order, "123451");
}

TEST(MessageLoopThreads, KeepTheirQueueWhenACommandStopsThem) {
    CMessageLoop loop;
    std::atomic<int> runs = 0;
    loop.Post(Call([&] {
                  loop.Stop();
                  ++runs;
              }),
              true);
    loop.Post(Call([&] { ++runs; }), true);
    loop.Start();
    // IsActive must stay true until the command that calls Stop has returned. Otherwise runs could
    // still be 0 below.
    EXPECT_TRUE(Await([&] { return !loop.IsActive(); }));
    EXPECT_EQ(runs, 1);
    loop.Start();
    // The second command was kept in the queue, so it runs before this empty one, and runs is 2
    // when Send returns.
    loop.Send(Call([] {}), true);
    EXPECT_EQ(runs, 2);
}

TEST(MessageLoopThreads, DeleteQueuedCommandsWhenDestroyed) {
    const auto token = std::make_shared<int>();
    {
        CMessageLoop loop;
        loop.Post(Call([token] { FAIL() << "ran"; }), true);
    }
    EXPECT_EQ(token.use_count(), 1);
}

TEST(MessageLoopThreads, MayBeDestroyedByTheirOwnCommand) {
    CEvent done(false);
    auto* const loop = new CMessageLoopThread;
    // After deleting the loop, the command still needs its captures to reach done. So it must not
    // be deleted together with the loop.
    loop->Post(Call([&, loop] {
                   delete loop;
                   done.Set();
               }),
               true);
    done.Wait(-1);
}

TEST(MessageLoopThreads, StartAndStopFromSeveralThreads) {
    CMessageLoop loop;
    std::array<std::thread, 4> threads;
    for (auto& thread : threads)
        thread = std::thread([&] {
            for (int i = 0; i < 200; ++i) {
                loop.Start();
                loop.Post(Call([] {}), true);
                loop.Stop();
            }
        });
    for (auto& thread : threads)
        thread.join();
    // The last call of each thread is Stop, so no Start is left without a later Stop.
    EXPECT_FALSE(loop.IsActive());
    loop.Start();
    int answer = 0;
    loop.Send(Call([&] { answer = 42; }), true);
    EXPECT_EQ(answer, 42);
}

TEST(MessageLoopThreads, RunTimersRepeatedly) {
    CMessageLoopThread loop;
    std::atomic<int> quick = 0, alwaysDue = 0, never = 0;
    CFunctionCommand quickTimer([&] { ++quick; }), alwaysDueTimer([&] { ++alwaysDue; }),
        neverTimer([&] { ++never; });
    loop.AddTimer(3'600'000, &quickTimer);
    loop.AddTimer(1, &quickTimer);     // the same timer with another period
    loop.AddTimer(0, &alwaysDueTimer); // always due, but the other timers and commands also run
    loop.AddTimer(3'600'000, &neverTimer);
    std::atomic<int> commands = 0;
    // Each run posts the next one, which keeps the loop busy until commands is set to
    // 1,000,000,000 below. The next run then counts to 1,000,000,001 and posts nothing.
    std::function<void()> again = [&] {
        if (++commands < 1'000'000'000) loop.Post(Call(again), true);
    };
    again();
    EXPECT_TRUE(Await([&] { return quick > 3 && alwaysDue > 3 && commands > 3; }));
    // If a timer is just running, this has to wait for it. Otherwise the counts could still grow
    // after they are added up below.
    loop.RemoveTimer(&quickTimer, false);
    loop.RemoveTimer(&alwaysDueTimer, false);
    const int before = quick + alwaysDue;
    std::this_thread::sleep_for(std::chrono::milliseconds(5));
    EXPECT_EQ(quick + alwaysDue, before);
    EXPECT_EQ(never, 0);
    commands = 1'000'000'000;
    // The variables used by the commands are destroyed before loop, so it has to stop first.
    loop.Stop();
}

// The timer is removed on this thread while its command runs, which also adds and removes timers.
TEST(MessageLoopThreads, RemoveTimersWhileTheyRun) {
    CMessageLoopThread loop;
    CFunctionCommand other([] {});
    for (int i = 0; i < 300; ++i) {
        // Odd while the timer's command runs, and even between its runs. The command holds a
        // second reference, so a use count of 1 means that it has been deleted.
        auto alive = std::make_shared<std::atomic<int>>(0);
        ICommand* timer = nullptr;
        timer = Call([&, alive] {
            ++*alive;
            loop.AddTimer(0, &other);
            std::this_thread::yield();
            loop.AddTimer(0, timer); // must not undo the removal below
            loop.RemoveTimer(&other, false);
            ++*alive;
        });
        loop.AddTimer(0, timer);
        // When the count is no longer 0, the command has begun but may not have finished, so the
        // removal can meet it in the middle of a run.
        EXPECT_TRUE(Await([&] { return *alive != 0; }));
        loop.RemoveTimer(timer, true);
        EXPECT_EQ(*alive % 2, 0) << "removed in the middle of a run";
        EXPECT_EQ(alive.use_count(), 1);
    }
}

TEST(MessageLoopThreads, TimersMayRemoveThemselves) {
    CMessageLoopThread loop;
    const auto alive = std::make_shared<std::atomic<int>>(0);
    ICommand* timer = nullptr;
    timer = Call([&, alive] {
        loop.RemoveTimer(timer, true);
        ++*alive; // the command isn't deleted until it returns
    });
    loop.AddTimer(0, timer);
    EXPECT_TRUE(Await([&] { return alive.use_count() == 1; }));
    // With a period of 0, the timer would be due again at once. This gives the loop time to show a
    // wrong second run.
    loop.Send(Call([] {}), true);
    EXPECT_EQ(*alive, 1);
    loop.RemoveTimer(nullptr, true);
    loop.RemoveTimer(Call([] {}), true); // deletes the command, although it was never a timer
}

TEST(MessageLoopThreads, SleepWhenIdle) {
    CMessageLoopThread loop;
    CFunctionCommand nothing([] {});
    loop.AddTimer(50, &nothing);
    timespec before, after;
    // The clock measures the thread that reads it, so a command has to read it on the loop's
    // thread.
    const auto readCpuTime = [&](timespec& time) {
        loop.Send(Call([&] { clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time); }), true);
    };
    readCpuTime(before);
    std::this_thread::sleep_for(std::chrono::milliseconds(200));
    readCpuTime(after);
    loop.RemoveTimer(&nothing, false);
    // The nanoseconds may give a negative difference, which the seconds make up for. From 0 s and
    // 999,000,000 ns to 1 s and 2,000,000 ns, the result is 1000 - 997 = 3 ms.
    const double usedMs = static_cast<double>(after.tv_sec - before.tv_sec) * 1e3 +
                          static_cast<double>(after.tv_nsec - before.tv_nsec) / 1e6;
    EXPECT_LT(usedMs, 10);
}

TEST(MessageLoopThreads, SingletonInstancesShareOneLoop) {
    using CShared = TSingletonInstance<CMessageLoopThread, CCriticalSection>;
    const auto createAndDestroy = [] {
        for (int i = 0; i < 500; ++i) {
            CShared holder;
            CMessageLoopThread* const loop = holder.Acquire();
            EXPECT_EQ(holder.Acquire(), loop);
            bool ran = false;
            loop->Send(Call([&] { ran = true; }), true);
            EXPECT_TRUE(ran);
            CShared second;
            EXPECT_EQ(second.Acquire(), loop);
        }
    };
    // Both threads acquire and release the loop at the same time, so one may ask for it just while
    // the other gives it up.
    std::thread other(createAndDestroy);
    createAndDestroy();
    other.join();
}
