// Calculations for a 3D view that is rotated and moved with the mouse.
#pragma once

#include "foundation/core/Geometry.h"

#include <array>

namespace Ardel::GUI::OpenGL {

enum EAxis { XAxis, YAxis, ZAxis };
using C3DVector = std::array<float, 3>;
using CMatrix = std::array<float, 16>; // column by column

constexpr double ViewAngle = 45; // the vertical field of view in degrees

// Angles are in radians. The scene is rotated by their negatives, first about z, then about y, then about x.
CMatrix GetRotationMatrix(const C3DVector& angles);
C3DVector GetRotationAngles(const CMatrix& rotation);

// The size of a pixel in the scene's units. The distance is the scene's z translation: negative if the scene
// is in front of the viewer.
double GetPixelExtent(float distance, const Core::C2DSize& view);

// Rotates the scene as if the mouse rolled a ball around the scene's origin. Returns the new angles, or the
// old ones if the mouse has hardly moved.
C3DVector RotateByTrackball(const C3DVector& angles, const C3DVector& translation, const Core::C2DSize& view,
                            const Core::C2DPoint& from, const Core::C2DPoint& to);

} // namespace Ardel::GUI::OpenGL
