#include "pluginhost/vst/StateLock.h"

#include "gui/ModalCall.h"
#include "gui/window/WindowClassManager.h"

#include <optional>

namespace Ardel::Audio::VSTHost {

namespace {

// Whoever waits here is in the middle of something. So what the person does waits, too, and the skin and
// all that belongs to it stay until that is over.
class CMessagesService {
public:
    // False when there is nothing to do.
    bool ServeOne() {
        constexpr UINT allButInput[][2] = {
            {1, WM_KEYFIRST - 1}, {WM_KEYLAST + 1, WM_MOUSEFIRST - 1}, {WM_MOUSELEAVE + 1, 0xFFFF}};
        for (const auto& [first, last] : allButInput) {
            MSG message;
            if (!PeekMessageA(&message, nullptr, first, last, PM_REMOVE)) continue;
            if (message.message == WM_QUIT)
                exitCode_ = static_cast<int>(message.wParam);
            else
                DispatchMessageA(&message);
            return true;
        }
        return false;
    }
    ~CMessagesService() {
        if (exitCode_) PostQuitMessage(*exitCode_);
    }

private:
    const GUI::COutsideCall call_;
    std::optional<int> exitCode_;
};

} // namespace

void CStateLock::Lock() {
    constexpr std::chrono::milliseconds betweenMessages(5);
    const auto self = std::this_thread::get_id();
    std::optional<CMessagesService> service; // ends after the hold
    std::unique_lock hold(lock_);
    const auto isFree = [&] { return depth_ == 0 || owner_ == self; };
    if (!GUI::IsWindowThread()) {
        freed_.wait(hold, isFree);
    } else if (!isFree()) {
        service.emplace();
        while (!isFree()) {
            hold.unlock();
            const bool served = service->ServeOne();
            hold.lock();
            if (!served) freed_.wait_for(hold, betweenMessages, isFree);
        }
    }
    owner_ = self;
    ++depth_;
}

void CStateLock::Unlock() {
    const std::lock_guard hold(lock_);
    if (--depth_ == 0) freed_.notify_one();
}

} // namespace Ardel::Audio::VSTHost
