#include "dxwrapper/HostTime.h"

#include "host/MfxContext.h"

#include <gtest/gtest.h>

namespace Ardel::Audio::DX {

// Some hosts offer only the tempo map. The result must be the same, even an hour after the beginning.
TEST(HostTime, IsTheSameWithATempoMapAlone) {
    const auto context = MakeComponent<Host::MfxContext>(Host::MfxSetup{});
    const CHostTime complete{.tempoMap = ComPtr<IMfxTempoMap>::From(context.Get()),
                             .meterMap = {},
                             .converter = ComPtr<IMfxTimeConverter>::From(context.Get()),
                             .sampleRateHz = 48000};
    CHostTime mapOnly = complete;
    mapOnly.converter = {};
    for (const LONG seconds : {0, 1, 100, 3600}) {
        const LONG ticks = seconds * 1920;
        for (const CHostTime& time : {complete, mapOnly}) {
            EXPECT_EQ(time.TicksToSamples(ticks), int64_t{seconds} * 48000);
            EXPECT_EQ(time.SamplesToTicks(int64_t{seconds} * 48000), ticks);
        }
    }
}

} // namespace Ardel::Audio::DX
