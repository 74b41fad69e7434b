// Drawing images whole or in part. A part is given in the image's own pixels.
#pragma once

#include "foundation/core/Geometry.h"

#include <cstdint>

namespace Ardel::Graphics {

// Declares free functions that draw an image given a destination point but no destination size, so
// a caller can't ask for stretching here. Forward declarations are enough because the types appear
// only as references and pointers, which spares users of these functions the full class
// definitions.
class IBitmap;
class IDrawSurface;
class IImage;

void DrawImageAt(const IImage& image, IDrawSurface& surface, const Core::C2DPoint& destination);
void DrawImageRegionAt(const IImage& image, IDrawSurface& surface, const Core::C2DRectangle& part,
                       const Core::C2DPoint& destination);
void DrawImageBlendedAt(const IImage& image, IDrawSurface& surface, const Core::C2DPoint& destination,
                        uint8_t alpha);
void DrawImageRegionBlendedAt(const IImage& image, IDrawSurface& surface, const Core::C2DRectangle& part,
                              const Core::C2DPoint& destination, uint8_t alpha);
void DrawImageIntoBitmap(const IImage& image, IBitmap& bitmap, const IDrawSurface* compatible,
                         const Core::C2DPoint& destination);

} // namespace Ardel::Graphics
