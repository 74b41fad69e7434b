// Commands: objects that call a function when they are executed. TCommand and its variants call a member
// function; the object that it belongs to must exist for as long as the command may be executed.
#pragma once

#include <functional>
#include <memory>
#include <utility>

namespace Ardel::Core {

class ICommand {
public:
    virtual void Execute() = 0;
    virtual ~ICommand() = default;
};

template <class A>
class TIArgCommand {
public:
    virtual void Execute(A argument) = 0;
    virtual ~TIArgCommand() = default;
};

template <class R>
class TIReturnCommand {
public:
    virtual R Execute() = 0;
    virtual ~TIReturnCommand() = default;
};

template <class R, class A>
class TIArgReturnCommand {
public:
    virtual R Execute(A argument) = 0;
    virtual ~TIArgReturnCommand() = default;
};

template <class C>
class TCommand final : public ICommand {
public:
    TCommand(C* object, void (C::*method)()) : object_(object), method_(method) {}
    void Execute() override { (object_->*method_)(); }

private:
    C* object_;
    void (C::*method_)();
};

template <class C>
class TConstCommand final : public ICommand {
public:
    TConstCommand(const C* object, void (C::*method)() const) : object_(object), method_(method) {}
    void Execute() override { (object_->*method_)(); }

private:
    const C* object_;
    void (C::*method_)() const;
};

template <class C, class A>
class TArgCommand final : public TIArgCommand<A> {
public:
    TArgCommand(C* object, void (C::*method)(A)) : object_(object), method_(method) {}
    void Execute(A argument) override { (object_->*method_)(std::forward<A>(argument)); }

private:
    C* object_;
    void (C::*method_)(A);
};

template <class C, class A>
class TConstArgCommand final : public TIArgCommand<A> {
public:
    TConstArgCommand(const C* object, void (C::*method)(A) const) : object_(object), method_(method) {}
    void Execute(A argument) override { (object_->*method_)(std::forward<A>(argument)); }

private:
    const C* object_;
    void (C::*method_)(A) const;
};

template <class C, class R>
class TReturnCommand final : public TIReturnCommand<R> {
public:
    TReturnCommand(C* object, R (C::*method)()) : object_(object), method_(method) {}
    R Execute() override { return (object_->*method_)(); }

private:
    C* object_;
    R (C::*method_)();
};

template <class C, class R, class A>
class TArgReturnCommand final : public TIArgReturnCommand<R, A> {
public:
    TArgReturnCommand(C* object, R (C::*method)(A)) : object_(object), method_(method) {}
    R Execute(A argument) override { return (object_->*method_)(std::forward<A>(argument)); }

private:
    C* object_;
    R (C::*method_)(A);
};

// Turns a command that takes an argument into one without: the argument is given to the constructor.
template <class A>
class TArgCommandWrapper final : public ICommand {
public:
    TArgCommandWrapper(std::unique_ptr<TIArgCommand<A>> command, A argument)
        : command_(std::move(command)), argument_(argument) {}
    void Execute() override { command_->Execute(argument_); }

private:
    std::unique_ptr<TIArgCommand<A>> command_;
    A argument_;
};

class CFunctionCommand final : public ICommand {
public:
    explicit CFunctionCommand(std::function<void()> function) : function_(std::move(function)) {}
    void Execute() override { function_(); }

private:
    std::function<void()> function_;
};

template <class R>
class TFunctionReturnCommand final : public TIReturnCommand<R> {
public:
    explicit TFunctionReturnCommand(std::function<R()> function) : function_(std::move(function)) {}
    R Execute() override { return function_(); }

private:
    std::function<R()> function_;
};

} // namespace Ardel::Core
