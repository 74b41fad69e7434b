/*
 * Checks what capture objects store and when they notify. The tests attach a log, change an object
 * and take the logged letters: 'v' for a changed value, '(' and ')' for the ends of a gesture, 's'
 * for a parameter's set event. Take also empties the log, so an expectation covers only the steps
 * since the previous one.
 */
#include "datamodel/CaptureCurve.h"
#include "datamodel/CaptureParam.h"
#include "datamodel/CaptureString.h"
#include "foundation/functions/ConstantFunction.h"
#include "tests/datamodel/EventLog.h"

#include <gtest/gtest.h>

#include <cmath>

namespace Ardel::DataModel::Objects {
namespace {

TEST(CaptureParam, ClampsValuesAndHasDifferentEventsForSetsAndChanges) {
    CCaptureParam param;
    CEventLog log;
    log.ListenTo(param);
    log.Listen(param.GetValueSetEvent(), 's');

    // The 3 is clamped to 0, which is the value already held, so only the set event fires.
    param.SetValue(3);
    EXPECT_EQ(param.GetValue(), 0) << "no range yet";
    EXPECT_EQ(log.Take(), "s");

    param.GetInfo().SetMax(1);
    // Clamped from 2 to 1, which differs from 0. The change event comes before the set event;
    // setting 2 again gives 1 again and no 'v'.
    param.SetValue(2);
    EXPECT_EQ(param.GetValue(), 1);
    EXPECT_EQ(log.Take(), "vs");
    param.SetValue(2);
    EXPECT_EQ(log.Take(), "s");

    // NaN passes through the clamping and counts as a change.
    param.SetValue(NAN);
    EXPECT_TRUE(std::isnan(param.GetValue()));
    EXPECT_EQ(log.Take(), "vs");
}

TEST(CaptureParam, ClampsItsValueWhenTheRangeChanges) {
    CCaptureParam param;
    param.GetInfo().SetMax(10);
    param.SetValue(8);
    CEventLog log;
    log.ListenTo(param);
    log.Listen(param.GetValueSetEvent(), 's');

    param.GetInfo().SetMin(2);
    EXPECT_EQ(log.Take(), "");
    // Cuts the stored 8 to 5. This fires the change event but not the set event, because nobody
    // called SetValue.
    param.GetInfo().SetMax(5);
    EXPECT_EQ(param.GetValue(), 5);
    EXPECT_EQ(log.Take(), "v");
    param.GetInfo().SetMax(1);
    param.SetValue(3);
    EXPECT_EQ(param.GetValue(), 1) << "if the minimum is greater than the maximum, the maximum applies";
}

template <class Object>
class CaptureGesture : public testing::Test {};
using Objects = testing::Types<CCaptureParam, CCaptureString, CCaptureCurve, CCaptureSurface,
                               CCaptureCustomProperty, CCaptureText>;
TYPED_TEST_SUITE(CaptureGesture, Objects);

TYPED_TEST(CaptureGesture, NotifiesOnlyWhenItBeginsOrEnds) {
    TypeParam object;
    CEventLog log;
    log.ListenTo(object);
    // Ending a gesture that never began must stay silent.
    object.EndCapture();
    EXPECT_EQ(log.Take(), "");
    object.BeginCapture();
    object.BeginCapture();
    EXPECT_TRUE(object.IsCaptured());
    object.EndCapture();
    object.EndCapture();
    EXPECT_FALSE(object.IsCaptured());
    EXPECT_EQ(log.Take(), "()");
}

TEST(CaptureString, NotifiesOnlyOfDifferentTexts) {
    CCaptureString string;
    CEventLog log;
    log.ListenTo(string);
    // Null counts as the empty text the object starts with, so neither call is a change.
    string.SetValue(nullptr);
    string.SetValue("");
    EXPECT_EQ(log.Take(), "");
    string.SetValue("a");
    // Equal letters from another string object, so texts must be compared by content and not by
    // address.
    string.SetValue(Core::CCharString("a").GetString());
    EXPECT_EQ(log.Take(), "v");
    string.SetValue(nullptr);
    EXPECT_STREQ(string.GetValue(), "");
    EXPECT_EQ(log.Take(), "v");

    CCaptureText text("a");
    log.ListenTo(text);
    // The argument is the object's own text, which must survive being replaced by itself.
    text.SetValue(text.GetValue());
    EXPECT_STREQ(text.GetValue(), "a");
    EXPECT_EQ(log.Take(), "v") << "a text without a description always notifies";
}

TEST(CaptureCurve, ClonesItsValueAndAlwaysNotifies) {
    CCaptureCurve curve;
    EXPECT_EQ(curve.GetValue().Evaluate(0.3), 0.3);
    CEventLog log;
    log.ListenTo(curve);
    {
        // Destroyed before the curve is evaluated, so the curve has to hold a clone.
        const Math::CConstantFunction seven(7);
        curve.SetValue(seven);
    }
    EXPECT_EQ(curve.GetValue().Evaluate(0.3), 7);
    // The argument refers to the value being replaced, so it must be cloned before the old value
    // is released.
    curve.SetValue(curve.GetValue());
    EXPECT_EQ(curve.GetValue().Evaluate(0.3), 7);
    EXPECT_EQ(log.Take(), "vv");
}

TEST(CaptureCurve, StartsWithDefaultsOfItsKind) {
    EXPECT_EQ(CCaptureSurface().GetValue().Evaluate(1, 3), 2);
    EXPECT_TRUE(CCaptureCustomProperty().GetValue().IsEqual(CEmptyDynamicPropertyValue()));

    // With false the curve neither clones nor owns the function, so the function is declared first
    // to outlive it.
    const Math::CConstantFunction borrowed(4);
    const CConstCaptureCurve borrower(&borrowed, false);
    EXPECT_EQ(&borrower.GetValue(), &borrowed);
}

} // namespace
} // namespace Ardel::DataModel::Objects
