/*
 * Moves a parameter towards the value of another one over time and checks the steps, the gestures
 * and the interruptions on the way. The tests advance the movement by ticking a manual timer, so
 * they can look at the destination between two steps. SetDuration(0) completes a running movement
 * at once, which several tests use instead of waiting. The same base also drives a link for
 * strings, and CCaptureParamAnimation offers a parameter that shows the target while the connected
 * parameter follows.
 */
#include "datamodel/links/CaptureParamTimeLink.h"

#include "datamodel/CaptureString.h"
#include "datamodel/links/CaptureParamAnimation.h"
#include "tests/datamodel/EventLog.h"
#include "tests/datamodel/links/TestParam.h"
#include "tests/foundation/system/ManualThread.h"

#include <limits>
#include <set>

namespace Ardel::DataModel::Objects {
namespace {

// Source and destination both start at 1, so connecting them leaves nothing to move. The link is
// declared last and is therefore destroyed first, while the timer, the parameters and the log
// still exist.
struct TimeLink : testing::Test {
    System::CManualTimer timer;
    CTestParam source{1}, destination{1};
    CEventLog log{destination};
    CCaptureParamTimeLink link{&timer};

    void Connect() {
        link.SetSource(&source);
        link.SetDestination(&destination);
        link.SetEnabled(true);
    }
};

TEST_F(TimeLink, MovesInStepsAndEndsItsGestureAtTheTarget) {
    Connect();
    link.SetDuration(400);
    source.BeginCapture();
    source.SetValue(0.1);
    source.EndCapture();
    // Setting the source only starts the movement. The destination keeps its value until the first
    // tick.
    EXPECT_EQ(destination.GetValue(), 1);
    std::set<double> values;
    for (int i = 0; i < 4; ++i) {
        // Four ticks 20 apart lie well within the duration of 400, so each must give a new value
        // between 1 and the target 0.1.
        timer.TickAfter(20);
        values.insert(destination.GetValue());
    }
    EXPECT_EQ(values.size(), 4u);
    EXPECT_GT(*values.begin(), 0.1);
    timer.TickAfter(400);
    EXPECT_EQ(destination.GetValue(), 0.1); // exactly, although 1 + (0.1 - 1) * 1 is slightly different
    // One gesture spans the whole movement: four steps and the final value. It outlasts the
    // gesture of the source, which ended before the first tick.
    EXPECT_EQ(log.Take(), "(vvvvv)");
    // After the end, a further tick writes nothing and opens no new gesture.
    timer.Tick();
    EXPECT_EQ(log.Take(), "");
}

TEST_F(TimeLink, EndsItsGestureEvenIfTheTargetIsOutOfRange) {
    // The destination stops at 0.5 and can't reach 0.1. The end must depend on the elapsed time,
    // because waiting for equal values would leave the gesture open.
    destination.GetInfo().SetMin(0.5);
    Connect();
    link.SetDuration(1);
    source.BeginCapture();
    source.SetValue(0.1);
    source.EndCapture();
    timer.TickAfter(2);
    EXPECT_EQ(log.Take(), "(v)");
    EXPECT_EQ(destination.GetValue(), 0.5);
}

TEST_F(TimeLink, MovesToTheLimitIfTheTargetIsInfinite) {
    // With a target of minus infinity, 1 + (target - 1) * t would be infinite for any t above 0.
    // The link has to head for the destination's own limit, 0, to get values in between.
    source.GetInfo().SetMin(-std::numeric_limits<double>::infinity());
    Connect();
    link.SetDuration(10000);
    source.SetValue(source.GetInfo().GetMin());
    timer.TickAfter(20);
    EXPECT_LT(destination.GetValue(), 1);
    EXPECT_GT(destination.GetValue(), 0);
    link.SetDuration(0);
    EXPECT_EQ(destination.GetValue(), 0);
}

TEST_F(TimeLink, WithoutDurationItFollowsImmediately) {
    Connect();
    source.SetValue(0.5);
    EXPECT_EQ(destination.GetValue(), 1);
    link.SetDuration(0); // also finishes the current movement
    EXPECT_EQ(destination.GetValue(), 0.5);
    // With a duration of 0, the value arrives without a tick.
    source.SetValue(0.25);
    EXPECT_EQ(destination.GetValue(), 0.25);
}

TEST_F(TimeLink, ANewMovementStartsAtTheCurrentValue) {
    Connect();
    link.SetDuration(10000);
    source.SetValue(0);
    // Somebody else moves the destination while the first movement is under way.
    destination.SetValue(0.5);
    source.SetValue(0.6);
    timer.Tick();
    // The second movement goes from 0.5 to 0.6 in 10000, so the first tick stays near 0.5.
    // Starting from the old origin would give about 1.
    EXPECT_NEAR(destination.GetValue(), 0.5, 0.05);
}

TEST_F(TimeLink, EndsItsGestureOnAReplacedDestination) {
    CTestParam other(1);
    Connect();
    source.BeginCapture();
    source.SetValue(0);
    source.EndCapture();
    // The source's gesture is over, but the movement isn't, so the link still holds the
    // destination.
    EXPECT_TRUE(destination.IsCaptured());
    // The link must end its gesture on the old destination here, as it is about to lose its
    // connection to it.
    link.SetDestination(&other);
    EXPECT_FALSE(destination.IsCaptured());
    other.BeginCapture(); // not begun by the link, so it doesn't end with the movement
    link.SetDuration(0);
    EXPECT_EQ(other.GetValue(), 0);
    EXPECT_TRUE(other.IsCaptured());
}

TEST_F(TimeLink, ReplacingTheDestinationStopsTheMovement) {
    CTestParam other(1);
    Connect();
    source.SetValue(0);
    // From now on, a new destination is written only after the source changes. The movement
    // towards 0, which had not made a step yet, must therefore not pass to the other parameter,
    // which stays at 1.
    link.SetTriggerOnModify(true);
    link.SetDestination(&other);
    link.SetDuration(0);
    EXPECT_EQ(other.GetValue(), 1);
}

// A state is restored during a pause. Afterwards, the movement must not overwrite a restored value. If the
// destination wasn't restored, it must not stay halfway.
TEST_F(TimeLink, ContinuesAfterAPauseUnlessTheDestinationWasRestored) {
    Connect();
    link.SetTriggerOnModify(true);
    link.SetDuration(10);
    source.SetValue(0);
    link.SetPaused(true);
    const double halfway = destination.GetValue();
    // The full duration passes during the pause, but a paused link writes nothing.
    timer.TickAfter(10);
    EXPECT_EQ(destination.GetValue(), halfway);
    link.SetPaused(false);
    timer.TickAfter(10);
    EXPECT_EQ(destination.GetValue(), 0);

    source.SetValue(1);
    link.SetPaused(true);
    // Writing to the destination during the pause stands for restoring it. The movement towards 1
    // is dropped and 0.7 stays.
    destination.SetValue(0.7);
    link.SetPaused(false);
    timer.TickAfter(10);
    EXPECT_EQ(destination.GetValue(), 0.7);
}

TEST_F(TimeLink, StopsWhenItIsDisabled) {
    Connect();
    link.SetTriggerOnModify(true);
    link.SetDuration(10);
    source.SetValue(0);
    timer.TickAfter(10);
    destination.SetValue(0.7);

    source.SetValue(1);
    // Disabling drops the movement before its first step. Enabling the link again neither resumes
    // it nor writes the source's value, since the link triggers on modification.
    link.SetEnabled(false);
    timer.TickAfter(10);
    link.SetEnabled(true);
    timer.TickAfter(10);
    EXPECT_EQ(destination.GetValue(), 0.7);
}

// Writes the source's text letter by letter.
class CTypingLink : public TCaptureObjectTimeLink<IConstCaptureString, ICaptureString> {
public:
    using TCaptureObjectTimeLink::TCaptureObjectTimeLink;
    // Disconnects while Prepare, Step and text_ still exist. In the base destructor, virtual calls
    // would no longer reach this class.
    ~CTypingLink() override { Disconnect(); }

private:
    // Copies the target, so that the steps don't depend on the source, and tells whether there is
    // anything to do. A missing source counts as an empty text. The result is false without a
    // destination or if it already has this text.
    bool Prepare() override {
        text_ = source_ ? source_->GetValue() : "";
        return destination_ && text_ != destination_->GetValue();
    }
    // Writes the part of the text that belongs to the progress t and returns whether more is to
    // come. The product is rounded down: for "Chorus", t = 0.5 gives 3 letters, "Cho", and t = 1
    // gives all 6 and ends the movement. It needs a destination, which Prepare has checked.
    bool Step(double t) override {
        const auto letters = static_cast<size_t>(t * static_cast<double>(text_.size()));
        destination_->SetValue(text_.substr(0, letters).c_str());
        return letters < text_.size();
    }

    std::string text_;
};

TEST(CaptureObjectTimeLink, SupportsOtherKindsOfValues) {
    System::CManualTimer timer;
    CCaptureString source("Chorus"), destination;
    CTypingLink link(&timer);
    link.SetSource(&source);
    link.SetDestination(&destination);
    // The first of six letters is due after about 16667, so an immediate tick still writes an
    // empty text.
    link.SetDuration(100000);
    link.SetEnabled(true);
    timer.Tick();
    EXPECT_STREQ(destination.GetValue(), "");
    link.SetDuration(0);
    EXPECT_STREQ(destination.GetValue(), "Chorus");
}

TEST(CaptureParamTimeLink, UsesOneTimerUntilItIsDestroyed) {
    System::CManualTimer timer;
    {
        CCaptureParamTimeLink link(&timer);
        EXPECT_EQ(timer.GetPeriod(), 50);
        link.SetRefreshTime(20);
        EXPECT_EQ(timer.GetPeriod(), 20);
    }
    // The link must have removed its timer, which would otherwise call a destroyed object.
    EXPECT_TRUE(timer.timers.empty());
}

// The animator is declared last, so it is destroyed before the parameter and the timer that it
// uses.
struct Animator : testing::Test {
    System::CManualTimer timer;
    CTestParam param{0.25};
    CEventLog log{param};
    CCaptureParamAnimation animator{&timer};

    Animator() { animator.Connect(param); }
};

TEST_F(Animator, MovesTheParameter) {
    // Connecting takes over the value and the range of the parameter.
    EXPECT_EQ(animator.GetValue(), 0.25);
    EXPECT_EQ(animator.GetInfo().GetMax(), 1);
    animator.SetDuration(200);
    animator.BeginCapture();
    animator.SetValue(1);
    animator.EndCapture();
    EXPECT_EQ(animator.GetValue(), 1);
    EXPECT_EQ(param.GetValue(), 0.25);
    timer.TickAfter(5);
    EXPECT_EQ(animator.GetValue(), 1); // still the target, not the current position
    EXPECT_TRUE(param.IsCaptured());
    timer.TickAfter(200);
    EXPECT_EQ(param.GetValue(), 1);
    EXPECT_FALSE(param.IsCaptured());

    animator.SetValue(1);
    param.SetValue(0.5);
    EXPECT_EQ(animator.GetValue(), 0.5) << "it follows other changes of the parameter";
}

TEST_F(Animator, ConnectingDoesNotChangeTheParameter) {
    timer.TickAfter(5);
    EXPECT_EQ(log.Take(), "");
    CTestParam other(0.75);
    // A disabled animator still adopts the value of a newly connected parameter, and it stops
    // following the former one.
    animator.SetEnabled(false);
    animator.Connect(other);
    EXPECT_EQ(other.GetValue(), 0.75);
    EXPECT_EQ(animator.GetValue(), 0.75);
    param.SetValue(0);
    EXPECT_EQ(animator.GetValue(), 0.75);
    // The local parameter is destroyed before the animator of the fixture, so it must be
    // disconnected first.
    animator.Disconnect();
}

TEST_F(Animator, FollowsOtherChangesImmediately) {
    animator.SetValue(1);
    param.SetValue(0.5); // for example by a preset, which ends the movement
    timer.TickAfter(5);
    EXPECT_EQ(param.GetValue(), 0.5);
    EXPECT_EQ(animator.GetValue(), 0.5);
    // Changes of the range reach the animator as well.
    param.GetInfo().SetMax(2);
    EXPECT_EQ(animator.GetInfo().GetMax(), 2);
}

// Hosts report each step rounded and later. The animation must not take this for a change by others, which
// would end the movement.
TEST_F(Animator, AHostThatRoundsDoesNotStopTheMovement) {
    animator.SetDuration(200);
    animator.SetValue(0.9);
    timer.TickAfter(5);
    // Single precision changes the value by less than a millionth. Such a small difference must
    // count as an echo of the animation's own step, so the target stays 0.9.
    param.SetValue(static_cast<float>(param.GetValue()));
    EXPECT_EQ(animator.GetValue(), 0.9);
    timer.TickAfter(200);
    EXPECT_EQ(param.GetValue(), 0.9);
}

TEST_F(Animator, WhileDisabledItForwardsValuesImmediately) {
    animator.SetEnabled(false);
    animator.SetDuration(1000);
    animator.SetValue(0.75);
    EXPECT_EQ(param.GetValue(), 0.75);
    animator.BeginCapture();
    // Disconnecting ends the gesture that was forwarded to the parameter. Afterwards neither side
    // influences the other.
    animator.Disconnect();
    EXPECT_FALSE(param.IsCaptured());
    animator.SetValue(0.5);
    param.SetValue(0);
    EXPECT_EQ(animator.GetValue(), 0.5);
}

} // namespace
} // namespace Ardel::DataModel::Objects
