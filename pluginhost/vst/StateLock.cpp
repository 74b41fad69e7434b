#include "pluginhost/vst/StateLock.h"

#include "gui/ModalCall.h"
#include "gui/window/WindowClassManager.h"

#include <optional>

namespace Ardel::Audio::VSTHost {

namespace {

// Handles window messages while the UI thread waits for the lock. The code that waits may be in the middle of
// a change, so the user's input stays in the queue. If the editor is closed during the wait, COutsideCall
// delays the destruction of the skin's objects.
class CMessageHandler {
public:
    // Returns false if no message is waiting.
    bool HandleNextMessage() {
        // Ranges of messages. Those of the keyboard and the mouse are left in the queue.
        constexpr UINT allButInput[][2] = {
            {1, WM_KEYFIRST - 1}, {WM_KEYLAST + 1, WM_MOUSEFIRST - 1}, {WM_MOUSELEAVE + 1, 0xFFFF}};
        for (const auto& [first, last] : allButInput) {
            MSG message;
            if (!PeekMessageA(&message, nullptr, first, last, PM_REMOVE)) continue;
            if (message.message == WM_QUIT)
                exitCode_ = static_cast<int>(message.wParam); // the destructor posts it again
            else
                DispatchMessageA(&message);
            return true;
        }
        return false;
    }
    ~CMessageHandler() {
        if (exitCode_) PostQuitMessage(*exitCode_); // again, for the program's own message loop
    }

private:
    const GUI::COutsideCall call_;
    std::optional<int> exitCode_;
};

} // namespace

void CStateLock::Lock() {
    constexpr std::chrono::milliseconds messageCheckInterval(5);
    const auto self = std::this_thread::get_id();
    // Declared before `hold`, because its destructor must run without the lock.
    std::optional<CMessageHandler> messages;
    std::unique_lock hold(lock_);
    const auto isFree = [&] { return depth_ == 0 || owner_ == self; };
    if (!GUI::IsWindowThread()) {
        freed_.wait(hold, isFree);
    } else if (!isFree()) { // the plug-in may need this thread, which therefore handles messages
        messages.emplace();
        while (!isFree()) {
            hold.unlock(); // the message's handler may call this function, too
            const bool wasMessageHandled = messages->HandleNextMessage();
            hold.lock();
            if (!wasMessageHandled) freed_.wait_for(hold, messageCheckInterval, isFree);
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
