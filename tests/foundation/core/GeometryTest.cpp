/*
 * Checks the arithmetic of rectangles that are stored as a position and a size, comparing whole
 * rectangles with worked results. PrintTo makes a failed comparison readable.
 */
#include "foundation/core/Geometry.h"

#include <gtest/gtest.h>

#include <ostream>

using Rect = Ardel::Core::C2DRectangle;
using Ardel::Core::C2DPoint;
using Ardel::Core::C2DVector;

namespace Ardel::Core {
// GoogleTest finds this function by argument-dependent lookup, so it must be in the namespace of
// C2DRectangle.
void PrintTo(const C2DRectangle& r, std::ostream* out) {
    *out << r.x << ' ' << r.y << ' ' << r.width << ' ' << r.height;
}
} // namespace Ardel::Core

TEST(Geometry, RectanglesBetweenTwoPixelsContainBoth) {
    const Rect r(C2DPoint{2, 3}, C2DPoint{5, 7});
    // Both pixels are included: columns 2 to 5 make a width of 4, and rows 3 to 7 a height of 5.
    EXPECT_EQ(r, Rect(2, 3, 4, 5));
    EXPECT_TRUE(r.Contains({2, 3}) && r.Contains({5, 7}));
    EXPECT_FALSE(r.Contains({6, 3}) || r.Contains({2, 8}) || r.Contains({1, 3}));
    EXPECT_EQ(C2DVector(C2DPoint{2, 3}, C2DPoint{1, 9}), C2DVector(-1, 6));
}

TEST(Geometry, Normalizes) {
    Rect r(10, 10, -4, 3);
    r.Normalize();
    EXPECT_EQ(r, Rect(6, 10, 4, 3));
}

TEST(Geometry, ComputesIntersectionAndUnion) {
    EXPECT_EQ(Rect::Intersection({0, 0, 10, 10}, {5, 5, 10, 10}), Rect(5, 5, 5, 5));
    // Without an overlap, the position is the larger left and top edge, and the size stops at 0
    // instead of becoming negative.
    EXPECT_EQ(Rect::Intersection({0, 0, 2, 2}, {5, 5, 1, 1}), Rect(5, 5, 0, 0));
    Rect r(0, 0, 0, 0);
    r.Union({5, 5, 2, 2});
    // An empty rectangle still counts with its position, so the union begins at 0, not at 5.
    EXPECT_EQ(r, Rect(0, 0, 7, 7));
    r.Union({-3, 2, 4, 9});
    EXPECT_EQ(r, Rect(-3, 0, 10, 11));
}

TEST(Geometry, SubtractsOnlyIfTheRestIsARectangle) {
    const struct {
        const char* what;
        Rect other, left;
    } cases[] = {
        {"right", {5, -1, 20, 20}, {0, 0, 5, 10}},
        {"left", {-5, 0, 8, 10}, {3, 0, 7, 10}},
        {"top", {0, -2, 10, 6}, {0, 4, 10, 6}},
        {"bottom", {-1, 7, 12, 3}, {0, 0, 10, 7}},
        {"all", {-1, -1, 20, 20}, {0, 19, 10, 0}},
        {"middle", {3, 3, 2, 2}, {0, 0, 10, 10}},
        {"column in the middle", {3, 0, 2, 10}, {0, 0, 10, 10}},
        {"corner", {5, 5, 20, 20}, {0, 0, 10, 10}},
        {"adjacent on the right", {10, 0, 5, 10}, {0, 0, 10, 10}},
        {"adjacent on the left", {-5, 0, 5, 10}, {0, 0, 10, 10}},
    };
    for (const auto& c : cases) {
        Rect r(0, 0, 10, 10);
        // Cuts something off only if the other rectangle spans the full width or height and
        // reaches over an edge. For "all", the top moves to the other's bottom, -1 + 20 = 19, and
        // the height becomes 0.
        r.Subtract(c.other);
        EXPECT_EQ(r, c.left) << c.what;
    }
}
