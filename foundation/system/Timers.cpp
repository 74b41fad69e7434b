#include "foundation/system/Timers.h"

#include "foundation/system/MessageLoop.h"

#include <algorithm>
#include <numeric>

namespace Ardel::System {

using Core::CAutoLock;
using Core::ICommand;
using Core::TOwnership;

bool CTimerSerializer::AddTimer(int periodMs, ICommand* command) {
    constexpr int resolutionMs = 10, maxPeriodMs = 1'000'000'000;
    const int wantedMs = std::clamp(periodMs, resolutionMs, maxPeriodMs);
    const int period = (wantedMs + resolutionMs - 1) / resolutionMs * resolutionMs; // rounded up
    const bool isDuringTick = tickDepth_ > 0;
    constexpr uint64_t noTick = 0; // the first tick is 1
    timers_.push_back({.command = command,
                       .accumulatedMs = 0,
                       .periodMs = period,
                       .addedInTick = isDuringTick ? tick_ : noTick});
    SetBasePeriod(basePeriodMs_ == NoTimers ? period : std::gcd(basePeriodMs_, period));
    return true;
}

// Removes one of the command's timers. If `destroy` is set, removes all of them and deletes the command.
void CTimerSerializer::RemoveTimer(ICommand* command, bool destroy) {
    if (!command) return;
    for (auto i = timers_.begin(); i != timers_.end();) {
        const auto timer = i++;
        if (timer->command != command) continue;
        if (cursor_ == timer) cursor_ = i; // Execute would have checked the removed timer next
        timers_.erase(timer);
        if (!destroy) break; // the command keeps its other timers
    }
    if (destroy && tickDepth_ > 0)
        removed_.emplace_back(command); // it may be running, so Execute deletes it later
    else if (destroy)
        delete command;

    if (timers_.empty()) {
        constexpr bool destroyThis = false;
        provider_->RemoveTimer(this, destroyThis);
        basePeriodMs_ = NoTimers;
        return;
    }
    int period = 0; // the greatest common divisor of 0 and another number is that number
    for (const Timer& timer : timers_)
        period = std::gcd(period, timer.periodMs);
    SetBasePeriod(period);
}

void CTimerSerializer::SetBasePeriod(int ms) {
    if (ms == basePeriodMs_) return;
    basePeriodMs_ = ms;
    if (!enabled_) return;
    // A provider can't change the period of a timer, so the timer is removed and added again.
    SetEnabled(false);
    SetEnabled(true);
}

void CTimerSerializer::Execute() {
    const int elapsedMs = basePeriodMs_; // a copy: commands may add or remove timers, which can change it
    ++tick_;
    ++tickDepth_;
    for (cursor_ = timers_.begin(); cursor_ != timers_.end();) {
        Timer& timer = *cursor_;
        ++cursor_; // before the command runs, because it may remove its own timer
        if (timer.addedInTick == tick_) continue; // a command has just added it: no time has elapsed yet
        timer.accumulatedMs += elapsedMs;
        if (timer.accumulatedMs < timer.periodMs) continue;
        timer.accumulatedMs = 0;
        timer.command->Execute();
    }
    --tickDepth_;
    // `removed_` is emptied before the commands are deleted, because their destructors may use this object.
    if (tickDepth_ == 0) std::exchange(removed_, {}).clear();
}

void CTimerSerializer::SetEnabled(bool enabled) {
    if (enabled == enabled_) return;
    enabled_ = enabled;
    if (enabled && basePeriodMs_ != NoTimers)
        provider_->AddTimer(basePeriodMs_, this);
    else
        provider_->RemoveTimer(this, false);
    enableChanged_.Notify();
}

void CTimerSerializer::SetProvider(ITimerProvider* provider) {
    SetEnabled(false);
    provider_ = provider;
    SetEnabled(true);
}

void CTimerSerializer::ResetPhases() {
    for (Timer& timer : timers_)
        timer.accumulatedMs = 0;
}

// A timer of `clock_` executes this object, which posts a call of the command to the target's thread. The
// call may still be waiting when this object is deleted, so both the call and this object own `timer_`.
class CTimerWithThreadSynchronization::CThreadSyncCommandAdapter final : public ICommand {
public:
    CThreadSyncCommandAdapter(ICommand* command, IThreadInvoker* target)
        : timer_(std::make_shared<CTimer>(command)), target_(target) {}

    void Execute() override {
        constexpr int maxSkipped = 16; // then tries again: the waiting call may have been dropped
        const bool isLastCallWaiting = timer_->isCallWaiting.exchange(true);
        if (isLastCallWaiting && skipped_ < maxSkipped) {
            ++skipped_;
            return;
        }
        skipped_ = 0;
        constexpr bool destroyAfter = true;
        target_->Post(new Core::CFunctionCommand([timer = timer_] { timer->Run(); }), destroyAfter);
    }

    void Disconnect(bool destroy) { timer_->Disconnect(destroy); }

private:
    // Used on the target's thread only, except for isCallWaiting.
    class CTimer {
    public:
        explicit CTimer(ICommand* command) : command_(command) {}

        void Run() {
            if (!command_) return;
            isCallWaiting = false;
            ++running_;
            command_->Execute();
            if (--running_ == 0) removed_.reset();
        }

        void Disconnect(bool destroy) {
            std::unique_ptr<ICommand> removed(destroy ? command_ : nullptr);
            command_ = nullptr;
            if (running_ > 0) removed_ = std::move(removed);
        }

        std::atomic<bool> isCallWaiting = false; // a call was posted, but hasn't run yet

    private:
        ICommand* command_;
        int running_ = 0;
        std::unique_ptr<ICommand> removed_;
    };

    const std::shared_ptr<CTimer> timer_;
    IThreadInvoker* const target_;
    int skipped_ = 0; // used on the clock's thread only
};

CTimerWithThreadSynchronization::~CTimerWithThreadSynchronization() {
    while (!adapters_.empty())
        RemoveTimer(adapters_.begin()->first, false);
}

bool CTimerWithThreadSynchronization::AddTimer(int periodMs, ICommand* command) {
    if (!command) return false;
    auto& adapter = adapters_[command];
    if (!adapter) adapter = new CThreadSyncCommandAdapter(command, target_);
    return clock_->AddTimer(periodMs, adapter);
}

void CTimerWithThreadSynchronization::RemoveTimer(ICommand* command, bool destroy) {
    const auto found = adapters_.find(command);
    if (found == adapters_.end()) {
        if (destroy) delete command;
        return;
    }
    CThreadSyncCommandAdapter* const adapter = found->second;
    adapters_.erase(found);
    adapter->Disconnect(destroy); // also deletes the command, if `destroy` is true
    constexpr bool destroyAdapter = true;
    clock_->RemoveTimer(adapter, destroyAdapter);
}

CThreadedTimer::CThreadedTimer(IThreadInvoker* target, bool enabled)
    : clock_(std::make_unique<CMessageLoop>()), timers_(clock_.get(), target), enabled_(enabled) {
    if (enabled) clock_->Start();
}

CThreadedTimer::~CThreadedTimer() = default;

bool CThreadedTimer::AddTimer(int periodMs, ICommand* command) { return timers_.AddTimer(periodMs, command); }

void CThreadedTimer::RemoveTimer(ICommand* command, bool destroy) { timers_.RemoveTimer(command, destroy); }

void CThreadedTimer::SetEnabled(bool enabled) {
    if (enabled == enabled_) return;
    enabled_ = enabled;
    if (enabled)
        clock_->Start();
    else
        clock_->Stop();
    enableChanged_.Notify();
}

CThreadInvokerSerializer::CThreadInvokerSerializer(IThreadInvoker* inner, ITimerProvider* provider,
                                                   int refreshMs)
    : provider_(provider), inner_(inner), refreshMs_(refreshMs) {}

CThreadInvokerSerializer::~CThreadInvokerSerializer() {
    const CAutoLock run(runLock_);
    const CAutoLock hold(queueLock_);
    queue_.clear();
}

bool CThreadInvokerSerializer::Post(ICommand* command, bool destroyAfter) {
    const CAutoLock hold(queueLock_);
    queue_.emplace_back(command, destroyAfter);
    return true;
}

void CThreadInvokerSerializer::Start() {
    registered_ = true;
    provider_->AddTimer(refreshMs_, this);
}

void CThreadInvokerSerializer::Stop() {
    registered_ = false;
    provider_->RemoveTimer(this, false);
}

void CThreadInvokerSerializer::Execute() {
    const CAutoLock run(runLock_);
    while (registered_ && RunNextCommand()) {
    }
}

void CThreadInvokerSerializer::Clear() {
    std::list<Core::TOwnership<ICommand>> dropped; // destroyed after unlocking: destructors may call Post
    const CAutoLock lock(queueLock_);
    dropped.swap(queue_);
}

void CThreadInvokerSerializer::Flush() {
    const CAutoLock run(runLock_);
    while (RunNextCommand()) {
    }
}

bool CThreadInvokerSerializer::RunNextCommand() {
    TOwnership<ICommand> command;
    {
        const CAutoLock hold(queueLock_);
        if (queue_.empty()) return false;
        command = std::move(queue_.front());
        queue_.pop_front();
    }
    command->Execute();
    return true;
}

void CThreadInvokerSerializer::SetRefreshTime(int ms) {
    if (ms == refreshMs_) return;
    refreshMs_ = ms;
    if (!registered_) return;
    provider_->RemoveTimer(this, false);
    provider_->AddTimer(ms, this);
}

void CTimerCommandAdapter::OnTimer() {
    if (pending_.exchange(false, std::memory_order_acquire)) command_->Execute();
}

} // namespace Ardel::System
