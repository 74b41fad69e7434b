/*
 * Checks a control that sits between a widget and a parameter: positions from 0 to 1 go in, pass
 * through zoom and rounding, and come out as parameter values, while changes of the parameter come
 * back as position events. The control also keeps track of its own gesture, apart from gestures
 * that others make on the same parameter. In the reconnection tests, the logs of both parameters
 * show that a gesture ends on the parameter where it began.
 */
#include "widgets/controls/ParamControl.h"

#include "tests/datamodel/EventLog.h"
#include "tests/datamodel/links/TestParam.h"

#include <cmath>
#include <optional>

namespace Ardel::DataModel::Controls {
namespace {

using Objects::CTestParam;

// Members are destroyed in reverse order, so the control goes before the logs and parameters. It
// is optional so that a test can destroy it earlier.
struct ParamControl : testing::Test {
    CTestParam param{0.5};
    CTestParam other{0.25};
    CEventLog log{param};
    CEventLog otherLog{other};
    std::optional<CParamControl> control{std::in_place, param};
};

TEST_F(ParamControl, FollowsAndChangesItsParameter) {
    CEventLog positions;
    positions.Listen(control->GetPositionChangedEvent(), 'p');
    EXPECT_EQ(control->GetPosition(), 0.5);
    control->SetPositionsCount(3);
    param.SetValue(0.6);
    EXPECT_EQ(positions.Take(), "") << "still the nearest position";
    control->SetPosition(7);
    EXPECT_EQ(param.GetValue(), 1);
    EXPECT_EQ(control->GetPosition(), 1);
    control->SetZoom(2); // shows the lower half
    control->SetPosition(1);
    EXPECT_EQ(param.GetValue(), 0.5);
    param.GetInfo().SetMax(2);
    EXPECT_EQ(control->GetPosition(), 1) << "0.25 is rounded up to 0.5, and then zoomed";

    log.Take();
    // Numbers that aren't finite, and input while disabled, must leave the parameter untouched. It
    // is 0.5 at this point, so a 0 that got through would be logged.
    control->SetPosition(NAN);
    control->SetPosition(INFINITY);
    control->SetEnabled(false);
    control->SetPosition(0);
    control->SetDefaultValue();
    EXPECT_EQ(log.Take(), "");
    control->SetEnabled(true);
    control->SetDefaultValue();
    EXPECT_EQ(param.GetValue(), 0);
}

TEST_F(ParamControl, EndsItsGestureWhenReconnectedOrDestroyed) {
    CEventLog own;
    own.Listen(control->GetBeginCaptureEvent(), '<');
    own.Listen(control->GetEndCaptureEvent(), '>');
    control->BeginCapture();
    control->BeginCapture();
    control->EndCapture();
    control->EndCapture();
    EXPECT_EQ(log.Take(), "()");
    EXPECT_EQ(own.Take(), "<>");

    control->BeginCapture();
    control->Connect(other);
    EXPECT_EQ(log.Take(), "()");
    EXPECT_EQ(own.Take(), "<>");
    EXPECT_FALSE(control->IsCaptured());
    control->EndCapture(); // for example when the user releases the mouse button
    EXPECT_EQ(otherLog.Take(), "");

    control->BeginCapture();
    control.reset();
    EXPECT_EQ(otherLog.Take(), "()");
}

TEST_F(ParamControl, ReportsGesturesByOthers) {
    CEventLog source;
    source.Listen(control->GetSourceCapture().GetBeginCaptureEvent(), '(');
    source.Listen(control->GetSourceCapture().GetEndCaptureEvent(), ')');
    param.BeginCapture();
    EXPECT_TRUE(control->GetSourceCapture().IsCaptured());
    EXPECT_FALSE(control->IsCaptured());
    // Leaving a parameter in the middle of a gesture counts as its end for this control, although
    // the parameter itself is still captured.
    control->Connect(other);
    EXPECT_EQ(source.Take(), "()");
    control->Connect(param);
    EXPECT_EQ(source.Take(), "(") << "the gesture had begun earlier";
    param.EndCapture();
    EXPECT_EQ(source.Take(), ")");
}

TEST_F(ParamControl, StopsUsingThePreviousParameter) {
    CEventLog positions;
    positions.Listen(control->GetPositionChangedEvent(), 'p');
    {
        CTestParam passing(3, 0, 4);
        control->Connect(passing);
        EXPECT_EQ(control->GetPosition(), 0.75);
        // The control must let go of the parameter before the block ends and destroys it.
        control->Connect(other);
    }
    positions.Take();
    param.SetValue(1);
    param.GetInfo().SetMax(10);
    EXPECT_EQ(positions.Take(), "");
    control->SetPosition(1);
    EXPECT_EQ(other.GetValue(), 1);
    EXPECT_EQ(&static_cast<IParamControl&>(*control).GetConnectedObject(), &other);
}

TEST_F(ParamControl, FineModeDividesTheSteps) {
    control->SetFineMode(true);
    EXPECT_TRUE(control->IsFineMode());
    EXPECT_EQ(control->GetPositionsCount(), -1);
    control->SetFineMode(false);

    control->SetPositionsCount(11);
    control->SetFineMode(true);
    // 11 positions are 10 steps; ten fine steps for each make 100, so 101 positions.
    EXPECT_EQ(control->GetPositionsCount(), 101);
    control->SetFineRatio(0);
    EXPECT_EQ(control->GetFineRatio(), 1);
    EXPECT_EQ(control->GetPositionsCount(), 11);
    control->SetFineRatio(10);

    // The parameter keeps its exact value when fine mode ends.
    control->SetPosition(0.53);
    CEventLog mapping;
    mapping.Listen(control->GetMappingChangedEvent(), 'm');
    // 0.53 is one of the 101 fine positions, but the 11 coarse ones would round it to 0.5.
    control->SetFineMode(false);
    EXPECT_EQ(control->GetPositionsCount(), 11);
    EXPECT_EQ(mapping.Take(), "");
    EXPECT_EQ(control->GetPosition(), 0.53);

    // Ten times as many steps would overflow an int, so fine mode is refused.
    control->SetPositionsCount(INT32_MAX);
    control->SetFineMode(true);
    EXPECT_FALSE(control->IsFineMode());
    EXPECT_EQ(control->GetPositionsCount(), INT32_MAX);
}

TEST_F(ParamControl, HasNoFineModeIfTheParameterHasTooFewValues) {
    CTestParam steps(0, 0, 4);
    steps.GetInfo().SetType(Objects::ParamInteger);
    control->SetPositionsCount(3);
    control->SetFineMode(true);
    // Fine mode would need 21 positions, but the parameter has only 5 values, so connecting
    // switches it off.
    control->Connect(steps);
    EXPECT_FALSE(control->IsFineMode());
    EXPECT_EQ(control->GetPositionsCount(), 3);
    control->SetFineMode(true);
    EXPECT_FALSE(control->IsFineMode());
    EXPECT_EQ(control->GetPositionsCount(), 3);

    // With more values, the parameter allows fine mode. Its range may change meanwhile.
    steps.GetInfo().SetMax(100);
    control->SetFineMode(true);
    EXPECT_EQ(control->GetPositionsCount(), 21);
    steps.GetInfo().SetMax(10);
    control->SetFineMode(false);
    EXPECT_EQ(control->GetPositionsCount(), 3);
    control->SetFineMode(true);
    control->SetPositionsCount(2);
    EXPECT_EQ(control->GetPositionsCount(), 2);
    control->SetFineMode(false);
    EXPECT_EQ(control->GetPositionsCount(), 2);
    // The control belongs to the fixture and outlives the local parameter, so it must be connected
    // to a longer-lived one.
    control->Connect(param);
}

} // namespace
} // namespace Ardel::DataModel::Controls
