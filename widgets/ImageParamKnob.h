// A knob for one parameter. Its picture is a film strip that contains a frame for each position of the knob.
#pragma once

#include "widgets/ParamFilmStripGraphics.h"
#include "widgets/ParamKnobControl.h"

namespace Ardel::DataModel::GUIWidgets {

class CGUIImageParamKnob final : public GUI::CLightWidget {
public:
    explicit CGUIImageParamKnob(ICaptureParam& param);

    Controls::CParamControl& GetControl() { return control_; }
    CPushableWidgetState& GetState() { return state_; }
    CParamKnobGraphics* GetGraphics() override { return &graphics_; }
    GUI::IMouseTarget& GetUserMouseTarget() override { return mouse_; }
    GUI::IKeyboardTarget& GetUserKeyboardTarget() override { return keyboard_; }

    void SetPixelRange(int pixels); // distance to drag from position 0 to 1
    void SetHorizontalDrag(bool horizontal) { mouse_.SetHorizontalDrag(horizontal); }
    void SetResetModifierKey(GUI::EModifierKey key) { mouse_.SetResetModifierKey(key); }

private:
    Controls::CParamControl control_;
    CPushableWidgetState state_{*this};
    CParamKnobGraphics graphics_{control_, state_};
    CParamKnobMouseControl mouse_{CLightWidget::GetUserMouseTarget(), *this, state_, control_};
    CParamKnobKeyboardControl keyboard_{CLightWidget::GetUserKeyboardTarget(), *this, control_};
    CGraphicsConnection connection_{*this};
};

} // namespace Ardel::DataModel::GUIWidgets
