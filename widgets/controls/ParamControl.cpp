#include "widgets/controls/ParamControl.h"

#include <algorithm>
#include <cmath>

namespace Ardel::DataModel::Controls {

CBaseParamViewer::CBaseParamViewer(IConstCaptureParam& object) : CParamViewerConfig(object.GetInfo()) {
    GetMappingChangedEvent().AddListener(mappingListener_);
    ConnectSource(object);
}

void CBaseParamViewer::ConnectSource(IConstCaptureParam& object) {
    object_.Connect(object);
    SetParamInfo(object.GetInfo()); // sends the mapping event, which updates the position
}

void CBaseParamViewer::UpdatePosition() {
    const double position = ValueToPosition(object_->GetValue(), Clamped);
    if (position == position_) return;
    position_ = position;
    positionChanged_.Notify();
}

CParamControl::CParamControl(ICaptureParam& object) : CBaseParamViewer(object), target_(&object) {
    gesture_.Connect(object);
}

void CParamControl::Connect(ICaptureParam& object) {
    // The new parameter may have too few values for fine mode.
    SetFineMode(false);
    gesture_.Connect(object);
    target_ = &object;
    ConnectSource(object);
}

void CParamControl::SetPosition(double position) {
    if (!IsEnabled() || !std::isfinite(position)) return;
    const double value = PositionToValue(std::clamp(position, 0.0, 1.0));
    if (!std::isnan(value)) target_->SetValue(value);
}

void CParamControl::SetDefaultValue() {
    if (IsEnabled()) target_->SetValue(target_->GetInfo().GetDefaultValue());
}

// Fine mode divides each step between two positions into fineRatio_ smaller steps. For example, 5 positions
// have 4 steps between them. With a ratio of 10, these become 40 steps, between 41 positions.
double CParamControl::GetFinePositionsCount() const {
    const int count = GetPositionsCount();
    const bool isContinuous = count == -1; // remains so: the widget makes its movements finer itself
    return isContinuous ? -1 : static_cast<double>(fineRatio_) * (count - 1) + 1;
}

void CParamControl::SetFineMode(bool on) {
    if (on == fineMode_) return;
    if (on) {
        const double fineCount = GetFinePositionsCount();
        if (!AllowsPositionsCount(fineCount)) return; // fine mode stays off
        fineMode_ = true;
        coarseCount_ = GetWantedPositionsCount();
        CBaseParamViewer::SetPositionsCount(static_cast<int>(fineCount)); // the override would end fine mode
    } else {
        fineMode_ = false;
        ApplyPositionsCount(coarseCount_); // without an event, so that the widget stays at its fine position
    }
}

void CParamControl::SetPositionsCount(int count) {
    SetFineMode(false); // otherwise, leaving fine mode later would restore the old count
    CBaseParamViewer::SetPositionsCount(count);
}

void CParamControl::SetFineRatio(int ratio) {
    ratio = std::max(ratio, 1);
    if (ratio == fineRatio_) return;
    const bool wasFine = fineMode_;
    SetFineMode(false);
    fineRatio_ = ratio;
    SetFineMode(wasFine);
}

void ResetToDefault(IParamControl& control) {
    CInputGesture gesture(control.GetGesture());
    gesture.Begin();
    control.SetDefaultValue();
}

} // namespace Ardel::DataModel::Controls
