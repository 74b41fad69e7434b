#include "datamodel/links/CaptureParamTimeLink.h"

#include "datamodel/links/ParamMapping.h"

namespace Ardel::DataModel::Objects {

bool CCaptureParamTimeLink::IsOwnStep() const {
    if (IsInStep()) return true;
    if (!IsMoving() || !destination_) return false;
    const double value = destination_->GetValue();
    return value == written_ || DifferByRoundingOnly(value, written_, destination_->GetInfo());
}

bool CCaptureParamTimeLink::Prepare() {
    if (!source_ || !destination_) return false;
    start_ = written_ = destination_->GetValue();
    target_ = source_->GetValue();
    return start_ != target_ && !DifferByRoundingOnly(start_, target_, destination_->GetInfo());
}

bool CCaptureParamTimeLink::Step(double t) {
    if (!destination_) return true;
    if (destination_->GetValue() == target_) return false;
    // The sum need not give the target to the last digit.
    written_ = t < 1 ? start_ + (target_ - start_) * t : target_;
    destination_->SetValue(written_);
    return destination_ && destination_->GetValue() != target_; // the write may have taken it away
}

} // namespace Ardel::DataModel::Objects
