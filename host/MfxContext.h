// The interfaces that a host offers to a soft synth: musical time and a receiver for its MIDI output.
#pragma once

#include "platform/com/ComPtr.h"
#include "platform/streaming/BaseObject.h"
#include "platform/streaming/Mfx.h"

#include <vector>

namespace Host {

struct TempoChange {
    LONG ticks;
    LONG tempo; // hundredths of a beat per minute
};

struct MeterChange {
    LONG ticks;
    MfxMeter meter;
};

// Each list must begin with an entry at tick 0. The flags select the interfaces that the context offers.
struct MfxSetup {
    int rateHz = 48000;
    std::vector<TempoChange> tempos = {{0, 12000}};
    std::vector<MeterChange> meters = {{0, {4, 2}}};
    bool offerTempoMap = true;
    bool offerMeterMap = true;
    bool offerTimeConverter = true;
    bool offerCallback = true;
};

// Passed to IMfxSoftSynth::Connect, which queries it for the offered interfaces.
class MfxContext final : public CUnknown, public IUnknown {
public:
    explicit MfxContext(MfxSetup setup);

    DECLARE_IUNKNOWN

    std::vector<MfxEvent> TakeEvents(); // returns the synth's MIDI output since the last call

protected:
    HRESULT NonDelegatingQueryInterface(const GUID& wanted, void** object) override;

private:
    class Callback;
    const MfxSetup setup_;
    ComPtr<Callback> callback_;
    ComPtr<IMfxTempoMap> tempoMap_;
    ComPtr<IMfxMeterMap> meterMap_;
    ComPtr<IMfxTimeConverter> converter_;
};

// Carries MIDI events to a soft synth, which accepts them as MfxData and as MfxEvent.
template <class INTERFACE, class ITEM>
class TMfxQueue final : public CUnknown, public INTERFACE {
public:
    explicit TMfxQueue(std::vector<ITEM> items = {}) : CUnknown(nullptr), items_(std::move(items)) {}
    DECLARE_IUNKNOWN
    HRESULT Add(const ITEM* item) override { return items_.push_back(*item), S_OK; }
    HRESULT GetCount(LONG* count) override { return *count = static_cast<LONG>(items_.size()), S_OK; }
    HRESULT GetAt(LONG index, ITEM* item) override {
        if (index < 0 || static_cast<size_t>(index) >= items_.size()) return E_FAIL;
        *item = items_[index];
        return S_OK;
    }

private:
    std::vector<ITEM> items_;
};
using MfxDataQueue = TMfxQueue<IMfxDataQueue, MfxData>;
using MfxEventQueue = TMfxQueue<IMfxEventQueue, MfxEvent>;

} // namespace Host
