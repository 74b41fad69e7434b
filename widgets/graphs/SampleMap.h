// A bitmap with one pixel for each sample of a graph. It is stretched to fill the widget.
#pragma once

#include "graphics/Bitmap.h"
#include "graphics/DibPixel.h"
#include "widgets/controls/ParamViewerConfig.h"

namespace Ardel::DataModel::GUIWidgets {

// The number of samples for a widget's width or height. There is at least one, and at most two per pixel,
// because more would look the same. Within these limits, an axis with positions gets one sample for each
// visible position.
int GetSampleCount(int pixels, float samplesPerPixel);
int GetSampleCount(const Controls::IParamViewerConfig& axis, int pixels, float samplesPerPixel);

inline double GetSamplePosition(int sample, int count) { // 0 to 1
    return count > 1 ? static_cast<double>(sample) / (count - 1) : 0;
}

class CSampleMap {
public:
    CSampleMap() = default;
    CSampleMap(const CSampleMap&) = delete;
    CSampleMap& operator=(const CSampleMap&) = delete;
    ~CSampleMap() { Reset({}); }

    Core::C2DSize GetSize() const { return bitmap_.GetSize(); }
    // Reduces the wanted size if all maps together would otherwise exceed their limit.
    Core::C2DSize LimitSize(Core::C2DSize wanted) const;
    void Reset(const Core::C2DSize& size); // also clears all pixels
    void SetPixel(int x, int y, const Graphics::CColor& color) { pixels_.At(x, y).Set(color); }
    void Draw(Graphics::IDrawSurface& surface, const Core::C2DRectangle& part,
              const Core::C2DRectangle& place) const;

private:
    Graphics::CDIBBitmap bitmap_{{}, 32};
    Graphics::TDIBPixels<Graphics::CDIB32BGRIterator> pixels_{nullptr, 0, 0};
};

} // namespace Ardel::DataModel::GUIWidgets
