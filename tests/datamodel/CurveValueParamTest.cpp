/*
 * Checks parameters whose value is a curve or surface evaluated at the values of other parameters.
 * The fixture supplies two arguments and a squaring curve; each test connects a point to them,
 * changes the sources, and compares the point's value and the logged event letters. A point needs
 * all of its sources: while one is missing, it has its default value.
 */
#include "datamodel/CurveValueParam.h"
#include "datamodel/CaptureCurve.h"
#include "datamodel/CaptureParam.h"
#include "math/LibraryFunction.h"
#include "tests/datamodel/EventLog.h"

#include <gtest/gtest.h>

namespace Ardel::DataModel::Objects {
namespace {

using namespace Math;

class CurveValueParam : public testing::Test {
protected:
    CurveValueParam() {
        x.GetInfo().SetMax(10);
        y.GetInfo().SetMax(10);
        curve.SetValue(TFunction<FunctionsLibrary::Square>());
    }
    CCaptureParam x;
    CCaptureParam y;
    CCaptureCurve curve;
};

TEST_F(CurveValueParam, ReadsThePointAndItsDescription) {
    curve.GetInfo().GetYParamInfo().SetUnit("dB");
    CCaptureCurveValueParam point(&curve, &x);
    EXPECT_STREQ(point.GetInfo().GetUnit(), "dB");
    curve.GetInfo().GetYParamInfo().SetDefaultValue(5);
    EXPECT_EQ(point.GetInfo().GetDefaultValue(), 5) << "changes of the curve's description are copied";

    CEventLog log;
    log.ListenTo(point);
    x.SetValue(3);
    EXPECT_EQ(point.GetValue(), 9);
    curve.SetValue(TFunction<FunctionsLibrary::Negate>());
    EXPECT_EQ(point.GetValue(), -3);
    // One event is for the new argument and one for the new curve.
    EXPECT_EQ(log.Take(), "vv");

    point.Disconnect();
    // This is the default value from the curve's description, since the point has no sources now.
    EXPECT_EQ(point.GetValue(), 5);
    x.SetValue(4);
    EXPECT_EQ(log.Take(), "");

    // A source may be removed and added again with another value.
    point.SetXParam(&x);
    EXPECT_EQ(log.Take(), "") << "the curve is still missing";
    point.SetCurve(&curve);
    EXPECT_EQ(log.Take(), "v");
    // x became 4 while the point was disconnected, and the curve still negates.
    EXPECT_EQ(point.GetValue(), -4);
}

TEST_F(CurveValueParam, TakesSurfaceArgumentsInOrder) {
    CCaptureSurface surface;
    surface.SetValue(TBinaryFunction<FunctionsLibrary::Difference>());
    x.SetValue(3);
    y.SetValue(1);
    CCaptureSurfaceValueParam point(&surface, &x, nullptr);
    EXPECT_EQ(point.GetValue(), 0) << "the default value, since an argument is missing";
    point.SetYParam(&y);
    // 3 - 1 = 2, while swapped arguments would give -2.
    EXPECT_EQ(point.GetValue(), 2);
}

TEST_F(CurveValueParam, IsCapturedWhileAnySourceIsCaptured) {
    CCaptureCurveValueParam point(&curve, &x);
    CEventLog log;
    log.ListenTo(point);
    x.BeginCapture();
    curve.BeginCapture();
    EXPECT_EQ(log.Take(), "(");
    curve.EndCapture();
    EXPECT_TRUE(point.IsCaptured());
    EXPECT_EQ(log.Take(), "");
    x.EndCapture();
    EXPECT_EQ(log.Take(), ")");

    x.BeginCapture();
    point.SetXParam(&y);
    EXPECT_FALSE(point.IsCaptured()) << "the gesture of a replaced source no longer counts";
    // Replacing the captured source ends the gesture first and then notifies the new value.
    EXPECT_EQ(log.Take(), "()v");
    x.EndCapture();
    EXPECT_EQ(log.Take(), "");
}

} // namespace
} // namespace Ardel::DataModel::Objects
