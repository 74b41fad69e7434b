// Masks determine where a picture reacts to the mouse (one bit per pixel) or how opaque it is (grey levels).
#pragma once

#include "graphics/Bitmap.h"

namespace Ardel::Graphics {

// The mask has one bit per pixel, which is set where the image is fully opaque.
std::unique_ptr<ISharedBitmap> CreateAlphaMask(const IImage& image);
// The mask has one bit per pixel, which is set where the image is white.
std::unique_ptr<ISharedBitmap> CreateMaskOfWhitePixels(const IImage& image);
// Uses the mask's grey levels as alpha. Both bitmaps must have the same size and 32 bits per pixel.
std::unique_ptr<CDIBBitmap> ApplyGreyMask(const IBitmap& picture, const IBitmap& mask);
std::unique_ptr<ISharedImage> CombineImageAndMask(const IImage& picture, const IImage& mask,
                                                  const IDrawSurface* compatible);

CColor GetImagePixelColor(const IBitmap& bitmap, const Core::C2DPoint& point); // black outside the bitmap
float GetAlphaAt(const IBitmap& bitmap, const Core::C2DPoint& point); // 0 to 1; 1 outside, or without alpha

} // namespace Ardel::Graphics
