// Who may load, read and play the state of a plug-in at the same time.
#pragma once

#include <condition_variable>
#include <functional>
#include <mutex>
#include <thread>
#include <vector>

namespace Ardel::Audio::Plugin {

// One thread loads a state, and whatever that leads to on the same thread. Others wait, but not for ever:
// a hosted plug-in in the state may need their thread.
class CLoadingLock {
public:
    bool IsLoading() const {
        const std::lock_guard hold(lock_);
        return !loaders_.empty();
    }
    // For whoever wants the state in one piece: reads it between the loads of other threads, and once more
    // when one has come in between.
    void ReadBetweenLoads(const std::function<void()>& read);
    // For the sound, which never waits: runs the function unless a state is being loaded. None begins
    // meanwhile.
    template <class F>
    void RunUnlessLoading(F&& function) {
        const std::unique_lock hold(loadersLock_, std::try_to_lock);
        if (hold && loaders_.empty()) function();
    }

private:
    friend class CLoadingGuard;
    unsigned WaitForOthers(std::unique_lock<std::mutex>& hold); // answers how many loads have begun so far

    std::mutex loadersLock_;  // taken as well to change loaders_, so that the sound never meets a reader
    mutable std::mutex lock_; // of what follows; held for moments only
    std::condition_variable freed_;
    std::vector<std::thread::id> loaders_; // one for each load; several threads when waiting was in vain
    unsigned begun_ = 0;
};

// Loads for as long as it lives, on one thread.
class CLoadingGuard {
public:
    explicit CLoadingGuard(CLoadingLock& lock);
    CLoadingGuard(const CLoadingGuard&) = delete;
    CLoadingGuard& operator=(const CLoadingGuard&) = delete;
    virtual ~CLoadingGuard();

private:
    CLoadingLock& lock_;
};

} // namespace Ardel::Audio::Plugin
