#pragma once

#include "platform/com/ComPtr.h"
#include "platform/streaming/Mfx.h"

#include <optional>

namespace Ardel::Audio::DX {

// Converts between the host's musical time and samples. This calls the host, so it should happen without a
// lock: code that needs a lock to read a CHostTime copies it, and uses the copy after unlocking. An exception
// is CDXTransportInfo: the effect uses it during processing, when the filter's lock is held.
struct CHostTime {
    // Null if the host doesn't offer them.
    ComPtr<IMfxTempoMap> tempoMap;
    ComPtr<IMfxMeterMap> meterMap;
    ComPtr<IMfxTimeConverter> converter;
    int64_t sampleRateHz = 0;

    // Returns nothing if the host provides no musical time, or if its conversion fails.
    std::optional<int64_t> FindPosition(LONG ticks) const;
    // If there is no musical time, or if the conversion fails, these functions return 0.
    int64_t TicksToSamples(LONG ticks) const { return FindPosition(ticks).value_or(0); }
    LONG SamplesToTicks(int64_t samples) const;
    // Converts to the format that is set in `target`. Returns false if the host can't do this.
    bool Convert(const MfxTime& source, MfxTime& target) const;
};

} // namespace Ardel::Audio::DX
