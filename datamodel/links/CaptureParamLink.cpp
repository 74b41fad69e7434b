#include "datamodel/links/CaptureParamLink.h"

#include "math/LibraryFunction.h"

#include <cmath>

namespace Ardel::DataModel::Objects {

CCaptureParamLink::CCaptureParamLink()
    : response_(Math::TFunction<Math::FunctionsLibrary::Identity>::GetInstance(), false) {}

void CCaptureParamLink::SetResponseCurve(EParamValueCurve code) {
    SetResponseFunction(CreateResponseCurveFunctions(code).direct, false);
}

void CCaptureParamLink::SetResponseFunction(const Math::IFunction* function, bool owned) {
    response_.Set(function, owned);
    OnMappingChanged();
}

void CCaptureParamLink::SetRelative(bool relative) {
    if (relative == relative_) return;
    relative_ = relative;
    if (!relative_) OnMappingChanged();
}

void CCaptureParamLink::ResetLastValue() {
    if (source_) lastValue_ = source_->GetValue();
}

double CCaptureParamLink::Map(double value) const {
    return mapping_.Map(*response_, value, source_->GetInfo(), destination_->GetInfo());
}

void CCaptureParamLink::ForwardValue() {
    if (!source_) return;
    const double value = source_->GetValue();
    const double previousValue = lastValue_;
    if (relative_) {
        const bool isInfiniteChange = !std::isfinite(value - previousValue);
        const bool isTinyChange = DifferByRoundingOnly(value, previousValue, source_->GetInfo());
        // lastValue_ stays the same here, so that many tiny changes still add up, and the destination keeps
        // its place while the source is infinite.
        if (isInfiniteChange || isTinyChange) return;
    }
    lastValue_ = value; // even if nothing is written below: later changes are measured from here
    const bool wasModified = value != previousValue;
    if (!destination_ || (triggerOnModify_ && !wasModified)) return;
    if (relative_)
        destination_->SetValue(destination_->GetValue() + (Map(value) - Map(previousValue)));
    else
        WriteIgnoringRounding(*destination_, Map(value));
}

void CCaptureParamLink::OnSourceDetach() {
    if (source_) source_->GetInfo().GetInfoChangedEvent().RemoveListener(&sourceInfoChanged_);
}

void CCaptureParamLink::OnSourceAttach() {
    if (source_) source_->GetInfo().GetInfoChangedEvent().AddListener(sourceInfoChanged_);
}

void CCaptureParamLink::OnDestinationDetach() {
    if (destination_) destination_->GetInfo().GetInfoChangedEvent().RemoveListener(&destinationInfoChanged_);
}

void CCaptureParamLink::OnDestinationAttach() {
    if (destination_) destination_->GetInfo().GetInfoChangedEvent().AddListener(destinationInfoChanged_);
}

} // namespace Ardel::DataModel::Objects
