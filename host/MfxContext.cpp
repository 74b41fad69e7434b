/*
 * Answers a plug-in's queries for host services: musical time conversion and a sink for input
 * events. The constructor builds a tempo map, a meter map and a converter that uses both, and the
 * interface query hands them out according to flags in the setup. Conversions pass through
 * seconds: the tempo map links seconds to ticks, and the meter map splits ticks into measures and
 * beats. Both maps need at least one entry, sorted by ticks, before a time can be converted.
 * Events travel the other way, gathered by the callback until the owner takes them.
 */
#include "host/MfxContext.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace Host {

namespace {

constexpr LONG ticksPerQuarter = 960;

// Returns the index of the tempo or meter that applies at the given time.
template <class ENTRIES>
LONG FindIndexAt(const ENTRIES& entries, LONG ticks) {
    // Finds the first entry later than `ticks`, so the one before it applies. With entries at 0
    // and 3840, tick 3839 gives 0 and tick 3840 gives 1. A time before the first entry also gives
    // 0.
    const auto after = std::upper_bound(entries.begin(), entries.end(), ticks,
                                        [](LONG time, const auto& entry) { return time < entry.ticks; });
    return std::max<LONG>(0, static_cast<LONG>(after - entries.begin()) - 1);
}

template <class I>
class TSingleInterface : public CUnknown, public I {
public:
    TSingleInterface() : CUnknown(nullptr) {}
    DECLARE_IUNKNOWN

protected:
    HRESULT NonDelegatingQueryInterface(const GUID& wanted, void** object) override {
        if (wanted == I::iid) return GetInterface<I>(this, object);
        return CUnknown::NonDelegatingQueryInterface(wanted, object);
    }
};

class TempoMap final : public TSingleInterface<IMfxTempoMap> {
public:
    explicit TempoMap(std::vector<TempoChange> changes) : changes_(std::move(changes)) {}

    // Adds up the full stretches before `ticks`, then the rest at the tempo reached. Zero seconds
    // lies at the first entry. With tempo 12000 from tick 0 and 6000 from 1920, tick 2880 gives
    // 1.0 + 1.0 = 2 seconds.
    double ToSeconds(double ticks) const {
        double seconds = 0;
        size_t i = 0;
        for (; i + 1 < changes_.size() && changes_[i + 1].ticks < ticks; ++i)
            seconds += (changes_[i + 1].ticks - changes_[i].ticks) * SecondsPerTick(i);
        return seconds + (ticks - changes_[i].ticks) * SecondsPerTick(i);
    }
    // Inverts ToSeconds by finding the last change that starts at or before `seconds`. With the
    // same two tempos, 1.5 seconds is 0.5 past the change at 1920, giving 1920 + 480 = 2400 ticks.
    double ToTicks(double seconds) const {
        size_t i = 0;
        while (i + 1 < changes_.size() && ToSeconds(changes_[i + 1].ticks) <= seconds)
            ++i;
        return changes_[i].ticks + (seconds - ToSeconds(changes_[i].ticks)) / SecondsPerTick(i);
    }

    // Rounding to whole milliseconds loses detail: at tempo 12000 a tick lasts about 0.52 ms, so
    // tick 1 becomes 1 ms, which converts back to tick 2.
    LONG TicksToMs(LONG ticks) override { return static_cast<LONG>(std::lround(ToSeconds(ticks) * 1000)); }
    LONG MsToTicks(LONG ms) override { return static_cast<LONG>(std::lround(ToTicks(ms / 1000.0))); }
    LONG GetCount() override { return static_cast<LONG>(changes_.size()); }
    LONG GetIndexAt(LONG ticks) override { return FindIndexAt(changes_, ticks); }
    LONG GetTicks(LONG index) override { return changes_.at(index).ticks; }
    LONG GetTempo(LONG index) override { return changes_.at(index).tempo; }

private:
    // The tempo must not be zero, as it is a divisor. A tempo of 12000 gives half a second per
    // quarter, or 0.5 / 960 per tick.
    double SecondsPerTick(size_t i) const {
        constexpr double secondsPerMinute = 60;
        return secondsPerMinute * 100 / changes_[i].tempo / ticksPerQuarter; // tempo: beats per minute * 100
    }
    const std::vector<TempoChange> changes_;
};

class MeterMap final : public TSingleInterface<IMfxMeterMap> {
public:
    explicit MeterMap(std::vector<MeterChange> changes) : changes_(std::move(changes)) {}

    // Counts the measures of earlier meters, then divides the remainder. With 4/4 from tick 0 and
    // 6/8 from 7680, tick 11100 lies 3420 into the second meter, whose first measure is 3. Its
    // measures last 2880 ticks and its beats 480, so the result is measure 4, beat 2, tick 60.
    HRESULT TicksToMeasure(LONG ticks, MfxMeasureTime* time) override {
        if (!time) return E_POINTER;
        LONG firstMeasure = 1; // where the meter that applies at `ticks` begins
        const LONG index = FindIndexAt(changes_, ticks);
        for (LONG i = 0; i < index; ++i) // each meter lasts for whole measures
            firstMeasure += (changes_[i + 1].ticks - changes_[i].ticks) / GetMeasureTicks(i);
        const LONG ticksInMeter = ticks - changes_[index].ticks;
        const LONG ticksInMeasure = ticksInMeter % GetMeasureTicks(index);
        // Measures and beats count from 1, ticks from 0.
        time->measure = firstMeasure + ticksInMeter / GetMeasureTicks(index);
        time->beat = static_cast<int16_t>(1 + ticksInMeasure / GetBeatTicks(index));
        time->tick = static_cast<int16_t>(ticksInMeasure % GetBeatTicks(index));
        return S_OK;
    }
    LONG GetCount() override { return static_cast<LONG>(changes_.size()); }
    LONG GetIndexAt(LONG ticks) override { return FindIndexAt(changes_, ticks); }
    LONG GetTicks(LONG index) override { return changes_.at(index).ticks; }
    HRESULT GetMeter(LONG index, MfxMeter* meter) override { return *meter = changes_.at(index).meter, S_OK; }

private:
    // The shift divides a whole note of 3840 ticks by a power of two: exponent 2 gives 960,
    // exponent 3 gives 480.
    LONG GetBeatTicks(LONG i) const { return (4 * ticksPerQuarter) >> changes_[i].meter.denominatorExponent; }
    LONG GetMeasureTicks(LONG i) const { return GetBeatTicks(i) * changes_[i].meter.numerator; }
    const std::vector<MeterChange> changes_;
};

class TimeConverter final : public TSingleInterface<IMfxTimeConverter> {
public:
    TimeConverter(int rateHz, ComPtr<TempoMap> tempo, ComPtr<MeterMap> meter)
        : rateHz_(rateHz), tempo_(std::move(tempo)), meter_(std::move(meter)) {}

    // The caller chooses the result by setting `target->format` beforehand. Samples, ticks and
    // seconds are accepted as source; a measure or frame time is only available as target.
    HRESULT Convert(const MfxTime* source, MfxTime* target) override {
        if (!source || !target) return E_POINTER;
        double seconds;
        switch (source->format) {
        case MFX_SECONDS:
            seconds = source->seconds;
            break;
        case MFX_SAMPLES:
            seconds = static_cast<double>(source->samples) / rateHz_;
            break;
        case MFX_TICKS:
            seconds = tempo_->ToSeconds(source->ticks);
            break;
        default:
            return E_INVALIDARG;
        }
        // Rounds to the nearest tick because the trip through seconds can land just below a whole
        // one, which truncation would turn into the previous tick.
        const auto toTicks = [&] { return static_cast<LONG>(std::lround(tempo_->ToTicks(seconds))); };
        switch (target->format) {
        case MFX_SECONDS:
            target->seconds = seconds;
            return S_OK;
        case MFX_SAMPLES:
            target->samples = std::llround(seconds * rateHz_);
            return S_OK;
        case MFX_TICKS:
            target->ticks = toTicks();
            return S_OK;
        case MFX_MEASURE_BEAT_TICK:
            return meter_->TicksToMeasure(toTicks(), &target->measure);
        case MFX_FRAME_TIME: {
            constexpr int16_t at25Frames = 1;
            // The cast drops the fraction, so 1.5 seconds, or 37.5 frames, gives offset 37.
            target->frame = {.rate = at25Frames, .padding = 0, .offset = static_cast<LONG>(seconds * 25)};
            return S_OK;
        }
        }
        return E_INVALIDARG;
    }

private:
    const int rateHz_;
    const ComPtr<TempoMap> tempo_;
    const ComPtr<MeterMap> meter_;
};

} // namespace

// Copies each incoming event under a lock, so the caller's event need not outlive the call and
// events can arrive while another thread takes them.
class MfxContext::Callback final : public TSingleInterface<IMfxInputCallback> {
public:
    HRESULT OnEvent(IMfxInputPort*, const MfxEvent* event) override {
        std::lock_guard guard(lock_);
        events_.push_back(*event);
        return S_OK;
    }
    std::vector<MfxEvent> TakeEvents() {
        std::lock_guard guard(lock_);
        // Returns the gathered events and leaves an empty list in one locked step, so no event is
        // lost or returned twice.
        return std::exchange(events_, {});
    }

private:
    std::mutex lock_;
    std::vector<MfxEvent> events_;
};

MfxContext::MfxContext(MfxSetup setup)
    : CUnknown(nullptr), setup_(std::move(setup)), callback_(MakeComponent<Callback>()) {
    // Kept as concrete types here because the converter calls ToSeconds and ToTicks, which are not
    // part of IMfxTempoMap. All helpers are built whatever the flags say, so the converter works
    // even when the maps themselves are not offered.
    const auto tempo = MakeComponent<TempoMap>(setup_.tempos);
    const auto meter = MakeComponent<MeterMap>(setup_.meters);
    tempoMap_ = ComPtr<IMfxTempoMap>(tempo.Get());
    meterMap_ = ComPtr<IMfxMeterMap>(meter.Get());
    converter_ = ComPtr<IMfxTimeConverter>(MakeComponent<TimeConverter>(setup_.rateHz, tempo, meter).Get());
}

std::vector<MfxEvent> MfxContext::TakeEvents() { return callback_->TakeEvents(); }

// A service whose flag is off falls through to the base class, just like an unknown id, which lets
// a setup imitate a host without it.
HRESULT MfxContext::NonDelegatingQueryInterface(const GUID& wanted, void** object) {
    if (wanted == IMfxInputCallback::iid && setup_.offerCallback)
        return GetInterface<IMfxInputCallback>(callback_.Get(), object);
    if (wanted == IMfxTempoMap::iid && setup_.offerTempoMap) return GetInterface(tempoMap_.Get(), object);
    if (wanted == IMfxMeterMap::iid && setup_.offerMeterMap) return GetInterface(meterMap_.Get(), object);
    if (wanted == IMfxTimeConverter::iid && setup_.offerTimeConverter)
        return GetInterface(converter_.Get(), object);
    return CUnknown::NonDelegatingQueryInterface(wanted, object);
}

} // namespace Host
