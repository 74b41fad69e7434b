// Masks made of images, images made with masks, and what lies at a point of them.
#pragma once

#include "graphics/Bitmap.h"

namespace Ardel::Graphics {

// One bit a pixel, set where the image is fully opaque.
std::unique_ptr<ISharedBitmap> CreateAlphaMask(const IImage& image);
// One bit a pixel, set where the image is white.
std::unique_ptr<ISharedBitmap> CreateWhiteMask(const IImage& image);
// The picture with the mask's grey levels as its alpha. Bitmaps must have 32 bits a pixel and one size.
std::unique_ptr<CDIBBitmap> ApplyGreyMask(const IBitmap& picture, const IBitmap& mask);
std::unique_ptr<ISharedImage> CombineImageAndMask(const IImage& picture, const IImage& mask,
                                                  const IDrawSurface* compatible);

CColor GetImagePixelColor(const IBitmap& bitmap, const Core::C2DPoint& point); // black outside
float GetAlphaAt(const IBitmap& bitmap, const Core::C2DPoint& point);          // 0 to 1; 1 when it has none

} // namespace Ardel::Graphics
