/*
 * Draws a million random numbers and checks that the limits of a floating-point range both occur,
 * while an integer range excludes its upper one.
 */
#include "math/Random.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <set>

namespace Ardel::Math {

TEST(Random, CoversTheWholeRange) {
    const CRandomSeeder seeder;
    double low = 1;
    double high = 0;
    std::set<int> whole;
    for (int i = 0; i < 1000000; ++i) {
        const double value = RandomDouble(0, 1);
        low = std::min(low, value);
        high = std::max(high, value);
        const float single = RandomFloat(5, 1); // the limits may be exchanged
        ASSERT_TRUE(single >= 1 && single <= 5);
        whole.insert(RandomInt(3, 5));
    }
    EXPECT_EQ(low, 0);
    EXPECT_EQ(high, 1);
    EXPECT_EQ(whole, (std::set{3, 4}));
    EXPECT_EQ(RandomDouble(2, 2), 2);
    // An empty integer range is allowed and gives its lower limit.
    EXPECT_EQ(RandomInt(4, 4), 4);
}

} // namespace Ardel::Math
