// What is kept in pictures while an interface is open: buffers of windows, faded groups, stretched images, 3D
// views. All together they get so much and no more, whatever a skin asks for. Who gets nothing draws in a
// plainer or slower way.
#pragma once

#include "foundation/core/Geometry.h"

#include <cstddef>

namespace Ardel::Graphics {

class CPictureShare {
public:
    CPictureShare() = default;
    CPictureShare(const CPictureShare&) = delete;
    CPictureShare& operator=(const CPictureShare&) = delete;
    ~CPictureShare() { Release(); }

    // What it had before is given back in any case.
    bool Take(size_t bytes);
    bool Take(const Core::C2DSize& size); // of a picture with 32 bits a pixel
    void Release();

private:
    size_t bytes_ = 0;
};

} // namespace Ardel::Graphics
