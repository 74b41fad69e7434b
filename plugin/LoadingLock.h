// Keeps other threads from saving or playing the state of a plug-in while it is only half loaded.
#pragma once

#include <condition_variable>
#include <functional>
#include <mutex>
#include <thread>
#include <vector>

namespace Ardel::Audio::Plugin {

// While one thread loads a state, others wait before they load or save one. They wait for two seconds at
// most: a hosted plug-in that is being loaded may itself wait for them. Loads on one thread may be nested.
class CLoadingLock {
public:
    bool IsLoading() const {
        const std::lock_guard hold(lock_);
        return !loaders_.empty();
    }
    // To save a consistent state: waits for loads by other threads, then calls `read`. If another load has
    // begun in the meantime, does the same again, up to four times in all.
    void ReadBetweenLoads(const std::function<void()>& read);
    // For the audio thread: calls `function` unless a state is being loaded. Never waits. No load can begin
    // while `function` runs.
    template <class F>
    void RunUnlessLoading(F&& function) {
        const std::unique_lock hold(loadersLock_, std::try_to_lock);
        if (hold && loaders_.empty()) function();
    }

private:
    friend class CLoadingGuard;
    unsigned WaitForOtherThreads(std::unique_lock<std::mutex>& hold); // returns loadsBegun_

    // Both locks must be held to change loaders_. The audio thread tries only loadersLock_, so threads that
    // hold lock_ to read loaders_ don't get in its way.
    std::mutex loadersLock_;
    mutable std::mutex lock_; // protects the members below; not held during a load
    std::condition_variable loadEnded_;
    std::vector<std::thread::id> loaders_; // an entry for each load in progress, including nested ones
    unsigned loadsBegun_ = 0;
};

// Create one before loading a state, and destroy it afterwards on the same thread.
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
