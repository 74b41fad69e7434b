/*
 * Drives a timer provider with a simulated clock. Tick advances the clock, takes the WM_TIMER
 * messages from the queue and hands their ids to OnTimer, which runs the matching commands. Timers
 * may be added before the owner has a window, and begin to tick once StartAll is called after its
 * creation.
 */
#include "gui/window/TimerProvider.h"

#include "platform/display/Headless.h"
#include "platform/window/Window.h"

#include <gtest/gtest.h>

using namespace Ardel;
using namespace Ardel::GUI;
using namespace platform::headless;

namespace {

struct Owner {
    HWND handle = nullptr;
    HWND GetHandle() const { return handle; }
};

class TimerProvider : public testing::Test {
protected:
    TimerProvider() { Start(); }
    ~TimerProvider() override { DestroyWindow(owner_.handle); }

    void MakeWindow() {
        owner_.handle = CreateWindowExA(0, "Static", "", 0, 0, 0, 10, 10, nullptr, nullptr, nullptr, nullptr);
        timers_->StartAll();
    }
    // Advances the clock and passes the timer messages to the provider, as its window would do.
    void Tick(int ms) {
        AdvanceClock(static_cast<uint64_t>(ms));
        MSG message;
        // The messages are removed but not dispatched, because the "Static" window's procedure
        // knows nothing of the provider.
        while (PeekMessageA(&message, nullptr, WM_TIMER, WM_TIMER, PM_REMOVE))
            if (timers_) timers_->OnTimer(message.wParam);
    }

    Owner owner_;
    // Declared after owner_, whose address it receives.
    std::unique_ptr<TGUIWin32TimerProvider<Owner>> timers_ =
        std::make_unique<TGUIWin32TimerProvider<Owner>>(&owner_);
    int ticks_ = 0;
};

TEST_F(TimerProvider, TicksOnceTheWindowExists) {
    Core::CFunctionCommand command([&] { ++ticks_; });
    EXPECT_TRUE(timers_->AddTimer(50, &command));
    Tick(100);
    EXPECT_EQ(ticks_, 0);
    MakeWindow();
    Tick(50);
    Tick(50);
    EXPECT_EQ(ticks_, 2);
    // False, because the command lives on the stack and must not be deleted.
    timers_->RemoveTimer(&command, false);
    Tick(50);
    EXPECT_EQ(ticks_, 2);
    EXPECT_FALSE(timers_->OnTimer(0));
    EXPECT_FALSE(timers_->OnTimer(77));
}

TEST_F(TimerProvider, CommandMayRemoveItselfAndDestroyTheProvider) {
    MakeWindow();
    // True comes last, since that round leaves timers_ null.
    for (const bool providerToo : {false, true}) {
        Core::ICommand* command = nullptr;
        const auto alive = std::make_shared<int>();
        // `command` is captured by reference because it gets its value only after the lambda is
        // made. `alive` is copied, so its count is 2 while the command exists and 1 after its
        // deletion.
        command = new Core::CFunctionCommand([&, alive] {
            timers_->RemoveTimer(command, true);
            if (providerToo) timers_.reset();
            EXPECT_EQ(alive.use_count(), 2); // the command isn't deleted while it is running
        });
        timers_->AddTimer(50, command);
        Tick(50);
        EXPECT_EQ(alive.use_count(), 1);
    }
}

} // namespace
