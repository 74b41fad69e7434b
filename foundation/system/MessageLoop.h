// A worker thread with a command queue and timers.
#pragma once

#include "foundation/core/Lock.h"
#include "foundation/system/Thread.h"
#include "foundation/system/ThreadInvoker.h"
#include "foundation/system/Timers.h"

#include <memory>
#include <mutex>

namespace Ardel::System {

// Runs queued commands on its own thread, one at a time and in order. Timers that are due run between them.
// While the loop is stopped, it keeps its queue and timers, and Send waits until it is started again.
class CMessageLoop : public virtual IThreadInvoker, public virtual ITimerProvider {
public:
    CMessageLoop();
    ~CMessageLoop() override; // waits for the thread; commands that are still queued don't run

    bool Start(); // does nothing if the loop is running
    void Stop();  // waits for the running command, unless that itself has called Stop
    bool IsActive() const;
    CTimerSerializer& GetTimerSerializer() { return timerSerializer_; } // for the loop's thread only

    // If called on the loop's thread, this runs the command immediately.
    bool Send(Core::ICommand* command, bool destroyAfter) override;
    bool Post(Core::ICommand* command, bool destroyAfter) override;
    bool AddTimer(int periodMs, Core::ICommand* command) override;
    void RemoveTimer(Core::ICommand* command, bool destroy) override;

private:
    class CState;

    // Must not be locked on the loop's own thread, because Stop waits for that thread while holding the lock.
    std::mutex startStopLock_;
    const std::shared_ptr<CState> state_; // shared with the thread, on which a command may destroy the loop
    CTimerSerializer timerSerializer_;
    CThread thread_;
};

class CMessageLoopThread : public CMessageLoop {
public:
    CMessageLoopThread() { Start(); }
    // The thread may call virtual functions of this object, so it must end before ~CMessageLoop begins.
    ~CMessageLoopThread() override { Stop(); }
};

// Gives all its users the same T, which is created by the first Acquire and destroyed by the last Release.
template <class T, class Lock>
class TSingletonInstance {
public:
    TSingletonInstance() = default;
    TSingletonInstance(const TSingletonInstance&) = delete;
    TSingletonInstance& operator=(const TSingletonInstance&) = delete;
    virtual ~TSingletonInstance() { Release(); }

    T* Acquire() {
        auto& shared = GetShared();
        const Core::CAutoLock hold(shared.lock);
        if (!acquired_) {
            if (!shared.instance) shared.instance = Create();
            ++shared.useCount;
            acquired_ = true;
        }
        return shared.instance.get();
    }
    void Release() {
        if (!acquired_) return;
        auto& shared = GetShared();
        const Core::CAutoLock hold(shared.lock);
        acquired_ = false;
        if (--shared.useCount == 0) shared.instance.reset();
    }

protected:
    virtual std::unique_ptr<T> Create() { return std::make_unique<T>(); }

private:
    struct Shared {
        Lock lock;
        std::unique_ptr<T> instance;
        int useCount = 0;
    };
    static Shared& GetShared() {
        static Shared shared;
        return shared;
    }

    bool acquired_ = false;
};

} // namespace Ardel::System
