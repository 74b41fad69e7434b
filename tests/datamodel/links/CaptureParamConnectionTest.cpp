/*
 * Tests a connection that keeps two parameters in step in both directions. A change of the first
 * is mapped through curve, range and direction to the second, and a change of the second goes back
 * through the inverse. When both could decide, as after enabling, resuming or a change of range,
 * the first one wins. The constraint additionally returns the second parameter's limits to the
 * first. Gestures are passed to the other side, and the connection ends those it began itself.
 */
#include "datamodel/links/CaptureParamConnection.h"

#include "datamodel/MTCaptureParam.h"
#include "datamodel/TimerProxy.h"
#include "tests/datamodel/links/TestParam.h"
#include "tests/foundation/system/ManualThread.h"

namespace Ardel::DataModel::Objects {
namespace {

template <class Param>
struct CConnectedPair {
    CConnectedPair(Param& a, Param& b, EParamValueCurve curve = CurveLinear) : first(a), second(b) {
        // The settings come before the two parameters, so the first transfer, which happens when
        // the second one is set, already uses them.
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

TEST(CaptureParamConnection, UsesTheInverseCurveInTheOtherDirection) {
    for (const bool normalized : {false, true})
        for (const bool reverse : {false, true}) {
            CHostParam first(0.5), second(0.9);
            CConnectedPair pair(first, second, CurveSquare);
            pair.connection.SetNormalized(normalized);
            pair.connection.SetReverse(reverse);
            // 0.5 squared is 0.25, and reversed 1 - 0.25 = 0.75. The initial 0.9 is overwritten
            // because the first parameter wins.
            EXPECT_NEAR(second.GetValue(), reverse ? 0.75 : 0.25, 1e-6);
            EXPECT_EQ(first.GetValue(), 0.5);
            second.SetValue(0.64);
            // Backwards the square root of 0.64 gives 0.8. In reverse the 0.64 is flipped first,
            // and the square root of 0.36 is 0.6.
            EXPECT_NEAR(first.GetValue(), reverse ? 0.6 : 0.8, 1e-6);
            EXPECT_NEAR(second.GetValue(), 0.64, 1e-6);
        }
}

TEST(CaptureParamConnection, KeepsTheFirstValueIfTheCurveHasNoInverse) {
    CTestParam first(0.5, -1, 1), second(0, -1, 1);
    CConnectedPair pair(first, second, CurveSquare);
    // Both 0.5 and -0.5 have the square 0.25. Calculating back from the second parameter would
    // give 0.5 and flip the sign, even though the constraint is on.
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
    // The first keeps its 2, which is now 2 / 20 = 0.1 of its range.
    EXPECT_DOUBLE_EQ(second.GetValue(), 0.1);
    second.GetInfo().SetMax(0.05); // the second parameter clamps its value before the connection can adapt it
    // The second has clamped its 0.1 to 0.05, which is its full range. Taking this for a new value
    // would push the first to 20. Instead the first decides again: 2 / 20 * 0.05 = 0.005.
    EXPECT_DOUBLE_EQ(second.GetValue(), 0.005);
    EXPECT_DOUBLE_EQ(first.GetValue(), 2);
}

TEST(CaptureParamConnection, RangeOfTheFirstMayDependOnTheSecond) {
    CTestParam first(5, 0, 10), second(0.9);
    Core::CFunctionCommand widen([&] { first.GetInfo().SetMax(10 + 10 * second.GetValue()); });
    second.GetValueChangedEvent().AddListener(widen); // called before the connection's own listener
    CCaptureParamConnection connection;
    connection.SetNormalized(true);
    connection.SetFirst(&first);
    connection.SetSecond(&second);
    connection.SetEnabled(true);
    // `widen` runs first and sets the maximum of the first parameter to 10 + 10 * 0.7 = 17. At
    // this moment the connection has not handled the 0.7 yet, and must not overwrite it in
    // response to the new range. Afterwards the first becomes 0.7 * 17 = 11.9.
    second.SetValue(0.7);
    EXPECT_DOUBLE_EQ(second.GetValue(), 0.7);
    EXPECT_DOUBLE_EQ(first.GetValue(), 0.7 * 17);
}

TEST(CaptureParamConnection, ConstraintLimitsTheFirstToTheRangeOfTheSecond) {
    CTestParam first(0.1), second(0.1, 0, 0.5);
    CConnectedPair pair(first, second);
    first.SetValue(0.8);
    EXPECT_EQ(second.GetValue(), 0.5);
    // The second accepts just 0.5 of the 0.8, and the constraint writes this back to the first.
    EXPECT_EQ(first.GetValue(), 0.5);
    first.SetValue(0.7); // the second parameter stays at 0.5, so it notifies nobody
    EXPECT_EQ(first.GetValue(), 0.5);
    pair.connection.SetConstraint(false);
    first.SetValue(0.8);
    EXPECT_EQ(first.GetValue(), 0.8);
    // Without the constraint the two may differ: the second stays at its limit while the first
    // keeps 0.8.
    EXPECT_EQ(second.GetValue(), 0.5);
}

// Editors use the plug-in's parameters through proxies. `dry` must stay at 100, although `depth` clamps this
// value to 30.
TEST(CaptureParamConnection, WithoutConstraintTheFirstIsNotLimitedEvenWithProxies) {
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
    // The tick lets the proxies catch up with their sources. The clamped 30 must not travel back
    // to `dry` at this point either.
    timers.Tick();
    EXPECT_EQ(depth.GetValue(), 30);
    EXPECT_EQ(dry.GetValue(), 100);
}

// When a preset has been restored, its links may change either parameter.
TEST(CaptureParamConnection, WhileAStateIsRestoredTheFirstParameterDecides) {
    System::CManualTimer timers;
    CMTCaptureParam dry, depth;
    dry.GetInfo().SetMax(100);
    depth.GetInfo().SetMax(100);
    CCaptureParamTimerProxy first(dry, timers), second(depth, timers);
    CCaptureParamConnection connection;
    connection.SetFirst(&first);
    connection.SetSecond(&second);
    connection.SetEnabled(true);
    // Both proxies are switched before a value is set, as the connection sees the restoring
    // through them.
    for (CCaptureParamTimerProxy* const proxy : {&first, &second})
        proxy->SetRestoring(true);
    first.SetValue(30);
    EXPECT_EQ(second.GetValue(), 30);
    second.SetValue(50);
    EXPECT_EQ(first.GetValue(), 30);
    // The 50 is not just kept from the first parameter but also replaced by the first one's 30, so
    // the two agree when the restoring ends.
    EXPECT_EQ(second.GetValue(), 30);
    for (CCaptureParamTimerProxy* const proxy : {&first, &second})
        proxy->SetRestoring(false);
    second.SetValue(50);
    // After the restoring, changes of the second count again and reach the source of the first.
    EXPECT_EQ(first.GetValue(), 50);
    EXPECT_EQ(dry.GetValue(), 50);
}

TEST(CaptureParamConnection, ARelativeConnectionKeepsTheDifference) {
    CTestParam first(0.3), second(0.5);
    CCaptureParamConnection connection;
    connection.SetRelative(true);
    connection.SetFirst(&first);
    connection.SetSecond(&second);
    connection.SetEnabled(true);
    // Enabling a relative connection copies nothing. The difference of 0.2 is kept from here on:
    // 0.4 gives 0.6, and 0.8 on the second gives 0.6 on the first.
    EXPECT_EQ(second.GetValue(), 0.5);
    first.SetValue(0.4);
    EXPECT_DOUBLE_EQ(second.GetValue(), 0.6);
    EXPECT_EQ(first.GetValue(), 0.4);
    second.SetValue(0.8);
    EXPECT_DOUBLE_EQ(first.GetValue(), 0.6);
    connection.SetRelative(false);
    // Without the relative mode there is no difference to keep, so the values are made equal
    // immediately, without waiting for a change.
    EXPECT_EQ(second.GetValue(), first.GetValue());
}

TEST(CaptureParamConnection, APauseStopsValuesAndResumingCopiesTheFirst) {
    CTestParam first(0.3), second(0.9);
    CConnectedPair pair(first, second);
    pair.connection.SetPaused(true);
    first.SetValue(0.6);
    second.SetValue(0.1);
    EXPECT_EQ(first.GetValue(), 0.6);
    first.BeginCapture();
    // A pause holds back values but not gestures.
    EXPECT_TRUE(second.IsCaptured());
    pair.connection.SetPaused(false);
    // The 0.1 set on the second during the pause is lost, since resuming copies from the first.
    EXPECT_EQ(second.GetValue(), 0.6);
    first.EndCapture();
    EXPECT_FALSE(second.IsCaptured());
}

TEST(CaptureParamConnection, DisablingEndsItsOwnGestureAndNotTheUsers) {
    CTestParam params[2];
    // The user holds each parameter in turn, and `1 - held` is the other one, whose gesture
    // belongs to the connection.
    for (const int held : {0, 1}) {
        CConnectedPair pair(params[0], params[1]);
        params[held].BeginCapture();
        EXPECT_TRUE(params[1 - held].IsCaptured());
        pair.connection.SetEnabled(false);
        EXPECT_TRUE(params[held].IsCaptured());
        EXPECT_FALSE(params[1 - held].IsCaptured());
        // The held parameter's gesture is still running, so enabling has to begin it again on the
        // other side, where Disconnect can then end it.
        pair.connection.SetEnabled(true);
        EXPECT_TRUE(params[1 - held].IsCaptured());
        pair.connection.Disconnect();
        EXPECT_TRUE(params[held].IsCaptured());
        EXPECT_FALSE(params[1 - held].IsCaptured());
        // The parameters are shared by both rounds, so the user's gesture has to end before the
        // next one.
        params[held].EndCapture();
    }
}

// This happens, for example, if the second parameter removes items from a collection, and one of these items
// contains the connection.
TEST(CaptureParamConnection, MayBeDisconnectedByAListener) {
    for (const double value : {0.75, std::nan("")}) // for example, formulas return NaN for 0 / 0
        for (const bool relative : {false, true}) {
            CTestParam first, second;
            CConnectedPair pair(first, second);
            pair.connection.SetRelative(relative);
            Core::CFunctionCommand disconnect([&] { pair.connection.Disconnect(); });
            // The connection is cut while it is still writing to the second parameter, so after
            // this write it must not rely on its two ends being there.
            second.GetValueChangedEvent().AddListener(disconnect);
            for (const double next : {value, 0.5}) {
                first.SetValue(next);
                // The first value still arrives, and the 0.5 no longer does. The values are
                // compared as text because NaN is not equal to itself.
                EXPECT_EQ(std::to_string(second.GetValue()), std::to_string(value));
            }
            // `disconnect` is declared after `second` and destroyed before it, and must not stay
            // registered there.
            second.GetValueChangedEvent().RemoveListener(&disconnect);
        }
}

} // namespace
} // namespace Ardel::DataModel::Objects
