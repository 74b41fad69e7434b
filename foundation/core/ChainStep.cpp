#include "foundation/core/ChainStep.h"

namespace Ardel::Core {

namespace {

struct CAccount {
    int depth = 0;
    int64_t left = 0;
};
thread_local constinit CAccount account;

} // namespace

CChainStep::CChainStep(int size) {
    if (account.depth++ == 0) account.left = size;
    allowed_ = account.depth <= MaxDepth && Weigh(1);
}

CChainStep::~CChainStep() { --account.depth; }

bool CChainStep::Weigh(int64_t steps) {
    account.left = steps < account.left ? account.left - steps : 0;
    return account.left > 0;
}

CChainStep::CMessageLoop::CMessageLoop() : depth_(account.depth), left_(account.left) { account = {}; }
CChainStep::CMessageLoop::~CMessageLoop() { account = {depth_, left_}; }

void CChainEvent::Notify() {
    constexpr int listenersPerStep = 100; // many may be there that have nothing to do
    CChainStep step;
    if (step && step.Weigh(GetListenersCount() / listenersPerStep)) CEventProvider::Notify();
}

} // namespace Ardel::Core
