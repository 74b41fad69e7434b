#include "host/MfxContext.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace Host {

namespace {

constexpr LONG ticksPerQuarter = 960;

// The last entry that begins at or before the time.
template <class ENTRIES>
LONG FindIndex(const ENTRIES& entries, LONG ticks) {
    const auto after = std::upper_bound(entries.begin(), entries.end(), ticks,
                                        [](LONG time, const auto& entry) { return time < entry.ticks; });
    return std::max<LONG>(0, static_cast<LONG>(after - entries.begin()) - 1);
}

template <class I>
class TPart : public CUnknown, public I {
public:
    TPart() : CUnknown(nullptr) {}
    DECLARE_IUNKNOWN

protected:
    HRESULT NonDelegatingQueryInterface(const GUID& wanted, void** object) override {
        if (wanted == I::iid) return GetInterface<I>(this, object);
        return CUnknown::NonDelegatingQueryInterface(wanted, object);
    }
};

class TempoMap final : public TPart<IMfxTempoMap> {
public:
    explicit TempoMap(std::vector<TempoChange> changes) : m_changes(std::move(changes)) {}

    double ToSeconds(double ticks) const {
        double seconds = 0;
        for (size_t i = 0; i < m_changes.size(); ++i) {
            const bool last = i + 1 == m_changes.size() || ticks <= m_changes[i + 1].ticks;
            const double end = last ? ticks : m_changes[i + 1].ticks;
            seconds += (end - m_changes[i].ticks) * SecondsPerTick(i);
            if (last) break;
        }
        return seconds;
    }
    double ToTicks(double seconds) const {
        size_t i = 0;
        while (i + 1 < m_changes.size() && ToSeconds(m_changes[i + 1].ticks) <= seconds)
            ++i;
        return m_changes[i].ticks + (seconds - ToSeconds(m_changes[i].ticks)) / SecondsPerTick(i);
    }

    LONG TicksToMs(LONG ticks) override { return static_cast<LONG>(std::lround(ToSeconds(ticks) * 1000)); }
    LONG MsToTicks(LONG ms) override { return static_cast<LONG>(std::lround(ToTicks(ms / 1000.0))); }
    LONG GetCount() override { return static_cast<LONG>(m_changes.size()); }
    LONG GetIndexAt(LONG ticks) override { return FindIndex(m_changes, ticks); }
    LONG GetTicks(LONG index) override { return m_changes.at(index).ticks; }
    LONG GetTempo(LONG index) override { return m_changes.at(index).tempo; }

private:
    double SecondsPerTick(size_t i) const { return 6000.0 / m_changes[i].tempo / ticksPerQuarter; }
    const std::vector<TempoChange> m_changes;
};

class MeterMap final : public TPart<IMfxMeterMap> {
public:
    explicit MeterMap(std::vector<MeterChange> changes) : m_changes(std::move(changes)) {}

    HRESULT TicksToMeasure(LONG ticks, MfxMeasureTime* time) override {
        if (!time) return E_POINTER;
        // Meters change at bars.
        LONG measure = 1;
        const LONG index = FindIndex(m_changes, ticks);
        for (LONG i = 0; i < index; ++i)
            measure += (m_changes[i + 1].ticks - m_changes[i].ticks) / GetBarTicks(i);
        const LONG rest = ticks - m_changes[index].ticks;
        const LONG inBar = rest % GetBarTicks(index);
        time->measure = measure + rest / GetBarTicks(index);
        time->beat = static_cast<int16_t>(1 + inBar / GetBeatTicks(index));
        time->tick = static_cast<int16_t>(inBar % GetBeatTicks(index));
        return S_OK;
    }
    LONG GetCount() override { return static_cast<LONG>(m_changes.size()); }
    LONG GetIndexAt(LONG ticks) override { return FindIndex(m_changes, ticks); }
    LONG GetTicks(LONG index) override { return m_changes.at(index).ticks; }
    HRESULT GetMeter(LONG index, MfxMeter* meter) override {
        return *meter = m_changes.at(index).meter, S_OK;
    }

private:
    LONG GetBeatTicks(LONG i) const {
        return (4 * ticksPerQuarter) >> m_changes[i].meter.denominatorExponent;
    }
    LONG GetBarTicks(LONG i) const { return GetBeatTicks(i) * m_changes[i].meter.numerator; }
    const std::vector<MeterChange> m_changes;
};

class TimeConverter final : public TPart<IMfxTimeConverter> {
public:
    TimeConverter(int rateHz, ComPtr<TempoMap> tempo, ComPtr<MeterMap> meter)
        : m_rateHz(rateHz), m_tempo(std::move(tempo)), m_meter(std::move(meter)) {}

    HRESULT Convert(const MfxTime* source, MfxTime* target) override {
        if (!source || !target) return E_POINTER;
        double seconds;
        switch (source->format) {
        case MFX_SECONDS:
            seconds = source->seconds;
            break;
        case MFX_SAMPLES:
            seconds = static_cast<double>(source->samples) / m_rateHz;
            break;
        case MFX_TICKS:
            seconds = m_tempo->ToSeconds(source->ticks);
            break;
        default:
            return E_INVALIDARG;
        }
        const auto toTicks = [&] { return static_cast<LONG>(std::lround(m_tempo->ToTicks(seconds))); };
        switch (target->format) {
        case MFX_SECONDS:
            target->seconds = seconds;
            return S_OK;
        case MFX_SAMPLES:
            target->samples = std::llround(seconds * m_rateHz);
            return S_OK;
        case MFX_TICKS:
            target->ticks = toTicks();
            return S_OK;
        case MFX_MEASURE_BEAT_TICK:
            return m_meter->TicksToMeasure(toTicks(), &target->measure);
        case MFX_FRAME_TIME:
            target->frame = {1, 0, static_cast<LONG>(seconds * 25)};
            return S_OK;
        }
        return E_INVALIDARG;
    }

private:
    const int m_rateHz;
    const ComPtr<TempoMap> m_tempo;
    const ComPtr<MeterMap> m_meter;
};

} // namespace

class MfxContext::Callback final : public TPart<IMfxInputCallback> {
public:
    HRESULT OnEvent(IMfxInputPort*, const MfxEvent* event) override {
        std::lock_guard guard(m_lock);
        m_events.push_back(*event);
        return S_OK;
    }
    std::vector<MfxEvent> TakeEvents() {
        std::lock_guard guard(m_lock);
        return std::exchange(m_events, {});
    }

private:
    std::mutex m_lock;
    std::vector<MfxEvent> m_events;
};

MfxContext::MfxContext(MfxSetup setup)
    : CUnknown(nullptr), m_setup(std::move(setup)), m_callback(MakeComponent<Callback>()) {
    const auto tempo = MakeComponent<TempoMap>(m_setup.tempos);
    const auto meter = MakeComponent<MeterMap>(m_setup.meters);
    m_tempoMap = ComPtr<IMfxTempoMap>(tempo.Get());
    m_meterMap = ComPtr<IMfxMeterMap>(meter.Get());
    m_converter = ComPtr<IMfxTimeConverter>(MakeComponent<TimeConverter>(m_setup.rateHz, tempo, meter).Get());
}

std::vector<MfxEvent> MfxContext::TakeEvents() { return m_callback->TakeEvents(); }

HRESULT MfxContext::NonDelegatingQueryInterface(const GUID& wanted, void** object) {
    if (wanted == IMfxInputCallback::iid && m_setup.offerCallback)
        return GetInterface<IMfxInputCallback>(m_callback.Get(), object);
    if (wanted == IMfxTempoMap::iid && m_setup.offerTempoMap) return GetInterface(m_tempoMap.Get(), object);
    if (wanted == IMfxMeterMap::iid && m_setup.offerMeterMap) return GetInterface(m_meterMap.Get(), object);
    if (wanted == IMfxTimeConverter::iid && m_setup.offerTimeConverter)
        return GetInterface(m_converter.Get(), object);
    return CUnknown::NonDelegatingQueryInterface(wanted, object);
}

} // namespace Host
