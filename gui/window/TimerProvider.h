// Timers that run commands on the thread of a widget or window, through its WM_TIMER messages.
#pragma once

#include "foundation/system/ThreadInvoker.h"
#include "platform/window/Messages.h"

#include <memory>
#include <unordered_map>
#include <vector>

namespace Ardel::GUI {

// T is IWidget or IWindow. Timers that are added before the native window exists are started by StartAll.
template <class T>
class TGUIWin32TimerProvider : public virtual System::ITimerProvider {
public:
    explicit TGUIWin32TimerProvider(const T* owner) : owner_(owner) {}
    TGUIWin32TimerProvider(const TGUIWin32TimerProvider&) = delete;
    TGUIWin32TimerProvider& operator=(const TGUIWin32TimerProvider&) = delete;

    bool AddTimer(int periodMs, Core::ICommand* command) override {
        if (!command) return false;
        timers_->periods[command] = periodMs;
        return Start(command, periodMs);
    }

    void RemoveTimer(Core::ICommand* command, bool destroy) override {
        if (!command) return;
        if (const HWND handle = owner_->GetHandle()) KillTimer(handle, GetTimerId(command));
        timers_->periods.erase(command);
        if (!destroy) return;
        std::unique_ptr<Core::ICommand> dead(command);
        if (timers_->running > 0) timers_->removed.push_back(std::move(dead));
    }

    void StartAll() {
        for (const auto& [command, periodMs] : timers_->periods)
            Start(command, periodMs);
    }

    // Returns false if the timer was not created by this object.
    bool OnTimer(WPARAM id) {
        const auto timers = timers_; // the command may destroy this object
        const auto command = reinterpret_cast<Core::ICommand*>(id);
        if (!timers->periods.contains(command)) return false;
        ++timers->running;
        command->Execute();
        if (--timers->running == 0) timers->removed.clear();
        return true;
    }

private:
    struct Timers {
        std::unordered_map<Core::ICommand*, int> periods;
        int running = 0;
        std::vector<std::unique_ptr<Core::ICommand>> removed; // kept until no command is running
    };

    static UINT_PTR GetTimerId(Core::ICommand* command) { return reinterpret_cast<UINT_PTR>(command); }
    bool Start(Core::ICommand* command, int periodMs) {
        const HWND handle = owner_->GetHandle();
        return !handle || SetTimer(handle, GetTimerId(command), static_cast<UINT>(periodMs), nullptr) != 0;
    }

    const T* owner_;
    std::shared_ptr<Timers> timers_ = std::make_shared<Timers>();
};

} // namespace Ardel::GUI
