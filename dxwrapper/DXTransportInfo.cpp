#include "dxwrapper/DXTransportInfo.h"

namespace Ardel::Audio::DX {

namespace {

constexpr double TicksPerQuarter = 960;
constexpr int MaxExponent = 30;

} // namespace

double CDXTransportInfo::GetTempo() const {
    const ComPtr<IMfxTempoMap> map = dxi_.GetTimeConverter().tempoMap;
    if (!map) return 0;
    const LONG index = map->GetIndexAt(GetTicks());
    return index >= 0 && index < map->GetCount() ? map->GetTempo(index) * 0.01 : 0;
}

std::optional<MfxMeter> CDXTransportInfo::GetMeter() const {
    const ComPtr<IMfxMeterMap> map = dxi_.GetTimeConverter().meterMap;
    if (!map) return {};
    const LONG index = map->GetIndexAt(GetTicks());
    MfxMeter meter = {};
    if (index < 0 || index >= map->GetCount() || FAILED(map->GetMeter(index, &meter))) return {};
    if (meter.denominatorExponent < 0 || meter.denominatorExponent > MaxExponent) return {};
    return meter;
}

int CDXTransportInfo::GetTimeSignatureNumerator() const {
    const auto meter = GetMeter();
    return meter ? meter->numerator : 0;
}

int CDXTransportInfo::GetTimeSignatureDenominator() const {
    const auto meter = GetMeter();
    return meter ? 1 << meter->denominatorExponent : 0;
}

std::optional<MfxTime> CDXTransportInfo::GetPositionAs(MFX_TIME_FORMAT format) const {
    MfxTime time = {.format = format, .samples = 0};
    if (!dxi_.GetTimeConverter().Convert({.format = MFX_SAMPLES, .samples = dxi_.GetSongPosition()}, time))
        return {};
    return time;
}

double CDXTransportInfo::GetSecondsPosition() const {
    if (const auto time = GetPositionAs(MFX_SECONDS)) return time->seconds;
    if (const ComPtr<IMfxTempoMap> map = dxi_.GetTimeConverter().tempoMap)
        return map->TicksToMs(GetTicks()) * 0.001;
    const DWORD rate = processor_.GetInputFormat().nSamplesPerSec;
    return rate != 0 ? static_cast<double>(dxi_.GetSongPosition()) / rate : 0;
}

double CDXTransportInfo::GetQuarterNotePosition() const { return GetTicks() / TicksPerQuarter; }

std::optional<MfxMeasureTime> CDXTransportInfo::GetMeasureTime() const {
    if (const auto time = GetPositionAs(MFX_MEASURE_BEAT_TICK)) return time->measure;
    const ComPtr<IMfxMeterMap> map = dxi_.GetTimeConverter().meterMap;
    MfxMeasureTime position = {};
    if (!map || FAILED(map->TicksToMeasure(GetTicks(), &position))) return {};
    return position;
}

double CDXTransportInfo::GetBarStart() const {
    const auto position = GetMeasureTime();
    if (!position) return 0;
    // The length of a beat depends on the time signature: in 6/8, it is an eighth note. The first beat is 1.
    const int denominator = GetTimeSignatureDenominator();
    const double beatTicks = denominator > 0 ? 4 * TicksPerQuarter / denominator : TicksPerQuarter;
    const double ticksSinceBarStart = beatTicks * (position->beat - 1) + position->tick;
    return GetQuarterNotePosition() - ticksSinceBarStart / TicksPerQuarter;
}

int CDXTransportInfo::GetFrameTimeFormat() const {
    const auto time = GetPositionAs(MFX_FRAME_TIME);
    return time && time->frame.rate >= 0 && time->frame.rate <= 5 ? time->frame.rate + 1 : 0;
}

double CDXTransportInfo::GetFrameTimeOffset() const {
    const auto time = GetPositionAs(MFX_FRAME_TIME);
    return time ? time->frame.offset : 0;
}

} // namespace Ardel::Audio::DX
