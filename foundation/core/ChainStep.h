// What a single change or read may set off. The links and formulas of a skin may lead in circles and
// double at each turn: whoever takes part in that draws from one account and ends when it is spent.
#pragma once

#include "foundation/core/Event.h"

#include <cstdint>

namespace Ardel::Core {

class CChainNotification;

struct CChainAccount {
    int depth = 0;
    int64_t left = 0;
    bool isCut = false;                         // something was refused
    CChainNotification* notification = nullptr; // the innermost one
    int turn = 0; // how many events that waited have led here, one after the other
};

// Everything that happens while a step is there follows from it. The outermost one of a thread opens the
// account; one that is refused goes no further.
class CChainStep {
public:
    static constexpr int MaxSteps = 500'000; // 50 to 100 ms
    static constexpr int MaxStepsOfLoad = 4 * MaxSteps;
    static constexpr int MaxStepsOfRead = 50'000; // what is on the screen is read again and again
    static constexpr int MaxDepth = 1000;         // within each other: the stack ends, too

    explicit CChainStep(int size = MaxSteps); // of the account, if it is opened
    CChainStep(const CChainStep&) = delete;
    CChainStep& operator=(const CChainStep&) = delete;
    ~CChainStep();

    explicit operator bool() const { return allowed_; }
    // For what is as much work as so many further steps. Answers whether it may be done.
    bool Weigh(int64_t steps);
    // For what other limits forbid.
    static void Refuse();
    // Whether values may be wrong because something was refused, in this account or the last one.
    static bool IsCut();

    // What a message loop runs within a change follows from its messages and has accounts of its own.
    class CMessageLoop {
    public:
        CMessageLoop();
        CMessageLoop(const CMessageLoop&) = delete;
        CMessageLoop& operator=(const CMessageLoop&) = delete;
        ~CMessageLoop();

    private:
        const CChainAccount outer_;
    };

private:
    bool allowed_;
};

// The event of what links and formulas listen to.
class CChainEvent final : public CEventProvider {
public:
    ~CChainEvent() override;
    void Notify() override;
    // For values that are made of several others. Each way that leads to such a value would tell of the
    // same change again; so it waits until all listeners of the value that has changed have heard of it.
    void NotifyAfterwards();
    // Asked before a value is changed: its listeners couldn't follow otherwise.
    bool CanNotify() const;

private:
    friend class CChainNotification;
    int64_t GetSteps() const;

    CChainNotification* awaited_ = nullptr; // null: doesn't wait
    CChainEvent* next_ = nullptr;           // of those that wait for the same
    int turn_ = 0;
};

} // namespace Ardel::Core
