// The legend of a colour map: shows which colour stands for which value.
#pragma once

#include "widgets/ColorGradient.h"
#include "widgets/graphs/GraphGraphics.h"
#include "widgets/graphs/GraphWidget.h"
#include "widgets/graphs/SampleMap.h"

namespace Ardel::DataModel::GUIWidgets {

class CColorScaleGraphics final : public CGraphGraphics {
public:
    explicit CColorScaleGraphics(Controls::IParamViewerConfig& axis) : axis_(axis) {
        RedrawOn(axis.GetMappingChangedEvent());
    }

    void SetLowColor(const Graphics::CColor& color);
    void SetHighColor(const Graphics::CColor& color);
    void SetVertical(bool vertical) { Change(vertical_, vertical); } // with position 0 at the bottom

    void Draw(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion* clip) override;
    bool IsTransparent() const override { return false; }

private:
    Controls::IParamViewerConfig& axis_;
    bool vertical_ = false;
    CColorGradient gradient_;
    CSampleMap strip_;
};

using CGUIColorScaleViewer = TGraphWidget<Controls::CParamViewerConfig, CColorScaleGraphics>;

} // namespace Ardel::DataModel::GUIWidgets
