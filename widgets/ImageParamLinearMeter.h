// A bar with a mark that only shows a parameter.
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
    Controls::CParamViewer viewer_;
    CGUISkinParamLinearMeterGraphics graphics_{viewer_, GetWidgetState(), 2};
    CGraphicsConnection connection_{*this};
};

} // namespace Ardel::DataModel::GUIWidgets
