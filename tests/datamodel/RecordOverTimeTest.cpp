/*
 * Drives recorders by hand-made timer ticks and reads back what they stored. A tick makes the
 * recorder take the current value of its parameter or curve, and time is then read in seconds
 * relative to the newest tick, so negative positions lie in the past. Positions before the first
 * tick give the default value of the recorded object. The last test covers an adapter that lets a
 * constant be read like a parameter.
 */
#include "datamodel/CaptureCurve.h"
#include "datamodel/CaptureSurfaceFromCurveOverTime.h"
#include "datamodel/ConstantToCaptureParamAdapter.h"
#include "datamodel/CurveFromParamOverTime.h"
#include "foundation/functions/ConstantFunction.h"
#include "tests/datamodel/EventLog.h"
#include "tests/datamodel/links/TestParam.h"
#include "tests/foundation/system/ManualThread.h"

#include <limits>

namespace Ardel::DataModel::Objects {
namespace {

struct CurveOverTime : testing::Test {
    System::CManualTimer timer;
    CTestParam param{0.5};
    // Declared last, so that it is destroyed before the timer and the parameter it was given.
    CCurveFromParamOverTime curve{param, &timer};

    double At(double seconds) const { return curve.GetValue().Evaluate(seconds); }
};

TEST_F(CurveOverTime, RecordsTheValueAtEachTickEvenIfItIsUnchanged) {
    timer.TickAfter(2);
    std::this_thread::sleep_for(std::chrono::milliseconds(50));
    const auto beforeSecond = std::chrono::steady_clock::now();
    timer.Tick();
    param.SetValue(1);
    timer.TickAfter(2);
    // Measured from just before the second tick until after the third, so it is slightly longer
    // than the time between them. The position therefore falls in the 50 ms before the second
    // tick. Without a point at that tick, a curve interpolated from 0.5 to 1 would already be
    // above 0.5 here.
    const std::chrono::duration<double> sinceSecond = std::chrono::steady_clock::now() - beforeSecond;
    EXPECT_EQ(At(0), 1);
    EXPECT_EQ(At(-sinceSecond.count()), 0.5); // between the first two ticks, when the value was constant
    EXPECT_EQ(At(-9), 0);                     // before the first tick: the parameter's default value
}

TEST_F(CurveOverTime, CanBePausedAndIsClearedByANewRefreshTime) {
    CEventLog log(curve);
    curve.SetPaused(true);
    timer.TickAfter(2);
    EXPECT_EQ(log.Take(), "");
    EXPECT_EQ(At(0), 0);
    curve.SetPaused(false);
    timer.TickAfter(2);
    EXPECT_EQ(log.Take(), "v");
    EXPECT_EQ(At(0), 0.5);
    // A refresh time of 0 is raised to 1, and the new period also drops what was recorded, so
    // reading at 0 gives the default again.
    curve.SetRefreshTime(0);
    EXPECT_EQ(curve.GetRefreshTime(), 1);
    EXPECT_EQ(timer.GetPeriod(), 1);
    EXPECT_EQ(At(0), 0);
    curve.Disconnect();
    timer.TickAfter(2);
    EXPECT_EQ(At(0), 0);
}

TEST_F(CurveOverTime, FollowsTheDescriptionOfTheParameter) {
    param.GetInfo().SetMax(5);
    param.GetInfo().SetDefaultValue(3);
    EXPECT_EQ(curve.GetInfo().GetYParamInfo().GetMax(), 5);
    EXPECT_EQ(At(-9), 3);
    CTestParam other{0, 0, 20};
    curve.SetParam(other);
    param.GetInfo().SetMax(6);
    EXPECT_EQ(curve.GetInfo().GetYParamInfo().GetMax(), 20);
    // `other` is destroyed at the end of this body, before the fixture's curve, so the curve has
    // to let go of it first.
    curve.Disconnect();
}

TEST_F(CurveOverTime, AcceptsAnyDuration) {
    // Durations are in milliseconds but the x axis is in seconds: 5000 becomes the range -5 to 0.
    curve.SetDuration(5000);
    EXPECT_EQ(curve.GetInfo().GetXParamInfo().GetMin(), -5);
    EXPECT_EQ(curve.GetInfo().GetXParamInfo().GetMax(), 0);
    EXPECT_EQ(curve.GetInfo().GetYParamInfo().GetMax(), 1);
    curve.SetRefreshTime(1);
    for (const int ms : {-1, std::numeric_limits<int>::min(), std::numeric_limits<int>::max()}) {
        curve.SetDuration(ms);
        // Negative durations become 0, and even then the newest value can be read at 0.
        EXPECT_EQ(curve.GetDuration(), std::max(ms, 0));
        timer.TickAfter(2);
        EXPECT_EQ(At(0), 0.5);
    }
}

TEST(SurfaceOverTime, RecordsTheCurve) {
    System::CManualTimer timer;
    CCaptureCurve curve;
    curve.GetInfo().GetXParamInfo().SetMax(3);
    curve.GetInfo().GetYParamInfo().SetDefaultValue(9);
    CCaptureSurfaceFromCurveOverTime surface(curve, &timer);
    EXPECT_EQ(surface.GetInfo().GetYParamInfo().GetMax(), 3);
    // The first argument is the time and the second the x position on the curve, whose x range has
    // become the surface's y range.
    EXPECT_EQ(surface.GetValue().Evaluate(0, 2), 9);
    timer.TickAfter(2);
    curve.SetValue(Math::CConstantFunction(7));
    timer.TickAfter(2);
    EXPECT_EQ(surface.GetValue().Evaluate(0, 2), 7);
    EXPECT_EQ(surface.GetValue().Evaluate(-5, 2), 9);
    surface.Disconnect();
    timer.TickAfter(2);
    EXPECT_EQ(surface.GetValue().Evaluate(0, 2), 7);
    // Disconnecting keeps the recorded 7 but drops the curve's default, so earlier times give 0
    // instead of 9.
    EXPECT_EQ(surface.GetValue().Evaluate(-5, 2), 0);
}

TEST(ConstantToCaptureParamAdapter, ReturnsTheCurrentValueOfTheConstant) {
    EXPECT_EQ(CConstantToCaptureParamAdapter(nullptr, true).GetValue(), 0);
    Math::CConstant constant(2);
    CConstantToCaptureParamAdapter adapter(&constant, false);
    adapter.GetInfo().SetMax(5);
    const CConstantToCaptureParamAdapter copy(adapter);
    constant.SetValue(3);
    EXPECT_EQ(adapter.GetValue(), 3);
    // The copy keeps the value and description from the moment of copying, and no longer follows
    // the constant.
    EXPECT_EQ(copy.GetValue(), 2);
    EXPECT_EQ(copy.GetInfo().GetMax(), 5);
}

} // namespace
} // namespace Ardel::DataModel::Objects
