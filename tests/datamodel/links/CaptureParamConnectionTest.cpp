#include "datamodel/links/CaptureParamConnection.h"

#include "datamodel/MTCaptureParam.h"
#include "datamodel/TimerProxy.h"
#include "tests/datamodel/links/TestParam.h"
#include "tests/foundation/system/ManualThread.h"

namespace Ardel::DataModel::Objects {
namespace {

template <class Param>
struct CJoined {
    CJoined(Param& a, Param& b, EParamValueCurve curve = CurveLinear) : first(a), second(b) {
        connection.SetResponseCurve(curve);
        connection.SetConstraint(true);
        connection.SetEnabled(true);
        connection.SetFirst(&first);
        connection.SetSecond(&second);
    }
    Param& first;
    Param& second;
    CCaptureParamConnection connection;
};

TEST(CaptureParamConnection, TheWayBackUndoesTheCurve) {
    for (const bool normalized : {false, true})
        for (const bool reverse : {false, true}) {
            CHostParam first(0.5), second(0.9);
            CJoined joined(first, second, CurveSquare);
            joined.connection.SetNormalized(normalized);
            joined.connection.SetReverse(reverse);
            EXPECT_NEAR(second.GetValue(), reverse ? 0.75 : 0.25, 1e-6);
            EXPECT_EQ(first.GetValue(), 0.5);
            second.SetValue(0.64);
            EXPECT_NEAR(first.GetValue(), reverse ? 0.6 : 0.8, 1e-6);
            EXPECT_NEAR(second.GetValue(), 0.64, 1e-6);
        }
}

TEST(CaptureParamConnection, ACurveThatCannotBeUndoneLeavesTheFirstValue) {
    CTestParam first(0.5, -1, 1), second(0, -1, 1);
    CJoined joined(first, second, CurveSquare);
    first.SetValue(-0.5);
    EXPECT_EQ(second.GetValue(), 0.25);
    EXPECT_EQ(first.GetValue(), -0.5);
}

TEST(CaptureParamConnection, MapsRangeToRange) {
    CTestParam first(5, 0, 10), second(0.9);
    CCaptureParamConnection connection;
    connection.SetNormalized(true);
    connection.SetFirst(&first);
    connection.SetSecond(&second);
    connection.SetEnabled(true);
    EXPECT_EQ(second.GetValue(), 0.5);
    second.SetValue(0.2);
    EXPECT_DOUBLE_EQ(first.GetValue(), 2);
    first.GetInfo().SetMax(20);
    EXPECT_DOUBLE_EQ(second.GetValue(), 0.1);
}

TEST(CaptureParamConnection, ARangeThatFollowsTheSecondLetsItMove) {
    CTestParam first(5, 0, 10), second(0.9);
    Core::CFunctionCommand widen([&] { first.GetInfo().SetMax(10 + 10 * second.GetValue()); });
    second.GetValueChangedEvent().AddListener(widen); // hears of it before the connection
    CCaptureParamConnection connection;
    connection.SetNormalized(true);
    connection.SetFirst(&first);
    connection.SetSecond(&second);
    connection.SetEnabled(true);
    second.SetValue(0.7);
    EXPECT_DOUBLE_EQ(second.GetValue(), 0.7);
    EXPECT_DOUBLE_EQ(first.GetValue(), 0.7 * 17);
}

TEST(CaptureParamConnection, AConstrainedOneTakesBackWhatTheOtherRefuses) {
    CTestParam first(0.1), second(0.1, 0, 0.5);
    CJoined joined(first, second);
    first.SetValue(0.8);
    EXPECT_EQ(second.GetValue(), 0.5);
    EXPECT_EQ(first.GetValue(), 0.5);
    first.SetValue(0.7); // the second has no change to tell now
    EXPECT_EQ(first.GetValue(), 0.5);
    joined.connection.SetConstraint(false);
    first.SetValue(0.8);
    EXPECT_EQ(first.GetValue(), 0.8);
    EXPECT_EQ(second.GetValue(), 0.5);
}

// The plug-in's parameters, which the editor hears of on ticks only.
TEST(CaptureParamConnection, ALooseOneLeavesWhatTheOtherRefusesBehindProxies) {
    System::CManualTimer timers;
    CMTCaptureParam dry, depth;
    dry.GetInfo().SetMax(100);
    depth.GetInfo().SetMax(30);
    dry.SetValue(100);
    CCaptureParamTimerProxy first(dry, timers), second(depth, timers);
    CCaptureParamConnection connection;
    connection.SetFirst(&first);
    connection.SetSecond(&second);
    connection.SetEnabled(true);
    timers.Tick();
    EXPECT_EQ(depth.GetValue(), 30);
    EXPECT_EQ(dry.GetValue(), 100);
}

TEST(CaptureParamConnection, ARelativeOneKeepsTheDistance) {
    CTestParam first(0.3), second(0.5);
    CCaptureParamConnection connection;
    connection.SetRelative(true);
    connection.SetFirst(&first);
    connection.SetSecond(&second);
    connection.SetEnabled(true);
    EXPECT_EQ(second.GetValue(), 0.5);
    first.SetValue(0.4);
    EXPECT_DOUBLE_EQ(second.GetValue(), 0.6);
    EXPECT_EQ(first.GetValue(), 0.4);
    second.SetValue(0.8);
    EXPECT_DOUBLE_EQ(first.GetValue(), 0.6);
    connection.SetRelative(false);
    EXPECT_EQ(second.GetValue(), first.GetValue());
}

TEST(CaptureParamConnection, APauseStopsValuesAndResumingFollowsTheFirst) {
    CTestParam first(0.3), second(0.9);
    CJoined joined(first, second);
    joined.connection.SetPaused(true);
    first.SetValue(0.6);
    second.SetValue(0.1);
    EXPECT_EQ(first.GetValue(), 0.6);
    first.BeginCapture();
    EXPECT_TRUE(second.IsCaptured());
    joined.connection.SetPaused(false);
    EXPECT_EQ(second.GetValue(), 0.6);
    first.EndCapture();
    EXPECT_FALSE(second.IsCaptured());
}

TEST(CaptureParamConnection, DisablingEndsItsOwnGestureAndNotTheUsers) {
    CTestParam params[2];
    for (const int held : {0, 1}) {
        CJoined joined(params[0], params[1]);
        params[held].BeginCapture();
        EXPECT_TRUE(params[1 - held].IsCaptured());
        joined.connection.SetEnabled(false);
        EXPECT_TRUE(params[held].IsCaptured());
        EXPECT_FALSE(params[1 - held].IsCaptured());
        joined.connection.SetEnabled(true);
        EXPECT_TRUE(params[1 - held].IsCaptured());
        joined.connection.Disconnect();
        EXPECT_TRUE(params[held].IsCaptured());
        EXPECT_FALSE(params[1 - held].IsCaptured());
        params[held].EndCapture();
    }
}

// As the count of a collection does whose items hold the connection.
TEST(CaptureParamConnection, MayBeDisconnectedByWhatItWrites) {
    for (const double value : {0.75, std::nan("")}) // the other is what formulas make of 0 / 0
        for (const bool relative : {false, true}) {
            CTestParam first, second;
            CJoined joined(first, second);
            joined.connection.SetRelative(relative);
            Core::CFunctionCommand disconnect([&] { joined.connection.Disconnect(); });
            second.GetValueChangedEvent().AddListener(disconnect);
            for (const double next : {value, 0.5}) {
                first.SetValue(next);
                EXPECT_EQ(std::to_string(second.GetValue()), std::to_string(value));
            }
            second.GetValueChangedEvent().RemoveListener(&disconnect);
        }
}

} // namespace
} // namespace Ardel::DataModel::Objects
