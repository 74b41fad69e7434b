/*
 * Checks how viewers of curves and surfaces turn axis positions into value positions, and which
 * events they pass on from the connected object. Zoom and rounding are set per axis in the
 * configs; GetPosition runs the inputs through them, evaluates the function and maps the result to
 * the value axis. One log gathers the events as letters, so an expected string also fixes their
 * order. The last test uses a template, because curve and surface viewers must behave alike when
 * they are reconnected.
 */
#include "widgets/controls/CurveViewer.h"

#include "datamodel/CaptureCurve.h"
#include "foundation/functions/ConstantFunction.h"
#include "tests/datamodel/EventLog.h"

#include <gtest/gtest.h>

#include <cmath>

namespace Ardel::DataModel::Controls {
namespace {

using namespace Objects;

const CParamInfo Axis(double min, double max) { return {ParamContinuous, min, max, min, "", "", ""}; }

// Until SetValue is called, these contain the functions x and (x + y) / 2.
struct CCurve : CCaptureCurve {
    CCurve(double xMax, double yMax) {
        GetInfo().SetXParamInfo(Axis(0, xMax));
        GetInfo().SetYParamInfo(Axis(0, yMax));
    }
};
struct CSurface : CCaptureSurface {
    CSurface(double xMax, double yMax, double zMax) {
        GetInfo().SetXParamInfo(Axis(0, xMax));
        GetInfo().SetYParamInfo(Axis(0, yMax));
        GetInfo().SetZParamInfo(Axis(0, zMax));
    }
};

template <class Viewer>
void ListenToAll(CEventLog& log, Viewer& viewer) {
    log.Listen(viewer.GetChangedEvent(), 'c');
    log.Listen(viewer.GetMappingChangedEvent(), 'm');
    log.Listen(viewer.GetZoomChangedEvent(), 'z');
    log.Listen(viewer.GetBeginCaptureEvent(), '(');
    log.Listen(viewer.GetEndCaptureEvent(), ')');
}

TEST(CurveViewer, EvaluatesTheCurveInPositions) {
    CCurve curve(4, 2);
    CCurveViewer viewer(curve);
    // 0.25 on an axis from 0 to 4 is x = 1, and the curve's value 1 is halfway up to 2. Position 1
    // gives 4 of 2, which stays 2 unless clamping is asked for.
    EXPECT_EQ(viewer.GetPosition(0.25, false), 0.5);
    EXPECT_EQ(viewer.GetPosition(1, false), 2);
    EXPECT_EQ(viewer.GetPosition(1, true), 1);
    // With zoom 2, position 0.5 means x = 1 again.
    viewer.GetXConfig().SetZoom(2);
    EXPECT_EQ(viewer.GetPosition(0.5, false), 0.5);
    curve.SetValue(Math::CConstantFunction(NAN));
    EXPECT_EQ(viewer.GetPosition(0.5, true), 0);
}

TEST(CurveViewer, SurfacesHaveAThirdAxis) {
    CSurface surface(2, 4, 6);
    CSurfaceViewer viewer(surface);
    EXPECT_EQ(viewer.GetPosition(1, 1, false), 0.5);
    viewer.GetZConfig().SetPositionsCount(2);
    viewer.GetYConfig().SetPositionsCount(3);
    // With three positions on the y axis, 0.4 is first rounded to 0.5, which is y = 2.
    EXPECT_EQ(viewer.GetPosition(1, 0.4, false), 0) << "the value is 2 of 6, which is nearer to 0 than to 6";
    viewer.ResetPositionsCounts();
    EXPECT_EQ(viewer.GetZConfig().GetPositionsCount(), -1);
    EXPECT_EQ(viewer.GetYConfig().GetPositionsCount(), -1);
}

TEST(CurveViewer, HasDifferentEventsForDifferentChanges) {
    CEventLog log;
    CCurve curve(4, 2);
    CCurveViewer viewer(curve);
    ListenToAll(log, viewer);
    curve.BeginCapture();
    curve.SetValue(Math::CConstantFunction(1));
    curve.EndCapture();
    EXPECT_EQ(log.Take(), "(c)");
    viewer.GetYConfig().SetZoom(2);
    EXPECT_EQ(log.Take(), "zmc");
    viewer.SetVertical(true);
    viewer.SetVertical(true);
    EXPECT_EQ(log.Take(), "mc");
    curve.GetInfo().GetXParamInfo().SetMax(8);
    EXPECT_EQ(log.Take(), "mc");
}

template <class Viewer, class Object>
void ExpectConnectReplacesTheObject(Object& first, std::unique_ptr<Object> second, Object& third) {
    CEventLog log;
    Viewer viewer(first);
    ListenToAll(log, viewer);
    second->BeginCapture();
    viewer.Connect(*second);
    EXPECT_TRUE(viewer.IsCaptured());
    // Further events may follow, so only the first three are compared: the start of the capture,
    // then the mapping, then the curve.
    EXPECT_EQ(log.Take().substr(0, 3), "(mc");
    viewer.Connect(third);
    EXPECT_EQ(log.Take().substr(0, 3), ")mc");
    // The caller hands over ownership so that the object can be destroyed here, while the viewer
    // lives on.
    second.reset();
    first.SetValue(third.GetValue());
    first.GetInfo().GetYParamInfo().SetMax(77);
    EXPECT_EQ(log.Take(), "");
    third.GetInfo().GetYParamInfo().SetMax(77);
    EXPECT_EQ(log.Take(), "mc");
    EXPECT_EQ(&viewer.GetConnectedObject(), &third);
}

TEST(CurveViewer, StopsListeningToThePreviousObject) {
    CCurve first(1, 1), third(3, 3);
    ExpectConnectReplacesTheObject<CCurveViewer>(first, std::make_unique<CCurve>(2, 2), third);
    CSurface firstSurface(1, 1, 1), thirdSurface(3, 3, 3);
    ExpectConnectReplacesTheObject<CSurfaceViewer>(firstSurface, std::make_unique<CSurface>(2, 2, 2),
                                                   thirdSurface);
}

} // namespace
} // namespace Ardel::DataModel::Controls
