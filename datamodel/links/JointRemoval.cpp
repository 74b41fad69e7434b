/*
 * Gathers responses in the outermost removal of the thread, whose destructor then runs them in
 * order.
 */
#include "datamodel/links/JointRemoval.h"

namespace Ardel::DataModel {

namespace {

thread_local constinit CJointRemoval* outermost = nullptr;

} // namespace

CJointRemoval::CJointRemoval() {
    if (!outermost) outermost = this;
}

CJointRemoval::~CJointRemoval() {
    if (outermost != this) return;
    outermost = nullptr; // before these calls, because they may lead to other removals
    // The caller is checked right before its own call, since an earlier response may have
    // destroyed it.
    for (const auto& [caller, respond] : responses_)
        if (caller.IsAlive()) respond();
}

void CJointRemoval::CallAfterwards(const Core::CLife& caller, std::function<void()> respond) {
    if (outermost)
        outermost->responses_.push_back({caller.GetToken(), std::move(respond)});
    else
        respond();
}

} // namespace Ardel::DataModel
