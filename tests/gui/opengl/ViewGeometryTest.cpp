/*
 * Checks the calculations behind the 3D view without any window: turning angles into a matrix and
 * back, and rotating a scene with the mouse like a ball. Different angles can describe the same
 * rotation, so most results are compared as matrices.
 */
#include "gui/opengl/ViewGeometry.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

namespace Ardel::GUI::OpenGL {
namespace {

constexpr float right = std::numbers::pi_v<float> / 2;

// Compares element by element, and names the index of each one that differs too much.
void ExpectSameMatrix(const CMatrix& a, const CMatrix& b, float tolerance) {
    for (size_t i = 0; i < a.size(); ++i)
        EXPECT_NEAR(a[i], b[i], tolerance) << i;
}

TEST(ViewGeometry, AnglesCanBeRecoveredFromTheirMatrix) {
    // These x and z lie between -pi and pi, and y lies strictly between two right angles. Within
    // this range, the angles of a matrix are unique and can be compared directly.
    for (const float x : {-3.0f, -0.4f, 0.0f, 2.0f})
        for (const float y : {-1.5f, 0.0f, 0.7f})
            for (const float z : {-2.0f, 0.0f, 0.3f}) {
                const C3DVector angles = GetRotationAngles(GetRotationMatrix({x, y, z}));
                EXPECT_NEAR(angles[XAxis], x, 1e-4);
                EXPECT_NEAR(angles[YAxis], y, 1e-4);
                EXPECT_NEAR(angles[ZAxis], z, 1e-4);
            }
    // If y is a right angle, different angles can give the same matrix. So only the matrices are compared.
    for (const float y : {right, -right})
        for (const float x : {0.0f, 1.0f, -2.5f}) {
            const CMatrix matrix = GetRotationMatrix({x, y, 0.5f});
            ExpectSameMatrix(GetRotationMatrix(GetRotationAngles(matrix)), matrix, 1e-3f);
        }
    CMatrix inexact = GetRotationMatrix({0, right, 0});
    // Rounding can make an element slightly larger than 1. A plain arcsine of it would not be a
    // number.
    inexact[8] *= 1.000001f;
    EXPECT_TRUE(std::isfinite(GetRotationAngles(inexact)[YAxis]));
}

TEST(ViewGeometry, TrackballFollowsTheMouse) {
    // With an odd size, pixel 100 is exactly in the middle.
    const Core::C2DSize view{201, 201};
    // Dragging to the right moves the front of the ball to the right.
    const C3DVector rolled = RotateByTrackball({}, {0, 0, -2}, view, {100, 100}, {120, 100});
    // Elements 8 and 9 tell how far the front has turned to the right and vertically. A horizontal
    // drag must change only the first.
    EXPECT_GT(GetRotationMatrix(rolled)[8], 0.15f);
    EXPECT_NEAR(GetRotationMatrix(rolled)[9], 0, 0.01f);
    // A drag that ends where it began returns the very same angles, without rounding errors.
    EXPECT_EQ(RotateByTrackball(rolled, {0, 0, -2}, view, {50, 50}, {50, 50}), rolled);
    const C3DVector turned = RotateByTrackball({0, 0, right}, {0, 0, -2}, view, {100, 100}, {120, 100});
    EXPECT_GT(GetRotationMatrix(turned)[8], 0.15f) << "also to the right if the scene is already turned";

    // Near a right angle, the angles themselves may jump. The matrix must still change only
    // slightly if the mouse moves by one pixel.
    for (const float y : {right, -right}) {
        const C3DVector side{0.3f, y, 0};
        ExpectSameMatrix(GetRotationMatrix(RotateByTrackball(side, {0, 0, -2}, view, {100, 100}, {101, 100})),
                         GetRotationMatrix(side), 0.02f);
    }
    // If the scene has been moved, it turns about its own centre.
    const float tenPixels = static_cast<float>(10 * GetPixelExtent(-2, view));
    // The scene's centre is 10 pixels right of the middle and 30 above it, at (110, 70). From
    // there, the mouse moves by (20, 5), just as in the centred case.
    const C3DVector moved = RotateByTrackball({}, {tenPixels, 3 * tenPixels, -2}, view, {110, 70}, {130, 75});
    const C3DVector centred = RotateByTrackball({}, {0, 0, -2}, view, {100, 100}, {120, 105});
    ExpectSameMatrix(GetRotationMatrix(moved), GetRotationMatrix(centred), 1e-5f);

    // At z = 0, the scene is at the eye, where the distance to divide by vanishes.
    const C3DVector near = RotateByTrackball({}, {1, 1, 0}, view, {100, 100}, {120, 100});
    // The sum is finite only if all three angles are.
    EXPECT_TRUE(std::isfinite(near[0] + near[1] + near[2]));
}

} // namespace
} // namespace Ardel::GUI::OpenGL
