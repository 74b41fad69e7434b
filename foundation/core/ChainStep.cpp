#include "foundation/core/ChainStep.h"

#include <utility>

namespace Ardel::Core {

namespace {

thread_local constinit CChainState chain;

} // namespace

CChainStep::CChainStep(int budget) {
    const bool startsChain = chain.depth == 0;
    ++chain.depth;
    if (startsChain) {
        chain.stepsLeft = budget;
        chain.wasAnythingRefused = false;
    }
    isAllowed_ = chain.depth <= MaxDepth && Spend(1);
    if (!isAllowed_) RecordRefusal();
}

CChainStep::~CChainStep() { --chain.depth; }

bool CChainStep::Spend(int64_t steps) {
    chain.stepsLeft = steps < chain.stepsLeft ? chain.stepsLeft - steps : 0;
    if (chain.stepsLeft == 0) RecordRefusal();
    return chain.stepsLeft > 0;
}

bool CChainStep::IsAnyInProgress() { return chain.depth > 0; }
void CChainStep::RecordRefusal() { chain.wasAnythingRefused = true; }
bool CChainStep::WasAnythingRefused() { return chain.wasAnythingRefused; }

CChainStep::CNestedMessageLoop::CNestedMessageLoop() : outerChain_(std::exchange(chain, {})) {}
CChainStep::CNestedMessageLoop::~CNestedMessageLoop() { chain = outerChain_; }

// A running notification, and the events to notify at its end. The end of an inner notification would be too
// early: the listener that caused it is still running, so these events couldn't call that listener.
class CChainNotification {
public:
    CChainNotification() { chain.notification = this; }
    CChainNotification(const CChainNotification&) = delete;
    CChainNotification& operator=(const CChainNotification&) = delete;
    ~CChainNotification() {
        while (first_) // only after an exception: otherwise, Notify has removed all events
            Remove(*first_);
        chain.notification = outer_;
        chain.generation = outerGeneration_;
    }

    CChainEvent* GetFirst() const { return first_; }
    void Add(CChainEvent& event) {
        event.awaitedNotification_ = this;
        event.next_ = nullptr;
        if (last_)
            last_->next_ = &event;
        else
            first_ = &event;
        last_ = &event;
    }
    void Remove(CChainEvent& event) {
        CChainEvent* previous = nullptr;
        for (CChainEvent* at = first_; at != &event; at = at->next_)
            previous = at;
        if (previous)
            previous->next_ = event.next_;
        else
            first_ = event.next_;
        if (last_ == &event) last_ = previous;
        event.awaitedNotification_ = nullptr;
    }

private:
    CChainNotification* const outer_ = chain.notification;
    const int outerGeneration_ = chain.generation;
    CChainEvent* first_ = nullptr;
    CChainEvent* last_ = nullptr;
};

CChainEvent::~CChainEvent() {
    if (awaitedNotification_) awaitedNotification_->Remove(*this);
}

void CChainEvent::Notify() {
    CChainNotification notification; // NotifyAfterwards adds events to the innermost one that is running
    CChainStep step;
    const auto callListeners = [&step](CChainEvent& event) {
        const bool isAllowed = step && step.Spend(event.GetNotificationCost());
        if (isAllowed) event.CEventProvider::Notify();
    };
    callListeners(*this);
    // The listeners of deferred events may defer further ones, maybe in a loop. The limit for nested steps
    // doesn't stop that, since these notifications aren't nested. So their generation is limited, too.
    while (CChainEvent* const event = notification.GetFirst()) {
        notification.Remove(*event);
        chain.generation = event->generation_;
        if (chain.generation <= CChainStep::MaxDepth)
            callListeners(*event);
        else
            CChainStep::RecordRefusal();
    }
}

void CChainEvent::NotifyAfterwards() {
    if (awaitedNotification_) return; // already waits
    if (!chain.notification) return Notify();
    generation_ = chain.generation + 1;
    chain.notification->Add(*this);
}

bool CChainEvent::CanNotify() const {
    const bool startsChain = chain.depth == 0;
    const int64_t cost = 1 + GetNotificationCost(); // with the step that Notify creates
    const bool canNotify = startsChain || (chain.depth < CChainStep::MaxDepth && chain.stepsLeft > cost);
    if (!canNotify) CChainStep::RecordRefusal();
    return canNotify;
}

int64_t CChainEvent::GetNotificationCost() const {
    constexpr int listenersPerStep = 10; // even an idle listener costs time, about a tenth of a step
    return 1 + static_cast<int64_t>(GetListenersCount()) / listenersPerStep;
}

} // namespace Ardel::Core
