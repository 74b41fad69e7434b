#include "foundation/core/Vector.h"

#include <gtest/gtest.h>

#include <memory>
#include <string>

using namespace Ardel::Core;

TEST(Vector, GrowthPolicies) {
    const int32_t exponential[][3] = {{0, 0, 0},  {0, 1, 4},      {0, 5, 8},      {4, 5, 8},
                                      {8, 9, 12}, {12, 13, 20},   {20, 21, 32},   {12, 8, 12},
                                      {12, 7, 8}, {100, 67, 100}, {100, 66, 100}, {100, 65, 68},
                                      {1, 0, 1},  {2, 0, 0},      {5, 3, 5},      {3, 1, 4}};
    for (const auto& [current, needed, capacity] : exponential)
        EXPECT_EQ(CExpGrowthStrategy().GetCapacity(current, needed), capacity) << current << ", " << needed;
    const int32_t step[][3] = {{0, 1, 1}, {3, 4, 4}, {4, 3, 4}, {4, 2, 2}, {4, 0, 0}};
    for (const auto& [current, needed, capacity] : step)
        EXPECT_EQ(CStepGrowthStrategy().GetCapacity(current, needed), capacity) << current << ", " << needed;
}

TEST(Vector, LoweringTheCountReallocatesOnlyOnRequest) {
    const std::string initial[] = {"a", "b", "c", "d"};
    TDynamicVector<std::string> vector(4, initial);
    const std::string* const place = vector.GetData();
    vector.SetCount(1, false);
    EXPECT_EQ(vector.GetData(), place);
    vector.SetCount(4, false);
    EXPECT_EQ(vector.GetData(), place);
    EXPECT_EQ(vector[3], "d");

    vector.SetCount(2, true);
    EXPECT_NE(vector.GetData(), place);
    EXPECT_EQ(vector.GetCapacity(), 2);
    vector.SetCount(5, false);
    EXPECT_EQ(vector[1], "b");
    EXPECT_EQ(vector[2], "");
    vector.Clear();
    EXPECT_EQ(vector.GetData(), nullptr);
}

TEST(Vector, CopiesAndMoves) {
    const int initial[] = {1, 2, 3};
    TDynamicVector<int> vector(3, initial);
    TDynamicVector<int> copy(vector);
    copy[0] = 9;
    EXPECT_EQ(vector[0], 1);
    const int* const place = vector.GetData();
    copy = std::move(vector);
    EXPECT_EQ(copy.GetData(), place);
    EXPECT_EQ(copy.GetCount(), 3);
    vector = copy;
    EXPECT_EQ(vector[2], 3);
    EXPECT_EQ(TDynamicVector<int>(TDynamicVector<int>()).GetData(), nullptr);
}

TEST(Vector, HoldsElementsThatCannotBeCopied) {
    TNCDynamicVector<std::unique_ptr<int>> vector(1);
    vector[0] = std::make_unique<int>(1);
    vector.SetCount(3, false);
    EXPECT_EQ(vector.GetCount(), 3);
    EXPECT_EQ(vector[0], nullptr);
}
