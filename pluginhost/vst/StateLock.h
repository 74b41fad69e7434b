#pragma once

#include "foundation/core/Lock.h"

#include <atomic>
#include <condition_variable>
#include <mutex>
#include <thread>

namespace Ardel::Audio::VSTHost {

// A recursive lock for reading and changing the state of a plug-in, but not for audio processing. It is
// needed because the data that a plug-in returns is valid only until the next request. Since the plug-in may
// need the UI thread to answer, that thread handles window messages while it waits for the lock.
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

// Holds the lock while a state or program is loaded into the plug-in.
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
