// Reads pictures from files into 32-bit bitmaps.
#pragma once

#include "graphics/Bitmap.h"

namespace Ardel::Graphics {

struct CLoadedImage {
    std::unique_ptr<ISharedImage> image; // null if it couldn't be loaded
    bool hasAlpha = false;               // if true, it must be drawn with DrawImageBlended
};

CLoadedImage LoadImageFile(const char* path); // reads files as BMP unless their extension is .png
CLoadedImage LoadPNGFile(const char* path);
CLoadedImage LoadBitmapFile(const char* path);

// Converts a picture with 24 bits per pixel. All others are returned unchanged.
std::unique_ptr<ISharedImage> ConvertTo32Bits(std::unique_ptr<ISharedImage> image);

} // namespace Ardel::Graphics
