// Reads pictures from files into 32-bit bitmaps.
#pragma once

#include "graphics/Bitmap.h"

namespace Ardel::Graphics {

struct CLoadedImage {
    std::unique_ptr<ISharedImage> image; // null when there is none to be had
    bool hasAlpha = false;               // to be blended
};

CLoadedImage LoadImageFile(const char* path); // PNG by its extension, else BMP

} // namespace Ardel::Graphics
