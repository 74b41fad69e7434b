// Two faces of a thread: one that runs commands, one that ticks.
#pragma once

#include "foundation/core/Command.h"

namespace Ardel::System {

// With destroyAfter the command belongs to the callee, which deletes it when it has run.
class IThreadInvoker {
public:
    virtual bool Send(Core::ICommand* command, bool destroyAfter) = 0; // answers when it has run
    virtual bool Post(Core::ICommand* command, bool destroyAfter) = 0; // answers at once
    virtual ~IThreadInvoker() = default;
};

// The command's address is the timer's identity.
class ITimerProvider {
public:
    virtual bool AddTimer(int periodMs, Core::ICommand* command) = 0;
    virtual void RemoveTimer(Core::ICommand* command, bool destroy) = 0;
    virtual ~ITimerProvider() = default;
};

// How often something is refreshed.
class IRefreshTime {
public:
    virtual void SetRefreshTime(int ms) = 0;
    virtual int GetRefreshTime() const = 0;
    virtual ~IRefreshTime() = default;
};
constexpr int DefaultRefreshMs = 50;

// A command that has another thread call a member function. It may be gone by then, the object may not.
template <class C>
class TAsyncCommand final : public Core::ICommand {
public:
    TAsyncCommand(IThreadInvoker* invoker, C* object, void (C::*method)())
        : invoker_(invoker), call_(object, method) {}
    void Execute() override { invoker_->Post(new Core::TCommand<C>(call_), true); }

private:
    IThreadInvoker* invoker_;
    Core::TCommand<C> call_;
};

} // namespace Ardel::System
