#include "foundation/system/MessageLoop.h"

#include "foundation/core/Ownership.h"

#include <algorithm>
#include <chrono>
#include <condition_variable>
#include <deque>
#include <unordered_map>

namespace Ardel::System {

using Core::ICommand;
using Core::TOwnership;

// One lock protects all members. It isn't held while commands run or are deleted: they may use the loop.
class CMessageLoop::CState {
public:
    void PrepareStart() { // must be called before the thread starts
        const std::lock_guard hold(lock_);
        isActive_ = true;
        shouldRun_ = true;
    }

    void RequestStop() {
        const std::lock_guard hold(lock_);
        shouldRun_ = false;
        wake_.notify_one();
    }

    bool IsActive() const {
        const std::lock_guard hold(lock_);
        return isActive_;
    }

    bool ShouldRun() const {
        const std::lock_guard hold(lock_);
        return shouldRun_;
    }

    void Run() {
        std::unique_lock hold(lock_);
        while (shouldRun_) {
            const bool ranCommand = RunNextCommand(hold);
            if (!shouldRun_) break;
            const bool ranTimer = RunNextTimer(hold);
            if (ranCommand || ranTimer) continue; // more may be due by now
            // The time is copied, because the timer may be removed while this thread waits.
            if (const auto next = FindNextTimer(); next != timers_.end())
                wake_.wait_until(hold, TimePoint(next->second.due));
            else
                wake_.wait(hold);
        }
        isActive_ = false;
    }

    void Queue(ICommand* command, bool owned, CEvent* done) {
        const std::lock_guard hold(lock_);
        queue_.push_back({TOwnership<ICommand>(command, owned), done});
        wake_.notify_one();
    }

    void AddTimer(int periodMs, ICommand* command) {
        const std::lock_guard hold(lock_);
        if (isRemovedByOtherThread_ && command == runningTimer_) return;
        const auto period = std::chrono::milliseconds(std::max(periodMs, 0));
        timers_[command] = {period, Clock::now() + period};
        wake_.notify_one();
    }

    void RemoveTimer(ICommand* command, bool destroy, bool isOnLoopThread) {
        std::unique_lock hold(lock_);
        timers_.erase(command);
        if (command && command == runningTimer_) {
            if (isOnLoopThread) { // the command removes its own timer, so RunNextTimer has to delete it later
                if (destroy) removedByItself_.reset(command);
                return;
            }
            // The command is running on the loop's thread. It may be deleted below, or by the caller after
            // this call, so wait until RunNextTimer has counted this run as finished.
            isRemovedByOtherThread_ = true;
            timerEnded_.wait(
                hold, [this, oldCount = finishedTimerRuns_] { return finishedTimerRuns_ != oldCount; });
        }
        hold.unlock(); // the command's destructor may use this loop
        if (destroy) delete command;
    }

    void Clear() {
        std::deque<Entry> dropped; // declared first, so that the commands are deleted after unlocking
        const std::lock_guard hold(lock_);
        dropped.swap(queue_);
        timers_.clear();
    }

private:
    using Clock = std::chrono::steady_clock;
    using TimePoint = Clock::time_point;

    struct Entry {
        TOwnership<ICommand> command;
        CEvent* done; // set when the command has run; null if no thread waits for it
    };
    struct Timer {
        Clock::duration period;
        TimePoint due;
    };
    using Timers = std::unordered_map<ICommand*, Timer>;

    // The lock is held before and after this function, but not while the command runs.
    bool RunNextCommand(std::unique_lock<std::mutex>& hold) {
        if (queue_.empty()) return false;
        { // destroys the entry, and with it a command that it owns, before locking again
            const Entry entry = std::move(queue_.front());
            queue_.pop_front();
            hold.unlock();
            entry.command->Execute();
            if (entry.done) entry.done->Set();
        }
        hold.lock();
        return true;
    }

    bool RunNextTimer(std::unique_lock<std::mutex>& hold) {
        const auto next = FindNextTimer();
        const TimePoint now = Clock::now();
        if (next == timers_.end() || next->second.due > now) return false;
        // The next period must begin now: when the command has run, the timer may no longer exist.
        next->second.due = now + next->second.period;
        runningTimer_ = next->first;
        hold.unlock();
        runningTimer_->Execute();
        hold.lock();
        runningTimer_ = nullptr;
        // If another thread is removing this timer, its RemoveTimer waits until finishedTimerRuns_ changes.
        // Until now, isRemovedByOtherThread_ has kept the command from adding the timer again.
        isRemovedByOtherThread_ = false;
        ++finishedTimerRuns_;
        timerEnded_.notify_all();
        // A command that removes its own timer can't be deleted while it runs, so that happens here.
        if (std::unique_ptr<ICommand> removed = std::move(removedByItself_)) {
            hold.unlock(); // the command's destructor may use this loop
            removed.reset();
            hold.lock();
        }
        return true;
    }

    // Returns the timer that is due first, so that frequent timers can't keep others from running.
    Timers::iterator FindNextTimer() {
        return std::min_element(timers_.begin(), timers_.end(),
                                [](const auto& a, const auto& b) { return a.second.due < b.second.due; });
    }

    mutable std::mutex lock_;
    std::condition_variable wake_;
    std::condition_variable timerEnded_;
    std::deque<Entry> queue_;
    Timers timers_;
    bool isActive_ = false;  // from PrepareStart until the thread leaves Run
    bool shouldRun_ = false; // true from PrepareStart until RequestStop
    ICommand* runningTimer_ = nullptr;
    bool isRemovedByOtherThread_ = false; // refers to runningTimer_, which can't be added again then
    unsigned finishedTimerRuns_ = 0;
    std::unique_ptr<ICommand> removedByItself_; // the running command, to be deleted after it has run
};

CMessageLoop::CMessageLoop()
    : state_(std::make_shared<CState>()), timerSerializer_(this), thread_([state = state_] {
          state->Run();
          return true;
      }) {}

CMessageLoop::~CMessageLoop() {
    Stop();
    state_->Clear();
}

bool CMessageLoop::Start() {
    if (thread_.IsCurrentThread()) return true;
    const std::lock_guard hold(startStopLock_);
    if (!state_->ShouldRun()) {
        thread_.Wait(); // it may still be stopping
        state_->PrepareStart();
        thread_.Start();
    }
    return true;
}

void CMessageLoop::Stop() {
    if (thread_.IsCurrentThread()) {
        state_->RequestStop();
        return;
    }
    const std::lock_guard hold(startStopLock_);
    state_->RequestStop();
    thread_.Wait();
}

bool CMessageLoop::IsActive() const { return state_->IsActive(); }

bool CMessageLoop::Send(ICommand* command, bool destroyAfter) {
    if (thread_.IsCurrentThread()) {
        const TOwnership<ICommand> held(command, destroyAfter);
        command->Execute();
        return true;
    }
    constexpr bool initiallySet = false;
    CEvent done(initiallySet);
    state_->Queue(command, destroyAfter, &done);
    return done.Wait(WaitForever);
}

bool CMessageLoop::Post(ICommand* command, bool destroyAfter) {
    state_->Queue(command, destroyAfter, nullptr);
    return true;
}

bool CMessageLoop::AddTimer(int periodMs, ICommand* command) {
    state_->AddTimer(periodMs, command);
    return true;
}

void CMessageLoop::RemoveTimer(ICommand* command, bool destroy) {
    state_->RemoveTimer(command, destroy, thread_.IsCurrentThread());
}

} // namespace Ardel::System
