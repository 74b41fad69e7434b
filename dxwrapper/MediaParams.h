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

// The parameters that the host can automate: one row for each, with control values from 0 to 1.
//
// For the host, the interfaces belong to the filter. But this object has its own reference count, and the
// host may keep it longer than the filter. Then it only stores the values that the host sets.
class CMediaParams final : public CBaseObject,
                           public IMediaParams,
                           public IMediaParamInfo,
                           public IMediaParamsSetUICallback,
                           public IMediaParamsUICallback {
public:
    using IParamInfos = Containers::IConstVector<DataModel::Objects::IConstParamInfo>;
    enum EEdit { BeginEdit, ChangeValue, EndEdit };

    // The inputs' rows come before the outputs' rows. The caller owns the first reference to the new object.
    CMediaParams(const IParamInfos& inputs, const IParamInfos& outputs,
                 std::shared_ptr<Plugin::CMIDIController> settings);
    void Connect(CUnknown& filter); // must be called before the host gets an interface
    // Keeps the host from changing parameters. Must be called before their listeners are destroyed.
    void Disconnect() { isConnected_ = false; }

    CDXParamsAdapter& GetInputs() { return inputs_; }
    CConstDXParamsAdapter& GetOutputs() { return outputs_; }

    // Returns false if this class doesn't implement the interface. Otherwise, adds a reference to it.
    bool GetOwnInterface(const GUID& wanted, void** object);

    // Asks the filter for the interface. Once the filter has been destroyed, returns E_NOINTERFACE.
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

    // Reports the edits to the host immediately. No lock may be held.
    HRESULT CallHost(EEdit edit, DWORD* indices, DWORD count, MP_DATA* values);

    void SetSampleRate(int rate) { sampleRate_ = std::max(rate, 1), hasNewChanges_ = true; }
    void UpdateNeutralValues(); // makes the current values the neutral ones

    // Called by the streaming thread to set the automated parameters to their values at `frame`. Returns the
    // next frame at which this is necessary again, or `end` if that comes first.
    int64_t UpdateParamsAt(int64_t frame, int64_t end);
    // Whether the last call of UpdateParamsAt found that all values were still the same.
    bool AreParamsUnchanged() const { return areUnchanged_; }
    // The automation from the last updated frame on. Empty while the parameter doesn't follow any automation.
    const std::optional<CParamEnvelope::CRamp>& GetRamp(DWORD index) const { return rows_[index].ramp; }

private:
    struct CRow {
        CParamEnvelope envelope;
        MP_PARAMINFO info = {};
        std::optional<CParamEnvelope::CRamp> ramp; // used only by the streaming thread
    };
    struct CStreamPart {
        int64_t begin = 0;
        int64_t end = 0;         // the first frame after this part
        bool isConstant = false; // whether automation keeps all values constant
    };

    ~CMediaParams();
    static void InitRow(CRow& row, const CDXParamAdapter& adapter, const char* labelPrefix);
    void PushParamValue(DWORD index, MP_DATA value, bool isAutomated = false);
    CStreamPart FollowAutomation(int64_t frame, bool hasNewChanges);
    REFERENCE_TIME UpdateParam(DWORD index, REFERENCE_TIME time, int sampleRate, bool hasNewChanges);
    template <class Change>
    HRESULT ChangeEnvelopes(DWORD index, Change change);
    HRESULT SetCaptured(const DWORD* indices, DWORD count, bool captured);
    // Like CallHost, but makes the call later if this thread may hold a lock.
    HRESULT ReportEdits(EEdit edit, DWORD* indices, DWORD count, MP_DATA* values);
    void OnMappingChanged(int input);

    std::atomic<ULONG> references_ = 1;
    CUnknown* filter_ = nullptr;
    std::shared_ptr<CReferences> filterReferences_;
    std::atomic<bool> isConnected_ = true;
    const std::shared_ptr<Plugin::CMIDIController> settings_;
    CDXParamsAdapter inputs_;
    CConstDXParamsAdapter outputs_;
    std::atomic<int> sampleRate_ = 44100;
    std::vector<CRow> rows_;
    std::deque<Core::CFunctionCommand> mappingsChanged_; // a listener for each input's MIDI settings

    std::atomic<bool> hasNewChanges_ = true; // set after each change that affects automated values

    // These are used only by the streaming thread.
    CStreamPart lastPart_;
    bool areUnchanged_ = false;

    std::mutex lock_; // protects uiCallback_ and the rows' neutral values
    ComPtr<IMediaParamsUICallback> uiCallback_;
};

} // namespace Ardel::Audio::DX
