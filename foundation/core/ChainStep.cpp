#include "foundation/core/ChainStep.h"

#include <utility>

namespace Ardel::Core {

namespace {

thread_local constinit CChainAccount account;

// The events that wait, in the order in which they were set off. Empty while nothing notifies.
thread_local constinit CChainEvent* firstWaiting = nullptr;
thread_local constinit CChainEvent* lastWaiting = nullptr;

} // namespace

CChainStep::CChainStep(int size) {
    if (account.depth++ == 0) {
        account.left = size;
        account.isCut = false;
    }
    allowed_ = account.depth <= MaxDepth && Weigh(1);
    if (!allowed_) Refuse();
}

CChainStep::~CChainStep() { --account.depth; }

bool CChainStep::Weigh(int64_t steps) {
    account.left = steps < account.left ? account.left - steps : 0;
    if (account.left == 0) Refuse();
    return account.left > 0;
}

void CChainStep::Refuse() { account.isCut = true; }
bool CChainStep::IsCut() { return account.isCut; }

CChainStep::CMessageLoop::CMessageLoop() : outer_(std::exchange(account, {})) {}
CChainStep::CMessageLoop::~CMessageLoop() { account = outer_; }

CChainEvent::~CChainEvent() {
    if (turn_ == 0) return;
    CChainEvent* before = nullptr;
    for (CChainEvent* event = firstWaiting; event != this; event = event->next_)
        before = event;
    (before ? before->next_ : firstWaiting) = next_;
    if (lastWaiting == this) lastWaiting = before;
}

void CChainEvent::Notify() { NotifyAll(this); }

void CChainEvent::NotifyAfterwards() {
    if (turn_ == 0) {
        turn_ = account.turn + 1;
        next_ = nullptr;
        (lastWaiting ? lastWaiting->next_ : firstWaiting) = this;
        lastWaiting = this;
    }
    if (account.notifications == 0) NotifyAll(nullptr);
}

bool CChainEvent::CanNotify() const {
    const bool can =
        account.depth == 0 || (account.depth < CChainStep::MaxDepth && account.left > 1 + GetSteps());
    if (!can) CChainStep::Refuse();
    return can;
}

int64_t CChainEvent::GetSteps() const {
    constexpr int listenersPerStep = 10; // many may be there that have nothing to do
    return 1 + static_cast<int64_t>(GetListenersCount()) / listenersPerStep;
}

// Then those that wait: further ones join them meanwhile.
void CChainEvent::NotifyAll(CChainEvent* first) {
    struct CNotification {
        CNotification() { ++account.notifications; }
        ~CNotification() {
            --account.notifications;
            account.turn = turn;
        }
        const int turn = account.turn;
    };
    const CNotification notification;
    CChainStep step;
    if (!step && account.notifications > 1) return; // the outer ones go on
    const auto notify = [&step](CChainEvent& event) {
        if (step && step.Weigh(event.GetSteps())) event.CEventProvider::Notify();
    };
    if (first) notify(*first);
    while (CChainEvent* const event = firstWaiting) {
        firstWaiting = event->next_;
        if (!firstWaiting) lastWaiting = nullptr;
        account.turn = std::exchange(event->turn_, 0);
        if (account.turn <= CChainStep::MaxDepth)
            notify(*event);
        else
            CChainStep::Refuse();
    }
}

} // namespace Ardel::Core
