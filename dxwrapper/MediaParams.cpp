#include "dxwrapper/MediaParams.h"

#include "dxwrapper/HostCalls.h"
#include "dxwrapper/ReferenceTime.h"
#include "platform/Text.h"
#include "platform/com/TaskMemory.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <string>
#include <utility>

namespace Ardel::Audio::DX {

using DataModel::Objects::IConstParamInfo;

namespace {
constexpr int64_t Never = std::numeric_limits<int64_t>::max(); // as a time and as a frame
}

// The last arguments of inputs_ and outputs_ are their first rows: the outputs' rows follow the inputs' rows.
CMediaParams::CMediaParams(const IParamInfos& inputs, const IParamInfos& outputs,
                           std::shared_ptr<Plugin::CMIDIController> settings)
    : settings_(std::move(settings)), inputs_(*this, inputs, settings_->inputs, 0),
      outputs_(*this, outputs, settings_->outputs, inputs.GetCount()),
      rows_(static_cast<size_t>(inputs.GetCount() + outputs.GetCount())) {
    CRow* row = rows_.data();
    for (const CDXParamAdapter& input : inputs_.store)
        InitRow(*row++, input, "");
    for (const CDXParamAdapter& output : outputs_.store)
        InitRow(*row++, output, "OUT:");
    for (int i = 0; i < inputs.GetCount(); ++i) {
        Core::ICommand& listener = mappingsChanged_.emplace_back([this, i] { OnMappingChanged(i); });
        settings_->inputs.At(i).GetChangedEvent().AddListener(listener);
    }
}

CMediaParams::~CMediaParams() {
    for (int i = 0; i < inputs_.GetCount(); ++i)
        settings_->inputs.At(i).GetChangedEvent().RemoveListener(&mappingsChanged_[static_cast<size_t>(i)]);
}

void CMediaParams::Connect(CUnknown& filter) {
    filter_ = &filter;
    filterReferences_ = filter.GetReferences();
}

void CMediaParams::InitRow(CRow& row, const CDXParamAdapter& adapter, const char* labelPrefix) {
    const IConstParamInfo& info = adapter.GetInfo();
    const bool isSwitch = info.GetType() == DataModel::Objects::ParamBoolean ||
                          info.GetType() == DataModel::Objects::ParamBoolean2;
    row.info.mpType = isSwitch ? MPT_BOOL : MPT_FLOAT;
    row.info.mopCaps = MP_CAPS_CURVE_JUMP;
    if (!isSwitch) row.info.mopCaps |= MP_CAPS_CURVE_LINEAR | MP_CAPS_CURVE_SQUARE | MP_CAPS_CURVE_INVSQUARE;
    row.info.mpdMaxValue = 1; // hosts see each parameter as a control value from 0 to 1
    row.info.mpdNeutralValue = adapter.ToControlValue(info.GetDefaultValue());
    const char* const name = info.GetName();
    MultiByteToWideChar(std::string(labelPrefix) + (name ? name : ""), row.info.szLabel,
                        std::size(row.info.szLabel));
    row.envelope.SetValue(row.info.mpdNeutralValue);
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
    if (!filterReferences_ || !filterReferences_->AddIfAlive()) return E_NOINTERFACE;
    const HRESULT result = filter_->GetOwner()->QueryInterface(wanted, object);
    filter_->GetNonDelegatingUnknown()->Release();
    return result;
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
    hasNewChanges_ = true;
    if (value != old) PushParamValue(index, value);
    return S_OK;
}

void CMediaParams::PushParamValue(DWORD index, MP_DATA value, bool isAutomated) {
    if (!isConnected_) return;
    const auto row = static_cast<int>(index);
    const int inputsCount = inputs_.GetCount();
    (row < inputsCount ? inputs_.At(row) : outputs_.At(row - inputsCount)).SetFromHost(value, isAutomated);
}

template <class Change>
HRESULT CMediaParams::ChangeEnvelopes(DWORD index, Change change) {
    if (index == DWORD_ALLPARAMS)
        for (CRow& row : rows_)
            change(row.envelope);
    else if (index < rows_.size())
        change(rows_[index].envelope);
    else
        return E_INVALIDARG;
    hasNewChanges_ = true;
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
    return ChangeEnvelopes(index, [=](CParamEnvelope& envelope) { envelope.AddSegments(count, segments); });
}

HRESULT CMediaParams::FlushEnvelope(DWORD index, REFERENCE_TIME start, REFERENCE_TIME end) {
    if (start > end) return E_INVALIDARG;
    const int rate = sampleRate_;
    return ChangeEnvelopes(index, [=](CParamEnvelope& envelope) { envelope.Flush(start, end, rate); });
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
    // The label and the unit end with a zero each, and the whole text with another one.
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
    ComPtr<IMediaParamsUICallback> other(callback);
    const std::lock_guard hold(lock_);
    std::swap(uiCallback_, other); // the old callback is released after unlocking
    return S_OK;
}

HRESULT CMediaParams::CallHost(EEdit edit, DWORD* indices, DWORD count, MP_DATA* values) {
    ComPtr<IMediaParamsUICallback> host;
    {
        const std::lock_guard hold(lock_);
        host = uiCallback_;
    }
    if (!host) return S_OK;
    const CHostCallGuard call(filter_, filterReferences_); // the host may release the filter during the call
    switch (edit) {
    case BeginEdit:
        return host->ParamsBeginCapture(indices, count);
    case ChangeValue:
        return host->ParamsChanged(indices, count, values);
    default: // EndEdit
        return host->ParamsEndCapture(indices, count);
    }
}

HRESULT CMediaParams::ReportEdits(EEdit edit, DWORD* indices, DWORD count, MP_DATA* values) {
    if (!CHostCallQueue::MustDefer()) return CallHost(edit, indices, count, values);
    for (DWORD i = 0; i < count; ++i)
        CHostCallQueue::Send(
            CParamCall{ComPtr<CMediaParams>(this), edit, indices[i], values ? values[i] : 0});
    return S_OK;
}

// When its MIDI settings change, an input that doesn't follow the automation keeps its value, but gets
// another control value.
void CMediaParams::OnMappingChanged(int input) {
    hasNewChanges_ = true;
    const CDXParamAdapter& param = inputs_.At(input);
    CParamEnvelope& envelope = rows_[static_cast<size_t>(input)].envelope;
    while (true) {
        const MP_DATA control = param.ToControlValue(param.GetValue());
        if (!std::isfinite(control) || control == envelope.GetValue()) return;
        const bool isAutomated = !envelope.ReplaceWrittenValue(control);
        if (isAutomated) return;
        // Compares the values again, because another thread may have changed them in the meantime.
    }
}

HRESULT CMediaParams::SetCaptured(const DWORD* indices, DWORD count, bool captured) {
    if (!indices && count > 0) return E_POINTER;
    HRESULT result = S_OK;
    for (DWORD i = 0; i < count; ++i) {
        if (indices[i] >= rows_.size()) {
            result = E_FAIL; // reported after the other parameters have been handled
            continue;
        }
        // At the end of a gesture, the parameter may return to its automation, and so change its value.
        CParamEnvelope& envelope = rows_[indices[i]].envelope;
        const MP_DATA old = envelope.GetValue();
        envelope.SetCaptured(captured);
        hasNewChanges_ = true;
        const MP_DATA value = envelope.GetValue();
        if (value != old) PushParamValue(indices[i], value);
    }
    return result;
}

HRESULT CMediaParams::ParamsBeginCapture(DWORD* indices, DWORD count) {
    const HRESULT result = SetCaptured(indices, count, true);
    return SUCCEEDED(result) ? ReportEdits(BeginEdit, indices, count, nullptr) : result;
}

HRESULT CMediaParams::ParamsChanged(DWORD* indices, DWORD count, MP_DATA* values) {
    if ((!indices || !values) && count > 0) return E_POINTER;
    for (DWORD i = 0; i < count; ++i)
        if (const HRESULT result = SetParam(indices[i], values[i]); FAILED(result)) return result;
    return ReportEdits(ChangeValue, indices, count, values);
}

HRESULT CMediaParams::ParamsEndCapture(DWORD* indices, DWORD count) {
    const HRESULT result = SetCaptured(indices, count, false);
    return SUCCEEDED(result) ? ReportEdits(EndEdit, indices, count, nullptr) : result;
}

void CMediaParams::UpdateNeutralValues() {
    const std::lock_guard hold(lock_);
    for (CRow& row : rows_)
        row.info.mpdNeutralValue = row.envelope.GetValue();
}

int64_t CMediaParams::UpdateParamsAt(int64_t frame, int64_t end) {
    const bool hasNewChanges = hasNewChanges_.exchange(false); // later ones are handled by the next update
    const bool isInLastPart = frame >= lastPart_.begin && frame < lastPart_.end;
    areUnchanged_ = isInLastPart && lastPart_.isConstant && !hasNewChanges;
    if (!areUnchanged_) lastPart_ = FollowAutomation(frame, hasNewChanges);
    return std::min(lastPart_.end, end);
}

// Sets the automated parameters to their values at `frame`. Returns the part of the stream that begins at
// this frame and ends where the parameters must be updated again.
CMediaParams::CStreamPart CMediaParams::FollowAutomation(int64_t frame, bool hasNewChanges) {
    const int rate = sampleRate_;
    const REFERENCE_TIME time = FrameToTime(frame, rate);
    REFERENCE_TIME nextUpdate = Never;
    for (DWORD i = 0; i < rows_.size(); ++i)
        nextUpdate = std::min(nextUpdate, UpdateParam(i, time, rate, hasNewChanges));

    const auto followsSine = [](const CRow& row) { return row.ramp && row.ramp->IsSine(); };
    const auto isConstant = [](const CRow& row) { return !row.ramp || row.ramp->IsSteady(); };
    // The effect follows a parabola instead of a sine, and a long one would differ.
    constexpr int64_t maxSineFrames = 256;
    if (std::ranges::any_of(rows_, followsSine))
        nextUpdate = std::min(nextUpdate, FrameToTime(frame + maxSineFrames, rate));
    return {.begin = frame,
            .end = nextUpdate == Never ? Never : FirstFrameNotBefore(nextUpdate, rate),
            .isConstant = std::ranges::all_of(rows_, isConstant)};
}

// Sets the parameter to its value at `time` if it is automated. Returns the next time at which one of its
// segments begins or ends, or Never.
REFERENCE_TIME CMediaParams::UpdateParam(DWORD index, REFERENCE_TIME time, int sampleRate,
                                         bool hasNewChanges) {
    CRow& row = rows_[index];
    const std::optional<CParamEnvelope::CRamp> previous = std::exchange(row.ramp, {});
    if (!row.envelope.HasSegments()) return Never;
    const CParamEnvelope::CUpdate update = row.envelope.UpdateValuesForRefTime(time, sampleRate);
    row.ramp = update.ramp;
    const bool isAutomated = row.ramp.has_value();
    if (isAutomated) {
        const MP_DATA value = row.envelope.GetValue();
        const bool isNewValue = !previous || static_cast<MP_DATA>(previous->value) != value;
        // After a change of the MIDI settings, the same control value may stand for another parameter value.
        if (isNewValue || hasNewChanges) PushParamValue(index, value, isAutomated);
    }
    return update.nextChange;
}

} // namespace Ardel::Audio::DX
