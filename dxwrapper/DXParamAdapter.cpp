#include "dxwrapper/DXParamAdapter.h"

#include "dsp/filter/ControlValue.h"
#include "dxwrapper/HostCalls.h"

#include <cmath>

namespace Ardel::Audio::DX {

using DataModel::Objects::ClampToRange;

void CDXParamAdapter::Init(CMediaParams& owner, const DataModel::Objects::IConstParamInfo& info,
                           const Plugin::IMIDICCSetting& setting, int row) {
    owner_ = &owner;
    info_.CopyFrom(info);
    setting_ = &setting;
    row_ = static_cast<DWORD>(row);
    value_ = info.GetDefaultValue();
}

MP_DATA CDXParamAdapter::ToControlValue(double value) const {
    return static_cast<MP_DATA>(DSP::ParamValueToControlValue(info_, *setting_, value));
}

// Automation bypasses the plug-in from the middle on, which the parameter would round to "Off".
double CDXParamAdapter::FromControlValue(MP_DATA control) const {
    if (row_ == 0 && control == 0.5f) control = std::nextafter(control, 1.0f);
    return ClampToRange(DSP::ControlValueToParamValue(info_, *setting_, control), info_);
}

void CDXParamAdapter::SetValue(double value) {
    value = ClampToRange(value, info_);
    const bool changed = value_.exchange(value) != value;
    MP_DATA control = ToControlValue(value);
    owner_->ParamsChanged(&row_, 1, &control);
    if (changed) NotifyValueChanged();
}

void CDXParamAdapter::SetFromPlugin(double value) {
    value = ClampToRange(value, info_);
    const bool changed = value_.exchange(value) != value;
    owner_->SetParam(row_, ToControlValue(value));
    if (changed) NotifyValueChanged();
}

// The host's own echo of an edit, rounded to single precision, must not replace the value.
void CDXParamAdapter::SetFromHost(MP_DATA control) {
    if (ToControlValue(value_) == control) return;
    const double value = FromControlValue(control);
    if (value_.exchange(value) != value) NotifyValueChanged();
}

// Listeners run under a lock, and a link among them may edit another parameter.
void CDXParamAdapter::NotifyValueChanged() {
    const CHostCalls later;
    valueChanged_.Notify();
}

// The host hears of gestures once they hold here: it may end them before it returns.
void CDXParamAdapter::BeginCapture() {
    if (IsCaptured()) return;
    const CHostCalls later;
    MP_DATA control = ToControlValue(value_);
    owner_->ParamsBeginCapture(&row_, 1);
    owner_->ParamsChanged(&row_, 1, &control);
    TCapture::BeginCapture();
}

void CDXParamAdapter::EndCapture() {
    if (!IsCaptured()) return;
    const CHostCalls later;
    owner_->ParamsEndCapture(&row_, 1);
    TCapture::EndCapture();
}

} // namespace Ardel::Audio::DX
