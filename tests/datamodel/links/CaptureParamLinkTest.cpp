/*
 * Covers a link that writes in one direction, from a source parameter to a destination. Normally
 * the source's value passes through the range, curve and direction settings and is limited by the
 * destination. In relative mode the link instead adds the source's movements to whatever the
 * destination holds. Other tests settle which changes of settings and ranges cause a write, and
 * how two opposite links come to rest.
 */
#include "datamodel/links/CaptureParamLink.h"

#include "tests/datamodel/EventLog.h"
#include "tests/datamodel/links/TestParam.h"

#include <limits>

namespace Ardel::DataModel::Objects {
namespace {

TEST(CaptureParamLink, MapsTheValue) {
    const struct {
        double sourceMax, destinationMin, destinationMax;
        bool normalized, reverse;
        EParamValueCurve curve;
        // In normalized rows the position within the range is mapped: 2 of 10 reversed is 0.8, and
        // 5 of 10 squared is 0.25, or 25 of 100. Otherwise the value itself is used: 5 squared is
        // 25, and 3 reversed within 2 to 6 is 2 + 6 - 3 = 5. The last row is clamped from 5 to 4.
        double value, expected;
    } cases[] = {
        {10, 0, 1, true, false, CurveLinear, 5, 0.5},   {10, 0, 1, true, true, CurveLinear, 2, 0.8},
        {10, 2, 6, false, true, CurveLinear, 3, 5},     {10, 0, 100, true, false, CurveSquare, 5, 25},
        {10, 0, 100, false, false, CurveSquare, 5, 25}, {10, 0, 4, false, false, CurveLinear, 5, 4},
    };
    for (const auto& c : cases) {
        CTestParam source(c.value, 0, c.sourceMax), destination(0, c.destinationMin, c.destinationMax);
        CCaptureParamLink link;
        link.SetResponseCurve(c.curve);
        link.SetNormalized(c.normalized);
        link.SetReverse(c.reverse);
        link.SetEnabled(true);
        link.SetSource(&source);
        link.SetDestination(&destination);
        EXPECT_DOUBLE_EQ(destination.GetValue(), c.expected) << c.value << " to " << c.destinationMax;
    }
}

TEST(CaptureParamLink, WideRangesDoNotReduceThePrecision) {
    CTestParam source, destination(0, -1e6, 1e6);
    CCaptureParamLink link;
    link.SetSource(&source);
    link.SetDestination(&destination);
    link.SetEnabled(true);
    for (const double value : {0.4, 0.41}) {
        source.SetValue(value);
        // The comparison is exact. Scaling the value to a share of the range of 2,000,000 and back
        // would lose digits, and the step of 0.01 is just 5e-9 of this range but still has to
        // count as a change.
        EXPECT_EQ(destination.GetValue(), value);
    }
}

struct JoinedParamLink : testing::Test {
    CTestParam source{0.2}, destination{0.1};
    CCaptureParamLink link;

    void Connect(bool relative) {
        link.SetRelative(relative);
        link.SetSource(&source);
        link.SetDestination(&destination);
        // Enabled last, so that nothing is written before the mode and both ends are set.
        link.SetEnabled(true);
    }
};

TEST_F(JoinedParamLink, ARelativeLinkChangesTheDestinationByTheDifference) {
    Connect(true);
    EXPECT_EQ(destination.GetValue(), 0.1);
    source.SetValue(0.5);
    // The source moved by 0.3, from 0.2 to 0.5, and 0.1 + 0.3 = 0.4.
    EXPECT_DOUBLE_EQ(destination.GetValue(), 0.4);
    destination.SetValue(0.9);
    source.SetValue(0.8); // the destination stops at its maximum
    source.SetValue(0.6);
    // 0.9 + 0.3 stops at 1, and the excess of 0.2 is forgotten. The move back by 0.2 thus starts
    // at 1 and gives 0.8, whereas the sum of the moves would give 1.
    EXPECT_DOUBLE_EQ(destination.GetValue(), 0.8);

    // Changes of the source during a pause are ignored, even after resuming.
    link.SetPaused(true);
    source.SetValue(0);
    link.SetPaused(false);
    EXPECT_DOUBLE_EQ(destination.GetValue(), 0.8);

    link.SetRelative(false);
    // Leaving the relative mode writes the source's value, 0, without waiting for a change.
    EXPECT_EQ(destination.GetValue(), 0);
}

TEST_F(JoinedParamLink, ManyTinyRelativeMovesAddUp) {
    Connect(true);
    // The steps add up to 0.0001. If each were dropped as too small to matter, the destination
    // would stay at 0.1.
    for (int i = 1; i <= 1000; ++i)
        source.SetValue(0.2 + i * 1e-7);
    EXPECT_NEAR(destination.GetValue(), 0.1001, 1e-6);
}

// A formula may have such a value, for example the logarithm of 0.
TEST_F(JoinedParamLink, AnInfiniteValueMovesTheDestinationToItsLimitUnlessRelative) {
    constexpr double infinity = std::numeric_limits<double>::infinity();
    // Lets the source hold the infinite value instead of clamping it to 0.
    source.GetInfo().SetMin(-infinity);
    Connect(true);
    source.SetValue(-infinity);
    EXPECT_EQ(destination.GetValue(), 0.1);
    source.SetValue(0.5);
    // The infinite value was skipped as a reference too: the difference is counted from the last
    // finite value, 0.5 - 0.2 = 0.3.
    EXPECT_DOUBLE_EQ(destination.GetValue(), 0.4);
    link.SetRelative(false);
    source.SetValue(-infinity);
    EXPECT_EQ(destination.GetValue(), 0);
}

TEST_F(JoinedParamLink, NewSettingsAndRangesWriteTheDestinationUnlessTriggeredOnModify) {
    link.SetNormalized(true);
    Connect(false);
    destination.GetInfo().SetMax(10);
    // 0.2 of the range up to 10 is 2. With a source maximum of 2 the same value is 0.1 of its
    // range and gives 1.
    EXPECT_DOUBLE_EQ(destination.GetValue(), 2);
    source.GetInfo().SetMax(2);
    EXPECT_DOUBLE_EQ(destination.GetValue(), 1);
    source.GetInfo().SetMax(1);
    link.SetEnabled(false);
    link.SetReverse(true); // writes the destination even though the link is disabled
    // The source's maximum is 1 again, so its position is 0.2, and reversed 0.8 * 10 = 8.
    EXPECT_DOUBLE_EQ(destination.GetValue(), 8);

    link.SetTriggerOnModify(true);
    link.SetEnabled(true);
    link.SetReverse(false);
    link.SetResponseCurve(CurveSquare);
    destination.GetInfo().SetMax(20);
    source.GetInfo().SetMax(2);
    // Four settings and ranges have changed, but in this mode they wait for the next value of the
    // source.
    EXPECT_DOUBLE_EQ(destination.GetValue(), 8);
    source.SetValue(1);
    // The new settings take effect together: 1 of 2 is 0.5, squared 0.25, times 20 is 5.
    EXPECT_DOUBLE_EQ(destination.GetValue(), 5);
}

TEST_F(JoinedParamLink, ANewSourceRangeAloneDoesNotWriteTheDestination) {
    Connect(false);
    destination.SetValue(0.7); // not by the link
    // The link is not normalized, so the source's range has no part in the result, and the 0.7 set
    // by someone else is kept.
    source.GetInfo().SetMax(2);
    EXPECT_EQ(destination.GetValue(), 0.7);
}

// Hosts store each value with less precision, and report the rounded value later. Two links in opposite
// directions must not forward such changes forever.
TEST(CaptureParamLink, ACircleOfLinksDoesNotForwardRoundedValuesForever) {
    CTestParam a(0, -20, 20), b(0, -20, 20);
    CCaptureParamLink there, back;
    there.SetEnabled(true);
    back.SetEnabled(true);
    there.SetSource(&a);
    there.SetDestination(&b);
    back.SetSource(&b);
    back.SetDestination(&a);
    a.SetValue(0.1);
    CEventLog log(b);
    // Imitates a host that stores the position within -20 to 20 as a float.
    const auto round = [](double value) { return -20 + 40 * static_cast<double>(float((value + 20) / 40)); };
    a.SetValue(round(a.GetValue()));
    b.SetValue(round(b.GetValue()));
    EXPECT_EQ(log.Take(), "v"); // only the host's change, and none by the links
    // The rounded value was neither forwarded nor overwritten by the link back from `b`, which
    // held the unrounded 0.1 at first.
    EXPECT_EQ(a.GetValue(), round(0.1));
    a.SetValue(0.1001);
    // A difference of 0.0001 is more than rounding and is forwarded exactly.
    EXPECT_EQ(b.GetValue(), 0.1001);
}

} // namespace
} // namespace Ardel::DataModel::Objects
