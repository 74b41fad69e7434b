// Threads that run a function or a command, the two kinds of events, and libraries.
#pragma once

#include "foundation/core/Command.h"

#include <atomic>
#include <condition_variable>
#include <functional>
#include <mutex>
#include <thread>

namespace Ardel::System {

// Started threads are always joined: by Wait, by the next Start or by the destructor (a
// thread that destroys its own object is let go instead).
class CThread {
public:
    explicit CThread(std::function<bool()> function, bool start = false);
    CThread(const CThread&) = delete;
    CThread& operator=(const CThread&) = delete;
    virtual ~CThread();

    void Start(); // nothing on the thread itself
    void Wait();  // until the function has returned; nothing on the thread itself
    std::thread::id GetThreadId() const { return id_; } // of no thread before the start and after Wait
    bool IsCurrentThread() const { return GetThreadId() == std::this_thread::get_id(); }

private:
    void Join();

    const std::function<bool()> function_;
    std::mutex lock_; // guards thread_; held while joining
    std::thread thread_;
    std::atomic<std::thread::id> id_;
};

class CCommandThread : public CThread {
public:
    CCommandThread(Core::ICommand* command, bool owned, bool start);
};

// Waits answer true, also when their time ran out; a negative time waits without limit.

// Stays set until it is reset. Setting it lets every waiter through, even if it is reset
// before they have woken.
class CEvent {
public:
    explicit CEvent(bool initiallySet) : set_(initiallySet) {}
    virtual ~CEvent() = default;
    bool Wait(int ms);
    bool Set();
    bool Reset();

private:
    std::mutex lock_;
    std::condition_variable changed_;
    bool set_;
    unsigned setCount_ = 0;
};

// Lets one waiter through each time it is set. With nobody waiting it remembers one setting.
class CWaitableEvent {
public:
    explicit CWaitableEvent(bool initiallySet) : set_(initiallySet) {}
    virtual ~CWaitableEvent() = default;
    bool Wait(int ms);
    bool Set();

private:
    std::mutex lock_;
    std::condition_variable changed_;
    bool set_;
    int waiting_ = 0;
    int released_ = 0; // waiters that may go but have not woken yet
};

void* LoadDynamicLibrary(const char* fileName); // null when it fails
void* GetLibraryFunction(void* module, const char* name);
bool FreeDynamicLibrary(void* module);

} // namespace Ardel::System
