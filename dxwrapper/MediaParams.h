#pragma once

#include "dxwrapper/DXParamAdapter.h"
#include "dxwrapper/ParamEnvelope.h"
#include "platform/com/ComPtr.h"
#include "platform/streaming/BaseObject.h"
#include "plugin/MIDIController.h"

#include <algorithm>
#include <deque>
#include <memory>
#include <optional>
#include <vector>

namespace Ardel::Audio::DX {

// The plug-in's parameters as the host automates them: one row for each, with control values
// from 0 to 1. Its interfaces are part of the filter's identity, but it counts its own
// references and may outlive the filter, with the parameters in it; then it only remembers
// values.
class CMediaParams final : public CBaseObject,
                           public IMediaParams,
                           public IMediaParamInfo,
                           public IMediaParamsSetUICallback,
                           public IMediaParamsUICallback {
public:
    using IParamInfos = Containers::IConstVector<DataModel::Objects::IConstParamInfo>;
    enum EEdit { BeginEdit, ChangeValue, EndEdit };

    // The rows of the inputs come first. The creator holds the first reference.
    CMediaParams(const IParamInfos& inputs, const IParamInfos& outputs,
                 std::shared_ptr<Plugin::CMIDIController> settings);
    void Connect(CUnknown& filter);           // before a host sees them
    void Disconnect() { connected_ = false; } // before what listens to the parameters goes

    CDXParamsAdapter& GetInputs() { return inputs_; }
    CConstDXParamsAdapter& GetOutputs() { return outputs_; }

    // One of the four interfaces, with a reference; false for any other.
    bool GetOwnInterface(const GUID& wanted, void** object);

    // The filter answers, as long as it has a reference left.
    HRESULT QueryInterface(const GUID& wanted, void** object) override;
    ULONG AddRef() override { return ++references_; }
    ULONG Release() override;

    HRESULT GetParam(DWORD index, MP_DATA* value) override;
    HRESULT SetParam(DWORD index, MP_DATA value) override;
    HRESULT AddEnvelope(DWORD index, DWORD count, MP_ENVELOPE_SEGMENT* segments) override;
    HRESULT FlushEnvelope(DWORD index, REFERENCE_TIME start, REFERENCE_TIME end) override;
    HRESULT SetTimeFormat(GUID format, DWORD timeData) override;

    HRESULT GetParamCount(DWORD* count) override;
    HRESULT GetParamInfo(DWORD index, MP_PARAMINFO* info) override;
    HRESULT GetParamText(DWORD index, WCHAR** text) override;
    HRESULT GetNumTimeFormats(DWORD* count) override;
    HRESULT GetSupportedFormat(DWORD index, GUID* format) override;
    HRESULT GetCurrentTimeFormat(GUID* format, DWORD* timeData) override;

    HRESULT SetUICallback(IMediaParamsUICallback* callback) override;

    HRESULT ParamsBeginCapture(DWORD* indices, DWORD count) override;
    HRESULT ParamsChanged(DWORD* indices, DWORD count, MP_DATA* values) override;
    HRESULT ParamsEndCapture(DWORD* indices, DWORD count) override;

    HRESULT TellHost(EEdit edit, DWORD* indices, DWORD count, MP_DATA* values);

    // For the filter.
    void SetSampleRate(int rate) { sampleRate_ = std::max(rate, 1), ++changes_; }
    void UpdateNeutralValues(); // to the present ones

    // For the streaming thread: the parameters take the values that the envelopes have at this
    // frame. Answers the next frame at which that has to be done again, or the given end.
    int64_t UpdateParamsAt(int64_t frame, int64_t end);
    // Whether the last update found everything as the one before it had left it.
    bool AreParamsSettled() const { return areSettled_; }
    // Where the row's curve leads from the last update on; nothing where a written value counts.
    const std::optional<CParamEnvelope::CRamp>& GetRamp(DWORD index) const { return rows_[index].ramp; }

private:
    struct CRow {
        CParamEnvelope envelope;
        MP_PARAMINFO info = {};
        std::optional<CParamEnvelope::CRamp> ramp; // the streaming thread's
    };

    ~CMediaParams();
    static void InitRow(CRow& row, const CDXParamAdapter& adapter, const char* labelPrefix);
    void PushParamValue(DWORD index, MP_DATA value);
    template <class Call>
    HRESULT ForEnvelopes(DWORD index, Call call);
    HRESULT SetCaptured(const DWORD* indices, DWORD count, bool captured);
    HRESULT Forward(EEdit edit, DWORD* indices, DWORD count, MP_DATA* values);
    void OnMappingChanged(int input);

    std::atomic<ULONG> references_ = 1;
    CUnknown* filter_ = nullptr;
    std::shared_ptr<CReferences> filterReferences_;
    std::atomic<bool> connected_ = true;
    const std::shared_ptr<Plugin::CMIDIController> settings_;
    CDXParamsAdapter inputs_;
    CConstDXParamsAdapter outputs_;
    std::atomic<int> sampleRate_ = 44100;
    std::vector<CRow> rows_;
    std::deque<Core::CFunctionCommand> mappingsChanged_; // one for each input

    std::atomic<unsigned> changes_ = 1; // counted after each; what follows is the streaming thread's
    unsigned seenChanges_ = 0;
    int64_t steadyFrom_ = 0;
    int64_t steadyUntil_ = 0; // until then no value moves unless something is changed
    bool areSettled_ = false;

    std::mutex lock_; // of the neutral values and the callback
    ComPtr<IMediaParamsUICallback> uiCallback_;
};

} // namespace Ardel::Audio::DX
