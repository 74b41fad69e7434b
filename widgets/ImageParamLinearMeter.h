// Shows a parameter as a bar with a thumb. Unlike a slider, it ignores the mouse.
#pragma once

#include "gui/light/LightWidget.h"
#include "widgets/ParamLinearGraphics.h"

namespace Ardel::DataModel::GUIWidgets {

class CGUIImageParamLinearMeter final : public GUI::CLightWidget {
public:
    explicit CGUIImageParamLinearMeter(IConstCaptureParam& param) : viewer_(param) { SetMouseEnabled(false); }

    Controls::CParamViewer& GetViewer() { return viewer_; }
    CGUISkinParamLinearMeterGraphics* GetGraphics() override { return &graphics_; }

private:
    static constexpr int ImagesCount = 2; // one for the disabled meter and one for the enabled meter

    Controls::CParamViewer viewer_;
    CGUISkinParamLinearMeterGraphics graphics_{viewer_, GetWidgetState(), ImagesCount};
    CGraphicsConnection connection_{*this};
};

} // namespace Ardel::DataModel::GUIWidgets
