#pragma once

#include "foundation/core/Lock.h"

#include <atomic>
#include <condition_variable>
#include <mutex>
#include <thread>

namespace Ardel::Audio::VSTHost {

// Lets one caller at a time have to do with the state of a plug-in, whose answer lasts only until it is
// asked again. Its sound goes on meanwhile. The plug-in may need the thread of the windows for its answer:
// that one serves messages while it waits. Whoever has the lock may enter it again.
class CStateLock final : public Core::ILock {
public:
    void Lock() override;
    void Unlock() override;
    bool IsStateChanging() const { return changes_ > 0; }

private:
    friend class CStateChange;
    std::mutex lock_;
    std::condition_variable freed_;
    std::thread::id owner_;
    int depth_ = 0;
    std::atomic<int> changes_ = 0;
};

// Holds the lock while a state or a program is on its way into the plug-in.
class CStateChange {
public:
    explicit CStateChange(CStateLock& lock) : hold_(lock), changes_(lock.changes_) { ++changes_; }
    CStateChange(const CStateChange&) = delete;
    CStateChange& operator=(const CStateChange&) = delete;
    ~CStateChange() { --changes_; }

private:
    const Core::CAutoLock hold_;
    std::atomic<int>& changes_;
};

} // namespace Ardel::Audio::VSTHost
