/*
 * Checks that a parameter clamps each value to the range that applies when it is set, and notifies
 * only real changes.
 */
#include "datamodel/MTCaptureParam.h"

#include "tests/datamodel/Kinds.h"

namespace Ardel::DataModel {
namespace {

TEST(MTCaptureParamTest, NewRangesAffectOnlyLaterValues) {
    Objects::CMTCaptureParam param;
    TEventLog<CParamKind> log(param);
    param.SetValue(3); // clamped to 0: the range of a new parameter is [0, 0]
    EXPECT_EQ(log.Take(), "");
    param.GetInfo().SetMax(1);
    param.SetValue(2);
    param.SetValue(2);
    EXPECT_EQ(log.Take(), "1 ");
    param.GetInfo().SetMax(0.5);
    EXPECT_EQ(param.GetValue(), 1);
    EXPECT_EQ(log.Take(), "");
    // 1 equals the current value but is clamped to 0.5 before the comparison, so it counts as a
    // change.
    param.SetValue(1);
    EXPECT_EQ(log.Take(), "0.5 ");
    param.BeginCapture();
    param.BeginCapture();
    EXPECT_EQ(log.Take(), "[");

    const Objects::CMTCaptureParam copy(param);
    EXPECT_EQ(copy.GetValue(), 0.5);
    EXPECT_EQ(copy.GetInfo().GetMax(), 0.5);
    EXPECT_FALSE(copy.IsCaptured());
}

} // namespace
} // namespace Ardel::DataModel
