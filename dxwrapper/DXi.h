#pragma once

#include "dxwrapper/FilterBufferRoad.h"
#include "dxwrapper/HostTime.h"
#include "platform/streaming/BaseFilter.h"

#include <optional>
#include <vector>

namespace Ardel::Audio::DX {

// With its place in the song by the host's time when it came: nothing where there is none.
struct CTimedMessage {
    MfxData data;
    std::optional<int64_t> position;
};

// The filter as a soft synth: MIDI from and to the host, and the host's musical time. It is a
// part of the filter. What concerns the stream runs under the filter's lock and never overlaps a
// buffer.
class CDXi final : public IMfxSoftSynth, public IMfxInputPort {
public:
    CDXi(CBaseFilter& filter, CCritSec& lock, CDXPlugProcessor& processor, CFilterBufferRoad& road);

    CHostTime GetTime() const;
    int64_t GetSongPosition() const { return road_.transportFrames + startOffset_ - loopOffset_; }

    // Carry out the processor's operations of the same names.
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
    int64_t GetFrame(const CTimedMessage& message) const;
    bool Receive(const CTimedMessage& message); // true for a controller, which is then message_
    void PublishMessage();

    CBaseFilter& filter_;
    CCritSec& lock_;
    CDXPlugProcessor& processor_;
    CFilterBufferRoad& road_;
    const ComPtr<IMfxInstrument> instrument_;

    ComPtr<IMfxInputCallback> callback_;
    CHostTime time_;
    int64_t startOffset_ = 0;                  // where in the song the host has started
    int64_t loopOffset_ = 0;                   // the length of all loops played since
    std::vector<CTimedMessage> pendingEvents_; // controllers that wait for their buffer
    Plugin::CMIDICCMessage message_;
};

} // namespace Ardel::Audio::DX
