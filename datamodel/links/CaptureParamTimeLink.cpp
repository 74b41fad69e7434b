#include "datamodel/links/CaptureParamTimeLink.h"

#include "datamodel/links/ParamMapping.h"

#include <algorithm>

namespace Ardel::DataModel::Objects {

void CCaptureParamTimeLink::SetDuration(int ms) {
    const bool finish = durationMs_ > 0 && ms <= 0 && !paused_;
    durationMs_ = ms;
    if (finish) OnTimer();
}

bool CCaptureParamTimeLink::IsOwnStep() const {
    if (inStep_) return true;
    if (!animating_ || !destination_) return false;
    const double value = destination_->GetValue();
    return value == written_ || DifferByRoundingOnly(value, written_, destination_->GetInfo());
}

void CCaptureParamTimeLink::ForwardValue() {
    watch_.Start();
    animating_ = Prepare();
    if (!animating_) EndMovement();
    if (durationMs_ <= 0) OnTimer();
}

bool CCaptureParamTimeLink::Prepare() {
    if (!source_ || !destination_) return false;
    start_ = written_ = destination_->GetValue();
    target_ = source_->GetValue();
    return start_ != target_ && !DifferByRoundingOnly(start_, target_, destination_->GetInfo());
}

// Answers whether there is still some way to go.
bool CCaptureParamTimeLink::Step(double t) {
    if (!destination_) return true;
    if (destination_->GetValue() == target_) return false;
    // The sum need not give the target to the last digit.
    written_ = t < 1 ? start_ + (target_ - start_) * t : target_;
    destination_->SetValue(written_);
    return destination_ && destination_->GetValue() != target_; // the write may have taken it away
}

void CCaptureParamTimeLink::OnTimer() {
    if (!animating_) return;
    const double t = durationMs_ > 0 ? std::clamp(watch_.GetElapsedMs() / durationMs_, 0.0, 1.0) : 1;
    const bool last = t >= 1;
    if (last) animating_ = false;
    const bool outer = std::exchange(inStep_, true);
    const bool more = Step(t);
    inStep_ = outer;
    // A destination that can't take the target is left where it is at the end.
    if (more && !last) return;
    if (last && animating_) return; // the step has made the source start a new movement
    EndMovement();
}

void CCaptureParamTimeLink::EndMovement() {
    animating_ = false;
    if (std::exchange(releasePending_, false)) ReleaseDestination();
}

void CCaptureParamTimeLink::OnSourceCaptured() {
    if (destinationCaptured_) return;
    TBaseCaptureObjectLink::OnSourceCaptured();
    releasePending_ = false;
}

void CCaptureParamTimeLink::OnSourceReleased() {
    if (!destinationCaptured_) return;
    if (animating_)
        releasePending_ = true;
    else
        TBaseCaptureObjectLink::OnSourceReleased();
}

} // namespace Ardel::DataModel::Objects
