/*
 * Samples a parameter into a record over time: the base class asks for each value through
 * AddSourceValue, and a listener keeps the default value and the y description in step with the
 * source.
 */
#include "datamodel/CurveFromParamOverTime.h"

namespace Ardel::DataModel::Objects {

CCurveFromParamOverTime::CCurveFromParamOverTime(IConstCaptureParam& param, System::ITimerProvider* timer)
    : TRecordOverTime(timer, 50) {
    SetParam(param);
}

void CCurveFromParamOverTime::SetParam(IConstCaptureParam& param) {
    source_ = &param;
    sourceInfoListener_.emplace(&param.GetInfo().GetInfoChangedEvent(), &sourceInfoChanged_);
    // The listener hears only later changes, so the current description is copied here once.
    OnSourceInfoChanged();
}

void CCurveFromParamOverTime::OnSourceInfoChanged() {
    const IConstParamInfo& info = source_->GetInfo();
    record_.SetDefaultValue(info.GetDefaultValue());
    info_.SetYParamInfo(info);
}

void CCurveFromParamOverTime::Disconnect() {
    source_ = nullptr;
    sourceInfoListener_.reset();
    record_.SetDefaultValue(0);
}

void CCurveFromParamOverTime::AddSourceValue(double seconds) {
    record_.AddPoint(seconds, source_->GetValue());
}

} // namespace Ardel::DataModel::Objects
