// A picture with one pixel for each sample, stretched over a widget.
#pragma once

#include "graphics/Bitmap.h"
#include "graphics/DibPixel.h"

namespace Ardel::DataModel::GUIWidgets {

// So many samples along an axis of a widget; two on a pixel are as fine as anybody sees.
int GetMapSamples(double wanted, int pixels);

class CSampleMap {
public:
    Core::C2DSize GetSize() const { return size_; }
    void Reset(const Core::C2DSize& size); // and clears it
    void SetPixel(int x, int y, const Graphics::CColor& color) { pixels_.At(x, y).Set(color); }
    void Draw(Graphics::IDrawSurface& surface, const Core::C2DRectangle& part,
              const Core::C2DRectangle& place) const;

private:
    Core::C2DSize size_;
    Graphics::CDIBBitmap bitmap_{{}, 32};
    Graphics::TDIBPixels<Graphics::CDIB32BGRIterator> pixels_{nullptr, 0, 0};
};

} // namespace Ardel::DataModel::GUIWidgets
