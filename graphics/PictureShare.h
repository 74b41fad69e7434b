// Limits the memory for pictures that are kept while editors are open: window buffers, faded groups,
// stretched images and 3D views. Each picture reserves its share of a fixed amount. If that fails, it must be
// drawn in a simpler or slower way.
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

    // Releases what was reserved before, even if the new reservation fails.
    bool Reserve(size_t bytes);
    bool Reserve(const Core::C2DSize& size); // for a picture with 32 bits per pixel
    void Release();

private:
    size_t bytes_ = 0;
};

} // namespace Ardel::Graphics
