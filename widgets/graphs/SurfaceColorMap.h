// Draws a surface as seen from above, with its heights as colours.
#pragma once

#include "widgets/ColorGradient.h"
#include "widgets/controls/CurveViewer.h"
#include "widgets/graphs/GraphGraphics.h"
#include "widgets/graphs/GraphWidget.h"
#include "widgets/graphs/SampleMap.h"

namespace Ardel::DataModel::GUIWidgets {

// A change of the surface, a colour or the orientation marks the stored map as stale, and the next
// Draw fills it again. A new widget size or sample rate needs no mark, because Draw compares the
// number of samples with the size of the map.
class CGUISurfaceColorMapDrawer final : public CZoomedGraphics {
public:
    explicit CGUISurfaceColorMapDrawer(Controls::ISurfaceViewer& surface);

    void SetLowColor(const Graphics::CColor& color);
    void SetHighColor(const Graphics::CColor& color);
    void SetSampleRate(float samplesPerPixel);
    void SetVertical(bool vertical); // x runs upwards and y to the right

    void Draw(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion* clip) override;
    bool IsTransparent() const override { return false; }

private:
    void OnChanged();
    void FillMap(const Core::C2DSize& samples);

    Controls::ISurfaceViewer& surface_;
    CColorGradient gradient_;
    float samplesPerPixel_ = 1;
    bool vertical_ = false;
    CSampleMap map_;
    // Initially true, so that the first Draw fills the map.
    bool isMapStale_ = true;
    // Must stay above changeListener_, which receives its address in the constructor and is
    // destroyed before it.
    Core::TCommand<CGUISurfaceColorMapDrawer> onChanged_{this, &CGUISurfaceColorMapDrawer::OnChanged};
    CoreUtilities::CCallbackHelper changeListener_;
};

using CGUISurfaceColorMap = TGraphWidget<Controls::CSurfaceViewer, CGUISurfaceColorMapDrawer>;

} // namespace Ardel::DataModel::GUIWidgets
