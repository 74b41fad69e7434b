#include "dxwrapper/DXParamAdapter.h"

#include "dsp/filter/ControlValue.h"
#include "dxwrapper/MediaParams.h"

namespace Ardel::Audio::DX {

using DataModel::Objects::ClampToRange;

void CDXParamAdapter::Init(const DataModel::Objects::IConstParamInfo& info,
                           const Plugin::IMIDICCSetting& setting, int row) {
    info_.CopyFrom(info);
    setting_ = &setting;
    row_ = static_cast<DWORD>(row);
    value_ = info.GetDefaultValue();
}

MP_DATA CDXParamAdapter::ToControlValue(double value) const {
    return static_cast<MP_DATA>(DSP::ParamValueToControlValue(info_, *setting_, value));
}

double CDXParamAdapter::FromControlValue(MP_DATA control) const {
    return ClampToRange(DSP::ControlValueToParamValue(info_, *setting_, control), info_);
}

void CDXParamAdapter::SetValue(double value) {
    value = ClampToRange(value, info_);
    const bool changed = value_.exchange(value) != value;
    if (CMediaParams* const host = mediaParams_) {
        MP_DATA control = ToControlValue(value);
        host->ParamsChanged(&row_, 1, &control);
    }
    if (changed) valueChanged_.Notify();
}

void CDXParamAdapter::SetFromPlugin(double value) {
    value = ClampToRange(value, info_);
    const bool changed = value_.exchange(value) != value;
    if (CMediaParams* const host = mediaParams_) host->SetParam(row_, ToControlValue(value));
    if (changed) valueChanged_.Notify();
}

// The host's own echo of an edit, rounded to single precision, must not replace the value.
void CDXParamAdapter::SetFromHost(MP_DATA control) {
    if (ToControlValue(value_) == control) return;
    value_ = FromControlValue(control);
    valueChanged_.Notify();
}

void CDXParamAdapter::BeginCapture() {
    if (IsCaptured()) return;
    if (CMediaParams* const host = mediaParams_) {
        MP_DATA control = ToControlValue(value_);
        host->ParamsBeginCapture(&row_, 1);
        host->ParamsChanged(&row_, 1, &control);
    }
    TCapture::BeginCapture();
}

void CDXParamAdapter::EndCapture() {
    if (!IsCaptured()) return;
    if (CMediaParams* const host = mediaParams_) host->ParamsEndCapture(&row_, 1);
    TCapture::EndCapture();
}

} // namespace Ardel::Audio::DX
