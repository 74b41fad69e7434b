/*
 * Starts threads and checks what starting, waiting and destroying guarantee. A thread can be
 * started repeatedly, and its destructor waits for it, unless the thread destroys its own object.
 * Events put the steps of several threads in order, so that the tests don't rely on timing. The
 * last test calls a function from a library that is loaded at run time.
 */
#include "foundation/system/Thread.h"

#include "tests/Await.h"

#include <gtest/gtest.h>

#include <atomic>
#include <vector>

using namespace Ardel::System;
using Ardel::Core::CFunctionCommand;

TEST(SystemThreads, RunAndAreJoined) {
    int runs = 0;
    {
        CThread thread([&] {
            EXPECT_TRUE(thread.IsCurrentThread());
            thread.Wait(); // does nothing, since a thread can't wait for itself
            return ++runs > 0;
        });
        EXPECT_FALSE(thread.IsCurrentThread());
        thread.Wait();
        EXPECT_EQ(runs, 0);
        thread.Start();
        EXPECT_FALSE(thread.IsCurrentThread());
        // The first run may not be over yet, but this call must still lead to a second one.
        thread.Start();
        thread.Wait();
        EXPECT_EQ(runs, 2);
        // Nothing waits for this run except the destructor at the end of the block, so runs is 3
        // only if that works.
        thread.Start();
    }
    EXPECT_EQ(runs, 3);
}

TEST(SystemThreads, MayDestroyThemselves) {
    CEvent done(false);
    CEvent started(false);
    auto alive = std::make_shared<int>();
    const std::weak_ptr<int> watched = alive;
    CCommandThread* thread = nullptr;
    thread = new CCommandThread(new CFunctionCommand([&, alive = std::move(alive)] {
                                    // Without this, the object could be deleted while the other
                                    // thread is still inside Start.
                                    started.Wait(-1);
                                    delete thread;
                                    EXPECT_FALSE(watched.expired()) << "the command still runs";
                                    done.Set();
                                }),
                                true, false);
    thread->Start();
    started.Set();
    done.Wait(-1);
}

TEST(SystemThreads, EventsReleaseWaitingThreads) {
    CEvent gate(false);
    gate.Wait(0);
    EXPECT_TRUE(gate.Wait(1)) << "also returns true after a timeout";
    CWaitableEvent turn(false);
    std::atomic<int> passed = 0;
    std::vector<std::unique_ptr<CThread>> threads;
    for (int i = 0; i < 4; ++i)
        threads.push_back(std::make_unique<CThread>(
            [&] {
                gate.Wait(-1);
                turn.Wait(-1);
                ++passed;
                return true;
            },
            true));
    // One call lets all four threads pass the gate, because it stays set. They then wait for turn,
    // which releases one thread per call.
    gate.Set();
    EXPECT_EQ(passed, 0);
    // If no thread waits yet, several calls of Set release only one. So this waits after each call.
    for (int i = 1; i <= 4; ++i) {
        turn.Set();
        EXPECT_TRUE(Await([&] { return passed >= i; }));
        EXPECT_EQ(passed, i);
    }
    threads.clear();
}

TEST(DynamicLibrary, FindsFunctions) {
    void* const module = LoadDynamicLibrary("libm.so.6");
    ASSERT_TRUE(module);
    const auto floor = reinterpret_cast<double (*)(double)>(GetLibraryFunction(module, "floor"));
    ASSERT_TRUE(floor);
    // Must come before FreeDynamicLibrary, because the pointer may lead to unloaded code
    // afterwards.
    EXPECT_EQ(floor(2.5), 2);
    EXPECT_FALSE(GetLibraryFunction(module, "no such function"));
    EXPECT_TRUE(FreeDynamicLibrary(module));
    EXPECT_FALSE(LoadDynamicLibrary("/no/such/library.so"));
    EXPECT_FALSE(LoadDynamicLibrary(nullptr));
}
