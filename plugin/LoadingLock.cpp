#include "plugin/LoadingLock.h"

#include <chrono>

namespace Ardel::Audio::Plugin {

unsigned CLoadingLock::WaitForOthers(std::unique_lock<std::mutex>& hold) {
    constexpr std::chrono::seconds patience(2);
    freed_.wait_for(hold, patience, [this] { return loads_ == 0 || loader_ == std::this_thread::get_id(); });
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
    lock_.loader_ = std::this_thread::get_id();
    ++lock_.loads_;
    ++lock_.begun_;
}

CLoadingGuard::~CLoadingGuard() {
    const std::lock_guard hold(lock_.lock_);
    --lock_.loads_;
    lock_.freed_.notify_all();
}

} // namespace Ardel::Audio::Plugin
