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

double CDXParamAdapter::FromControlValue(MP_DATA control) const {
    // Automation switches "Bypass" (row 0) on from 0.5 upwards, but the parameter would round 0.5 to "Off".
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

void CDXParamAdapter::SetFromHost(MP_DATA control, bool isAutomated) {
    // Values beyond the range of the MIDI settings have the control value of its end, 0 or 1. Automation
    // moves them into the range, because the effect also gets the value of the curve.
    const bool mayHaveToMove = isAutomated && (control == 0 || control == 1);
    // A host may send an edited value back to us, but only in single precision. The exact value must stay.
    if (ToControlValue(value_) == control && !mayHaveToMove) return;
    const double value = FromControlValue(control);
    if (value_.exchange(value) != value) NotifyValueChanged();
}

// Listeners run while the event's lock is held. If they edit other parameters, the host is notified later.
void CDXParamAdapter::NotifyValueChanged() {
    const CHostCallQueue deferredCalls;
    valueChanged_.Notify();
}

void CDXParamAdapter::BeginCapture() {
    if (IsCaptured()) return;
    // The queue calls the host after TCapture::BeginCapture, because the host may respond with EndCapture.
    const CHostCallQueue deferredCalls;
    MP_DATA control = ToControlValue(value_);
    owner_->ParamsBeginCapture(&row_, 1);
    owner_->ParamsChanged(&row_, 1, &control);
    TCapture::BeginCapture();
}

void CDXParamAdapter::EndCapture() {
    if (!IsCaptured()) return;
    const CHostCallQueue deferredCalls;
    owner_->ParamsEndCapture(&row_, 1);
    TCapture::EndCapture();
}

} // namespace Ardel::Audio::DX
