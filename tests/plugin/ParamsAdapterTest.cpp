/*
 * Checks that the values read from a parameters adapter start with the defaults and follow later
 * changes.
 */
#include "plugin/ParamsAdapter.h"

#include "tests/plugin/ParamInfos.h"

#include <gtest/gtest.h>

namespace Ardel::Audio::Plugin {
namespace {

TEST(ParamsAdapterTest, StartsWithDefaultsAndFollowsTheParameters) {
    // The default 3 of the second parameter lies above its maximum 1, so its first value is 1.
    const DataModel::Objects::CParamInfo descriptions[] = {{2, -20, 20, 5, "Gain", "dB", ""},
                                                           {2, 0, 1, 3, "Mix", "", ""}};
    CConstParamsAdapter params(CParamInfos(2, descriptions));
    EXPECT_STREQ(params.Get(0).GetInfo().GetUnit(), "dB");
    EXPECT_EQ(params.UpdateValues().GetValue(0), 5);
    EXPECT_EQ(params.UpdateValues().GetValue(1), 1) << "a default beyond the range is clamped";
    params.At(0).SetValue(-7);
    // The values are fetched again after the change: the first becomes -7, the second remains 1.
    const DSP::IConstParamsValues& values = params.UpdateValues();
    EXPECT_EQ(values.GetCount(), 2);
    EXPECT_EQ(values.GetValue(0), -7);
    EXPECT_EQ(values.GetValue(1), 1);
    EXPECT_EQ(CParamsAdapter(CParamInfos(0)).UpdateValues().GetCount(), 0);
}

} // namespace
} // namespace Ardel::Audio::Plugin
