#include "foundation/runtime/DynamicObject.h"

#include <gtest/gtest.h>

using namespace Ardel;

namespace {

struct CThing {
    static constexpr const char* InterfaceId = "{thing}";
    explicit CThing(int& alive) : alive(alive) { ++alive; }
    ~CThing() { --alive; }
    int& alive;
};

} // namespace

TEST(DynamicObject, KeepsTheFirstObjectAddedForAnInterface) {
    int alive = 0;
    CThing borrowed(alive);
    {
        Runtime::CDynamicObject object;
        auto* first = new CThing(alive);
        EXPECT_TRUE(object.Add<CThing>(first, true));
        EXPECT_FALSE(object.Add<CThing>(new CThing(alive), true));
        EXPECT_EQ(alive, 2);
        EXPECT_EQ(Runtime::Query<CThing>(object), first);
        EXPECT_EQ(object.QueryInterface("{other}"), nullptr);
        EXPECT_TRUE(
            object.AddObject(std::make_unique<Core::TOwnership<CThing>>(&borrowed, false), "{other}"));
        EXPECT_EQ(object.QueryInterface("{other}"), &borrowed);
    }
    EXPECT_EQ(alive, 1);
}
