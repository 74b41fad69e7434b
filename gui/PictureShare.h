// What the widgets of a window keep in pictures of their own: buffers, faded groups, 3D views. Together they
// get so much and no more, whatever a skin asks for. Who gets nothing draws in a plainer way.
#pragma once

#include "foundation/core/Geometry.h"
#include "platform/Handles.h"

#include <cstddef>

namespace Ardel::GUI {

class CPictureShare {
public:
    CPictureShare() = default;
    CPictureShare(const CPictureShare&) = delete;
    CPictureShare& operator=(const CPictureShare&) = delete;
    ~CPictureShare() { Release(); }

    // For a widget of that top-level window. What it had before is given back in any case.
    bool Take(HWND topLevel, size_t bytes);
    bool Take(HWND topLevel, const Core::C2DSize& size); // of a picture with 32 bits a pixel
    void Release();

private:
    HWND topLevel_ = nullptr;
    size_t bytes_ = 0;
};

} // namespace Ardel::GUI
