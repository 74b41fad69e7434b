/*
 * Connects a source to a destination through a link and checks what arrives there. An enabled link
 * forwards the current value as soon as both ends are set, then later changes and gestures.
 * Pausing, disabling, disconnecting and destroying the link interrupt this in different ways, and
 * the tests pin down these differences. In the log of the destination, "(" and ")" are the begin
 * and end of a gesture and "v" is a new value.
 */
#include "datamodel/links/CaptureObjectLink.h"

#include "datamodel/CaptureCurve.h"
#include "datamodel/CaptureString.h"
#include "datamodel/links/CaptureParamToStringLink.h"
#include "foundation/functions/ConstantFunction.h"
#include "tests/datamodel/EventLog.h"
#include "tests/datamodel/links/TestParam.h"

namespace Ardel::DataModel::Objects {
namespace {

struct CaptureObjectLink : testing::Test {
    CCaptureString source{"a"};
    CCaptureString destination{"z"};
    CEventLog log{destination};
    // Declared after both strings, so that it is destroyed while they still exist.
    CCaptureStringLink link;

    void Connect() {
        link.SetSource(&source);
        link.SetDestination(&destination);
    }
    std::string Text() const { return destination.GetValue(); }
};

TEST_F(CaptureObjectLink, ForwardsValuesWhileEnabledAndConnected) {
    Connect();
    source.SetValue("b");
    EXPECT_EQ(Text(), "z");
    link.SetEnabled(true);
    EXPECT_EQ(Text(), "b");
    source.SetValue("c");
    EXPECT_EQ(Text(), "c");
    // Disconnecting drops both ends but leaves the link enabled, so connecting again forwards the
    // "d" without another SetEnabled.
    link.Disconnect();
    source.SetValue("d");
    EXPECT_EQ(Text(), "c");
    EXPECT_TRUE(link.IsEnabled());
    Connect();
    EXPECT_EQ(Text(), "d");
}

TEST_F(CaptureObjectLink, TriggeredOnModifyWaitsForAChange) {
    link.SetTriggerOnModify(true);
    link.SetEnabled(true);
    Connect();
    link.SetPaused(true);
    // Neither connecting nor resuming counts as a change, so "a" is not forwarded.
    link.SetPaused(false);
    EXPECT_EQ(Text(), "z");
    source.SetValue("b");
    EXPECT_EQ(Text(), "b");
}

TEST_F(CaptureObjectLink, GesturesEndWithTheSourcesOrWhenDisabled) {
    Connect();
    source.BeginCapture();
    // Enabling in the middle of the source's gesture first begins one on the destination, so that
    // the value falls inside it.
    link.SetEnabled(true);
    EXPECT_EQ(log.Take(), "(v");
    link.SetEnabled(false);
    EXPECT_EQ(log.Take(), ")");
    link.SetEnabled(true);
    source.EndCapture();
    // There is no "v", because the destination already has the source's value when the link is
    // enabled again.
    EXPECT_EQ(log.Take(), "()");
}

TEST_F(CaptureObjectLink, ResumingForwardsTheCurrentValueAndGesture) {
    Connect();
    link.SetEnabled(true);
    log.Take();
    link.SetPaused(true);
    source.BeginCapture();
    source.SetValue("b");
    EXPECT_EQ(log.Take(), "");
    link.SetPaused(false);
    EXPECT_EQ(log.Take(), "(v");
    EXPECT_EQ(Text(), "b");
}

// A gesture that its link doesn't end would last for ever, and hosts ignore automation during a gesture.
TEST_F(CaptureObjectLink, EndsItsGestureOnADisconnectedDestination) {
    CCaptureString other;
    Connect();
    link.SetEnabled(true);
    const auto drag = [&] {
        // Ends the gesture left over from the previous call, so that the source really begins a
        // new one for the link to forward.
        source.EndCapture();
        source.BeginCapture();
        return destination.IsCaptured();
    };
    ASSERT_TRUE(drag());
    link.SetDestination(&other);
    EXPECT_FALSE(destination.IsCaptured());

    // The link must not end a gesture that it hasn't begun.
    other.BeginCapture();
    source.EndCapture();
    EXPECT_TRUE(other.IsCaptured());

    // Also takes the link off `other`, which is destroyed before the fixture's link.
    link.SetDestination(&destination);
    ASSERT_TRUE(drag());
    link.Disconnect();
    EXPECT_FALSE(destination.IsCaptured());
    {
        CCaptureStringLink shortLived;
        shortLived.SetEnabled(true);
        shortLived.SetDestination(&destination);
        // The source is still held from the last drag, so setting it begins a gesture on the
        // destination. The other link is disconnected, which leaves the destructor of this one to
        // end it.
        shortLived.SetSource(&source);
        ASSERT_TRUE(destination.IsCaptured());
    }
    EXPECT_FALSE(destination.IsCaptured());
}

TEST(CaptureCurveLink, CopiesTheFunctionToTheDestination) {
    CCaptureCurve source, destination;
    CCaptureCurveLink link;
    link.SetEnabled(true);
    link.SetSource(&source);
    link.SetDestination(&destination);
    source.SetValue(Math::CConstantFunction(7));
    // The function passed to SetValue was a temporary and is gone by now.
    EXPECT_EQ(destination.GetValue().Evaluate(1), 7);
}

TEST(CaptureParamToStringLink, TheTextFollowsValueAndDescription) {
    CTestParam source(0.5);
    source.GetInfo().SetUnit("ms");
    CCaptureString text("none");
    const auto get = [&] { return std::string(text.GetValue()); };
    {
        CCaptureParamToStringLink link;
        link.SetEnabled(true);
        link.SetDestination(&text);
        // Without a source there is nothing to format, so the old text stays.
        EXPECT_EQ(get(), "none");
        link.SetSource(&source);
        EXPECT_EQ(get(), "0.50 ms");
        source.SetValue(0.25);
        EXPECT_EQ(get(), "0.25 ms");
        link.SetPaused(true);
        source.SetValue(0.75);
        EXPECT_EQ(get(), "0.25 ms");
        source.GetInfo().SetUnit("s"); // changes of the description are forwarded even during a pause
        // The text is formatted anew as a whole, so the 0.75 that the pause had held back appears
        // together with the new unit.
        EXPECT_EQ(get(), "0.75 s");
        link.GetFormatter().SetTextTemplate("{value}");
        // A new template also writes the text during the pause. This one has no unit and gives one
        // decimal, so 0.75 becomes 0.8.
        EXPECT_EQ(get(), "0.8");
    }
    source.GetInfo().SetUnit("min"); // must have no effect, since the link has been destroyed
    source.SetValue(1);
    EXPECT_EQ(get(), "0.8");
}

} // namespace
} // namespace Ardel::DataModel::Objects
