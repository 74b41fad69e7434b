#include "plugin/LoadingLock.h"

#include <algorithm>
#include <chrono>

namespace Ardel::Audio::Plugin {

unsigned CLoadingLock::WaitForOtherThreads(std::unique_lock<std::mutex>& hold) {
    constexpr std::chrono::seconds maxWait(2);
    loadEnded_.wait_for(hold, maxWait, [this] {
        const bool isNested = std::ranges::count(loaders_, std::this_thread::get_id()) > 0;
        return loaders_.empty() || isNested;
    });
    return loadsBegun_;
}

void CLoadingLock::ReadBetweenLoads(const std::function<void()>& read) {
    constexpr int maxAttempts = 4;
    std::unique_lock hold(lock_);
    for (int i = 0; i < maxAttempts; ++i) {
        const unsigned loadsBefore = WaitForOtherThreads(hold); // the value of loadsBegun_
        hold.unlock();
        read();
        hold.lock();
        // If a load has begun in the meantime, `read` is repeated. The last attempt counts in any case.
        if (loadsBegun_ == loadsBefore) return;
    }
}

CLoadingGuard::CLoadingGuard(CLoadingLock& lock) : lock_(lock) {
    std::unique_lock hold(lock_.lock_);
    lock_.WaitForOtherThreads(hold);
    const std::lock_guard changing(lock_.loadersLock_);
    lock_.loaders_.push_back(std::this_thread::get_id());
    ++lock_.loadsBegun_;
}

CLoadingGuard::~CLoadingGuard() {
    const std::lock_guard hold(lock_.lock_);
    const std::lock_guard changing(lock_.loadersLock_);
    lock_.loaders_.erase(std::ranges::find(lock_.loaders_, std::this_thread::get_id()));
    lock_.loadEnded_.notify_all();
}

} // namespace Ardel::Audio::Plugin
