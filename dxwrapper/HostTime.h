#pragma once

#include "platform/com/ComPtr.h"
#include "platform/streaming/Mfx.h"

namespace Ardel::Audio::DX {

// The host's musical time. Its answers come from the host's own code: they are asked for
// without a lock, on a copy.
struct CHostTime {
    // Null where the host does not offer them.
    ComPtr<IMfxTempoMap> tempoMap;
    ComPtr<IMfxMeterMap> meterMap;
    ComPtr<IMfxTimeConverter> converter;
    int64_t rateHz = 0; // of the stream

    bool IsKnown() const { return converter || tempoMap; }
    // 0 where it is not known.
    int64_t TicksToSamples(LONG ticks) const;
    LONG SamplesToTicks(int64_t samples) const;
    // Answers false without a converter too.
    bool Convert(const MfxTime& source, MfxTime& target) const;
};

} // namespace Ardel::Audio::DX
