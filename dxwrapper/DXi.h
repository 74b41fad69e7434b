#pragma once

#include "dxwrapper/BufferPipeline.h"
#include "dxwrapper/HostTime.h"
#include "platform/streaming/BaseFilter.h"

#include <list>
#include <optional>

namespace Ardel::Audio::DX {

struct CTimedMessage {
    MfxData data;
    std::optional<int64_t> position; // in the song, in samples; empty if the host could not convert the ticks
};

// The part of the filter that exchanges MIDI messages with the host, and knows the host's musical time. It
// uses the filter's lock, so that nothing changes while a buffer is processed.
class CDXi final : public IMfxSoftSynth, public IMfxInputPort {
public:
    CDXi(CBaseFilter& filter, CCritSec& lock, CDXPlugProcessor& processor, CBufferPipeline& pipeline);

    CHostTime GetTimeConverter() const;
    int64_t GetSongPosition() const { return pipeline_.transportFrames + startPosition_ - loopedFrames_; }

    void UpdatePendingCCEvents(int32_t maxFrames);
    void ProcessPendingCCEvents(int32_t frames);
    void SendOutputCC(int32_t output);

    HRESULT QueryInterface(const GUID& wanted, void** object) override {
        return filter_.QueryInterface(wanted, object);
    }
    ULONG AddRef() override { return filter_.AddRef(); }
    ULONG Release() override { return filter_.Release(); }

    HRESULT Connect(IUnknown* context) override;
    HRESULT Disconnect() override;
    HRESULT OnStart(LONG start) override;
    HRESULT OnLoop(LONG first, LONG second) override;
    HRESULT OnStop(LONG) override { return S_OK; }
    HRESULT OnEvents(LONG, LONG, LONG, IMfxEventQueue* events) override;
    HRESULT OnData(LONG, IMfxDataQueue* data) override;
    HRESULT GetBanks(LONG** banks, LONG* count) override;
    HRESULT IsDrumPatch(LONG bank, LONG patch) override;
    HRESULT IsPatchAvailable(LONG bank, LONG patch) override;
    HRESULT GetPatchNames(LONG bank, IMfxNameList** names) override;
    HRESULT GetNoteNames(LONG bank, LONG patch, IMfxNameList** names) override;
    HRESULT GetControllerNames(IMfxNameList** names) override;
    HRESULT GetRPNNames(IMfxNameList** names) override;
    HRESULT GetNRPNNames(IMfxNameList** names) override;

    HRESULT SetCallback(IMfxInputCallback* callback) override;
    HRESULT GetCallback(IMfxInputCallback** callback) override;

private:
    int64_t GetTransportFrame(const CTimedMessage& message) const;
    bool ApplyMessage(const CTimedMessage& message); // returns true if it has set lastController_
    void PublishLastController();

    CBaseFilter& filter_;
    CCritSec& lock_;
    CDXPlugProcessor& processor_;
    CBufferPipeline& pipeline_;
    const ComPtr<IMfxInstrument> instrument_;

    ComPtr<IMfxInputCallback> callback_;
    CHostTime time_;
    int64_t startPosition_ = 0; // in the song, where playback started
    int64_t loopedFrames_ = 0;  // the total length of the loops played since then
    // Controller messages for buffers that haven't arrived yet, sorted by time. They are in a list so that
    // the streaming thread can take them out without allocating or freeing memory.
    std::list<CTimedMessage> pendingEvents_;
    std::list<CTimedMessage> usedEvents_; // the next call of OnEvents deletes them
    Plugin::CMIDICCMessage lastController_;
};

} // namespace Ardel::Audio::DX
