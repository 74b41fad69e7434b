// Automates an effect's parameters, and records the edits that the effect reports to its host.
#pragma once

#include "platform/com/ComPtr.h"
#include "platform/streaming/BaseObject.h"
#include "platform/streaming/MediaParams.h"

#include <optional>
#include <string>
#include <vector>

namespace Host {

struct ParamEdit {
    enum Kind { Begin, Change, End } kind;
    DWORD index;
    MP_DATA value; // 0 unless kind is Change
    bool operator==(const ParamEdit&) const = default;
};

class EditRecorder final : public CUnknown, public IMediaParamsUICallback {
public:
    EditRecorder() : CUnknown(nullptr) {}
    DECLARE_IUNKNOWN

    std::vector<ParamEdit> TakeEdits(); // returns the edits since the last call

    HRESULT ParamsBeginCapture(DWORD* indices, DWORD count) override;
    HRESULT ParamsChanged(DWORD* indices, DWORD count, MP_DATA* values) override;
    HRESULT ParamsEndCapture(DWORD* indices, DWORD count) override;

protected:
    HRESULT NonDelegatingQueryInterface(const GUID& wanted, void** object) override;

private:
    HRESULT Record(ParamEdit::Kind kind, const DWORD* indices, DWORD count, const MP_DATA* values);

    std::mutex lock_;
    std::vector<ParamEdit> edits_;
};

class AutomationClient {
public:
    // If the effect cannot be automated, the public pointers below are null.
    explicit AutomationClient(IUnknown* effect);
    ~AutomationClient();
    AutomationClient(const AutomationClient&) = delete;
    AutomationClient& operator=(const AutomationClient&) = delete;

    bool IsAvailable() const { return params && info; }
    DWORD GetCount() const;
    std::string GetName(DWORD index) const;
    std::optional<DWORD> Find(const std::string& name) const;
    std::optional<MP_DATA> Get(DWORD index) const;
    HRESULT AddSegment(DWORD index, MP_CURVE_TYPE curve, REFERENCE_TIME start, REFERENCE_TIME end,
                       MP_DATA from, MP_DATA to);
    std::vector<ParamEdit> TakeEdits() { return recorder_->TakeEdits(); }

    const ComPtr<IMediaParams> params;
    const ComPtr<IMediaParamInfo> info;
    const ComPtr<IMediaParamsUICallback> editor; // simulates edits that a user makes in the effect's editor

private:
    const ComPtr<IMediaParamsSetUICallback> setCallback_;
    const ComPtr<EditRecorder> recorder_;
};

} // namespace Host
