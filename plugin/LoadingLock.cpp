#include "plugin/LoadingLock.h"

#include <algorithm>
#include <chrono>

namespace Ardel::Audio::Plugin {

unsigned CLoadingLock::WaitForOthers(std::unique_lock<std::mutex>& hold) {
    constexpr std::chrono::seconds patience(2);
    freed_.wait_for(hold, patience, [this] {
        return loaders_.empty() || std::ranges::count(loaders_, std::this_thread::get_id()) > 0;
    });
    return begun_;
}

void CLoadingLock::ReadBetweenLoads(const std::function<void()>& read) {
    constexpr int mostTries = 4;
    std::unique_lock hold(lock_);
    for (int i = 0; i < mostTries; ++i) {
        const unsigned before = WaitForOthers(hold);
        hold.unlock();
        read();
        hold.lock();
        if (begun_ == before) return;
    }
}

CLoadingGuard::CLoadingGuard(CLoadingLock& lock) : lock_(lock) {
    std::unique_lock hold(lock_.lock_);
    lock_.WaitForOthers(hold);
    const std::lock_guard changing(lock_.loadersLock_);
    lock_.loaders_.push_back(std::this_thread::get_id());
    ++lock_.begun_;
}

CLoadingGuard::~CLoadingGuard() {
    const std::lock_guard hold(lock_.lock_);
    const std::lock_guard changing(lock_.loadersLock_);
    lock_.loaders_.erase(std::ranges::find(lock_.loaders_, std::this_thread::get_id()));
    lock_.freed_.notify_all();
}

} // namespace Ardel::Audio::Plugin
