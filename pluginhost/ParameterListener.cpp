#include "pluginhost/ParameterListener.h"

namespace Ardel::Audio::PluginHost {

CParameterListener::CParameterListener(DataModel::ICaptureParam& param, System::IThreadInvoker* invoker,
                                       const std::function<bool()>& condition)
    : param_(&param), begin_(invoker, Calling(&CParameterListener::OnBeginCapture), condition),
      change_(invoker, Calling(&CParameterListener::OnValueChanged), condition),
      end_(invoker, Calling(&CParameterListener::OnEndCapture), condition) {
    param.GetBeginCaptureEvent().AddListener(begin_);
    param.GetValueChangedEvent().AddListener(change_);
    param.GetEndCaptureEvent().AddListener(end_);
}

CParameterListener::~CParameterListener() { CParameterListener::Disconnect(); }

void CParameterListener::Disconnect() {
    if (!param_) return;
    param_->GetBeginCaptureEvent().RemoveListener(&begin_);
    param_->GetValueChangedEvent().RemoveListener(&change_);
    param_->GetEndCaptureEvent().RemoveListener(&end_);
    param_ = nullptr;
}

double MapToControl(const DataModel::ICaptureParam& param, const DataModel::ICaptureParam& control) {
    const double position = param.GetInfo().GetPositionMapper().ValueToPosition(param.GetValue());
    return control.GetInfo().GetPositionMapper().PositionToValue(position);
}

CMappedParameter::CMappedParameter(DataModel::ICaptureParam& param, DataModel::ICaptureParam& control,
                                   System::IThreadInvoker* invoker)
    : CParameterListener(param, invoker), control_(&control) {
    if (param.IsCaptured()) CMappedParameter::OnBeginCapture();
}

void CMappedParameter::OnBeginCapture() {
    captured_ = true;
    control_->BeginCapture();
}

// Not while only one of the two is held: somebody else has the control then.
void CMappedParameter::OnValueChanged() {
    if (captured_ == control_->IsCaptured()) control_->SetValue(MapToControl(*param_, *control_));
}

void CMappedParameter::OnEndCapture() {
    captured_ = false;
    control_->EndCapture();
}

void CMappedParameter::Disconnect() {
    CParameterListener::Disconnect();
    DataModel::ICaptureParam* const control = std::exchange(control_, nullptr);
    if (control && std::exchange(captured_, false)) control->EndCapture();
}

} // namespace Ardel::Audio::PluginHost
