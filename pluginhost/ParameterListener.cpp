#include "pluginhost/ParameterListener.h"

namespace Ardel::Audio::PluginHost {

CParameterListener::CParameterListener(DataModel::ICaptureParam& param, System::IThreadInvoker* invoker,
                                       const std::function<bool()>& condition)
    : param_(&param), begin_(invoker, MakeCallback(&CParameterListener::OnBeginCapture), condition),
      change_(invoker, MakeCallback(&CParameterListener::OnValueChanged), condition),
      end_(invoker, MakeCallback(&CParameterListener::OnEndCapture), condition) {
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

double ConvertToControlValue(const DataModel::ICaptureParam& param, const DataModel::ICaptureParam& control) {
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

// The control is captured and released together with the parameter. If their states differ, something else,
// for example the user's mouse, has captured or released the control. It then doesn't follow the parameter.
void CMappedParameter::OnValueChanged() {
    if (captured_ == control_->IsCaptured()) control_->SetValue(ConvertToControlValue(*param_, *control_));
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
