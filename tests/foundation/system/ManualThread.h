// Replacements for a clock and for another thread, for tests without delays. Timers tick, and posted commands
// run, only when a test calls Tick or RunPosted.
#pragma once

#include "foundation/core/Ownership.h"
#include "foundation/system/ThreadInvoker.h"

#include <algorithm>
#include <chrono>
#include <memory>
#include <thread>
#include <utility>
#include <vector>

namespace Ardel::System {

class CManualTimer final : public virtual ITimerProvider {
    static auto BelongsTo(const Core::ICommand* command) {
        return [command](const auto& timer) { return timer.first == command; };
    }

public:
    bool AddTimer(int periodMs, Core::ICommand* command) override {
        std::erase_if(timers, BelongsTo(command));
        timers.emplace_back(command, periodMs);
        return true;
    }
    void RemoveTimer(Core::ICommand* command, bool destroy) override {
        std::erase_if(timers, BelongsTo(command));
        if (destroy) removed_.emplace_back(command);
        if (ticksRunning_ == 0) removed_.clear();
    }
    // Runs all timers, whatever their periods.
    void Tick(int times = 1) {
        ++ticksRunning_;
        while (times-- > 0)
            for (const auto& [command, period] : std::vector(timers))
                if (std::any_of(timers.begin(), timers.end(), BelongsTo(command))) command->Execute();
        if (--ticksRunning_ == 0) removed_.clear();
    }
    void TickAfter(int ms) {
        std::this_thread::sleep_for(std::chrono::milliseconds(ms));
        Tick();
    }
    // The period of the only timer. If there isn't exactly one, this returns minus the number of timers.
    int GetPeriod() const { return timers.size() == 1 ? timers[0].second : -static_cast<int>(timers.size()); }

    std::vector<std::pair<Core::ICommand*, int>> timers; // commands and periods

private:
    int ticksRunning_ = 0;
    std::vector<std::unique_ptr<Core::ICommand>> removed_; // may be running, so kept until Tick ends
};

class CManualInvoker final : public virtual IThreadInvoker {
public:
    bool Send(Core::ICommand* command, bool destroyAfter) override {
        if (!takesCalls) return false;
        const Core::TOwnership<Core::ICommand> held(command, destroyAfter);
        command->Execute();
        return true;
    }
    bool Post(Core::ICommand* command, bool destroyAfter) override {
        posted.emplace_back(command, destroyAfter);
        return true;
    }
    void RunPosted() {
        for (const auto& command : std::exchange(posted, {}))
            command->Execute();
    }

    bool takesCalls = true;
    std::vector<Core::TOwnership<Core::ICommand>> posted;
};

} // namespace Ardel::System
