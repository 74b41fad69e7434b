// Interfaces for running commands on a certain thread, once or at regular intervals.
#pragma once

#include "foundation/core/Command.h"

namespace Ardel::System {

// With `destroyAfter`, the invoker owns the command, and deletes it after it has run. If a function returns
// false, the command doesn't run.
class IThreadInvoker {
public:
    virtual bool Send(Core::ICommand* command, bool destroyAfter) = 0; // returns when the command has run
    virtual bool Post(Core::ICommand* command, bool destroyAfter) = 0; // returns immediately
    virtual ~IThreadInvoker() = default;
};

// A timer is identified by the address of its command.
class ITimerProvider {
public:
    virtual bool AddTimer(int periodMs, Core::ICommand* command) = 0;
    virtual void RemoveTimer(Core::ICommand* command, bool destroy) = 0; // destroy: also deletes the command
    virtual ~ITimerProvider() = default;
};

class IRefreshTime {
public:
    virtual void SetRefreshTime(int ms) = 0;
    virtual int GetRefreshTime() const = 0;
    virtual ~IRefreshTime() = default;
};
constexpr int DefaultRefreshMs = 50;

// Execute returns immediately, and the invoker's thread then calls a member function. The object must exist
// until that call has ended; the command need not.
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
