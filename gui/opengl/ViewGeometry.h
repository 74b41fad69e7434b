// The arithmetic of a 3D view that the mouse turns and moves.
#pragma once

#include "foundation/core/Geometry.h"

#include <array>

namespace Ardel::GUI::OpenGL {

enum EAxis { XAxis, YAxis, ZAxis };
using C3DVector = std::array<float, 3>;
using CMatrix = std::array<float, 16>; // column by column

constexpr double ViewAngle = 45; // from the lower edge to the upper one, in degrees

// The scene is turned against the angles: about z first, then y, then x. They are radians.
CMatrix GetRotationMatrix(const C3DVector& angles);
C3DVector GetRotationAngles(const CMatrix& rotation);

// How much of the scene a pixel shows at a distance from the eye, which is a translation along z.
double GetPixelExtent(float distance, const Core::C2DSize& view);

// The mouse rolls a ball that lies around the scene's origin. Answers the new angles, or the old
// ones when it has hardly moved.
C3DVector RollBall(const C3DVector& angles, const C3DVector& translation, const Core::C2DSize& view,
                   const Core::C2DPoint& from, const Core::C2DPoint& to);

} // namespace Ardel::GUI::OpenGL
