/*
 * Checks the parts of a swept delay: the circular buffer, the oscillator with its table of 4096
 * steps per cycle, and the sweep that combines them. Many of the positions used lie where an index
 * passes the end and starts again. The last test expects the sweep with AVX2 to give exactly the
 * same samples as the one without it.
 */
#include "dsp/algorithm/LFO.h"
#include "dsp/algorithm/FastInstructions.h"
#include "dsp/algorithm/SweptDelay.h"

#include <gtest/gtest.h>

#include <random>

namespace Ardel::Audio::DSP::Algorithm {

TEST(CircularAudioBuffer, RoundsItsSizeUpAndOnlyGrows) {
    for (const auto& [requested, size] :
         {std::pair{0u, 0}, {1u, 2}, {2u, 2}, {3u, 4}, {4096u, 4096}, {4097u, 8192}})
        EXPECT_EQ(CCircularAudioBuffer(requested).size, size) << requested;
    CCircularAudioBuffer buffer(8);
    const float samples[] = {1, 2, 3};
    buffer.Write(samples, 3);
    // Here false means that the buffer was large enough and kept its samples. Below, for a size it
    // can't have, false means that it is now empty.
    EXPECT_FALSE(buffer.Resize(8));
    EXPECT_EQ(buffer.data[1], 2);
    EXPECT_TRUE(buffer.Resize(9));
    EXPECT_EQ(buffer.mask, 15);
    EXPECT_FALSE(buffer.Resize(0xFFFFFFFF)); // too large
    EXPECT_FALSE(buffer.HasData());
    EXPECT_EQ(buffer.mask, 0);
    EXPECT_TRUE(buffer.Resize(9));
}

TEST(CircularAudioBuffer, ContinuesAtTheBeginningWhenItsEndIsReached) {
    CCircularAudioBuffer buffer(4);
    const float samples[] = {1, 2, 3, 4};
    buffer.Write(samples, 3);
    buffer.Write(samples, 3);
    EXPECT_EQ(buffer.writeIndex, 2);
    // The fifth element repeats the first, so that reading one sample past the end continues the
    // circle.
    EXPECT_EQ(std::vector<float>(buffer.data.get(), buffer.data.get() + 5),
              (std::vector<float>{2, 3, 3, 1, 2}));
    buffer.Skip(3);
    EXPECT_EQ(buffer.writeIndex, 1);
    EXPECT_EQ(std::vector<float>(buffer.data.get(), buffer.data.get() + 5),
              (std::vector<float>{0, 3, 0, 0, 0}));
    buffer.Skip(4);
    EXPECT_EQ(buffer.writeIndex, 1);
    buffer.Write(samples, 4);
    // Longer than the buffer: the index returns to 0 instead of moving to (1 + 5) & 3 = 2.
    buffer.Skip(5);
    EXPECT_EQ(buffer.writeIndex, 0);
    EXPECT_EQ(std::vector<float>(buffer.data.get(), buffer.data.get() + 5), std::vector<float>(5));
}

TEST(LFO, InterpolatesBetweenTheValuesOfItsTable) {
    CLFO lfo;
    lfo.waveform = &CLFO::GetTriangle();
    for (const auto& [index, value] : {std::pair{0u, 0.0f}, {1024u, 1.0f}, {2048u, 0.0f}, {3072u, -1.0f}})
        EXPECT_EQ(lfo.waveform->data[index], value);
    lfo.increment = 0.5;
    lfo.phase = 4095.5;
    // Halfway between -1/1024 at index 4095 and 0, where the next cycle begins.
    EXPECT_EQ(lfo.Tick(), -0.5f / 1024);
    EXPECT_EQ(lfo.Tick(), 0);
    lfo.Wrap();
    EXPECT_EQ(lfo.phase, 0.5);
    lfo.Advance(10000);
    EXPECT_EQ(lfo.phase, 5000.5 - 4096);

    lfo.waveform = &CLFO::GetSine();
    lfo.SetRateAndPhase({1, -0.25f}, 4096);
    EXPECT_EQ(lfo.increment, 1);
    lfo.ResetPhase();
    EXPECT_NEAR(lfo.Tick(), -1, 1e-6);
    // A sample rate of 0 is ignored, so the offset stays at -0.25 * 4096.
    lfo.SetRateAndPhase({7, 0.5f}, 0);
    EXPECT_EQ(lfo.offset, -1024);
}

TEST(LFO, ConvertsPositiveAndNegativePositions) {
    // Floats of this size are 128 apart, so the fraction has to be taken while the position is
    // still a double.
    constexpr double cycles = 4096.0 * 400000;
    const struct {
        double position;
        int32_t index;
        float fraction;
    } cases[] = {
        {0, 0, 0}, {3.25, 3, 0.25f}, {-0.25, 4095, 0.75f}, {cycles + 7, 7, 0}, {7.5 - cycles, 7, 0.5f}};
    for (const auto& [position, index, fraction] : cases) {
        EXPECT_EQ(CLFO::GetIndex(CLFO::ToCyclePosition(position)), index) << position;
        EXPECT_EQ(CLFO::GetFraction(CLFO::ToCyclePosition(position)), fraction) << position;
    }
}

TEST(SweptDelay, SoundsTheSameOnEveryProcessor) {
    if (!HasAVX2) GTEST_SKIP();
    std::mt19937 random(1);
    std::uniform_real_distribution<float> any(0, 1);
    CCircularAudioBuffer line(4096);
    for (int32_t i = 0; i < line.size; ++i)
        line.data[static_cast<size_t>(i)] = any(random);
    // The samples were stored without Write, so the extra element at the end has to be updated
    // here.
    line.CopyFirstSampleToEnd();
    for (int32_t count = 1; count <= CSweep::MaxFrames; ++count) {
        CSweep sweep;
        float plain[CSweep::MaxFrames], fast[CSweep::MaxFrames];
        for (int32_t i = 0; i < count; ++i) {
            sweep.lfoPosition[i] = CLFO::ToCyclePosition(any(random) * 20000 - 8000);
            sweep.depth[i] = any(random);
            // Up to 5000 frames, more than the line holds, so both versions must also agree on
            // positions that wrap around.
            sweep.delayFrames[i] = any(random) * 5000;
            sweep.gain[i] = any(random);
            sweep.dryGain[i] = any(random);
            sweep.wetGain[i] = any(random);
            plain[i] = fast[i] = any(random);
        }
        line.writeIndex = static_cast<int32_t>(any(random) * 4095);
        SweepWithoutAVX2(sweep, CLFO::GetSine(), line, plain, count);
        SweepWithAVX2(sweep, CLFO::GetSine(), line, fast, count);
        for (int32_t i = 0; i < count; ++i)
            ASSERT_EQ(plain[i], fast[i]) << i << " of " << count;
    }
}

} // namespace Ardel::Audio::DSP::Algorithm
