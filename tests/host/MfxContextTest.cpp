/*
 * Converts between ticks, samples, milliseconds and measures on a timeline where both tempo and
 * meter change, and checks the results against times worked out by hand. The three interfaces for
 * this are obtained from one context object. A second context leaves out the time converter and
 * collects the events that it is sent.
 */
#include "host/MfxContext.h"

#include <gtest/gtest.h>

using namespace Host;

TEST(MfxContext, ConvertsMusicalTime) {
    // The tempo is 120 beats per minute for a second, then 60. The meter is 4/4 for two bars, then 6/8.
    const auto context = MakeComponent<MfxContext>(
        MfxSetup{.tempos = {{0, 12000}, {1920, 6000}}, .meters = {{0, {4, 2}}, {7680, {6, 3}}}});
    const auto converter = ComPtr<IMfxTimeConverter>::From(context.Get());
    const auto tempo = ComPtr<IMfxTempoMap>::From(context.Get());
    const auto meter = ComPtr<IMfxMeterMap>::From(context.Get());
    ASSERT_TRUE(converter && tempo && meter);

    // A quarter note has 960 ticks. At 120 beats per minute it lasts 0.5 s, or 24000 samples at
    // 48000 Hz. Tick 2880 is one second at the first tempo plus one quarter at 60, so 2 s or 96000
    // samples.
    const std::pair<LONG, int64_t> cases[] = {{960, 24000}, {1920, 48000}, {2880, 96000}};
    for (auto [ticks, samples] : cases) {
        MfxTime from = {.format = MFX_TICKS, .ticks = ticks}, to = {.format = MFX_SAMPLES, .samples = 0};
        EXPECT_EQ(converter->Convert(&from, &to), S_OK);
        EXPECT_EQ(to.samples, samples);
        from.format = MFX_TICKS;
        EXPECT_EQ(converter->Convert(&to, &from), S_OK);
        EXPECT_EQ(from.ticks, ticks);
        EXPECT_EQ(tempo->TicksToMs(ticks), samples / 48);
        EXPECT_EQ(tempo->MsToTicks(static_cast<LONG>(samples / 48)), ticks);
    }
    // Tick 1919 is the last one with the first tempo; the change counts from 1920 itself.
    EXPECT_EQ(tempo->GetTempo(tempo->GetIndexAt(1919)), 12000);
    EXPECT_EQ(tempo->GetTempo(tempo->GetIndexAt(1920)), 6000);

    MfxMeasureTime time;
    // A 4/4 bar has 4 * 960 = 3840 ticks, so this is 5 ticks into the second beat of the second
    // bar. Measures and beats count from 1, ticks from 0.
    meter->TicksToMeasure(3840 + 960 + 5, &time);
    EXPECT_EQ(std::tuple(time.measure, time.beat, time.tick), std::tuple(2, 2, 5));
    // In 6/8 a beat has 480 ticks and a bar 2880. So bar 4 begins at 10560, and 480 more is its
    // second beat.
    meter->TicksToMeasure(7680 + 2880 + 480, &time);
    EXPECT_EQ(std::tuple(time.measure, time.beat, time.tick), std::tuple(4, 2, 0));
}

TEST(MfxContext, OffersOnlyTheSelectedInterfaces) {
    const auto context = MakeComponent<MfxContext>(MfxSetup{.offerTimeConverter = false});
    EXPECT_FALSE(ComPtr<IMfxTimeConverter>::From(context.Get()));
    const auto callback = ComPtr<IMfxInputCallback>::From(context.Get());
    ASSERT_TRUE(callback);
    MfxEvent event = {};
    event.kind = MFX_CONTROLLER;
    callback->OnEvent(nullptr, &event);
    EXPECT_EQ(context->TakeEvents().size(), 1u);
    // Taking the events also removes them.
    EXPECT_TRUE(context->TakeEvents().empty());
}
