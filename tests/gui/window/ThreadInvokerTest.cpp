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

// Counts its runs and its end.
struct Life {
    int runs = 0;
    int deletions = 0;
    std::function<void()> action = [] {};

    class Command : public Core::ICommand {
    public:
        explicit Command(Life& life) : life_(life) {}
        ~Command() override { ++life_.deletions; }
        void Execute() override {
            ++life_.runs;
            life_.action();
        }

    private:
        Life& life_;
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
            if (message == WM_INVOKE && current->Execute(wParam, lParam)) return 0;
            return DefWindowProcA(handle, message, wParam, lParam);
        };
        CWin32WindowClassManager::GetInstance().Register(windowClass);
        window_ = CreateWindowExA(0, name.c_str(), "", 0, 0, 0, 10, 10, nullptr, nullptr, nullptr, nullptr);
        current = std::make_unique<CWin32WindowThreadInvoker>();
        current->SetWindowHandle(window_);
    }
    ~ThreadInvoker() override {
        current.reset();
        DestroyWindow(window_);
    }

    HWND window_;
    Life life_;
    static inline std::unique_ptr<CWin32WindowThreadInvoker> current;
};
using ThreadInvokerThreads = ThreadInvoker;

TEST_F(ThreadInvoker, RunsWhatIsSentAtOnceAndWhatIsPostedLater) {
    Life kept;
    const std::unique_ptr<Core::ICommand> mine(kept.Make());
    EXPECT_TRUE(current->Post(mine.get(), false));
    EXPECT_TRUE(current->Post(life_.Make(), true));
    EXPECT_TRUE(current->Send(mine.get(), false));
    EXPECT_EQ(kept.runs, 1);
    EXPECT_EQ(life_.runs, 0);
    platform::headless::RunUntilIdle();
    EXPECT_EQ(kept.runs, 2);
    EXPECT_EQ(kept.deletions, 0);
    EXPECT_EQ(life_.runs, 1);
    EXPECT_EQ(life_.deletions, 1);
}

TEST_F(ThreadInvoker, SaysWhenThereIsNobodyToRunACommand) {
    for (const HWND dead : {HWND{}, window_}) {
        if (dead) DestroyWindow(dead);
        current->SetWindowHandle(dead);
        life_.deletions = 0;
        EXPECT_FALSE(current->Send(life_.Make(), true));
        EXPECT_FALSE(current->Post(life_.Make(), true));
        EXPECT_EQ(life_.deletions, 2);
    }
    EXPECT_EQ(life_.runs, 0);
}

TEST_F(ThreadInvoker, DropsWhatWaitsWhenItIsCleared) {
    current->Post(life_.Make(), true);
    current->Clear();
    EXPECT_EQ(life_.deletions, 1);
    platform::headless::RunUntilIdle();
    EXPECT_EQ(life_.runs, 0);
}

TEST_F(ThreadInvoker, LeavesForeignMessagesAlone) {
    CWin32WindowThreadInvoker other;
    other.SetWindowHandle(window_);
    EXPECT_FALSE(other.Send(life_.Make(), true)); // the window asks another invoker
    EXPECT_EQ(life_.runs, 0);
    EXPECT_FALSE(current->Execute(1, 1234567));
    EXPECT_FALSE(current->Execute(1, 0));
}

TEST_F(ThreadInvoker, CommandMayEndTheInvokerAndItsWindow) {
    life_.action = [this] {
        DestroyWindow(window_);
        current.reset();
    };
    EXPECT_TRUE(current->Send(life_.Make(), true));
    EXPECT_EQ(life_.deletions, 1);
}

TEST_F(ThreadInvoker, HiddenWindowEndsWithItsOwner) {
    CWin32ThreadInvoker invoker(window_);
    const HWND hidden = invoker.GetWindowHandle();
    EXPECT_FALSE(IsWindowVisible(hidden));
    EXPECT_TRUE(invoker.Send(life_.Make(), true));
    EXPECT_TRUE(invoker.Post(life_.Make(), true));
    DestroyWindow(window_);
    EXPECT_FALSE(IsWindow(hidden));
    EXPECT_FALSE(invoker.Post(life_.Make(), true));
    EXPECT_EQ(life_.runs, 1);
    EXPECT_EQ(life_.deletions, 3);
}

TEST_F(ThreadInvokerThreads, SendWaitsForTheWindowsThread) {
    bool answered = false, onWindowThread = false;
    life_.action = [&] { onWindowThread = current->IsOnWindowThread(); };
    std::thread sender([&] {
        EXPECT_FALSE(current->IsOnWindowThread());
        answered = current->Send(life_.Make(), true);
        current->Post(new Core::CFunctionCommand([] { PostQuitMessage(0); }), true);
    });
    MSG message;
    while (GetMessageA(&message, nullptr, 0, 0))
        DispatchMessageA(&message);
    sender.join();
    EXPECT_TRUE(answered);
    EXPECT_TRUE(onWindowThread);
}

// The window goes while the other thread waits for it.
TEST_F(ThreadInvokerThreads, SendTellsThatTheWindowDied) {
    std::atomic<bool> sending = false;
    bool answered = true;
    std::thread sender([&] {
        sending = true;
        answered = current->Send(life_.Make(), true);
    });
    EXPECT_TRUE(Await([&] { return sending.load(); }));
    std::this_thread::sleep_for(std::chrono::milliseconds(20));
    DestroyWindow(window_);
    sender.join();
    EXPECT_FALSE(answered);
    EXPECT_EQ(life_.runs, 0);
    EXPECT_EQ(life_.deletions, 1);
}

} // namespace
