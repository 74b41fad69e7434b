/*
 * Compares the curves computed from filter coefficients with values worked out by hand, and then
 * stores and reads them. The first test goes from single sections to a cascade, which multiplies
 * the gains of its sections. The others write a cascade to a CMemDataObject and read it back, in
 * the last test with a wrong number of sections.
 */
#include "dsp/algorithm/FrequencyResponse.h"
#include "foundation/serialization/MemDataObject.h"
#include "foundation/serialization/RuntimeObject.h"
#include "tests/foundation/serialization/Streams.h"

#include <gtest/gtest.h>

#include <cmath>

namespace Ardel::Audio::DSP::Algorithm {

using Math::IFunction;

TEST(FrequencyResponse, FollowsTheCoefficients) {
    CBiquadGain gain;
    EXPECT_EQ(gain.Evaluate(1e9), 1);
    gain.invSampleRate = 1.0 / 48000;
    // Half the sample rate is the last frequency with a gain; above it the result is 0.
    EXPECT_EQ(gain.Evaluate(24000), 1);
    EXPECT_EQ(gain.Evaluate(24001), 0);
    // The denominator is 1 - a1 / z: 0.5 at 0 Hz, 1 + 0.5i at a quarter of the sample rate and 1.5
    // at half of it.
    gain.a1 = 0.5;
    EXPECT_NEAR(gain.Evaluate(0), 2, 1e-12);
    EXPECT_NEAR(gain.Evaluate(12000), 1 / std::sqrt(1.25), 1e-12);
    EXPECT_NEAR(gain.Evaluate(24000), 1 / 1.5, 1e-12);

    CBiquadPhaseShift phase;
    EXPECT_EQ(phase.Evaluate(100), 0);
    phase.invSampleRate = 1.0 / 48000;
    phase.a1 = 0.5;
    EXPECT_NEAR(phase.Evaluate(0), 0, 1e-9);
    // The result counts frames; in radians it would be about -0.000013 here.
    EXPECT_NEAR(phase.Evaluate(0.1), -1, 1e-4);
    EXPECT_EQ(phase.Evaluate(30000), 0);

    CMonoQuadGain odd;
    EXPECT_EQ(odd.Evaluate(100), 0);
    odd.b0 = odd.b1 = 0.5;
    odd.invSampleRate = 1.0 / 48000;
    EXPECT_NEAR(odd.Evaluate(12000), std::sqrt(0.5), 1e-12);
    EXPECT_NEAR(odd.Evaluate(24000), 0, 1e-12);

    CFilterCascadeGainResponse cascade;
    EXPECT_EQ(cascade.Evaluate(0), 1);
    cascade.biquads = {gain, gain};
    EXPECT_NEAR(cascade.Evaluate(0), 4, 1e-12);
    // The odd stage still has its initial coefficients, whose gain of 0 silences the cascade.
    cascade.useOddStage = true;
    EXPECT_EQ(cascade.Evaluate(0), 0);

    const CTodBFunction decibels;
    // 1e20 would be 400 dB, but results are limited to 200 in both directions.
    for (const auto& [x, dB] : {std::pair{0.0, -200.0}, {1.0, 0.0}, {10.0, 20.0}, {1e20, 200.0}})
        EXPECT_EQ(decibels.Evaluate(x), dB);
}

TEST(FrequencyResponse, CanBeStoredAndRead) {
    CFilterCascadeGainResponse cascade;
    cascade.biquads.resize(3);
    cascade.biquads[1].a1 = 0.5;
    cascade.useOddStage = true;
    cascade.oddFilter.b0 = 3;
    Serialization::CMemDataObject stored;
    EXPECT_TRUE(Serialization::WriteTypedObject<IFunction>(stored, "curve", &cascade));
    std::unique_ptr<IFunction> read;
    ASSERT_TRUE(Serialization::ReadRuntimeObject(stored, "curve", read));
    // The three sections give 1 * 2 * 1, and the odd stage multiplies this by 3.
    EXPECT_NEAR(read->Evaluate(0), 6, 1e-12);
    for (const char* id : {CBiquadGain::TypeId, CBiquadPhaseShift::TypeId, CMonoQuadGain::TypeId,
                           CMonoQuadPhaseShift::TypeId, CTodBFunction::TypeId})
        EXPECT_STREQ(Runtime::Create<IFunction>(id)->GetTypeId(), id);
}

// The number of sections is read from files, in which it may be wrong.
TEST(FrequencyResponse, ReadsNoMoreSectionsThanTheFileContains) {
    // Two sections are stored. A larger number must make reading fail, while a negative one counts
    // as none and succeeds.
    for (const int32_t count : {2147483647, 3, -1}) {
        CFilterCascadeGainResponse cascade;
        cascade.biquads.resize(2);
        const Serialization::CWrites sections([count](auto& writer) {
            writer.WriteInt("filterCount", count);
            return writer.WriteObject("filter0", CBiquadGain()) &&
                   writer.WriteObject("filter1", CBiquadGain());
        });
        Serialization::CMemDataObject stored;
        cascade.SerializeTo(stored);
        stored.WriteObject("biquads", sections);
        EXPECT_EQ(cascade.DeSerializeFrom(stored), count < 0) << count;
        EXPECT_EQ(cascade.biquads.size(), count < 0 ? 0u : 2u);
    }
}

} // namespace Ardel::Audio::DSP::Algorithm
