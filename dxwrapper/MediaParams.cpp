#include "dxwrapper/MediaParams.h"

#include "dxwrapper/ReferenceTime.h"
#include "platform/Text.h"
#include "platform/com/TaskMemory.h"

#include <algorithm>
#include <cmath>
#include <string>

namespace Ardel::Audio::DX {

using DataModel::Objects::IConstParamInfo;

CMediaParams::CMediaParams(IUnknown* outer, CDXParamsAdapter& inputs, CConstDXParamsAdapter& outputs)
    : outer_(outer), inputs_(&inputs), outputs_(&outputs),
      rows_(static_cast<size_t>(inputs.GetCount() + outputs.GetCount())) {
    CRow* row = rows_.data();
    for (const CDXParamAdapter& input : inputs.store)
        InitRow(*row++, input, "");
    for (const CDXParamAdapter& output : outputs.store)
        InitRow(*row++, output, "OUT:");
}

void CMediaParams::InitRow(CRow& row, const CDXParamAdapter& adapter, const char* labelPrefix) {
    const IConstParamInfo& info = adapter.GetInfo();
    const bool isSwitch = info.GetType() == DataModel::Objects::ParamBoolean ||
                          info.GetType() == DataModel::Objects::ParamBoolean2;
    row.info.mpType = isSwitch ? MPT_BOOL : MPT_FLOAT;
    row.info.mopCaps = MP_CAPS_CURVE_JUMP;
    if (!isSwitch) row.info.mopCaps |= MP_CAPS_CURVE_LINEAR | MP_CAPS_CURVE_SQUARE | MP_CAPS_CURVE_INVSQUARE;
    row.info.mpdMaxValue = 1;
    row.info.mpdNeutralValue = adapter.ToControlValue(info.GetDefaultValue());
    const char* const name = info.GetName();
    MultiByteToWideChar(std::string(labelPrefix) + (name ? name : ""), row.info.szLabel,
                        std::size(row.info.szLabel));
    row.envelope.SetValue(row.info.mpdNeutralValue);
}

void CMediaParams::Disconnect() {
    outer_ = nullptr;
    inputs_ = nullptr;
    outputs_ = nullptr;
}

bool CMediaParams::GetOwnInterface(const GUID& wanted, void** object) {
    if (wanted == IMediaParams::iid)
        *object = static_cast<IMediaParams*>(this);
    else if (wanted == IMediaParamInfo::iid)
        *object = static_cast<IMediaParamInfo*>(this);
    else if (wanted == IMediaParamsSetUICallback::iid)
        *object = static_cast<IMediaParamsSetUICallback*>(this);
    else if (wanted == IMediaParamsUICallback::iid)
        *object = static_cast<IMediaParamsUICallback*>(this);
    else
        return false;
    AddRef();
    return true;
}

HRESULT CMediaParams::QueryInterface(const GUID& wanted, void** object) {
    if (!object) return E_POINTER;
    *object = nullptr;
    IUnknown* const outer = outer_;
    return outer ? outer->QueryInterface(wanted, object) : E_NOINTERFACE;
}

ULONG CMediaParams::Release() {
    const ULONG left = --references_;
    if (left == 0) delete this;
    return left;
}

HRESULT CMediaParams::GetParam(DWORD index, MP_DATA* value) {
    if (index >= rows_.size()) return E_INVALIDARG;
    if (!value) return E_POINTER;
    *value = rows_[index].envelope.GetValue();
    return S_OK;
}

HRESULT CMediaParams::SetParam(DWORD index, MP_DATA value) {
    if (index >= rows_.size() || !std::isfinite(value)) return E_INVALIDARG;
    CRow& row = rows_[index];
    value = std::clamp(value, row.info.mpdMinValue, row.info.mpdMaxValue);
    const MP_DATA old = row.envelope.GetValue();
    row.envelope.SetValue(value);
    if (value != old) PushParamValue(index, value);
    return S_OK;
}

void CMediaParams::PushParamValue(DWORD index, MP_DATA value) {
    CDXParamsAdapter* const inputs = inputs_;
    CConstDXParamsAdapter* const outputs = outputs_;
    if (!inputs || !outputs) return;
    const auto row = static_cast<int>(index);
    const int inputsCount = inputs->GetCount();
    (row < inputsCount ? inputs->At(row) : outputs->At(row - inputsCount)).SetFromHost(value);
}

// For one row or, with the index of all, for each.
template <class Call>
HRESULT CMediaParams::ForEnvelopes(DWORD index, Call call) {
    if (index == DWORD_ALLPARAMS)
        for (CRow& row : rows_)
            call(row.envelope);
    else if (index < rows_.size())
        call(rows_[index].envelope);
    else
        return E_INVALIDARG;
    return S_OK;
}

HRESULT CMediaParams::AddEnvelope(DWORD index, DWORD count, MP_ENVELOPE_SEGMENT* segments) {
    if (index >= rows_.size() && index != DWORD_ALLPARAMS) return E_INVALIDARG;
    if (count == 0) return S_OK;
    if (!segments) return E_POINTER;
    const bool valid = std::all_of(segments, segments + count, [](const MP_ENVELOPE_SEGMENT& segment) {
        return std::isfinite(segment.valStart) && std::isfinite(segment.valEnd);
    });
    if (!valid) return E_INVALIDARG;
    return ForEnvelopes(
        index, [=, this](CParamEnvelope& envelope) { envelope.AddSegments(count, segments, sampleRate_); });
}

HRESULT CMediaParams::FlushEnvelope(DWORD index, REFERENCE_TIME start, REFERENCE_TIME end) {
    if (start > end) return E_INVALIDARG;
    return ForEnvelopes(index,
                        [=, this](CParamEnvelope& envelope) { envelope.Flush(start, end, sampleRate_); });
}

HRESULT CMediaParams::SetTimeFormat(GUID format, DWORD) {
    return format == GUID_TIME_REFERENCE ? S_OK : E_INVALIDARG;
}

HRESULT CMediaParams::GetParamCount(DWORD* count) {
    if (!count) return E_POINTER;
    *count = static_cast<DWORD>(rows_.size());
    return S_OK;
}

HRESULT CMediaParams::GetParamInfo(DWORD index, MP_PARAMINFO* info) {
    if (index >= rows_.size()) return E_INVALIDARG;
    if (!info) return E_POINTER;
    const std::lock_guard hold(lock_);
    *info = rows_[index].info;
    return S_OK;
}

HRESULT CMediaParams::GetParamText(DWORD index, WCHAR** text) {
    if (index >= rows_.size()) return E_INVALIDARG;
    if (!text) return E_POINTER;
    const MP_PARAMINFO& info = rows_[index].info;
    std::u16string all = info.szLabel;
    all.append(1, 0).append(info.szUnitText).append(2, 0);
    const size_t size = all.size() * sizeof(WCHAR);
    *text = static_cast<WCHAR*>(CoTaskMemAlloc(size));
    if (!*text) return E_OUTOFMEMORY;
    std::copy(all.begin(), all.end(), *text);
    return S_OK;
}

HRESULT CMediaParams::GetNumTimeFormats(DWORD* count) {
    if (!count) return E_POINTER;
    *count = 1;
    return S_OK;
}

HRESULT CMediaParams::GetSupportedFormat(DWORD index, GUID* format) {
    if (!format) return E_POINTER;
    if (index != 0) return E_INVALIDARG;
    *format = GUID_TIME_REFERENCE;
    return S_OK;
}

HRESULT CMediaParams::GetCurrentTimeFormat(GUID* format, DWORD*) { return GetSupportedFormat(0, format); }

HRESULT CMediaParams::SetUICallback(IMediaParamsUICallback* callback) {
    ComPtr<IMediaParamsUICallback> old(callback); // released without the lock
    const std::lock_guard hold(lock_);
    std::swap(uiCallback_, old);
    return S_OK;
}

ComPtr<IMediaParamsUICallback> CMediaParams::GetUICallback() {
    const std::lock_guard hold(lock_);
    return uiCallback_;
}

HRESULT CMediaParams::SetCaptured(const DWORD* indices, DWORD count, bool captured) {
    if (!indices && count > 0) return E_POINTER;
    HRESULT result = S_OK;
    for (DWORD i = 0; i < count; ++i) {
        if (indices[i] >= rows_.size()) {
            result = E_FAIL;
            continue;
        }
        // After a gesture the parameter returns to its automation.
        CParamEnvelope& envelope = rows_[indices[i]].envelope;
        const MP_DATA old = envelope.GetValue();
        envelope.SetCaptured(captured);
        const MP_DATA value = envelope.GetValue();
        if (value != old) PushParamValue(indices[i], value);
    }
    return result;
}

HRESULT CMediaParams::ParamsBeginCapture(DWORD* indices, DWORD count) {
    const HRESULT result = SetCaptured(indices, count, true);
    const auto host = GetUICallback();
    return host && SUCCEEDED(result) ? host->ParamsBeginCapture(indices, count) : result;
}

HRESULT CMediaParams::ParamsChanged(DWORD* indices, DWORD count, MP_DATA* values) {
    if ((!indices || !values) && count > 0) return E_POINTER;
    for (DWORD i = 0; i < count; ++i)
        if (const HRESULT result = SetParam(indices[i], values[i]); FAILED(result)) return result;
    const auto host = GetUICallback();
    return host ? host->ParamsChanged(indices, count, values) : S_OK;
}

HRESULT CMediaParams::ParamsEndCapture(DWORD* indices, DWORD count) {
    const HRESULT result = SetCaptured(indices, count, false);
    const auto host = GetUICallback();
    return host && SUCCEEDED(result) ? host->ParamsEndCapture(indices, count) : result;
}

void CMediaParams::UpdateNeutralValues() {
    const std::lock_guard hold(lock_);
    for (CRow& row : rows_)
        row.info.mpdNeutralValue = row.envelope.GetValue();
}

int64_t CMediaParams::UpdateParamsAt(int64_t frame, int64_t end) {
    const int rate = sampleRate_;
    const REFERENCE_TIME time = FrameToTime(frame, rate);
    REFERENCE_TIME next = FrameToTime(end, rate);
    bool hasChange = false;
    for (DWORD i = 0; i < rows_.size(); ++i) {
        CParamEnvelope& envelope = rows_[i].envelope;
        if (!envelope.HasSegments()) continue;
        const MP_DATA old = envelope.GetValue();
        const REFERENCE_TIME change = envelope.UpdateValuesForRefTime(time, rate);
        const MP_DATA value = envelope.GetValue();
        if (value != old) PushParamValue(i, value);
        if (change >= next) continue;
        next = change;
        hasChange = true;
    }
    return hasChange ? std::min(FirstFrameFrom(next, rate), end) : end;
}

} // namespace Ardel::Audio::DX
