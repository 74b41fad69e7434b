// Threads, events that a thread can wait for, and dynamic libraries.
#pragma once

#include "foundation/core/Command.h"

#include <atomic>
#include <condition_variable>
#include <functional>
#include <mutex>
#include <thread>

namespace Ardel::System {

// Runs a function on a thread of its own. If the function is still running, Start, Wait and the destructor
// wait until it has returned; Start then runs it again. If the function itself calls them, Start and Wait do
// nothing, and the destructor doesn't wait.
class CThread {
public:
    explicit CThread(std::function<bool()> function, bool start = false);
    CThread(const CThread&) = delete;
    CThread& operator=(const CThread&) = delete;
    virtual ~CThread();

    void Start();
    void Wait();
    std::thread::id GetThreadId() const { return id_; } // a default id before Start and after Wait
    bool IsCurrentThread() const { return GetThreadId() == std::this_thread::get_id(); }

private:
    void Join();

    const std::function<bool()> function_;
    std::mutex lock_; // protects thread_; also held while waiting for the thread
    std::thread thread_;
    std::atomic<std::thread::id> id_;
};

class CCommandThread : public CThread {
public:
    CCommandThread(Core::ICommand* command, bool owned, bool start);
};

// The functions CEvent::Wait and CWaitableEvent::Wait return true even if the time runs out. A negative time
// means no limit.
constexpr int WaitForever = -1;

// Stays set until Reset is called. Set releases all waiting threads, even if Reset follows immediately.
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

// Each Set releases one waiting thread. If none is waiting, the next Wait returns immediately, but only that
// one, however often Set was called.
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
    int released_ = 0; // threads that were released but haven't woken up yet
};

void* LoadDynamicLibrary(const char* fileName);
void* GetLibraryFunction(void* module, const char* name);
bool FreeDynamicLibrary(void* module);

} // namespace Ardel::System
