#pragma once

#include "dxwrapper/DXParamAdapter.h"
#include "dxwrapper/ParamEnvelope.h"
#include "platform/com/ComPtr.h"
#include "platform/streaming/BaseObject.h"

#include <algorithm>

namespace Ardel::Audio::DX {

// The plug-in's parameters as the host automates them: one row for each, with control values
// from 0 to 1. Its interfaces are part of the filter's identity, but it counts its own
// references and may outlive the filter; then it only remembers values.
class CMediaParams final : public CBaseObject,
                           public IMediaParams,
                           public IMediaParamInfo,
                           public IMediaParamsSetUICallback,
                           public IMediaParamsUICallback {
public:
    // The adapters' rows follow each other. The creator holds the first reference.
    CMediaParams(IUnknown* outer, CDXParamsAdapter& inputs, CConstDXParamsAdapter& outputs);
    void Disconnect(); // before the filter and its adapters go

    // One of the four interfaces, with a reference; false for any other.
    bool GetOwnInterface(const GUID& wanted, void** object);

    HRESULT QueryInterface(const GUID& wanted, void** object) override; // the filter answers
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

    // For the filter.
    void SetSampleRate(int rate) { sampleRate_ = std::max(rate, 1); }
    void UpdateNeutralValues(); // to the present ones
    // For the streaming thread: the parameters take the values that the envelopes have at this
    // frame. Answers the next frame at which that has to be done again, or the given end.
    int64_t UpdateParamsAt(int64_t frame, int64_t end);
    CParamEnvelope& GetEnvelope(DWORD index) { return rows_[index].envelope; }

private:
    struct CRow {
        CParamEnvelope envelope;
        MP_PARAMINFO info = {};
    };

    ~CMediaParams() = default;
    static void InitRow(CRow& row, const CDXParamAdapter& adapter, const char* labelPrefix);
    void PushParamValue(DWORD index, MP_DATA value);
    template <class Call>
    HRESULT ForEnvelopes(DWORD index, Call call);
    HRESULT SetCaptured(const DWORD* indices, DWORD count, bool captured);
    ComPtr<IMediaParamsUICallback> GetUICallback();

    std::atomic<ULONG> references_ = 1;
    std::atomic<IUnknown*> outer_;
    std::atomic<CDXParamsAdapter*> inputs_;
    std::atomic<CConstDXParamsAdapter*> outputs_;
    std::atomic<int> sampleRate_ = 44100;
    std::vector<CRow> rows_;
    std::mutex lock_; // of the neutral values and the callback
    ComPtr<IMediaParamsUICallback> uiCallback_;
};

} // namespace Ardel::Audio::DX
