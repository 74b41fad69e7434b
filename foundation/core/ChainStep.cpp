#include "foundation/core/ChainStep.h"

#include <utility>

namespace Ardel::Core {

namespace {

thread_local constinit CChainAccount account;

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

// The events that one notification has set off wait for its end, in their order. An inner one must not run
// them: a link that listens to them may be what has led to it, and wouldn't be called again.
class CChainNotification {
public:
    CChainNotification() { account.notification = this; }
    CChainNotification(const CChainNotification&) = delete;
    CChainNotification& operator=(const CChainNotification&) = delete;
    ~CChainNotification() {
        while (first_) // a listener has thrown
            Remove(*first_);
        account.notification = outer_;
        account.turn = turn_;
    }

    CChainEvent* GetFirst() const { return first_; }
    void Add(CChainEvent& event) {
        event.awaited_ = this;
        event.next_ = nullptr;
        (last_ ? last_->next_ : first_) = &event;
        last_ = &event;
    }
    void Remove(CChainEvent& event) {
        CChainEvent* before = nullptr;
        for (CChainEvent* at = first_; at != &event; at = at->next_)
            before = at;
        (before ? before->next_ : first_) = event.next_;
        if (last_ == &event) last_ = before;
        event.awaited_ = nullptr;
    }

private:
    CChainNotification* const outer_ = account.notification;
    const int turn_ = account.turn;
    CChainEvent* first_ = nullptr;
    CChainEvent* last_ = nullptr;
};

CChainEvent::~CChainEvent() {
    if (awaited_) awaited_->Remove(*this);
}

// Then those that wait: further ones join them meanwhile.
void CChainEvent::Notify() {
    CChainNotification notification;
    CChainStep step;
    const auto notify = [&step](CChainEvent& event) {
        if (step && step.Weigh(event.GetSteps())) event.CEventProvider::Notify();
    };
    notify(*this);
    while (CChainEvent* const event = notification.GetFirst()) {
        notification.Remove(*event);
        account.turn = event->turn_;
        if (account.turn <= CChainStep::MaxDepth)
            notify(*event);
        else
            CChainStep::Refuse();
    }
}

void CChainEvent::NotifyAfterwards() {
    if (awaited_) return;
    if (!account.notification) return Notify();
    turn_ = account.turn + 1;
    account.notification->Add(*this);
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

} // namespace Ardel::Core
