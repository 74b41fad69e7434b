#include "host/AutomationClient.h"

#include "platform/Text.h"

#include <utility>

namespace Host {

std::vector<ParamEdit> EditRecorder::TakeEdits() {
    std::lock_guard guard(lock_);
    return std::exchange(edits_, {});
}

HRESULT EditRecorder::NonDelegatingQueryInterface(const GUID& wanted, void** object) {
    if (wanted == IMediaParamsUICallback::iid) return GetInterface<IMediaParamsUICallback>(this, object);
    return CUnknown::NonDelegatingQueryInterface(wanted, object);
}

HRESULT EditRecorder::Record(ParamEdit::Kind kind, const DWORD* indices, DWORD count, const MP_DATA* values) {
    std::lock_guard guard(lock_);
    for (DWORD i = 0; i < count; ++i)
        edits_.push_back({kind, indices[i], values ? values[i] : 0});
    return S_OK;
}

HRESULT EditRecorder::ParamsBeginCapture(DWORD* indices, DWORD count) {
    return Record(ParamEdit::Begin, indices, count, nullptr);
}

HRESULT EditRecorder::ParamsChanged(DWORD* indices, DWORD count, MP_DATA* values) {
    return Record(ParamEdit::Change, indices, count, values);
}

HRESULT EditRecorder::ParamsEndCapture(DWORD* indices, DWORD count) {
    return Record(ParamEdit::End, indices, count, nullptr);
}

AutomationClient::AutomationClient(IUnknown* effect)
    : params(ComPtr<IMediaParams>::From(effect)), info(ComPtr<IMediaParamInfo>::From(effect)),
      editor(ComPtr<IMediaParamsUICallback>::From(effect)),
      setCallback_(ComPtr<IMediaParamsSetUICallback>::From(effect)),
      recorder_(MakeComponent<EditRecorder>()) {
    if (setCallback_) setCallback_->SetUICallback(recorder_.Get());
}

AutomationClient::~AutomationClient() {
    if (setCallback_) setCallback_->SetUICallback(nullptr);
}

DWORD AutomationClient::GetCount() const {
    DWORD count = 0;
    if (info) info->GetParamCount(&count);
    return count;
}

std::string AutomationClient::GetName(DWORD index) const {
    MP_PARAMINFO record;
    if (!info || FAILED(info->GetParamInfo(index, &record))) return "";
    return WideCharToMultiByte(record.szLabel);
}

std::optional<DWORD> AutomationClient::Find(const std::string& name) const {
    for (DWORD i = 0; i < GetCount(); ++i)
        if (GetName(i) == name) return i;
    return {};
}

std::optional<MP_DATA> AutomationClient::Get(DWORD index) const {
    MP_DATA value;
    if (!params || FAILED(params->GetParam(index, &value))) return {};
    return value;
}

HRESULT AutomationClient::AddSegment(DWORD index, MP_CURVE_TYPE curve, REFERENCE_TIME start,
                                     REFERENCE_TIME end, MP_DATA from, MP_DATA to) {
    MP_ENVELOPE_SEGMENT segment = {start, end, from, to, curve, 0};
    return params ? params->AddEnvelope(index, 1, &segment) : E_NOINTERFACE;
}

} // namespace Host
