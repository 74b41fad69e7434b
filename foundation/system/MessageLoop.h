// A worker thread with a command queue and timers.
#pragma once

#include "foundation/core/Lock.h"
#include "foundation/system/Thread.h"
#include "foundation/system/ThreadInvoker.h"
#include "foundation/system/Timers.h"

#include <memory>
#include <mutex>

namespace Ardel::System {

// Commands run on the loop's thread one at a time in the order in which they came, due
// timers between them. A stopped loop keeps its queue and timers until it starts again; a
// Send to it waits until then.
class CMessageLoop : public virtual IThreadInvoker, public virtual ITimerProvider {
public:
    CMessageLoop();
    ~CMessageLoop() override; // joins the thread; queued commands are dropped, not run

    bool Start(); // nothing when active
    void Stop();  // on the loop's own thread it ends after the running command
    bool IsActive() const;
    CTimerSerializer& GetTimerSerializer() { return timerSerializer_; } // for the loop's thread only

    bool Send(Core::ICommand* command, bool destroyAfter) override; // inline on the loop's thread
    bool Post(Core::ICommand* command, bool destroyAfter) override;
    bool AddTimer(int periodMs, Core::ICommand* command) override;
    void RemoveTimer(Core::ICommand* command, bool destroy) override;

private:
    class CState; // what the thread works on; it outlives a loop that is destroyed on its own thread

    std::mutex startStop_; // one start or stop at a time; never taken on the loop's thread
    const std::shared_ptr<CState> state_;
    CTimerSerializer timerSerializer_;
    CThread thread_;
};

class CMessageLoopThread : public CMessageLoop {
public:
    CMessageLoopThread() { Start(); }
    ~CMessageLoopThread() override { Stop(); } // before its operations are those of the base
};

// One instance of T for all holders of the process: made for the first that acquires it,
// destroyed with the last.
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
