#include "foundation/system/Thread.h"

#include "foundation/core/Ownership.h"
#include "platform/Shell.h"

#include <chrono>
#include <memory>

namespace Ardel::System {

namespace {

template <class Condition>
bool WaitFor(std::condition_variable& changed, std::unique_lock<std::mutex>& hold, int ms,
             Condition condition) {
    if (ms >= 0) return changed.wait_for(hold, std::chrono::milliseconds(ms), condition);
    changed.wait(hold, condition);
    return true;
}

} // namespace

CThread::CThread(std::function<bool()> function, bool start) : function_(std::move(function)) {
    if (start) Start();
}

CThread::~CThread() {
    if (IsCurrentThread())
        thread_.detach();
    else
        Wait();
}

void CThread::Start() {
    if (IsCurrentThread()) return;
    const std::lock_guard hold(lock_);
    Join();
    // The thread has its own copy of the function: the function may destroy this object, including function_.
    thread_ = std::thread([this, function = function_] {
        id_ = std::this_thread::get_id(); // the function may call IsCurrentThread before Start sets this
        if (function) function();
    });
    id_ = thread_.get_id(); // so that GetThreadId returns the new id as soon as Start has returned
}

void CThread::Wait() {
    if (IsCurrentThread()) return;
    const std::lock_guard hold(lock_);
    Join();
}

void CThread::Join() {
    if (!thread_.joinable()) return;
    thread_.join();
    id_ = std::thread::id(); // the system may now use the old id for another thread
}

// The thread has its own copy of the function, so an owned command exists at least until it has run.
CCommandThread::CCommandThread(Core::ICommand* command, bool owned, bool start)
    : CThread(
          [held = std::make_shared<Core::TOwnership<Core::ICommand>>(command, owned)] {
              (*held)->Execute();
              return false;
          },
          start) {}

bool CEvent::Wait(int ms) {
    std::unique_lock hold(lock_);
    const unsigned oldCount = setCount_;
    WaitFor(changed_, hold, ms, [&] { return set_ || setCount_ != oldCount; });
    return true;
}

bool CEvent::Set() {
    const std::lock_guard hold(lock_);
    set_ = true;
    ++setCount_;
    // Notifies before unlocking, because a released thread may destroy the event immediately.
    changed_.notify_all();
    return true;
}

bool CEvent::Reset() {
    const std::lock_guard hold(lock_);
    set_ = false;
    return true;
}

bool CWaitableEvent::Wait(int ms) {
    std::unique_lock hold(lock_);
    if (std::exchange(set_, false)) return true;
    ++waiting_;
    if (WaitFor(changed_, hold, ms, [this] { return released_ > 0; })) --released_;
    --waiting_;
    return true;
}

bool CWaitableEvent::Set() {
    const std::lock_guard hold(lock_);
    const bool isThreadWaiting = waiting_ > released_; // released threads count as waiting until they wake up
    if (isThreadWaiting) {
        ++released_;
        changed_.notify_one();
    } else {
        set_ = true;
    }
    return true;
}

void* LoadDynamicLibrary(const char* fileName) { return LoadLibraryA(fileName); }
void* GetLibraryFunction(void* module, const char* name) { return GetProcAddress(module, name); }
bool FreeDynamicLibrary(void* module) { return FreeLibrary(module); }

} // namespace Ardel::System
