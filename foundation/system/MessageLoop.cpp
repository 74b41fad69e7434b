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

// Everything here sits under one lock, which is never held while a command runs or is
// deleted: commands may use the loop as anybody else does.
class CMessageLoop::CState {
public:
    void Begin() { // before there is a thread
        const std::lock_guard hold(lock_);
        active_ = true;
        ending_ = false;
    }

    void End() {
        const std::lock_guard hold(lock_);
        ending_ = true;
        wake_.notify_one();
    }

    bool IsActive() const {
        const std::lock_guard hold(lock_);
        return active_;
    }

    bool IsEnding() const {
        const std::lock_guard hold(lock_);
        return ending_;
    }

    void Run() {
        std::unique_lock hold(lock_);
        while (!ending_) {
            const bool ranCommand = RunNextCommand(hold);
            if (ending_ || RunNextTimer(hold) || ranCommand) continue;
            if (const auto next = FindNextTimer(); next != timers_.end())
                wake_.wait_until(hold, TimePoint(next->second.due));
            else
                wake_.wait(hold);
        }
        active_ = false;
    }

    void Queue(ICommand* command, bool owned, CEvent* done) {
        const std::lock_guard hold(lock_);
        queue_.push_back({TOwnership<ICommand>(command, owned), done});
        wake_.notify_one();
    }

    void AddTimer(int periodMs, ICommand* command) {
        const std::lock_guard hold(lock_);
        if (runningTimerEnds_ && command == runningTimer_) return;
        const auto period = std::chrono::milliseconds(std::max(periodMs, 0));
        timers_[command] = {period, Clock::now() + period};
        wake_.notify_one();
    }

    void RemoveTimer(ICommand* command, bool destroy, bool onThread) {
        std::unique_lock hold(lock_);
        timers_.erase(command);
        if (command && command == runningTimer_) {
            if (onThread) {
                if (destroy) removedWhileRunning_.reset(command);
                return;
            }
            runningTimerEnds_ = true;
            timerEnded_.wait(hold, [this, run = timerRuns_] { return timerRuns_ != run; });
        }
        hold.unlock();
        if (destroy) delete command;
    }

    // Drops all that waits without running it.
    void Clear() {
        std::deque<Entry> dropped;
        const std::lock_guard hold(lock_);
        dropped.swap(queue_);
        timers_.clear();
    }

private:
    using Clock = std::chrono::steady_clock;
    using TimePoint = Clock::time_point;

    struct Entry {
        TOwnership<ICommand> command;
        CEvent* done; // of the thread that waits for it, if any
    };
    struct Timer {
        Clock::duration period;
        TimePoint due;
    };
    using Timers = std::unordered_map<ICommand*, Timer>;

    bool RunNextCommand(std::unique_lock<std::mutex>& hold) {
        if (queue_.empty()) return false;
        {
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
        // The next period counts from here, however long the command takes. Afterwards the
        // timer may be gone.
        next->second.due = now + next->second.period;
        runningTimer_ = next->first;
        hold.unlock();
        runningTimer_->Execute();
        hold.lock();
        runningTimer_ = nullptr;
        runningTimerEnds_ = false;
        ++timerRuns_;
        timerEnded_.notify_all();
        if (std::unique_ptr<ICommand> removed = std::move(removedWhileRunning_)) {
            hold.unlock();
            removed.reset();
            hold.lock();
        }
        return true;
    }

    // The one that is due first, so that no timer keeps another from running.
    Timers::iterator FindNextTimer() {
        return std::min_element(timers_.begin(), timers_.end(),
                                [](const auto& a, const auto& b) { return a.second.due < b.second.due; });
    }

    mutable std::mutex lock_;
    std::condition_variable wake_;
    std::condition_variable timerEnded_;
    std::deque<Entry> queue_;
    Timers timers_;
    bool active_ = false; // a thread is in Run or on its way there
    bool ending_ = true;
    ICommand* runningTimer_ = nullptr;
    bool runningTimerEnds_ = false; // another thread removes it: it cannot add itself again
    unsigned timerRuns_ = 0;
    std::unique_ptr<ICommand> removedWhileRunning_;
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
    const std::lock_guard hold(startStop_);
    if (state_->IsEnding()) {
        thread_.Wait();
        state_->Begin();
        thread_.Start();
    }
    return true;
}

void CMessageLoop::Stop() {
    if (thread_.IsCurrentThread()) {
        state_->End();
        return;
    }
    const std::lock_guard hold(startStop_);
    state_->End();
    thread_.Wait();
}

bool CMessageLoop::IsActive() const { return state_->IsActive(); }

bool CMessageLoop::Send(ICommand* command, bool destroyAfter) {
    if (thread_.IsCurrentThread()) {
        const TOwnership<ICommand> held(command, destroyAfter);
        command->Execute();
        return true;
    }
    CEvent done(false);
    state_->Queue(command, destroyAfter, &done);
    return done.Wait(-1);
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
