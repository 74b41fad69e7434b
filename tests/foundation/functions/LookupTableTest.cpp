#include "foundation/functions/LookupTable.h"

#include <gtest/gtest.h>

#include <cmath>

using namespace Ardel::Core;

TEST(LookupTable, ApproximatesItsFunction) {
    const auto gain = [](double decibels) { return std::pow(10, decibels * 0.05); };
    const TLookupTable<double, TLinearInterpolator<double, double>> table(1024, -60, 60, gain);
    EXPECT_EQ(table.GetCount(), 1024);
    EXPECT_EQ(table.GetValues().size(), 1025u);
    EXPECT_EQ(table.GetScale(), 1023.0 / 120);
    for (double x = -60; x <= 60; x += 0.37)
        EXPECT_NEAR(table.Get(x), gain(x), gain(x) * 1e-4) << x;
    // Just below the maximum, rounding can make Get use the extra value at the end of the table.
    EXPECT_NEAR(table.Get(std::nextafter(60, 0)), gain(60), 1e-9);
    EXPECT_EQ(table.Get(1e9), gain(60));
    EXPECT_EQ(table.Get(-1e9), gain(-60));
    EXPECT_EQ(table.Get(NAN), gain(-60));
}
