// Classes that run timers or queued commands by means of another timer provider.
#pragma once

#include "foundation/core/Capture.h"
#include "foundation/core/Lock.h"
#include "foundation/core/Ownership.h"
#include "foundation/system/RefreshTimer.h"

#include <atomic>
#include <cstdint>
#include <list>
#include <memory>
#include <unordered_map>
#include <vector>

namespace Ardel::System {

class CMessageLoop;

// Runs any number of timers with a single timer of the provider. Their periods are rounded up to multiples of
// 10 ms, and the provider's timer runs at the greatest common divisor of these periods. This class may only
// be used on the provider's thread. Commands may add and remove timers, even their own.
class CTimerSerializer : public virtual Core::ICommand,
                         public virtual ITimerProvider,
                         public virtual Core::IEnable {
public:
    explicit CTimerSerializer(ITimerProvider* provider) : provider_(provider) {}

    bool AddTimer(int periodMs, Core::ICommand* command) override; // a command may have several timers
    // Removes one of the command's timers, or all of them if `destroy` is set.
    void RemoveTimer(Core::ICommand* command, bool destroy) override;
    void Execute() override;
    bool IsEnabled() const override { return enabled_; }
    void SetEnabled(bool enabled) override;
    Core::IEventProvider& GetEnableChangedEvent() override { return enableChanged_; }
    void SetProvider(ITimerProvider* provider); // also enables the timers
    void ResetPhases();                         // lets all periods begin now

private:
    struct Timer {
        Core::ICommand* command;
        int accumulatedMs;
        int periodMs;
        uint64_t addedInTick;
    };
    void SetBasePeriod(int ms);

    std::list<Timer> timers_;
    std::list<Timer>::iterator cursor_ = timers_.end(); // the timer that Execute will check next
    uint64_t tick_ = 0;
    int tickDepth_ = 0; // Execute may be called again while it runs a command
    std::vector<std::unique_ptr<Core::ICommand>> removed_; // may be running: deleted after the tick
    static constexpr int NoTimers = -1;
    int basePeriodMs_ = NoTimers;
    ITimerProvider* provider_;
    bool enabled_ = true;
    Core::CEventProvider enableChanged_;
};

// Runs the timers of `clock` on the thread of `target`. This object may only be used on that thread, too.
// While a timer's last call is still waiting to run there, up to 16 further calls in a row are skipped.
class CTimerWithThreadSynchronization : public virtual ITimerProvider {
public:
    CTimerWithThreadSynchronization(ITimerProvider* clock, IThreadInvoker* target)
        : clock_(clock), target_(target) {}
    ~CTimerWithThreadSynchronization() override; // cancels calls that are still waiting to run

    bool AddTimer(int periodMs, Core::ICommand* command) override;
    void RemoveTimer(Core::ICommand* command, bool destroy) override;

private:
    class CThreadSyncCommandAdapter;

    ITimerProvider* clock_;
    IThreadInvoker* target_;
    std::unordered_map<Core::ICommand*, CThreadSyncCommandAdapter*> adapters_;
};

// A CTimerWithThreadSynchronization whose clock is a thread of its own.
class CThreadedTimer : public virtual ITimerProvider, public virtual Core::IEnable {
public:
    CThreadedTimer(IThreadInvoker* target, bool enabled);
    ~CThreadedTimer() override;

    bool AddTimer(int periodMs, Core::ICommand* command) override;
    void RemoveTimer(Core::ICommand* command, bool destroy) override;
    bool IsEnabled() const override { return enabled_; }
    void SetEnabled(bool enabled) override;
    Core::IEventProvider& GetEnableChangedEvent() override { return enableChanged_; }

private:
    std::unique_ptr<CMessageLoop> clock_;
    CTimerWithThreadSynchronization timers_;
    bool enabled_;
    Core::CEventProvider enableChanged_;
};

// Collects posted commands, and runs them in order whenever a timer of the provider is due.
class CThreadInvokerSerializer : public virtual IThreadInvoker,
                                 public virtual Core::ICommand,
                                 public virtual IRefreshTime {
public:
    CThreadInvokerSerializer(IThreadInvoker* inner, ITimerProvider* provider, int refreshMs);
    ~CThreadInvokerSerializer() override; // commands that are still queued don't run

    bool Send(Core::ICommand* command, bool destroyAfter) override {
        return inner_->Send(command, destroyAfter);
    }
    bool Post(Core::ICommand* command, bool destroyAfter) override;
    void Start();
    void Stop(); // keeps the queued commands
    void Execute() override;
    void Flush(); // runs the queued commands immediately, even if the timer is stopped
    void Clear(); // removes the queued commands without running them
    void SetRefreshTime(int ms) override;
    int GetRefreshTime() const override { return refreshMs_; }

private:
    bool RunNextCommand();

    std::list<Core::TOwnership<Core::ICommand>> queue_;
    ITimerProvider* provider_;
    IThreadInvoker* inner_;
    CCriticalSection queueLock_;
    CCriticalSection runLock_;
    int refreshMs_;
    std::atomic<bool> registered_ = false;
};

// Execute can be called on any thread. It makes `command` run once when the provider's timer is next due.
class CTimerCommandAdapter : public virtual Core::ICommand, public virtual IRefreshTime {
public:
    CTimerCommandAdapter(ITimerProvider* provider, Core::ICommand* command, bool owned)
        : command_(command, owned), timer_(*provider, this, &CTimerCommandAdapter::OnTimer) {}

    void Execute() override { pending_.store(true, std::memory_order_release); }
    bool IsPending() const { return pending_.load(std::memory_order_acquire); }
    virtual void OnTimer();
    void SetRefreshTime(int ms) override { timer_.SetRefreshTime(ms); }
    int GetRefreshTime() const override { return timer_.GetRefreshTime(); }

private:
    std::atomic<bool> pending_ = false;
    Core::TOwnership<Core::ICommand> command_;
    TRefreshTimer<CTimerCommandAdapter> timer_;
};

} // namespace Ardel::System
