// What a single change or read may set off. The links and formulas of a skin may lead in circles and
// double at each turn: whoever takes part in that draws from one account and ends when it is spent.
#pragma once

#include "foundation/core/Event.h"

#include <cstdint>

namespace Ardel::Core {

// Everything that happens while a step is there follows from it. The outermost one of a thread opens the
// account; one that is refused goes no further.
class CChainStep {
public:
    static constexpr int MaxSteps = 50'000; // a page of 3,000 linked controls takes 9,000
    static constexpr int MaxStepsOfLoad = 500'000;
    static constexpr int MaxDepth = 1000; // within each other: the stack ends, too

    explicit CChainStep(int size = MaxSteps); // of the account, if it is opened
    CChainStep(const CChainStep&) = delete;
    CChainStep& operator=(const CChainStep&) = delete;
    ~CChainStep();

    explicit operator bool() const { return allowed_; }
    // For what is as much work as so many further steps. Answers whether it may be done.
    bool Weigh(int64_t steps);

    // What a message loop runs within a change follows from its messages and has accounts of its own.
    class CMessageLoop {
    public:
        CMessageLoop();
        CMessageLoop(const CMessageLoop&) = delete;
        CMessageLoop& operator=(const CMessageLoop&) = delete;
        ~CMessageLoop();

    private:
        const int depth_;
        const int64_t left_;
    };

private:
    bool allowed_;
};

// The event of what links and formulas listen to.
class CChainEvent final : public CEventProvider {
public:
    void Notify() override;
};

} // namespace Ardel::Core
