/*
 * Checks how an envelope turns segments of automation into values. Segments are added or flushed
 * by time, UpdateValuesForRefTime moves the envelope to a time, and GetValue then returns the
 * value there. The update also tells when the next change comes and, within a segment, gives a
 * ramp for the frames that follow. Values written directly and gestures compete with the segments,
 * and several tests fix which of them wins.
 */
#include "dxwrapper/ParamEnvelope.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>

namespace Ardel::Audio::DX {
namespace {

constexpr int Rate = 48000;
// Reference times count units of 100 ns.
constexpr REFERENCE_TIME Second = 10'000'000;
// As the next change, this means that none is ahead. Together with `Always` it forms a range that
// flushes everything.
constexpr REFERENCE_TIME Never = std::numeric_limits<REFERENCE_TIME>::max();
constexpr REFERENCE_TIME Always = std::numeric_limits<REFERENCE_TIME>::min();

struct ParamEnvelope : testing::Test {
    void Add(MP_CURVE_TYPE curve, REFERENCE_TIME start, REFERENCE_TIME end, MP_DATA from, MP_DATA to,
             DWORD flags = 0) {
        const MP_ENVELOPE_SEGMENT segment = {start, end, from, to, curve, flags};
        envelope.AddSegments(1, &segment);
    }
    // Moves the envelope before reading it, since GetValue has no time of its own. `next` and
    // `ramp` belong to the latest call, and the time may also go back.
    MP_DATA GetAt(REFERENCE_TIME time) {
        const auto update = envelope.UpdateValuesForRefTime(time, Rate);
        next = update.nextChange;
        ramp = update.ramp;
        return envelope.GetValue();
    }

    CParamEnvelope envelope;
    REFERENCE_TIME next = 0;
    std::optional<CParamEnvelope::CRamp> ramp;
};

TEST_F(ParamEnvelope, EvaluatesEveryCurve) {
    struct {
        MP_CURVE_TYPE curve;
        MP_DATA start, quarter, end;
    } const cases[] = {{MP_CURVE_JUMP, 0.2f, 0.2f, 0.2f},
                       {MP_CURVE_LINEAR, 0.2f, 0.4f, 1},
                       {MP_CURVE_SQUARE, 0.2f, 0.25f, 1},
                       {MP_CURVE_INVSQUARE, 0.2f, 0.55f, 1},
                       {MP_CURVE_SINE, 0.2f, 0.31715729f, 1}};
    REFERENCE_TIME start = Second;
    for (const auto& test : cases) {
        Add(test.curve, start, start + Second, 0.2f, 1);
        EXPECT_FLOAT_EQ(GetAt(start), test.start);
        EXPECT_FLOAT_EQ(GetAt(start + Second / 4), test.quarter);
        EXPECT_EQ(next, start + Second + (test.curve == MP_CURVE_JUMP ? 1 : 0));
        ASSERT_TRUE(ramp);
        // The ramp starts at the quarter, so a quarter of a second later it must meet the curve's
        // middle.
        const double half = ramp->GetAt(Rate / 4.0);
        EXPECT_NEAR(GetAt(start + Second / 2), half, 1e-6);
        EXPECT_FLOAT_EQ(GetAt(start + Second), test.end);
        EXPECT_FLOAT_EQ(GetAt(start + Second + 1), 1);
        EXPECT_EQ(next, Never);
        // Leaves a gap of one second. The next segment isn't added yet, so no change is ahead in
        // the checks above.
        start += 2 * Second;
    }
}

TEST_F(ParamEnvelope, RampsLeadToTheNextValues) {
    Add(MP_CURVE_LINEAR, 0, Second, 0, 1);
    EXPECT_EQ(GetAt(Second / 2), 0.5);
    ASSERT_TRUE(ramp);
    EXPECT_DOUBLE_EQ(ramp->step, 1.0 / Rate);
    EXPECT_EQ(ramp->stepGrowth, 0);
    // Half a second remains: 24000 frames.
    EXPECT_DOUBLE_EQ(ramp->framesLeft, Rate / 2);
    // The end still belongs to the segment, but there the value no longer moves.
    GetAt(Second);
    ASSERT_TRUE(ramp);
    EXPECT_TRUE(ramp->IsSteady());
    envelope.SetValue(0.3f);
    GetAt(2 * Second);
    EXPECT_FALSE(ramp);
}

// Such times are rounded when they are converted to floating-point numbers.
TEST_F(ParamEnvelope, SegmentsMayBeVeryLongOrLate) {
    // The length of this segment doesn't fit into a signed 64-bit number.
    Add(MP_CURVE_LINEAR, Always, Never - 100, 0.2f, 0.5f);
    // Near the largest time, neighbouring doubles are 1024 units apart, so both ends of these ten
    // units become the same number.
    Add(MP_CURVE_SQUARE, Never - 50, Never - 40, 0.3f, 0.6f);
    EXPECT_EQ(GetAt(Never - 101), 0.5f);
    ASSERT_TRUE(ramp);
    EXPECT_TRUE(ramp->IsSteady());
    EXPECT_EQ(GetAt(Never - 45), 0.6f);
    ASSERT_TRUE(ramp);
    EXPECT_TRUE(ramp->IsSteady());
}

// During a gesture, the automation continues without being heard, and applies again at the end.
TEST_F(ParamEnvelope, AGestureReplacesTheCurveUntilItEnds) {
    Add(MP_CURVE_LINEAR, 0, 10 * Second, 0, 1);
    EXPECT_EQ(GetAt(Second), 0.1f);
    envelope.SetCaptured(true);
    // The gesture holds the value of its beginning until another is written.
    EXPECT_EQ(GetAt(2 * Second), 0.1f);
    envelope.SetValue(0.7f);
    EXPECT_EQ(GetAt(3 * Second), 0.7f);
    EXPECT_FALSE(ramp);
    envelope.SetCaptured(false);
    // The curve went on to 3 seconds meanwhile, so its value there is 3 / 10.
    EXPECT_EQ(envelope.GetValue(), 0.3f);
    // Written outside a gesture, this value replaces the curve's, and a gesture without any edit
    // must not bring the curve back.
    envelope.SetValue(0.8f);
    envelope.SetCaptured(true);
    envelope.SetCaptured(false);
    EXPECT_EQ(envelope.GetValue(), 0.8f);
}

TEST_F(ParamEnvelope, AWrittenValueRemainsUntilTheNextSegment) {
    envelope.SetValue(0.7f);
    Add(MP_CURVE_JUMP, Second, 2 * Second, 0.1f, 0.2f);
    EXPECT_EQ(GetAt(0), 0.7f);
    EXPECT_EQ(next, Second);
    EXPECT_EQ(GetAt(Second), 0.1f);
    envelope.SetValue(0.8f);
    // The value written during the segment outlasts it: the segment's end value of 0.2 doesn't
    // appear.
    EXPECT_EQ(GetAt(3 * Second), 0.8f);
    EXPECT_EQ(GetAt(Second + 5), 0.1f);
    // A segment without length still has two values: the first at its time, the second right after
    // it.
    Add(MP_CURVE_LINEAR, 5 * Second, 5 * Second, 0.4f, 0.5f);
    EXPECT_EQ(GetAt(5 * Second), 0.4f);
    EXPECT_EQ(GetAt(5 * Second + 1), 0.5f);
}

TEST_F(ParamEnvelope, APointBetweenTwoFramesTakesEffectWithTheNextOne) {
    constexpr REFERENCE_TIME frame = Second / Rate;
    envelope.SetValue(0.7f);
    // The point lies 104 units after the frame at one second, and the next frame comes 208 units
    // after it.
    Add(MP_CURVE_JUMP, Second + frame / 2, Second + frame / 2, 0.1f, 0.1f);
    EXPECT_EQ(GetAt(Second), 0.7f);
    EXPECT_EQ(GetAt(Second + frame), 0.1f);
    EXPECT_TRUE(ramp);
    envelope.SetValue(0.8f);
    // The point has taken effect once and must not override the later value.
    EXPECT_EQ(GetAt(Second + 2 * frame), 0.8f);
}

TEST_F(ParamEnvelope, FlushKeepsSegmentsThatOnlyTouchTheRange) {
    constexpr REFERENCE_TIME bar = 18'461'538; // four beats at 130 BPM, which end between two frames
    Add(MP_CURVE_JUMP, 0, bar, 0.1f, 0.1f);
    Add(MP_CURVE_JUMP, 0, bar, 0.1f, 0.1f);   // a duplicate
    Add(MP_CURVE_JUMP, bar, bar, 0.3f, 0.3f); // without any length
    Add(MP_CURVE_JUMP, bar, 2 * bar, 0.2f, 0.2f);
    Add(MP_CURVE_JUMP, 3 * bar, 4 * bar, 0.4f, 0.4f);
    // Removes the point at `bar` and the segment after it. Those that end or begin exactly at the
    // limits stay, so 0.1 lasts until 3 * bar.
    envelope.Flush(bar, 3 * bar, Rate);
    EXPECT_EQ(GetAt(bar / 2), 0.1f);
    EXPECT_EQ(GetAt(2 * bar), 0.1f);
    EXPECT_EQ(next, 3 * bar);
    EXPECT_EQ(GetAt(3 * bar), 0.4f);
    envelope.Flush(Always, Never, Rate);
    EXPECT_FALSE(envelope.HasSegments());
    // The last value remains even without segments.
    EXPECT_EQ(GetAt(0), 0.4f);
}

// A host replaces one bar after the other. It may round times to whole frames, but not all of them.
TEST_F(ParamEnvelope, FlushRemovesOneBarHoweverTheHostRounds) {
    constexpr double framesPerBar = Rate * 4 * 60 / 130.0;
    constexpr double unitsPerFrame = static_cast<double>(Second) / Rate;
    constexpr int bars = 12;
    using Rounding = double (*)(double);
    const Rounding roundings[] = {[](double frame) { return frame; }, std::floor, std::round, std::ceil};
    const auto getTime = [&](double bar, Rounding round) {
        // The cast cuts off fractions of a unit, so even unrounded frames give slightly inexact
        // times.
        return static_cast<REFERENCE_TIME>(round(bar * framesPerBar) * unitsPerFrame);
    };
    for (const Rounding roundStart : roundings)
        for (const Rounding roundEnd : roundings)
            for (const Rounding roundRange : roundings) {
                const auto addBar = [&](int bar) {
                    const auto value = static_cast<MP_DATA>(bar);
                    Add(MP_CURVE_LINEAR, getTime(bar, roundStart), getTime(bar + 1, roundEnd), value, value);
                };
                envelope.Flush(Always, Never, Rate);
                for (int bar = 0; bar < bars; ++bar)
                    addBar(bar);
                // The first and last bars are left alone, so that each flushed bar has neighbours
                // to check.
                for (int bar = 1; bar < bars - 1; ++bar) {
                    envelope.Flush(getTime(bar, roundRange), getTime(bar + 1, roundRange), Rate);
                    const auto getMiddle = [&](int of) { return GetAt(getTime(of + 0.5, roundings[0])); };
                    ASSERT_EQ(getMiddle(bar - 1), bar - 1);
                    // Without its own segment, the bar continues with the value of the one before.
                    ASSERT_EQ(getMiddle(bar), bar - 1) << "the bar wasn't removed";
                    ASSERT_EQ(getMiddle(bar + 1), bar + 1);
                    // The next round expects this bar as its intact left neighbour.
                    addBar(bar);
                }
            }
}

// Hosts may draw a step as a segment of one frame, or flush a single point.
TEST_F(ParamEnvelope, FlushRemovesShortSegmentsAndInShortRanges) {
    constexpr REFERENCE_TIME frame = Second / Rate;
    Add(MP_CURVE_LINEAR, Second - frame, Second, 1, 0);
    // The range ends within the segment, 52 units before its end, but the whole segment goes.
    envelope.Flush(0, Second - frame / 4, Rate);
    EXPECT_FALSE(envelope.HasSegments());
    Add(MP_CURVE_JUMP, Second, 2 * Second, 0.1f, 0.1f);
    // One unit is enough to remove a segment of a whole second.
    envelope.Flush(Second, Second + 1, Rate);
    EXPECT_FALSE(envelope.HasSegments());
}

TEST_F(ParamEnvelope, FlushRemovesALongSegmentThatWasAddedBeforeOthers) {
    for (const REFERENCE_TIME start : {2 * Second, 4 * Second})
        Add(MP_CURVE_JUMP, start, start + Second, 0.2f, 0.2f);
    // Begins before the other two and lasts beyond them, so it alone reaches the flushed range.
    Add(MP_CURVE_JUMP, 0, 10 * Second, 0.1f, 0.1f);
    envelope.Flush(8 * Second, 9 * Second, Rate);
    // Nothing has been played yet, so the value is still the initial 0.
    EXPECT_EQ(GetAt(Second), 0);
    EXPECT_EQ(next, 2 * Second);
    EXPECT_EQ(GetAt(4 * Second), 0.2f);
}

// While a song is played, a sequencer may keep replacing the next piece of the automation. Here it plays a
// long song twice, and then changes earlier segments.
TEST_F(ParamEnvelope, KeepsPlayedSegmentsWhileOthersAreAdded) {
    constexpr int count = 20000;
    const auto value = [](int i) { return static_cast<MP_DATA>(i % 100) / 100; };
    for (int piece = 0; piece < 2 * count; ++piece) {
        const int i = piece % count;
        const REFERENCE_TIME start = i * Second / 100;
        envelope.Flush(start, start + Second / 100, Rate);
        // Ends one unit early, because an end belongs to its segment and would meet the start of
        // the next piece.
        Add(MP_CURVE_JUMP, start, start + Second / 100 - 1, value(i), value(i));
        ASSERT_EQ(GetAt(start), value(i));
    }
    // Lies within piece 500, which begins at 5 seconds, and takes over from it.
    Add(MP_CURVE_JUMP, 5 * Second + 1, 5 * Second + 2, 0.005f, 0.005f);
    envelope.Flush(7 * Second, 8 * Second, Rate);
    EXPECT_EQ(GetAt(5 * Second), value(500));
    EXPECT_EQ(next, 5 * Second + 1);
    EXPECT_EQ(GetAt(5 * Second + 1), 0.005f);
    // Piece 699 is the last one before the gap, so its value lasts until 8 seconds.
    EXPECT_EQ(GetAt(7 * Second + Second / 2), value(699));
    EXPECT_EQ(next, 8 * Second);
    EXPECT_EQ(GetAt(150 * Second), value(15000));
}

} // namespace
} // namespace Ardel::Audio::DX
