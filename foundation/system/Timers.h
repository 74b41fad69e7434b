// Adapters between timer providers and what wants to be ticked.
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

// Any number of timers on one registration with a provider, whose period is their greatest
// common divisor. Periods are rounded up to 10 ms. It is used on its provider's thread; a
// command may add and remove timers, its own included.
class CTimerSerializer : public virtual Core::ICommand,
                         public virtual ITimerProvider,
                         public virtual Core::IEnable {
public:
    explicit CTimerSerializer(ITimerProvider* provider) : provider_(provider) {}

    bool AddTimer(int periodMs, Core::ICommand* command) override;    // a command may have several
    void RemoveTimer(Core::ICommand* command, bool destroy) override; // one of them, or all with destroy
    void Execute() override;
    bool IsEnabled() const override { return enabled_; }
    void SetEnabled(bool enabled) override;
    Core::IEventProvider& GetEnableChangedEvent() override { return enableChanged_; }
    void SetProvider(ITimerProvider* provider); // enabled afterwards, whatever it was
    void ResetPhases();

private:
    struct Timer {
        Core::ICommand* command;
        int accumulatedMs;
        int periodMs;
        uint64_t addedInTick;
    };
    void SetBasePeriod(int ms);

    std::list<Timer> timers_;
    std::list<Timer>::iterator cursor_ = timers_.end(); // what the tick in progress runs next
    uint64_t tick_ = 0;
    int ticksRunning_ = 0;                                 // a command may let the provider tick again
    std::vector<std::unique_ptr<Core::ICommand>> removed_; // deleted after the tick: they may be running
    int basePeriodMs_ = -1;
    ITimerProvider* provider_;
    bool enabled_ = true;
    Core::CEventProvider enableChanged_;
};

// Delivers the ticks of a clock on another thread, on which it is used too. At most one tick
// of each timer waits there; of a target that does not get to it, every 17th is posted anyway.
class CTimerWithThreadSynchronization : public virtual ITimerProvider {
public:
    CTimerWithThreadSynchronization(ITimerProvider* clock, IThreadInvoker* target)
        : clock_(clock), target_(target) {}
    // Posted ticks that have not run yet do nothing.
    ~CTimerWithThreadSynchronization() override;

    bool AddTimer(int periodMs, Core::ICommand* command) override;
    void RemoveTimer(Core::ICommand* command, bool destroy) override;

private:
    class CThreadSyncCommandAdapter;

    ITimerProvider* clock_;
    IThreadInvoker* target_;
    std::unordered_map<Core::ICommand*, CThreadSyncCommandAdapter*> adapters_;
};

// Timers whose clock is a thread of its own and whose ticks arrive on another thread, with
// at most one waiting there for each timer.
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

// Posted commands wait here and run, in order, on the ticks of a timer provider.
class CThreadInvokerSerializer : public virtual IThreadInvoker,
                                 public virtual Core::ICommand,
                                 public virtual IRefreshTime {
public:
    CThreadInvokerSerializer(IThreadInvoker* inner, ITimerProvider* provider, int refreshMs);
    ~CThreadInvokerSerializer() override; // queued commands are dropped, not run

    bool Send(Core::ICommand* command, bool destroyAfter) override {
        return inner_->Send(command, destroyAfter);
    }
    bool Post(Core::ICommand* command, bool destroyAfter) override;
    void Start();
    void Stop(); // the queue stays
    void Execute() override;
    void Flush(); // runs what waits, at once, whether started or not
    void Clear(); // drops what waits
    void SetRefreshTime(int ms) override;
    int GetRefreshTime() const override { return refreshMs_; }

private:
    bool RunNext();

    std::list<Core::TOwnership<Core::ICommand>> queue_;
    ITimerProvider* provider_;
    IThreadInvoker* inner_;
    CCriticalSection queueLock_;
    CCriticalSection runLock_;
    int refreshMs_;
    std::atomic<bool> registered_ = false;
};

// Executing it, on any thread, has the wrapped command run once at the next tick.
class CTimerCommandAdapter : public virtual Core::ICommand, public virtual IRefreshTime {
public:
    CTimerCommandAdapter(ITimerProvider* provider, Core::ICommand* command, bool owned)
        : command_(command, owned), timer_(*provider, this, &CTimerCommandAdapter::OnTimer) {}

    void Execute() override { pending_.store(true, std::memory_order_release); }
    virtual void OnTimer();
    void SetRefreshTime(int ms) override { timer_.SetRefreshTime(ms); }
    int GetRefreshTime() const override { return timer_.GetRefreshTime(); }

private:
    std::atomic<bool> pending_ = false;
    Core::TOwnership<Core::ICommand> command_;
    TRefreshTimer<CTimerCommandAdapter> timer_;
};

} // namespace Ardel::System
