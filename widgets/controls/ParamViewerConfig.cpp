#include "widgets/controls/ParamViewerConfig.h"

#include "foundation/core/Text.h"

#include <algorithm>
#include <cmath>

namespace Ardel::DataModel::Controls {

using namespace Objects;

namespace {

// Returns the nearest of `count` evenly spaced positions, of which the first is 0 and the last is 1.
double Snap(double position, int count) {
    return count > 1 ? std::trunc((count - 1) * position + 0.5) / (count - 1) : 0;
}

} // namespace

void CParamViewerConfig::SetParamInfo(const IConstParamInfo& info) {
    infoListener_.emplace(&info.GetInfoChangedEvent(), &infoChanged_);
    info_ = &info;
    UpdateRange();
    paramInfoChanged_.Notify();
}

void CParamViewerConfig::UpdateRange() {
    ApplyPositionsCount(wantedPositionsCount_); // the new range may allow more or fewer positions
    const double min = info_->GetMin();
    const double max = info_->GetMax();
    linearFactor_ = max == min ? 0 : 1 / (max - min);
    // A logarithmic scale needs two different ends with the same sign.
    const double ratio = min == 0 ? 0 : max / min;
    const bool hasLogScale = ratio > 0 && ratio != 1 && std::isfinite(ratio);
    ratio_ = hasLogScale ? ratio : 1;
    logFactor_ = hasLogScale ? 1 / std::log(ratio) : 0;
    mappingChanged_.Notify();
}

void CParamViewerConfig::SetResponseFunctions(const CResponseFunctions& functions) {
    response_ = functions;
    mappingChanged_.Notify();
}

void CParamViewerConfig::SetResponseCurve(EParamValueCurve code) {
    SetResponseFunctions(CreateResponseCurveFunctions(code));
}

void CParamViewerConfig::SetZoom(double zoom) {
    if (zoom == zoom_ || !std::isfinite(zoom)) return;
    zoom_ = std::max(zoom, 1.0);
    zoomChanged_.Notify();
    mappingChanged_.Notify();
}

void CParamViewerConfig::SetOffset(double offset) {
    if (offset == offset_ || !std::isfinite(offset)) return;
    offset_ = offset;
    offsetChanged_.Notify();
    mappingChanged_.Notify();
}

void CParamViewerConfig::SetReverse(bool reverse) {
    if (reverse == reverse_) return;
    reverse_ = reverse;
    reverseChanged_.Notify();
    mappingChanged_.Notify();
}

int CParamViewerConfig::GetNaturalPositionsCount() const {
    switch (info_->GetType()) {
    case ParamInteger:
        return Core::ToInt32(info_->GetMax() - info_->GetMin() + 1); // includes both ends
    case ParamBoolean:
    case ParamBoolean2:
        return 2;
    default:
        return -1; // continuous
    }
}

int CParamViewerConfig::LimitPositionsCount(int count) const {
    if (info_->GetType() != ParamContinuous) {
        const int natural = GetNaturalPositionsCount();
        if (count > natural || count < 0) count = natural;
    }
    return count < 0 ? -1 : std::max(count, 1);
}

bool CParamViewerConfig::AllowsPositionsCount(double count) const {
    return LimitPositionsCount(Core::ToInt32(count)) == count;
}

void CParamViewerConfig::ApplyPositionsCount(int count) {
    wantedPositionsCount_ = count;
    positionsCount_ = LimitPositionsCount(count);
}

void CParamViewerConfig::SetPositionsCount(int count) {
    const int before = positionsCount_;
    ApplyPositionsCount(count);
    if (positionsCount_ != before) mappingChanged_.Notify();
}

double CParamViewerConfig::GetPositionsZoomFactor() const {
    if (!positionsZoom_) return 1;
    double factor = 1;
    const bool roundsToPowerOfBase = positionsZoomBase_ > 1; // otherwise, it can be any whole number
    if (roundsToPowerOfBase) {
        // Finds the highest power of the base that doesn't exceed the zoom. A loop avoids the rounding errors
        // of logarithms: log(1000) / log(10) is slightly less than 3.
        while (factor * positionsZoomBase_ <= zoom_)
            factor *= positionsZoomBase_;
    } else {
        factor = std::floor(zoom_);
    }
    const bool isLimited = maxPositionsZoom_ != -1;
    if (isLimited) factor = std::min<double>(factor, maxPositionsZoom_);
    return std::max(factor, 1.0);
}

int CParamViewerConfig::GetZoomedPositionsCount() const {
    if (positionsCount_ < 1) return positionsCount_;
    return Core::ToInt32(GetPositionsZoomFactor() * (positionsCount_ - 1) + 1);
}

double CParamViewerConfig::GetVisiblePositionsCount() const {
    if (positionsCount_ < 1) return positionsCount_;
    return GetPositionsZoomFactor() * (positionsCount_ - 1) / zoom_ + 1;
}

double CParamViewerConfig::GetDefaultPosition(bool clamp) const {
    return ValueToPosition(info_->GetDefaultValue(), clamp);
}
double CParamViewerConfig::GetMinPosition(bool clamp) const {
    return ValueToPosition(reverse_ ? info_->GetMax() : info_->GetMin(), clamp);
}
double CParamViewerConfig::GetMaxPosition(bool clamp) const {
    return ValueToPosition(reverse_ ? info_->GetMin() : info_->GetMax(), clamp);
}

double CParamViewerConfig::NormalizeValue(double value) const {
    if (logScale_) return logFactor_ == 0 ? 0 : std::log(value / info_->GetMin()) * logFactor_;
    if (useParameterCurve_) return info_->GetPositionMapper().ValueToPosition(value);
    return (value - info_->GetMin()) * linearFactor_;
}

double CParamViewerConfig::DenormalizeValue(double position) const {
    if (logScale_) return info_->GetMin() * std::pow(ratio_, position);
    if (useParameterCurve_) return info_->GetPositionMapper().PositionToValue(position);
    return info_->GetMin() + position * (info_->GetMax() - info_->GetMin());
}

double CParamViewerConfig::ValueToPosition(double value, bool clamp) const {
    double position = response_.inverse->Evaluate(NormalizeValue(value));
    if (reverse_) position = 1 - position;
    if (positionsCount_ != -1) position = Snap(position, GetZoomedPositionsCount());
    position = zoom_ * position - GetZoomShift();
    // With the arguments in this order, not-a-number becomes 0.
    return clamp ? std::max(0.0, std::min(position, 1.0)) : position;
}

double CParamViewerConfig::PositionToValue(double position) const {
    position = (position + GetZoomShift()) / zoom_;
    if (positionsCount_ != -1) position = Snap(position, GetZoomedPositionsCount());
    if (reverse_) position = 1 - position;
    const double value = DenormalizeValue(response_.direct->Evaluate(position));
    return Core::QuantizeParamValue(value, info_->GetMin(), info_->GetMax(), info_->GetType());
}

} // namespace Ardel::DataModel::Controls
