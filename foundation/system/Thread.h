// Threads that run a function or a command, the two kinds of events, and libraries.
#pragma once

#include "foundation/core/Command.h"
#include "foundation/core/Ownership.h"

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

    void Start();
    void Wait(); // until the function has returned; nothing on the thread itself
    std::thread::id GetThreadId() const;
    bool IsCurrentThread() const { return GetThreadId() == std::this_thread::get_id(); }

private:
    std::function<bool()> function_;
    mutable std::mutex lock_;
    std::thread thread_;
};

class CCommandThread : public CThread {
public:
    CCommandThread(Core::ICommand* command, bool owned, bool start);
    ~CCommandThread() override { Wait(); } // before the command goes

private:
    Core::TOwnership<Core::ICommand> command_;
};

// Wait answers true, also when its time ran out; a negative time waits without limit.
// CEvent stays set until it is reset, CWaitableEvent lets one waiter through for each set.
class CEvent {
public:
    explicit CEvent(bool initiallySet) : set_(initiallySet) {}
    virtual ~CEvent() = default;
    virtual bool Wait(int ms);
    bool Set();
    bool Reset();

protected:
    std::mutex lock_;
    std::condition_variable changed_;
    bool set_;
};

class CWaitableEvent : public CEvent {
public:
    using CEvent::CEvent;
    bool Wait(int ms) override;
};

void* LoadDynamicLibrary(const char* fileName); // null when it fails
void* GetLibraryFunction(void* module, const char* name);
bool FreeDynamicLibrary(void* module);

} // namespace Ardel::System
