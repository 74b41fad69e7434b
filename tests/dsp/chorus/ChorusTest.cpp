/*
 * Runs the mono and stereo chorus through CFilterRig and compares the output with numbers worked
 * out by hand, with CPlainChorus or with another run of the chorus. An impulse shows when an echo
 * arrives and how loud it is, while numbered samples reveal the delay in a frame. With the default
 * values at 44100 Hz, the delay is 20 ms or 882 frames, and a depth of 50 % moves it between 441
 * and 1323 frames. Tests with curved ramps call GetBlock, replace the ramps it prepared, run the
 * chorus and then commit.
 */
#include "dsp/chorus/StereoChorus.h"
#include "tests/AllocationCount.h"
#include "tests/dsp/FilterRig.h"
#include "tests/dsp/PlainChorus.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>
#include <random>

namespace Ardel::PluginsFilters {

using namespace Audio::DSP;
using std::vector;

namespace {

constexpr float GainAt0dB = 1.0000228f; // the gain table's value for 0 dB, which isn't exactly 1

vector<float> Impulse(size_t frames) {
    vector<float> samples(frames);
    samples[0] = 1;
    return samples;
}

// Each sample contains its position, so that GetDelay can tell from an output sample how old it is.
vector<float> NumberedSamples(size_t frames) {
    vector<float> samples(frames);
    for (size_t i = 0; i < frames; ++i)
        samples[i] = static_cast<float>(i) / 65536;
    return samples;
}

// Correct only if the output is the echo alone, at Dry 0, Wet 100 and Gain 0, and once the delay
// line has filled. In frame 2000, an output of 1556.14 / 65536 * 1.0000228 means a delay of
// 443.86.
double GetDelay(size_t frame, float output) {
    return static_cast<double>(frame) - output * 65536.0 / 1.0000228;
}

vector<float> Music(size_t frames) {
    std::mt19937 random(1);
    vector<float> samples(frames);
    for (size_t i = 0; i < frames; ++i) {
        const double t = static_cast<double>(i) / 44100;
        // The parts add up to at most 0.55. The noise uses the generator's numbers directly: the
        // standard fixes their sequence, but not that of std::uniform_real_distribution.
        samples[i] = static_cast<float>(0.3 * std::sin(2764 * t) + 0.2 * std::sin(6911 * t * (1 + 0.1 * t)) +
                                        0.1 * (random() / 4294967296.0 - 0.5));
    }
    return samples;
}

// Expects these values in these frames, and silence in all others.
void ExpectSounds(const vector<float>& output, size_t channel, size_t channels,
                  std::initializer_list<std::pair<size_t, float>> sounds) {
    for (size_t i = 0; i < output.size() / channels; ++i) {
        float expected = 0;
        for (const auto& [frame, value] : sounds)
            if (frame == i) expected = value;
        ASSERT_NEAR(output[i * channels + channel], expected, 1e-5)
            << "frame " << i << " channel " << channel;
    }
}

} // namespace

TEST(Chorus, DescribesItsParameters) {
    struct {
        const char* name;
        // Positions run from 0 to 1. Rate isn't mapped linearly, as 0.4 of 20 would be at 0.02.
        // Its default is a float, which the double 0.4 wouldn't equal.
        double max, value, position;
        const char* text;
    } const expected[] = {{"Gain", 20, 0, 0.5, "+0.0"},   {"Dry", 100, 100, 1, "100"},
                          {"Wet", 100, 50, 0.5, "50"},    {"Delay", 30, 20, 2.0 / 3, "20.00"},
                          {"Depth", 100, 50, 0.5, "50"},  {"Rate", 20, 0.4f, 0.2380463, "0.40"},
                          {"Spread", 100, 100, 1, "100"}, {"Shape", 1, 0, 0, "Sine"}};
    const CStereoChorus stereo;
    const auto& infos = stereo.GetInputParamsInfo();
    ASSERT_EQ(infos.GetCount(), 8);
    for (int32_t i = 0; i < 8; ++i) {
        const auto& info = infos.Get(i);
        EXPECT_STREQ(info.GetName(), expected[i].name);
        EXPECT_EQ(info.GetMax(), expected[i].max);
        EXPECT_EQ(info.GetDefaultValue(), expected[i].value);
        EXPECT_NEAR(info.GetPositionMapper().ValueToPosition(info.GetDefaultValue()), expected[i].position,
                    1e-6);
        EXPECT_STREQ(info.GetValueToText().ValueToText(info.GetDefaultValue()).GetString(), expected[i].text);
    }
    const CChorus mono;
    EXPECT_STREQ(mono.GetInputParamsInfo().Get(6).GetName(), "Phase");
    EXPECT_EQ(mono.GetInputParamsInfo().Get(6).GetDefaultValue(), 0);
    EXPECT_STREQ(stereo.GetProcessInfo()->GetOutputs().Get(1).GetName(), "Out");
    EXPECT_STREQ(stereo.GetProcessInfo()->GetInputs().Get(1).GetName(), "In");
    EXPECT_STREQ(stereo.GetProcessInfo()->GetName(), "Main");
}

TEST(Chorus, EchoesAnImpulse) {
    CStereoChorus stereo;
    CFilterRig rig(stereo);
    auto output = rig.ProcessInBlocks(Impulse(4096), 512);
    // In frame 441 the left delay is 441.139, so the echo has the weight 1 - 0.139, times 0.5 for
    // Wet; the rest follows one frame later. The right side starts near its longest delay instead.
    ExpectSounds(output, 0, 2, {{0, GainAt0dB}, {441, 0.430312f}, {442, 0.070017f}});
    ExpectSounds(output, 1, 2, {{0, GainAt0dB}, {1321, 0.124576f}, {1322, 0.374459f}});

    CChorus mono;
    CFilterRig monoRig(mono);
    ExpectSounds(monoRig.ProcessInBlocks(Impulse(4096), 512), 0, 1,
                 {{0, GainAt0dB}, {904, 0.145023f}, {905, 0.367501f}});

    stereo.Reset();
    rig.Set(CChorus::Depth, 0);
    // Without depth the delay is exactly 882 frames, so the echo fills a single frame with 0.5 *
    // 1.0000228.
    output = rig.ProcessInBlocks(Impulse(4096), 512);
    for (const size_t channel : {0u, 1u})
        ExpectSounds(output, channel, 2, {{0, GainAt0dB}, {882, 0.5000114f}});

    stereo.Reset();
    rig.Set(CChorus::Delay, 0); // repeats the current sample, not the previous one
    ExpectSounds(rig.ProcessInBlocks(Impulse(4096), 512), 0, 2, {{0, 1.500034f}});

    // The echo of a sound that was played while Wet was 0.
    stereo.Reset();
    // Depth is still 0, so the echo is due in frame 882, which is frame 370 of the second block.
    rig.Set(CChorus::Delay, 20);
    rig.Set(CChorus::Wet, 0);
    rig.Process(Impulse(512));
    rig.Set(CChorus::Wet, 50);
    ExpectSounds(rig.Process(vector<float>(512)), 0, 2, {{882 - 512, 0.5000114f}});
}

TEST(Chorus, SweepsTheSidesInOppositeDirections) {
    CStereoChorus stereo;
    CFilterRig rig(stereo);
    rig.Set(CChorus::Dry, 0);
    rig.Set(CChorus::Wet, 100);
    // A cycle at 0.4 Hz has 110250 frames. At its start the left delay is shortest and the right
    // one longest. After a quarter, near frame 27562, both pass 882, and after half a cycle they
    // have changed places.
    const auto output = rig.ProcessInBlocks(NumberedSamples(55126), 512);
    struct {
        size_t frame;
        double left, right;
    } const expected[] = {{2000, 443.86, 1320.14}, {27562, 881.99, 882.01}, {55125, 1323.0, 441.0}};
    for (const auto& [frame, left, right] : expected) {
        EXPECT_NEAR(GetDelay(frame, output[2 * frame]), left, 0.011) << frame;
        EXPECT_NEAR(GetDelay(frame, output[2 * frame + 1]), right, 0.011) << frame;
    }
}

TEST(Chorus, ReadsItsGainFromATable) {
    CStereoChorus stereo;
    CFilterRig rig(stereo);
    rig.Set(CChorus::Wet, 0);
    // Between two entries the result is slightly above the exact gain, as a straight line between
    // points of an exponential curve lies above it: 3.1623316 instead of 3.1622777. -20 and 20 dB
    // meet an entry exactly.
    const std::pair<double, float> gains[] = {
        {-20, 0.1f}, {-10, 0.3162332f}, {0, GainAt0dB}, {10, 3.1623316f}, {20, 10}};
    for (const auto& [dB, gain] : gains) {
        rig.Set(CChorus::Gain, dB);
        EXPECT_NEAR(rig.Process({1})[0], gain, 1e-5) << dB;
    }
    rig.Set(CChorus::Gain, std::nan("")); // treated as the lowest gain
    EXPECT_NEAR(rig.Process({1})[0], 0.001, 1e-6);
}

TEST(Chorus, FollowsRampsFrameByFrame) {
    CStereoChorus stereo;
    CFilterRig rig(stereo);
    rig.Set(CChorus::Depth, 0);
    rig.Set(CChorus::Dry, 0);
    rig.Set(CChorus::Wet, 100);
    vector<float> output;
    const auto numbered = NumberedSamples(3528);
    for (size_t block = 0; block < 8; ++block) {
        // Block 5 covers frames 2205 to 2645, in which the delay falls from 882 towards 661.5
        // frames, by 0.5 per frame.
        if (block == 5) rig.RampTo(CChorus::Delay, 15);
        const auto first = numbered.begin() + static_cast<ptrdiff_t>(441 * block);
        const auto part = rig.Process({first, first + 441});
        output.insert(output.end(), part.begin(), part.end());
    }
    // Up to frame 882 the delay line hasn't yet returned numbered samples.
    for (size_t frame = 1000; frame < numbered.size(); ++frame) {
        const double expected = frame < 2205   ? 882
                                : frame < 2646 ? 882 - 0.5 * static_cast<double>(frame - 2205)
                                               : 661.5;
        ASSERT_NEAR(GetDelay(frame, output[2 * frame]), expected, 0.01) << frame;
    }

    // As with automation: first a jump to 0 at the beginning of a block, then a ramp from 0.
    rig.Set(CChorus::Wet, 0);
    rig.Set(CChorus::Dry, 100);
    const vector<float> half(441, 0.5f);
    EXPECT_NEAR(rig.Process(half)[0], 0.5f * GainAt0dB, 1e-5);
    // The echo is off, so any sound here would be dry signal: the jump must take effect in the
    // first frame, without smoothing.
    rig.Ramp(CChorus::Dry, 0, 0);
    for (const float x : rig.Process(half))
        ASSERT_EQ(x, 0);
    rig.Set(CChorus::Dry, 100);
    rig.Ramp(CChorus::Dry, 0, 100);
    output = rig.Process(half);
    for (size_t i = 0; i < 441; ++i)
        ASSERT_NEAR(output[2 * i], 0.5000114 * static_cast<double>(i) / 441, 1e-5) << i;
}

TEST(Chorus, SoundsTheSameInBlocksOfAnySize) {
    const auto music = Music(20000);
    CStereoChorus stereo;
    CFilterRig rig(stereo);
    const auto expected = rig.ProcessInBlocks(music, 441);
    for (const size_t frames : {1u, 7u, 64u, 4096u, 20000u}) {
        // Otherwise the run would start with echoes and the oscillator phase of the previous one.
        stereo.Reset();
        const auto output = rig.ProcessInBlocks(music, frames);
        for (size_t i = 0; i < output.size(); ++i)
            ASSERT_NEAR(output[i], expected[i], 1e-6) << "blocks of " << frames << ", sample " << i;
    }
}

// Compares CChorus with CPlainChorus at several sample rates: first constant parameters, then ramps.
TEST(Chorus, SoundsLikeTheSimpleImplementation) {
    const auto music = Music(6000);
    // The second setting moves the delay between 0 and 60 ms, and the third has an average delay
    // of only 2.4 frames at 8000 Hz. With rate 0, the oscillator of the last one stands still.
    const CPlainChorus::CValues settings[] = {{0, 100, 50, 20, 50, 0.4, 0, 0},
                                              {-6, 30, 100, 30, 100, 20, 75, 1},
                                              {12, 0, 80, 0.3, 100, 3, 100, 0},
                                              {0, 100, 100, 5, 10, 0, 25, 1}};
    // At 51199 Hz the plain chorus requests exactly 4096 frames, which fill a buffer of that size;
    // at 51200 Hz it needs 8192.
    for (const double sampleRate : {8000.0, 44100.0, 51199.0, 192000.0})
        for (size_t from = 0; from < std::size(settings); ++from) {
            const auto& first = settings[from];
            const auto& last = settings[(from + 1) % std::size(settings)];
            CChorus chorus;
            CFilterRig rig(chorus, sampleRate);
            for (int32_t i = 0; i < 8; ++i)
                rig.Set(i, first[static_cast<size_t>(i)]);
            CPlainChorus plain(sampleRate);
            plain.Set(first);

            const auto steady = rig.ProcessInBlocks(music, 1000);
            vector<float> expected(music.size());
            // The length of music has to be a multiple of 1000, as each call processes a full
            // block.
            for (size_t at = 0; at < music.size(); at += 1000)
                plain.Process(&music[at], &expected[at], 1000);
            for (size_t i = 0; i < steady.size(); ++i)
                ASSERT_NEAR(steady[i], expected[i], 2e-6)
                    << sampleRate << " setting " << from << " frame " << i;

            CPlainChorus::CValues steps;
            for (size_t i = 0; i < 8; ++i) {
                steps[i] = (last[i] - first[i]) / static_cast<double>(music.size());
                rig.RampTo(static_cast<int32_t>(i), last[i]);
            }
            // Both continue with the audio and phase they kept from the steady part.
            const auto moving = rig.Process(music);
            plain.ProcessRamp(music.data(), expected.data(), static_cast<int>(music.size()), steps, {});
            for (size_t i = 0; i < moving.size(); ++i)
                ASSERT_NEAR(moving[i], expected[i], 1e-4) << sampleRate << " ramp " << from << " frame " << i;
        }
}

TEST(Chorus, FollowsParabolicRampsAndThenTakesTheEndValues) {
    CChorus chorus;
    CFilterRig rig(chorus);
    rig.Set(CChorus::Wet, 0);
    rig.Ramp(CChorus::Dry, 0, 60);
    constexpr int32_t frames = 200;
    vector<float> samples(frames, 1.0f);
    const CFilterProcessData data = rig.GetBlock(samples, frames);
    // Must come after GetBlock, which prepares a linear ramp that is replaced here; data points to
    // rig.changes and so sees the new values. Row 0 holds the change per frame, and row 1 what is
    // added to this change in every frame.
    auto& ramps = rig.changes.GetVariations(InputParams);
    ramps.store.SetCount(2, false);
    for (int32_t i = 0; i < 8; ++i) {
        ramps.At(0).SetValue(i, i == CChorus::Dry ? -0.01 : 0);
        ramps.At(1).SetValue(i, i == CChorus::Dry ? 0.005 : 0);
    }
    chorus.Process(data);
    rig.changes.Commit();
    for (int32_t i = 0; i < frames; ++i)
        ASSERT_NEAR(samples[static_cast<size_t>(i)], GainAt0dB * (-0.0001 * i + 0.00005 * i * (i + 1) / 2),
                    1e-5)
            << i;
    // After 200 frames the curve would arrive at -2 + 100.5 = 98.5, but the next block starts from
    // the requested 60.
    EXPECT_NEAR(rig.Process({1})[0], GainAt0dB * 0.6, 1e-5);
}

// All parameters follow curves at the same time. Only in frame 32, Shape is exactly 1 (a triangle).
TEST(Chorus, FollowsCurvesLikeTheSimpleImplementation) {
    // 1 / 32.0 is exact in binary, so 32 steps add up to exactly 1. Later Shape is above 1, which
    // keeps the triangle.
    const CPlainChorus::CValues first = {0, 100, 50, 20, 50, 5, 25, 0},
                                steps = {0.02, -0.1, 0.1, -0.02, 0.1, 0.05, 0.1, 1 / 32.0},
                                growth = {2e-4, -5e-4, 5e-4, 2e-4, -5e-4, 1e-3, -1e-3, 0};
    const auto music = Music(4000);
    constexpr int32_t frames = 300;
    CChorus chorus;
    CFilterRig rig(chorus);
    CPlainChorus plain(44100);
    plain.Set(first);
    for (int32_t i = 0; i < 8; ++i)
        rig.Set(i, first[static_cast<size_t>(i)]);
    rig.Process(music);
    vector<float> expected(music.size());
    plain.Process(music.data(), expected.data(), static_cast<int>(music.size()));

    // Gain is 0 already. The call is needed because GetBlock passes ramps to the chorus only after
    // one was requested.
    rig.RampTo(CChorus::Gain, 0);
    vector<float> samples(music.begin(), music.begin() + frames);
    const CFilterProcessData data = rig.GetBlock(samples, frames);
    auto& ramps = rig.changes.GetVariations(InputParams);
    ramps.store.SetCount(2, false);
    for (int32_t i = 0; i < 8; ++i) {
        ramps.At(0).SetValue(i, steps[static_cast<size_t>(i)]);
        ramps.At(1).SetValue(i, growth[static_cast<size_t>(i)]);
    }
    chorus.Process(data);
    plain.ProcessRamp(music.data(), expected.data(), frames, steps, growth);
    for (size_t i = 0; i < samples.size(); ++i)
        ASSERT_NEAR(samples[i], expected[i], 2e-5) << i;
}

TEST(Chorus, SwitchesShapeWithoutAJumpOfItsPhase) {
    CChorus chorus;
    CFilterRig rig(chorus);
    rig.Set(CChorus::Dry, 0);
    rig.Set(CChorus::Wet, 100);
    rig.Set(CChorus::Rate, 1);
    const auto numbered = NumberedSamples(6000);
    const auto first = rig.Process({numbered.begin(), numbered.begin() + 5512}); // an eighth of a cycle
    // Each call plays one more frame, so both measurements are taken at about an eighth of a
    // cycle. There a sine is 0.707 and a triangle 0.5, which makes delays of 1193.8 and 1102.5
    // frames.
    auto delayAfter = [&, frame = size_t{5512}](double shape) mutable {
        rig.Set(CChorus::Shape, shape);
        const float output = rig.Process({numbered[frame]})[0];
        return GetDelay(frame++, output);
    };
    EXPECT_NEAR(delayAfter(0.5), 882 * (1 + 0.5 * std::sqrt(0.5)), 0.1); // still a sine
    EXPECT_NEAR(delayAfter(1), 882 * 1.25, 0.2);
}

TEST(Chorus, PlaysItsTailAndThenSilence) {
    CStereoChorus stereo;
    EXPECT_EQ(stereo.GetTailLength(), 0);
    // The tail has to cover the longest delay of 60 ms, which is 2646 frames at 44100 Hz. For
    // 48000 Hz 4096 frames would do, but the 8192 from 96000 Hz remain.
    for (const auto& [rate, tail] : {std::pair{22050, 2048}, {44100, 4096}, {96000, 8192}, {48000, 8192}}) {
        stereo.Initialize(rate, {});
        EXPECT_EQ(stereo.GetTailLength(), tail); // never becomes shorter
    }
    CStereoChorus chorus;
    CFilterRig rig(chorus);
    rig.Process(Impulse(1));
    int blocks = 0;
    // The 9 would be heard if ProcessTail used the block as input, and would stay if it wrote
    // nothing. A tail of 4096 frames makes 8 blocks.
    for (vector<float> samples(1024, 9.0f); chorus.ProcessTail(rig.GetBlock(samples, 512)); ++blocks)
        ASSERT_LT(std::abs(samples[0]), 1);
    EXPECT_EQ(blocks, 8);
    vector<float> samples(1024, 9.0f);
    EXPECT_FALSE(chorus.ProcessTail(rig.GetBlock(samples, 512)));
    EXPECT_EQ(samples, vector<float>(1024));
    CFilterProcessData nothing;
    nothing.framesCount = 512;
    EXPECT_FALSE(chorus.ProcessTail(nothing));
}

// If the chorus skips silence, its oscillator must continue as if it had processed the silence.
TEST(Chorus, OscillatorContinuesWhileSilenceIsSkipped) {
    CChorus played, skipped;
    CFilterRig playedRig(played), skippedRig(skipped);
    vector<float> silence(10000);
    skippedRig.Process({0});
    playedRig.Process({0});
    for (const double rateHz : {0.4, 3.0, 0.1, 20.0}) {
        playedRig.RampTo(CChorus::Rate, rateHz);
        playedRig.Process(silence);
        skippedRig.RampTo(CChorus::Rate, rateHz);
        // The phase has to follow the ramp of the rate even in skipped blocks: from 0.4 to 3 Hz,
        // 10000 frames make about 0.39 cycles, while the end value alone would give 0.68.
        skipped.ProcessTail(skippedRig.GetBlock(silence, 10000)); // skips silence from the second call on
        skippedRig.changes.Commit();
    }
    const auto a = playedRig.Process(Impulse(3000)), b = skippedRig.Process(Impulse(3000));
    for (size_t i = 0; i < a.size(); ++i)
        ASSERT_NEAR(a[i], b[i], 1e-5) << i;
}

TEST(Chorus, SurvivesInvalidValues) {
    constexpr double nan = std::numeric_limits<double>::quiet_NaN(),
                     inf = std::numeric_limits<double>::infinity();
    const auto music = Music(3000);
    CStereoChorus reference;
    CFilterRig referenceRig(reference);
    const auto expected = referenceRig.Process(music);

    CStereoChorus stereo;
    CFilterRig rig(stereo);
    // Gain isn't in this list, as NaN sets it to the lowest gain instead of being ignored.
    for (const int32_t param :
         {CChorus::Rate, CChorus::Phase, CChorus::Delay, CChorus::Depth, CChorus::Shape})
        for (const double bad : {nan, inf, -inf})
            rig.Set(param, bad);
    EXPECT_EQ(rig.Process(music), expected); // the invalid values were ignored
    for (int32_t param = 0; param < 8; ++param)
        for (const double bad : {nan, inf, 1e300, -1e300, -7.0}) {
            // The output of these blocks isn't checked. What counts is that no trace of them, such
            // as a NaN in the oscillator's phase, outlasts the default values and Reset.
            rig.Ramp(param, 1, bad);
            rig.Process(music);
            rig.RampTo(param, bad);
            rig.Process(music);
            rig.Set(param, stereo.GetInputParamsInfo().Get(param).GetDefaultValue());
        }
    stereo.Reset();
    const auto after = rig.Process(music);
    for (size_t i = 0; i < after.size(); ++i)
        ASSERT_NEAR(after[i], expected[i], 1e-6);
}

TEST(Chorus, ChangesParametersEvenWithoutAudio) {
    CChorus chorus;
    CFilterRig rig(chorus);
    rig.Set(CChorus::Wet, 0);
    for (const bool hasStreams : {false, true}) {
        // Both values differ from the one before, so an ignored end value would be noticed.
        const double dry = hasStreams ? 30 : 60;
        rig.RampTo(CChorus::Dry, dry);
        vector<float> samples(10);
        CFilterProcessData data = rig.GetBlock(samples, 10);
        const CEmptyStreams none(0, 10);
        data.inputs = hasStreams ? &none : nullptr;
        chorus.Process(data);
        rig.changes.Commit();
        EXPECT_NEAR(rig.Process({1})[0], GainAt0dB * dry / 100, 1e-5);
    }
}

TEST(Chorus, IgnoresVectorsOfTheWrongLength) {
    CFilterProperties properties;
    properties.LoadDefaults(CStereoChorus());
    // 3 values for 8 parameters are ignored as a whole; the gain of 20 dB would otherwise make the
    // sample 10 times as loud.
    properties.GetParamsValues().SetCount(3);
    properties.GetParamsValues().SetValue(0, 20);
    CStereoChorus stereo;
    CFilterRig rig(stereo);
    stereo.SetParamsValues(properties);
    EXPECT_NEAR(rig.Process({1})[0], GainAt0dB, 1e-5);
}

TEST(Chorus, PlaysTheDrySignalWithoutMemoryForItsDelays) {
    CStereoChorus stereo;
    CFilterRig rig(stereo, 1e18);
    // Index 2 is the left side of frame 1.
    EXPECT_NEAR(rig.Process({0.5f, 1})[2], GainAt0dB, 1e-5);
    CFilterRig usual(stereo); // initialises the filter again, now at a normal sample rate
    ExpectSounds(usual.Process(Impulse(2000)), 0, 2, {{0, GainAt0dB}, {441, 0.430312f}, {442, 0.070017f}});

    CChorus fresh; // never initialized
    vector<float> samples(100, 1.0f);
    CAudioStream stream(samples.data(), 0, 100, 1);
    CAudioStreamToStreams streams(&stream);
    // Before Initialize even the dry signal is silent.
    fresh.Process({&streams, &streams, 100});
    EXPECT_EQ(samples, vector<float>(100));
}

TEST(Chorus, DoesNotAllocateWhilePlaying) {
    CStereoChorus stereo;
    CFilterRig rig(stereo);
    vector<float> samples(1024);
    rig.RampTo(CChorus::Rate, 5);
    rig.ProcessInPlace(samples, 512);
    // The block above may still allocate memory that is then kept. From here on, ramps, tails and
    // jumps of all 8 parameters must do without new memory.
    const long before = GetAllocationCount();
    for (int i = 0; i < 20; ++i) {
        rig.Ramp(i % 8, 0, 1);
        rig.ProcessInPlace(samples, 512);
        stereo.ProcessTail(rig.GetBlock(samples, 512));
        rig.Set(i % 8, 1);
    }
    EXPECT_EQ(GetAllocationCount(), before);
}

TEST(Chorus, CloneContainsTheStoredAudio) {
    CStereoChorus stereo;
    CFilterRig rig(stereo);
    rig.Set(CChorus::Depth, 0);
    rig.Process(Impulse(800));
    const auto clone = stereo.Clone();
    vector<float> samples(200);
    // GetBlock only describes the samples, so the rig of the other chorus can serve the clone too.
    // After 800 frames the echo is due in frame 882 - 800 = 82.
    clone->Process(rig.GetBlock(samples, 100));
    EXPECT_NEAR(samples[2 * 82], 0.5000114, 1e-5);
    EXPECT_STREQ(clone->GetProductInfo().GetDescription(), "Classic Stereo Chorus Effect");
}

} // namespace Ardel::PluginsFilters
