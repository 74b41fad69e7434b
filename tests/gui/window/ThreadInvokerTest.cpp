/*
 * Checks how commands are handed to the thread that owns a window, either sent, so that the caller
 * waits for the result, or posted, so that they run when the window's messages are handled. The
 * fixture's window procedure passes WM_INVOKE to the invoker in `current`, so a command travels
 * from Send or Post through a window message to Execute. CommandCounter records runs and
 * deletions, which shows what became of a command whose ownership was passed along with `true`.
 * The last two tests call Send from a second thread while the test's own thread owns the window.
 */
#include "gui/window/ThreadInvoker.h"

#include "gui/window/WindowClassManager.h"
#include "platform/display/Headless.h"
#include "tests/Await.h"

#include <gtest/gtest.h>

#include <memory>
#include <thread>

using namespace Ardel;
using namespace Ardel::GUI;

namespace {

// Creates commands, and counts how often they run and how many have been deleted.
struct CommandCounter {
    int runs = 0;
    int deletions = 0;
    // Starts as an empty lambda rather than an empty std::function, because Execute calls it
    // without a check.
    std::function<void()> action = [] {};

    class Command : public Core::ICommand {
    public:
        explicit Command(CommandCounter& counter) : counter_(counter) {}
        // Writes to the counter, so a CommandCounter must outlive the commands it has made.
        ~Command() override { ++counter_.deletions; }
        void Execute() override {
            ++counter_.runs;
            counter_.action();
        }

    private:
        CommandCounter& counter_;
    };
    Core::ICommand* Make() { return new Command(*this); }
};

class ThreadInvoker : public testing::Test {
protected:
    ThreadInvoker() {
        platform::headless::Start();
        const std::string name = GetWindowClassName("::InvokerTest");
        WNDCLASSA windowClass{};
        windowClass.lpszClassName = name.c_str();
        windowClass.lpfnWndProc = [](HWND handle, UINT message, WPARAM wParam, LPARAM lParam) -> LRESULT {
            // The message is compared first because the window also gets messages while `current`
            // is null: during its creation and after the reset in the destructor.
            if (message == WM_INVOKE && current->Execute(wParam, lParam)) return 0;
            return DefWindowProcA(handle, message, wParam, lParam);
        };
        CWin32WindowClassManager::GetInstance().Register(windowClass);
        window_ = CreateWindowExA(0, name.c_str(), "", 0, 0, 0, 10, 10, nullptr, nullptr, nullptr, nullptr);
        current = std::make_unique<CWin32WindowThreadInvoker>();
        current->SetWindowHandle(window_);
    }
    ~ThreadInvoker() override {
        // Done in the destructor's body, while counter_ still exists for a command that is deleted
        // here.
        current.reset();
        DestroyWindow(window_);
    }

    HWND window_;
    CommandCounter counter_;
    // Static because the window procedure is a lambda converted to a plain function pointer and
    // can't capture the fixture.
    static inline std::unique_ptr<CWin32WindowThreadInvoker> current;
};
using ThreadInvokerThreads = ThreadInvoker;

TEST_F(ThreadInvoker, RunsSentCommandsImmediatelyAndPostedOnesLater) {
    CommandCounter kept;
    const std::unique_ptr<Core::ICommand> mine(kept.Make());
    EXPECT_TRUE(current->Post(mine.get(), false));
    EXPECT_TRUE(current->Post(counter_.Make(), true));
    // The same command is now queued once and sent once. Passing false leaves it with `mine`, so
    // it may run twice and must still not be deleted.
    EXPECT_TRUE(current->Send(mine.get(), false));
    EXPECT_EQ(kept.runs, 1);
    EXPECT_EQ(counter_.runs, 0);
    platform::headless::RunUntilIdle();
    EXPECT_EQ(kept.runs, 2);
    EXPECT_EQ(kept.deletions, 0);
    EXPECT_EQ(counter_.runs, 1);
    EXPECT_EQ(counter_.deletions, 1);
}

TEST_F(ThreadInvoker, FailsWithoutAWindow) {
    // The first round uses a null handle, the second one a handle that isn't null but whose window
    // is gone.
    for (const HWND dead : {HWND{}, window_}) {
        if (dead) DestroyWindow(dead);
        current->SetWindowHandle(dead);
        counter_.deletions = 0;
        EXPECT_FALSE(current->Send(counter_.Make(), true));
        EXPECT_FALSE(current->Post(counter_.Make(), true));
        // A failed call still takes ownership: one deletion for Send and one for Post in each
        // round.
        EXPECT_EQ(counter_.deletions, 2);
    }
    EXPECT_EQ(counter_.runs, 0);
}

TEST_F(ThreadInvoker, ClearDropsPostedCommands) {
    current->Post(counter_.Make(), true);
    current->Clear();
    EXPECT_EQ(counter_.deletions, 1);
    platform::headless::RunUntilIdle();
    EXPECT_EQ(counter_.runs, 0);
}

TEST_F(ThreadInvoker, IgnoresMessagesOfOtherInvokers) {
    CWin32WindowThreadInvoker other;
    other.SetWindowHandle(window_);
    EXPECT_FALSE(other.Send(counter_.Make(), true)); // the window passes its messages to `current`
    EXPECT_EQ(counter_.runs, 0);
    // Execute must refuse arguments that match none of its commands, instead of using them
    // unchecked.
    EXPECT_FALSE(current->Execute(1, 1234567));
    EXPECT_FALSE(current->Execute(1, 0));
}

TEST_F(ThreadInvoker, CommandMayDestroyTheInvokerAndItsWindow) {
    // This runs inside Send and Execute of the invoker it deletes, so neither may touch a member
    // after the command returns.
    counter_.action = [this] {
        DestroyWindow(window_);
        current.reset();
    };
    EXPECT_TRUE(current->Send(counter_.Make(), true));
    EXPECT_EQ(counter_.deletions, 1);
}

TEST_F(ThreadInvoker, HiddenWindowIsDestroyedWithItsOwner) {
    CWin32ThreadInvoker invoker(window_);
    const HWND hidden = invoker.GetWindowHandle();
    EXPECT_FALSE(IsWindowVisible(hidden));
    EXPECT_TRUE(invoker.Send(counter_.Make(), true));
    EXPECT_TRUE(invoker.Post(counter_.Make(), true));
    DestroyWindow(window_);
    EXPECT_FALSE(IsWindow(hidden));
    EXPECT_FALSE(invoker.Post(counter_.Make(), true));
    EXPECT_EQ(counter_.runs, 1);
    // One deletion after the sent command ran, one for the posted command that was dropped with
    // the window, and one for the Post that failed.
    EXPECT_EQ(counter_.deletions, 3);
}

TEST_F(ThreadInvokerThreads, SendWaitsForTheWindowsThread) {
    bool answered = false, onWindowThread = false;
    counter_.action = [&] { onWindowThread = current->IsOnWindowThread(); };
    std::thread sender([&] {
        EXPECT_FALSE(current->IsOnWindowThread());
        answered = current->Send(counter_.Make(), true);
        // PostQuitMessage acts on the calling thread's queue, so it has to run on the window's
        // thread; called directly here, it would leave the loop below waiting.
        current->Post(new Core::CFunctionCommand([] { PostQuitMessage(0); }), true);
    });
    MSG message;
    while (GetMessageA(&message, nullptr, 0, 0))
        DispatchMessageA(&message);
    sender.join();
    EXPECT_TRUE(answered);
    EXPECT_TRUE(onWindowThread);
}

// The window is destroyed while another thread waits in Send.
TEST_F(ThreadInvokerThreads, SendFailsIfTheWindowIsDestroyed) {
    std::atomic<bool> sending = false;
    bool answered = true;
    std::thread sender([&] {
        sending = true;
        answered = current->Send(counter_.Make(), true);
    });
    EXPECT_TRUE(Await([&] { return sending.load(); }));
    // `sending` only shows that Send is about to be called. The pause gives the thread time to be
    // waiting in it.
    std::this_thread::sleep_for(std::chrono::milliseconds(20));
    DestroyWindow(window_);
    sender.join();
    EXPECT_FALSE(answered);
    EXPECT_EQ(counter_.runs, 0);
    EXPECT_EQ(counter_.deletions, 1);
}

} // namespace
