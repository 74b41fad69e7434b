#include "dxwrapper/HostTime.h"

namespace Ardel::Audio::DX {

bool CHostTime::Convert(const MfxTime& source, MfxTime& target) const {
    return converter && SUCCEEDED(converter->Convert(&source, &target));
}

std::optional<int64_t> CHostTime::FindPosition(LONG ticks) const {
    MfxTime samples = {.format = MFX_SAMPLES, .samples = 0};
    if (Convert({.format = MFX_TICKS, .ticks = ticks}, samples)) return samples.samples;
    if (!tempoMap) return {};
    return int64_t{tempoMap->TicksToMs(ticks)} * sampleRateHz / 1000;
}

LONG CHostTime::SamplesToTicks(int64_t samples) const {
    MfxTime ticks = {.format = MFX_TICKS, .ticks = 0};
    if (Convert({.format = MFX_SAMPLES, .samples = samples}, ticks)) return ticks.ticks;
    return tempoMap && sampleRateHz != 0
               ? tempoMap->MsToTicks(static_cast<LONG>(samples * 1000 / sampleRateHz))
               : 0;
}

} // namespace Ardel::Audio::DX
