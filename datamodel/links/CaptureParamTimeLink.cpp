#include "datamodel/links/CaptureParamTimeLink.h"

#include "datamodel/CaptureParam.h"
#include "datamodel/links/ParamMapping.h"

#include <cmath>

namespace Ardel::DataModel::Objects {

// The destination may have been restored during the pause. The movement would then overwrite the restored
// value.
void CCaptureParamTimeLink::SetPaused(bool paused) {
    if (!paused && !HasWrittenCurrentValue()) StopMoving();
    TCaptureObjectTimeLink::SetPaused(paused);
}

bool CCaptureParamTimeLink::HasWrittenCurrentValue() const {
    if (IsInStep()) return true;
    if (!IsMoving() || !destination_) return false;
    return IsSameValue(destination_->GetValue(), lastWritten_, destination_->GetInfo());
}

bool CCaptureParamTimeLink::Prepare() {
    if (!source_ || !destination_) return false;
    start_ = lastWritten_ = destination_->GetValue();
    target_ = source_->GetValue();
    // The way to an infinite value couldn't be divided into steps.
    if (std::isinf(target_)) target_ = ClampToRange(target_, destination_->GetInfo());
    return !IsSameValue(start_, target_, destination_->GetInfo());
}

bool CCaptureParamTimeLink::Step(double t) {
    if (!destination_) return true;
    if (destination_->GetValue() == target_) return false;
    // The last step writes the target itself, since rounding errors could make the sum miss it.
    lastWritten_ = t < 1 ? start_ + (target_ - start_) * t : target_;
    destination_->SetValue(lastWritten_);
    return destination_ && destination_->GetValue() != target_; // the write may have disconnected the link
}

} // namespace Ardel::DataModel::Objects
