// Shows the value of a parameter as a frame of a film strip. Unlike a knob, it ignores the mouse.
#pragma once

#include "widgets/ParamFilmStripGraphics.h"

namespace Ardel::DataModel::GUIWidgets {

class CGUIImageParamMeter final : public GUI::CLightWidget {
public:
    explicit CGUIImageParamMeter(IConstCaptureParam& param) : viewer_(param) { SetMouseEnabled(false); }

    Controls::CParamViewer& GetViewer() { return viewer_; }
    CGUIImageParamMeterGraphics* GetGraphics() override { return &graphics_; }

private:
    Controls::CParamViewer viewer_;
    CInactiveWidgetState state_{*this};
    CGUIImageParamMeterGraphics graphics_{viewer_, state_};
    CGraphicsConnection connection_{*this};
};

} // namespace Ardel::DataModel::GUIWidgets
