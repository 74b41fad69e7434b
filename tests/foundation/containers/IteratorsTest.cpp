#include "foundation/containers/Iterators.h"

#include <gtest/gtest.h>

#include <list>
#include <memory>
#include <string>

using namespace Ardel::Containers;

TEST(Iterators, MoveInBothDirections) {
    std::list<int> numbers{1, 2, 3};
    TStd2WaysIterator<int, std::list<int>> iterator(numbers);
    I2WaysIterator<int>& i = iterator;
    EXPECT_TRUE(i.IsDone());
    std::string walk;
    for (i.First(); !i.IsDone(); i.Next())
        walk += std::to_string(i.GetCurrent()++);
    i.Next();
    EXPECT_TRUE(i.IsDone());
    for (i.Last(); !i.IsDone(); i.Previous())
        walk += std::to_string(i.GetCurrent());
    EXPECT_EQ(walk, "123432");
    i.First(), i.MoveToEnd();
    EXPECT_TRUE(i.IsDone());

    numbers.clear();
    i.First();
    EXPECT_TRUE(i.IsDone());
    i.Last();
    EXPECT_TRUE(i.IsDone());
}

TEST(Iterators, CanDereferencePointers) {
    std::list<std::unique_ptr<int>> numbers;
    numbers.push_back(std::make_unique<int>(4));
    TStdConstIterator<int, decltype(numbers), CDereferenceAccess> i(numbers);
    i.First();
    EXPECT_EQ(i.GetCurrent(), 4);
    EXPECT_EQ(&i.GetCurrent(), numbers.front().get());
    i.Next();
    EXPECT_TRUE(i.IsDone());
}
