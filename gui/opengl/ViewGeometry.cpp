#include "gui/opengl/ViewGeometry.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace Ardel::GUI::OpenGL {

namespace {

using C3x3 = std::array<std::array<double, 3>, 3>; // rows
using CDirection = std::array<double, 3>;

// The direction of a shorter vector would only be the result of rounding errors.
constexpr double minLength = 4.37114e-05;

C3x3 Multiply(const C3x3& a, const C3x3& b) {
    C3x3 product{};
    for (size_t row = 0; row < 3; ++row)
        for (size_t column = 0; column < 3; ++column)
            for (size_t i = 0; i < 3; ++i)
                product[row][column] += a[row][i] * b[i][column];
    return product;
}

// The axis must have the length 1.
C3x3 MakeRotation(const CDirection& axis, double angle) {
    const auto [x, y, z] = axis;
    const double c = std::cos(angle), s = std::sin(angle), d = 1 - c;
    return {{{x * x * d + c, x * y * d - z * s, x * z * d + y * s},
             {y * x * d + z * s, y * y * d + c, y * z * d - x * s},
             {z * x * d - y * s, z * y * d + x * s, z * z * d + c}}};
}

C3x3 MakeRotation(const C3DVector& angles) {
    return Multiply(
        Multiply(MakeRotation({1, 0, 0}, -angles[XAxis]), MakeRotation({0, 1, 0}, -angles[YAxis])),
        MakeRotation({0, 0, 1}, -angles[ZAxis]));
}

CMatrix ToMatrix(const C3x3& rotation) {
    CMatrix matrix{};
    for (size_t row = 0; row < 3; ++row)
        for (size_t column = 0; column < 3; ++column)
            matrix[column * 4 + row] = static_cast<float>(rotation[row][column]);
    matrix[15] = 1;
    return matrix;
}

double GetLength(const CDirection& v) { return std::hypot(v[0], v[1], v[2]); }

double GetDotProduct(const CDirection& a, const CDirection& b) {
    return a[0] * b[0] + a[1] * b[1] + a[2] * b[2];
}

CDirection GetCrossProduct(const CDirection& a, const CDirection& b) {
    return {a[1] * b[2] - a[2] * b[1], a[2] * b[0] - a[0] * b[2], a[0] * b[1] - a[1] * b[0]};
}

CDirection Normalize(const CDirection& v) {
    const double length = GetLength(v);
    if (length <= minLength) return {};
    return {v[0] / length, v[1] / length, v[2] / length};
}

} // namespace

CMatrix GetRotationMatrix(const C3DVector& angles) { return ToMatrix(MakeRotation(angles)); }

C3DVector GetRotationAngles(const CMatrix& m) {
    const float sine = std::clamp(m[8], -1.0f, 1.0f);
    const float y = -std::asin(sine);
    // After a quarter turn about y, rotations about x and z have the same effect, so z can be 0.
    if (std::abs(sine) == 1) return {std::atan2(-sine * m[1], -sine * m[2]), y, 0};
    return {std::atan2(m[9], m[10]), y, std::atan2(m[4], m[0])};
}

double GetPixelExtent(float distance, const Core::C2DSize& view) {
    return 2 * std::tan(ViewAngle / 360 * std::numbers::pi) * -static_cast<double>(distance) / view.height;
}

C3DVector RotateByTrackball(const C3DVector& angles, const C3DVector& translation, const Core::C2DSize& view,
                            const Core::C2DPoint& from, const Core::C2DPoint& to) {
    const double pixelExtent = GetPixelExtent(translation[ZAxis], view);
    const auto toPixels = [&](float distance) { return pixelExtent > 0 ? distance / pixelExtent : 0; };
    const double centreX = view.width / 2.0 + toPixels(translation[XAxis]);
    const double centreY = view.height / 2.0 - toPixels(translation[YAxis]);
    // The direction from the ball's centre to the place on its surface that is seen at the pixel, or to its
    // edge if the pixel is outside the ball. The ball is about as wide and as high as the view, and x and y
    // go from -1 to 1 across it.
    const auto getBallDirection = [&](const Core::C2DPoint& pixel) {
        const double x = (pixel.x - centreX) * 2 / (view.width - 1);
        const double y = (pixel.y - centreY) * -2 / (view.height - 1); // upwards, unlike pixels
        return Normalize({x, y, std::sqrt(std::max(0.0, 1 - x * x - y * y))});
    };
    const CDirection before = getBallDirection(from), after = getBallDirection(to);
    // The ball turns about the axis that is perpendicular to both directions, by the angle between them.
    const CDirection axis = GetCrossProduct(before, after);
    if (GetLength(axis) <= minLength) return angles; // parallel directions don't define an axis
    const double angle = std::acos(std::clamp(GetDotProduct(before, after), -1.0, 1.0));
    const C3x3 turn = MakeRotation(Normalize(axis), angle);
    const C3x3 rotation = Multiply(turn, MakeRotation(angles)); // the new turn follows the previous rotation
    return GetRotationAngles(ToMatrix(rotation));
}

} // namespace Ardel::GUI::OpenGL
