// A picture with one pixel for each sample, stretched over a widget.
#pragma once

#include "graphics/Bitmap.h"
#include "graphics/DibPixel.h"
#include "widgets/controls/ParamViewerConfig.h"

namespace Ardel::DataModel::GUIWidgets {

// How many samples so many pixels get: at least one, and at most two on each, which is as fine as
// anybody sees. An axis that has positions gets one for each of them.
int GetMapSamples(int pixels, float samplesPerPixel);
int GetMapSamples(const Controls::IParamViewerConfig& axis, int pixels, float samplesPerPixel);

// The position of a sample, 0 to 1.
inline double GetSamplePosition(int sample, int count) {
    return count > 1 ? static_cast<double>(sample) / (count - 1) : 0;
}

class CSampleMap {
public:
    CSampleMap() = default;
    CSampleMap(const CSampleMap&) = delete;
    CSampleMap& operator=(const CSampleMap&) = delete;
    ~CSampleMap() { Reset({}); }

    Core::C2DSize GetSize() const { return bitmap_.GetSize(); }
    // So many samples or, where the other maps leave less room than that, fewer.
    Core::C2DSize Fit(Core::C2DSize wanted) const;
    void Reset(const Core::C2DSize& size); // and clears it
    void SetPixel(int x, int y, const Graphics::CColor& color) { pixels_.At(x, y).Set(color); }
    void Draw(Graphics::IDrawSurface& surface, const Core::C2DRectangle& part,
              const Core::C2DRectangle& place) const;

private:
    Graphics::CDIBBitmap bitmap_{{}, 32};
    Graphics::TDIBPixels<Graphics::CDIB32BGRIterator> pixels_{nullptr, 0, 0};
};

} // namespace Ardel::DataModel::GUIWidgets
