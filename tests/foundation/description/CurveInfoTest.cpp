#include "foundation/description/CurveInfo.h"

#include "foundation/functions/ConstantFunction.h"

#include <gtest/gtest.h>

using namespace Ardel;
using namespace Ardel::DataModel::Objects;

namespace {

CParamInfo Axis(double value) { return {ParamContinuous, 0, 10, value, "axis", "", ""}; }

} // namespace

TEST(CurveInfo, DefaultCurveFollowsTheDefaultValueOfItsAxis) {
    CCurveInfo info;
    EXPECT_EQ(info.GetName(), nullptr);
    EXPECT_EQ(info.GetDefaultCurve().Evaluate(1), 0);
    double seen = -1;
    Core::CFunctionCommand look([&] { seen = info.GetDefaultCurve().Evaluate(1); });
    info.GetInfoChangedEvent().AddListener(look);
    info.GetYParamInfo().SetDefaultValue(4);
    EXPECT_EQ(seen, 4);
}

TEST(CurveInfo, CopiesWithOneNotification) {
    const Math::CConstantFunction seven(7);
    const CCurveInfo source("Response", "", Axis(1), Axis(2), &seven);
    CCurveInfo target;
    int changes = 0;
    Core::CFunctionCommand count([&] { ++changes; });
    target.GetInfoChangedEvent().AddListener(count);
    target.CopyFrom(source);
    EXPECT_EQ(changes, 1);
    EXPECT_STREQ(target.GetName(), "Response");
    EXPECT_EQ(target.GetXParamInfo().GetDefaultValue(), 1);
    EXPECT_EQ(target.GetDefaultCurve().Evaluate(0), 7);
    target.SetYParamInfo(Axis(3)); // the target still listens to its axes
    EXPECT_EQ(changes, 2);
    EXPECT_EQ(target.GetDefaultCurve().Evaluate(0), 7);

    // Without a default curve, the axis's default value is used. The second copy stores it as a curve.
    const CCurveInfo bare("", "", Axis(1), Axis(2), nullptr);
    CCurveInfo copy(bare);
    CCurveInfo copyOfInterface(static_cast<const IConstCurveInfo&>(bare));
    copy.GetYParamInfo().SetDefaultValue(5);
    copyOfInterface.GetYParamInfo().SetDefaultValue(5);
    EXPECT_EQ(copy.GetDefaultCurve().Evaluate(0), 5);
    EXPECT_EQ(copyOfInterface.GetDefaultCurve().Evaluate(0), 2);
}

TEST(SurfaceInfo, CopyFromDoesNotReplaceTheDefaultSurface) {
    const CSurfaceInfo source("Map", nullptr, Axis(1), Axis(2), Axis(3));
    CSurfaceInfo constant(static_cast<const IConstSurfaceInfo&>(source)); // its surface has the value 3
    CSurfaceInfo bare;
    EXPECT_EQ(bare.GetDefaultSurface().Evaluate(0, 0), 0);

    int changes = 0;
    Core::CFunctionCommand count([&] { ++changes; });
    constant.GetInfoChangedEvent().AddListener(count);
    const CSurfaceInfo other("Other", nullptr, Axis(7), Axis(8), Axis(9));
    constant.CopyFrom(other);
    bare.CopyFrom(other);
    EXPECT_EQ(changes, 1);
    EXPECT_STREQ(constant.GetName(), "Other");
    EXPECT_EQ(constant.GetZParamInfo().GetDefaultValue(), 9);
    EXPECT_EQ(constant.GetDefaultSurface().Evaluate(0, 0), 3);
    EXPECT_EQ(bare.GetDefaultSurface().Evaluate(0, 0), 9);
}
