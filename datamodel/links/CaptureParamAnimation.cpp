#include "datamodel/links/CaptureParamAnimation.h"

namespace Ardel::DataModel::Objects {

void CCaptureParamAnimation::Connect(ICaptureParam& param) {
    Disconnect();
    info_.CopyFrom(param.GetInfo());
    link_.SetDestination(&param);
    // Both values must be equal before the link gets its source: otherwise it would start a movement.
    SetValue(param.GetValue());
    link_.SetSource(this);
    param.GetValueChangedEvent().AddListener(paramValueChanged_);
    param.GetInfo().GetInfoChangedEvent().AddListener(paramInfoChanged_);
}

void CCaptureParamAnimation::Disconnect() {
    if (ICaptureParam* param = link_.GetDestination()) {
        param->GetValueChangedEvent().RemoveListener(&paramValueChanged_);
        param->GetInfo().GetInfoChangedEvent().RemoveListener(&paramInfoChanged_);
    }
    link_.Disconnect();
}

void CCaptureParamAnimation::SetValue(double value) {
    const bool wasSettingValue = std::exchange(isSettingValue_, true);
    if (value != value_) {
        value_ = value;
        valueChanged_.Notify();
    }
    isSettingValue_ = wasSettingValue;
}

void CCaptureParamAnimation::SetEnabled(bool animated) {
    if (animated == animated_) return;
    animated_ = animated;
    link_.SetDuration(animated_ ? durationMs_ : 0);
    enableChanged_.Notify();
}

void CCaptureParamAnimation::SetDuration(int ms) {
    durationMs_ = ms;
    if (animated_) link_.SetDuration(durationMs_);
}

void CCaptureParamAnimation::OnParamValueChanged() {
    // Values written by the link are only steps on the way to value_.
    if (!isSettingValue_ && !link_.HasWrittenCurrentValue()) SetValue(link_.GetDestination()->GetValue());
}

void CCaptureParamAnimation::OnParamInfoChanged() { info_.CopyFrom(link_.GetDestination()->GetInfo()); }

} // namespace Ardel::DataModel::Objects
