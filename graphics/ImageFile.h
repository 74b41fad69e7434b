// Reads pictures from files into 32-bit bitmaps.
#pragma once

#include "graphics/Bitmap.h"

namespace Ardel::Graphics {

struct CLoadedImage {
    std::unique_ptr<ISharedImage> image; // null when there is none to be had
    bool hasAlpha = false;               // to be blended
};

CLoadedImage LoadImageFile(const char* path); // PNG by its extension, else BMP
CLoadedImage LoadPNGFile(const char* path);
CLoadedImage LoadBitmapFile(const char* path);

// A picture of 24 bits becomes one of 32 bits, all opaque. Any other comes back as it is.
std::unique_ptr<ISharedImage> ConvertTo32Bits(std::unique_ptr<ISharedImage> image);

} // namespace Ardel::Graphics
