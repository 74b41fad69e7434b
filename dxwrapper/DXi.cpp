#include "dxwrapper/DXi.h"

#include "dxwrapper/Instrument.h"

#include <new>

namespace Ardel::Audio::DX {

namespace {

constexpr BYTE ControlChangeStatus = 0xB0;

} // namespace

CDXi::CDXi(CBaseFilter& filter, CCritSec& lock, CDXPlugProcessor& processor, CFilterBufferRoad& road)
    : filter_(filter), lock_(lock), processor_(processor), road_(road),
      instrument_(ComPtr<IMfxInstrument>::Adopt(new CInstrument("Default"))) {}

HRESULT CDXi::Connect(IUnknown* context) {
    if (!context) return E_POINTER;
    const std::lock_guard hold(lock_);
    callback_ = ComPtr<IMfxInputCallback>::From(context);
    tempoMap_ = ComPtr<IMfxTempoMap>::From(context);
    meterMap_ = ComPtr<IMfxMeterMap>::From(context);
    converter_ = ComPtr<IMfxTimeConverter>::From(context);
    return S_OK;
}

HRESULT CDXi::Disconnect() {
    const std::lock_guard hold(lock_);
    callback_ = {};
    tempoMap_ = {};
    meterMap_ = {};
    converter_ = {};
    return S_OK;
}

bool CDXi::Convert(const MfxTime& source, MfxTime& target) const {
    return converter_ && SUCCEEDED(converter_->Convert(&source, &target));
}

int64_t CDXi::TicksToSamples(LONG ticks) const {
    MfxTime samples = {.format = MFX_SAMPLES, .samples = 0};
    if (Convert({.format = MFX_TICKS, .ticks = ticks}, samples)) return samples.samples;
    if (!tempoMap_) return 0;
    return int64_t{tempoMap_->TicksToMs(ticks)} * processor_.GetInputFormat().nSamplesPerSec / 1000;
}

LONG CDXi::SamplesToTicks(int64_t samples) const {
    MfxTime ticks = {.format = MFX_TICKS, .ticks = 0};
    if (Convert({.format = MFX_SAMPLES, .samples = samples}, ticks)) return ticks.ticks;
    const int64_t rate = processor_.GetInputFormat().nSamplesPerSec;
    if (!tempoMap_ || rate == 0) return 0;
    return tempoMap_->MsToTicks(static_cast<LONG>(samples * 1000 / rate));
}

HRESULT CDXi::OnStart(LONG start) {
    const std::lock_guard hold(lock_);
    startOffset_ = TicksToSamples(start);
    loopOffset_ = 0;
    road_.transportFrames = 0;
    return S_OK;
}

HRESULT CDXi::OnLoop(LONG first, LONG second) {
    const std::lock_guard hold(lock_);
    loopOffset_ += TicksToSamples(second) - TicksToSamples(first);
    return S_OK;
}

HRESULT CDXi::OnEvents(LONG, LONG, LONG, IMfxEventQueue* events) {
    if (!events) return E_POINTER;
    const std::lock_guard hold(lock_);
    LONG count = 0;
    HRESULT result = events->GetCount(&count);
    for (LONG i = 0; i < count && SUCCEEDED(result); ++i) {
        MfxEvent event = {};
        result = events->GetAt(i, &event);
        if (FAILED(result) || event.kind != MFX_CONTROLLER) continue;
        const auto status = static_cast<BYTE>(ControlChangeStatus + (event.channel & 0x0F));
        try {
            pendingEvents_.push_back({event.ticks, status, event.controller, event.value, 0});
        } catch (const std::bad_alloc&) {
            result = E_OUTOFMEMORY;
        }
    }
    return result;
}

HRESULT CDXi::OnData(LONG, IMfxDataQueue* data) {
    if (!data) return E_POINTER;
    const std::lock_guard hold(lock_);
    LONG count = 0;
    HRESULT result = data->GetCount(&count);
    bool hasController = false;
    for (LONG i = 0; i < count && SUCCEEDED(result); ++i) {
        MfxData event = {};
        result = data->GetAt(i, &event);
        if (SUCCEEDED(result)) hasController |= Receive(event);
    }
    if (hasController) PublishMessage();
    return result;
}

// On the scale of the frames processed since the start. Hosts without any sense of time mean
// "now".
int64_t CDXi::GetFrame(const MfxData& event) const {
    if (!converter_ && !tempoMap_) return road_.transportFrames;
    return TicksToSamples(event.ticks) + loopOffset_ - startOffset_;
}

// To the effect, and to the parameters that follow the controller.
bool CDXi::Receive(const MfxData& data) {
    MIDI::CMIDIEvent event;
    event.GetData()[0] = data.status;
    event.GetData()[1] = data.data1;
    event.GetData()[2] = data.data2;
    event.SetTime(static_cast<double>(GetFrame(data)));
    processor_.AddMIDIEvent(event);
    return processor_.GetInternals().ApplyMIDIEvent(event, message_);
}

void CDXi::PublishMessage() { processor_.GetInternals().GetMIDIController().lastMessage.Set(message_, true); }

void CDXi::ProcessPendingCCEvents(int32_t frames) {
    const int64_t start = road_.transportFrames;
    bool hasController = false;
    size_t kept = 0;
    // By index, since a host may answer a changed parameter with further events.
    for (size_t i = 0; i < pendingEvents_.size(); ++i) {
        const MfxData event = pendingEvents_[i];
        const int64_t frame = GetFrame(event);
        if (frame >= start + frames)
            pendingEvents_[kept++] = event;
        else if (frame >= start)
            hasController |= Receive(event);
    }
    pendingEvents_.resize(kept);
    if (hasController) PublishMessage();
}

void CDXi::SendOutputCC(int32_t output) {
    if (!callback_) return;
    MIDI::CMIDIEvent message;
    if (!processor_.GetInternals().MakeOutputMIDIEvent(output, message)) return;
    MfxEvent event = {};
    event.ticks = SamplesToTicks(GetSongPosition());
    event.channel = message.GetData()[0] & 0x0F;
    event.kind = MFX_CONTROLLER;
    event.controller = message.GetData()[1];
    event.value = message.GetData()[2];
    callback_->OnEvent(this, &event);
}

HRESULT CDXi::GetBanks(LONG** banks, LONG* count) { return instrument_->GetBanks(banks, count); }
HRESULT CDXi::IsDrumPatch(LONG bank, LONG patch) { return instrument_->IsDrumPatch(bank, patch); }
HRESULT CDXi::IsPatchAvailable(LONG bank, LONG patch) { return instrument_->IsPatchAvailable(bank, patch); }
HRESULT CDXi::GetPatchNames(LONG bank, IMfxNameList** names) {
    return instrument_->GetPatchNames(bank, names);
}
HRESULT CDXi::GetNoteNames(LONG bank, LONG patch, IMfxNameList** names) {
    return instrument_->GetNoteNames(bank, patch, names);
}
HRESULT CDXi::GetControllerNames(IMfxNameList** names) { return instrument_->GetControllerNames(names); }
HRESULT CDXi::GetRPNNames(IMfxNameList** names) { return instrument_->GetRPNNames(names); }
HRESULT CDXi::GetNRPNNames(IMfxNameList** names) { return instrument_->GetNRPNNames(names); }

HRESULT CDXi::SetCallback(IMfxInputCallback* callback) {
    const std::lock_guard hold(lock_);
    callback_ = ComPtr<IMfxInputCallback>(callback);
    return S_OK;
}

HRESULT CDXi::GetCallback(IMfxInputCallback** callback) {
    if (!callback) return E_POINTER;
    const std::lock_guard hold(lock_);
    *callback = ComPtr<IMfxInputCallback>(callback_).Detach();
    return *callback ? S_OK : S_FALSE;
}

} // namespace Ardel::Audio::DX
