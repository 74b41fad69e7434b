#include "foundation/system/Timers.h"

#include "foundation/system/MessageLoop.h"
#include "tests/foundation/system/ManualThread.h"

#include <gtest/gtest.h>

using namespace Ardel::System;
using Ardel::Core::CFunctionCommand;
using Ardel::Core::ICommand;

namespace {

struct CCounter : ICommand {
    void Execute() override { ++count; }
    int count = 0;
};

} // namespace

TEST(TimerSerializer, NeedsOnlyOneTimerOfItsProvider) {
    CManualTimer clock;
    CTimerSerializer serializer(&clock);
    CCounter a, b;
    EXPECT_EQ(clock.GetPeriod(), 0);
    serializer.AddTimer(30, &a);
    EXPECT_EQ(clock.GetPeriod(), 30);
    serializer.AddTimer(45, &b); // rounded up to 50
    EXPECT_EQ(clock.GetPeriod(), 10);
    clock.Tick(15);
    EXPECT_EQ(a.count, 5);
    EXPECT_EQ(b.count, 3);
    serializer.RemoveTimer(&a, false);
    EXPECT_EQ(clock.GetPeriod(), 50);
    serializer.RemoveTimer(&b, false);
    EXPECT_EQ(clock.GetPeriod(), 0);
    EXPECT_TRUE(serializer.IsEnabled());
    serializer.AddTimer(50, &b);
    EXPECT_EQ(clock.GetPeriod(), 50);
    serializer.RemoveTimer(&b, false);
    serializer.AddTimer(3, &a);
    EXPECT_EQ(clock.GetPeriod(), 10);

    serializer.SetEnabled(false);
    EXPECT_EQ(clock.GetPeriod(), 0);
    serializer.AddTimer(10, &a); // a second timer for the same command
    CManualTimer second;
    serializer.SetProvider(&second);
    EXPECT_EQ(second.GetPeriod(), 10);
    serializer.RemoveTimer(&a, false);
    a.count = 0;
    second.Tick();
    EXPECT_EQ(a.count, 1);
}

TEST(TimerSerializer, CommandsMayChangeTheTimers) {
    CManualTimer clock;
    CTimerSerializer serializer(&clock);
    CCounter after;
    const auto alive = std::make_shared<int>(0);
    ICommand* self = nullptr;
    self = new CFunctionCommand([&, alive] {
        serializer.RemoveTimer(self, true); // removes both timers of this command
        ++*alive;
    });
    ICommand* restarting = nullptr;
    int restarts = 0;
    CFunctionCommand restart([&] {
        serializer.RemoveTimer(restarting, false);
        serializer.AddTimer(20, restarting);
        ++restarts;
    });
    restarting = &restart;
    serializer.AddTimer(20, self);
    serializer.AddTimer(20, self);
    serializer.AddTimer(20, &restart);
    serializer.AddTimer(20, &after);
    clock.Tick();
    EXPECT_EQ(*alive, 1);
    EXPECT_EQ(alive.use_count(), 1);
    EXPECT_EQ(restarts, 1);
    EXPECT_EQ(after.count, 1);
    clock.Tick();
    EXPECT_EQ(restarts, 2);
    EXPECT_EQ(after.count, 2);
}

TEST(TimerWithThreadSynchronization, SkipsTicksWhileOneIsWaitingToRun) {
    CManualTimer clock;
    CManualInvoker thread;
    CCounter timer;
    {
        CTimerWithThreadSynchronization timers(&clock, &thread);
        timers.AddTimer(20, &timer);
        timers.AddTimer(30, &timer);
        EXPECT_EQ(clock.GetPeriod(), 30);
        clock.Tick(17);
        EXPECT_EQ(thread.posted.size(), 1u);
        clock.Tick();
        EXPECT_EQ(thread.posted.size(), 2u);
        thread.RunPosted();
        EXPECT_EQ(timer.count, 2);
        clock.Tick();
        thread.RunPosted();
        EXPECT_EQ(timer.count, 3);

        auto* const removed = new CCounter;
        timers.AddTimer(20, removed);
        clock.Tick();
        timers.RemoveTimer(removed, true);
    }
    thread.RunPosted(); // the waiting calls of timers that have been removed
    EXPECT_EQ(timer.count, 3);
    EXPECT_EQ(clock.GetPeriod(), 0);
}

TEST(ThreadedTimerThreads, RunTheirTimersOnTheTargetThread) {
    CMessageLoopThread target;
    int ticks = 0; // used only on the target's thread
    CEvent enough(false);
    CFunctionCommand timer([&] {
        if (++ticks == 5) enough.Set();
    });
    std::unique_ptr<CThreadedTimer> timers;
    const auto onTarget = [&](std::function<void()> call) {
        target.Send(new CFunctionCommand(std::move(call)), true);
    };
    onTarget([&] {
        timers = std::make_unique<CThreadedTimer>(&target, false);
        timers->AddTimer(1, &timer);
        timers->SetEnabled(true);
    });
    enough.Wait(-1);
    onTarget([&] { timers->SetEnabled(false); });
    onTarget([&] { timers->SetEnabled(true); });
    onTarget([&] { timers.reset(); });
    int after = 0;
    onTarget([&] { after = ticks; });
    std::this_thread::sleep_for(std::chrono::milliseconds(3));
    onTarget([&] { EXPECT_EQ(ticks, after); });
}

TEST(ThreadInvokerSerializer, RunsQueuedCommandsWhenItsTimerIsDue) {
    CManualTimer clock;
    CManualInvoker inner;
    std::string order;
    const auto add = [&](const char* text) {
        return new CFunctionCommand([&order, text] { order += text; });
    };
    const auto dropped = std::make_shared<int>();
    {
        CThreadInvokerSerializer invoker(&inner, &clock, 50);
        invoker.Post(new CFunctionCommand([&] {
                         order += "a";
                         invoker.Post(add("c"), true);
                     }),
                     true);
        invoker.Post(add("b"), true);
        invoker.Send(add("first "), true);
        clock.Tick();
        EXPECT_EQ(order, "first ");
        invoker.Start();
        EXPECT_EQ(clock.GetPeriod(), 50);
        clock.Tick();
        EXPECT_EQ(order, "first abc");
        invoker.SetRefreshTime(20);
        EXPECT_EQ(clock.GetPeriod(), 20);

        invoker.Post(new CFunctionCommand([&] { invoker.Stop(); }), true);
        invoker.Post(add("d"), true);
        clock.Tick();
        EXPECT_EQ(order, "first abc");
        EXPECT_EQ(clock.GetPeriod(), 0);
        invoker.Flush();
        EXPECT_EQ(order, "first abcd");
        invoker.Post(new CFunctionCommand([dropped] { FAIL() << "ran"; }), true);
    }
    EXPECT_EQ(dropped.use_count(), 1);
}

TEST(TimerCommandAdapterThreads, RunOncePerPeriod) {
    CManualTimer clock;
    CCounter refresh;
    {
        CTimerCommandAdapter adapter(&clock, &refresh, false);
        EXPECT_EQ(clock.GetPeriod(), 50);
        clock.Tick();
        EXPECT_EQ(refresh.count, 0);
        std::thread other([&] {
            for (int i = 0; i < 100; ++i)
                adapter.Execute();
        });
        clock.Tick(3);
        other.join();
        refresh.count = 0;
        adapter.Execute();
        clock.Tick(3);
        EXPECT_EQ(refresh.count, 1);
        adapter.SetRefreshTime(20);
        EXPECT_EQ(clock.GetPeriod(), 20);
    }
    EXPECT_EQ(clock.GetPeriod(), 0);
}
