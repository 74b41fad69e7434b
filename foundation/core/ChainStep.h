// Limits the work that a single change or read can cause. The links and formulas of a skin may form loops,
// and the work may even double with each round. Therefore all work that follows from one change or read, a
// *chain*, spends steps from the same budget, and it stops when they are used up.
#pragma once

#include "foundation/core/Event.h"

#include <cstdint>

namespace Ardel::Core {

class CChainNotification;

struct CChainState {
    int depth = 0; // the number of CChainStep objects of this chain that exist
    int64_t stepsLeft = 0;
    bool wasAnythingRefused = false;
    CChainNotification* notification = nullptr; // the innermost one that is running
    // 1 during a deferred notification, 2 during one that was deferred by the first one, and so on.
    int generation = 0;
};

// One step of a chain, the work that follows from one change or read. A thread's outermost step starts the
// chain, and inner steps belong to it. A step that converts to false was refused: its work must not be done.
class CChainStep {
public:
    static constexpr int MaxSteps = 500'000; // take 50 to 100 ms
    static constexpr int MaxStepsOfLoad = 4 * MaxSteps;
    static constexpr int MaxStepsOfRead = 50'000; // fewer, since displayed values are read again and again
    static constexpr int MaxDepth = 1000;         // more steps within each other could overflow the stack

    explicit CChainStep(int budget = MaxSteps); // has no effect on a chain that has already started
    CChainStep(const CChainStep&) = delete;
    CChainStep& operator=(const CChainStep&) = delete;
    ~CChainStep();

    explicit operator bool() const { return isAllowed_; }
    // To be called before work that takes as long as the given number of steps. False: it must not be done.
    bool Spend(int64_t steps);
    static bool IsAnyInProgress(); // on this thread
    // To be called when work is refused because of another limit.
    static void RecordRefusal();
    // Whether values may be wrong because work was refused, in the current chain or else in the last one.
    static bool WasAnythingRefused();

    // To be created around a call that may run a message loop, such as a dialog. The handlers of the messages
    // don't belong to the current chain, so they start chains of their own.
    class CNestedMessageLoop {
    public:
        CNestedMessageLoop();
        CNestedMessageLoop(const CNestedMessageLoop&) = delete;
        CNestedMessageLoop& operator=(const CNestedMessageLoop&) = delete;
        ~CNestedMessageLoop();

    private:
        const CChainState outerChain_;
    };

private:
    bool isAllowed_;
};

// An event that links and formulas can listen to: each notification is a CChainStep.
class CChainEvent final : public CEventProvider {
public:
    ~CChainEvent() override;
    void Notify() override;
    // Like Notify, but during another notification, this one is deferred until that has ended. Further calls
    // before then have no effect: if several inputs of a formula change, one notification is enough.
    void NotifyAfterwards();
    // To be checked before a value is changed: if its listeners can't be notified, it must stay as it is.
    bool CanNotify() const;

private:
    friend class CChainNotification;
    int64_t GetNotificationCost() const;

    CChainNotification* awaitedNotification_ = nullptr; // null if NotifyAfterwards isn't pending
    CChainEvent* next_ = nullptr;                       // the next event that waits for the same notification
    int generation_ = 0;                                // of the deferred notification
};

} // namespace Ardel::Core
