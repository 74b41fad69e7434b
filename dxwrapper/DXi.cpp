#include "dxwrapper/DXi.h"

#include "dxwrapper/HostCalls.h"
#include "dxwrapper/Instrument.h"

#include <algorithm>
#include <limits>
#include <new>
#include <utility>

namespace Ardel::Audio::DX {

namespace {

constexpr BYTE ControlChangeStatus = 0xB0;

// After a failure, `messages` contains what was read before it. Must be called without a lock, since the
// queue runs the host's code.
template <class Item, class Queue, class F>
HRESULT ReadQueue(Queue& queue, const CHostTime& time, std::list<CTimedMessage>& messages, F toMessage) {
    LONG count = 0;
    HRESULT result = queue.GetCount(&count);
    if (FAILED(result)) return result;
    try {
        for (LONG i = 0; i < count; ++i) {
            Item item = {};
            result = queue.GetAt(i, &item);
            if (FAILED(result)) return result;
            const std::optional<MfxData> data = toMessage(item);
            if (data) messages.push_back({*data, time.FindPosition(data->ticks)});
        }
    } catch (const std::bad_alloc&) {
        return E_OUTOFMEMORY;
    }
    return result;
}

// Messages without a position take effect immediately, so they come first, and keep their order.
bool IsEarlier(const CTimedMessage& a, const CTimedMessage& b) {
    return b.position && (!a.position || a.data.ticks < b.data.ticks);
}

// Converts the ticks of the messages that may be due between `start` and `end` to new positions.
void UpdatePositions(std::list<CTimedMessage>& messages, const CHostTime& time, int64_t start, int64_t end) {
    int64_t previous = std::numeric_limits<int64_t>::min();
    for (CTimedMessage& message : messages) {
        if (!message.position) continue;
        int64_t& position = *message.position;
        const bool hasBeenWaiting = position >= start;
        const bool mayBeDue = previous < end;
        // If the host can't convert the ticks now, the message keeps its position.
        if (mayBeDue) position = time.FindPosition(message.data.ticks).value_or(position);
        // A faster tempo may move a waiting message into the past. It then takes effect now, and isn't lost.
        if (hasBeenWaiting) position = std::max(position, start);
        // Messages stay in order, even if a position that was not converted belongs to a faster tempo.
        position = std::max(position, previous);
        previous = position;
    }
}

} // namespace

CDXi::CDXi(CBaseFilter& filter, CCritSec& lock, CDXPlugProcessor& processor, CBufferPipeline& pipeline)
    : filter_(filter), lock_(lock), processor_(processor), pipeline_(pipeline),
      instrument_(ComPtr<IMfxInstrument>::Adopt(new CInstrument("Default"))) {}

// The host's code must not run under the lock. Connect and Disconnect therefore swap the old interfaces into
// local variables, which are destroyed after unlocking.
HRESULT CDXi::Connect(IUnknown* context) {
    if (!context) return E_POINTER;
    auto callback = ComPtr<IMfxInputCallback>::From(context);
    CHostTime time = {.tempoMap = ComPtr<IMfxTempoMap>::From(context),
                      .meterMap = ComPtr<IMfxMeterMap>::From(context),
                      .converter = ComPtr<IMfxTimeConverter>::From(context)};
    const std::lock_guard hold(lock_);
    std::swap(callback_, callback);
    std::swap(time_, time);
    return S_OK;
}

HRESULT CDXi::Disconnect() {
    ComPtr<IMfxInputCallback> callback;
    CHostTime time;
    const std::lock_guard hold(lock_);
    std::swap(callback_, callback);
    std::swap(time_, time);
    return S_OK;
}

CHostTime CDXi::GetTimeConverter() const {
    const std::lock_guard hold(lock_);
    CHostTime time = time_;
    time.sampleRateHz = processor_.GetInputFormat().nSamplesPerSec;
    return time;
}

HRESULT CDXi::OnStart(LONG start) {
    const int64_t offset = GetTimeConverter().TicksToSamples(start);
    const std::lock_guard hold(lock_);
    startPosition_ = offset;
    loopedFrames_ = 0;
    pipeline_.transportFrames = 0;
    return S_OK;
}

HRESULT CDXi::OnLoop(LONG first, LONG second) {
    const CHostTime time = GetTimeConverter();
    const int64_t length = time.TicksToSamples(second) - time.TicksToSamples(first);
    const std::lock_guard hold(lock_);
    loopedFrames_ += length;
    return S_OK;
}

HRESULT CDXi::OnEvents(LONG, LONG, LONG, IMfxEventQueue* events) {
    if (!events) return E_POINTER;
    std::list<CTimedMessage> messages;
    const auto toMessage = [](const MfxEvent& event) -> std::optional<MfxData> {
        if (event.kind != MFX_CONTROLLER) return {};
        const auto status = static_cast<BYTE>(ControlChangeStatus + (event.channel & 0x0F));
        return MfxData{event.ticks, status, event.controller, event.value, 0}; // 0: the padding
    };
    const HRESULT result = ReadQueue<MfxEvent>(*events, GetTimeConverter(), messages, toMessage);
    messages.sort(IsEarlier);
    std::list<CTimedMessage> used; // deleted after unlocking
    const std::lock_guard hold(lock_);
    pendingEvents_.merge(messages, IsEarlier);
    used.swap(usedEvents_);
    return result;
}

// Applies the messages immediately. Those of OnEvents wait for the buffer during which they are due.
HRESULT CDXi::OnData(LONG, IMfxDataQueue* data) {
    if (!data) return E_POINTER;
    std::list<CTimedMessage> messages;
    // Unlike those in OnEvents, these messages already have the right type.
    const HRESULT result = ReadQueue<MfxData>(*data, GetTimeConverter(), messages,
                                              [](const MfxData& message) { return std::optional(message); });
    const CHostCallQueue deferredCalls; // made after the lock has been released
    const std::lock_guard hold(lock_);
    bool hasController = false;
    for (const CTimedMessage& message : messages)
        hasController |= ApplyMessage(message);
    if (hasController) PublishLastController();
    return result;
}

// Returns the message's time in frames since playback began. A message without a position takes effect now.
int64_t CDXi::GetTransportFrame(const CTimedMessage& message) const {
    return message.position ? *message.position + loopedFrames_ - startPosition_ : pipeline_.transportFrames;
}

// Passes the message to the effect. A controller message also sets the parameters that are assigned to it.
bool CDXi::ApplyMessage(const CTimedMessage& message) {
    MIDI::CMIDIEvent event;
    event.GetData()[0] = message.data.status;
    event.GetData()[1] = message.data.data1;
    event.GetData()[2] = message.data.data2;
    event.SetTime(static_cast<double>(GetTransportFrame(message)));
    processor_.AddMIDIEvent(event);
    return processor_.GetInternals().ApplyMIDIEvent(event, lastController_);
}

void CDXi::PublishLastController() {
    processor_.GetInternals().GetMIDIController().lastMessage.Set(lastController_, true);
}

// Since the tempo may have changed, converts the ticks of the messages again. This calls the host, which may
// be slow. So it must happen without a lock, and only for those messages that may be due in the next buffer.
void CDXi::UpdatePendingCCEvents(int32_t maxFrames) {
    std::list<CTimedMessage> messages;
    CHostTime time;
    int64_t start = 0;
    {
        const std::lock_guard hold(lock_);
        if (pendingEvents_.empty()) return;
        messages.swap(pendingEvents_);
        // If another instance is delivering this buffer, it holds a lock, so the host must not be called.
        // `time` then stays empty, and UpdatePositions can't convert the ticks again.
        if (!CHostCallQueue::MustDefer()) time = GetTimeConverter();
        start = GetSongPosition();
    }
    UpdatePositions(messages, time, start, start + maxFrames);
    const std::lock_guard hold(lock_);
    // pendingEvents_ contains only the messages that have arrived since it was emptied above.
    messages.merge(pendingEvents_, IsEarlier);
    pendingEvents_.swap(messages);
}

// Applies the messages that are due during the next buffer.
void CDXi::ProcessPendingCCEvents(int32_t frames) {
    const int64_t start = pipeline_.transportFrames;
    bool hasController = false;
    while (!pendingEvents_.empty()) {
        const CTimedMessage& message = pendingEvents_.front();
        const int64_t frame = GetTransportFrame(message);
        if (frame >= start + frames) break; // the others are later
        const bool isTooLate = frame < start;
        if (!isTooLate) hasController |= ApplyMessage(message);
        usedEvents_.splice(usedEvents_.end(), pendingEvents_, pendingEvents_.begin());
    }
    if (hasController) PublishLastController();
}

void CDXi::SendOutputCC(int32_t output) {
    if (!callback_) return;
    MIDI::CMIDIEvent message;
    if (!processor_.GetInternals().MakeOutputMIDIEvent(output, message)) return;
    MfxEvent event = {};
    event.channel = message.GetData()[0] & 0x0F; // the lower half of the status byte
    event.kind = MFX_CONTROLLER;
    event.controller = message.GetData()[1];
    event.value = message.GetData()[2];
    CHostCallQueue::Send(CControllerCall{callback_, ComPtr<IMfxInputPort>(this), GetTimeConverter(),
                                         GetSongPosition(), event});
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
    ComPtr<IMfxInputCallback> other(callback);
    const std::lock_guard hold(lock_);
    std::swap(callback_, other);
    return S_OK;
}

HRESULT CDXi::GetCallback(IMfxInputCallback** callback) {
    if (!callback) return E_POINTER;
    const std::lock_guard hold(lock_);
    *callback = ComPtr<IMfxInputCallback>(callback_).Detach();
    return *callback ? S_OK : S_FALSE;
}

} // namespace Ardel::Audio::DX
