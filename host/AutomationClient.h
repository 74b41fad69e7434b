// Automates an effect and hears of the edits made in it.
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
    MP_DATA value; // of a change
    bool operator==(const ParamEdit&) const = default;
};

class EditRecorder final : public CUnknown, public IMediaParamsUICallback {
public:
    EditRecorder() : CUnknown(nullptr) {}
    DECLARE_IUNKNOWN

    std::vector<ParamEdit> TakeEdits(); // since the last call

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
    // Empty interfaces when the effect has no automation.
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
    const ComPtr<IMediaParamsUICallback> editor; // the side on which an editor reports its edits

private:
    const ComPtr<IMediaParamsSetUICallback> setCallback_;
    const ComPtr<EditRecorder> recorder_;
};

} // namespace Host
