// Despite their name, these switches don't toggle: a press sets the parameter to its last position, and the
// release to its first.
#pragma once

#include "widgets/PressControl.h"
#include "widgets/PushableWidgets.h"
#include "widgets/controls/ParamControl.h"

namespace Ardel::DataModel::GUIWidgets {

class CToggleSwitchUserControl final : public CPressControl {
public:
    CToggleSwitchUserControl(GUI::IMouseTarget& nextMouse, GUI::IKeyboardTarget& nextKeyboard,
                             GUI::ILightWidget& widget, Controls::IParamControl& control,
                             CPushableWidgetState& state)
        : CPressControl(nextMouse, nextKeyboard, widget, state), control_(control) {}

protected:
    void OnPress(bool) override {
        gesture_.Begin();
        control_.SetPosition(1);
    }
    void OnRelease(bool) override { gesture_.End(); }

private:
    void SwitchOff() { control_.SetPosition(0); }

    Controls::IParamControl& control_;
    // Switches off at the end of the gesture rather than in OnRelease: the gesture also ends if the switch is
    // destroyed, or connected to another parameter, while it is pressed.
    Core::TCommand<CToggleSwitchUserControl> switchOff_{this, &CToggleSwitchUserControl::SwitchOff};
    CoreUtilities::CCallbackHelper gestureListener_{&control_.GetEndCaptureEvent(), &switchOff_};
    Controls::CInputGesture gesture_{control_.GetGesture()};
};

class CParamToggleSwitch : public GUI::CLightWidget {
public:
    explicit CParamToggleSwitch(ICaptureParam& param) : control_(param) {
        control_.SetPositionsCount(2);
        SetFocusOnMouseOver(true);
    }

    Controls::CParamControl& GetControl() { return control_; }
    CPushableWidgetState& GetState() { return state_; }
    GUI::IMouseTarget& GetUserMouseTarget() override { return input_; }
    GUI::IKeyboardTarget& GetUserKeyboardTarget() override { return input_.GetKeyboardTarget(); }

private:
    Controls::CParamControl control_;
    CPushableWidgetState state_{*this};
    CToggleSwitchUserControl input_{CLightWidget::GetUserMouseTarget(), CLightWidget::GetUserKeyboardTarget(),
                                    *this, control_, state_};
};

using CGUIImageParamToggleSwitch = TPushableImageWidget<CParamToggleSwitch>;
using CGUIInvisibleParamToggleSwitch = TInvisibleWidget<CParamToggleSwitch>;

} // namespace Ardel::DataModel::GUIWidgets
