// Buttons that move a parameter to its next position with each click.
#pragma once

#include "widgets/ParamFilmStripGraphics.h"
#include "widgets/PressControl.h"
#include "widgets/PushableWidgets.h"

namespace Ardel::DataModel::GUIWidgets {

// The parameter changes when the button is released. The user can restore its default value with a right
// click, with the "d" key, or with a click while the reset modifier key is held down.
class CButtonUserControl final : public CPressControl {
public:
    CButtonUserControl(GUI::IMouseTarget& nextMouse, GUI::IKeyboardTarget& nextKeyboard,
                       GUI::ILightWidget& widget, Controls::IParamControl& control,
                       CPushableWidgetState& state)
        : CPressControl(nextMouse, nextKeyboard, widget, state), control_(control) {}

    void SetLoop(bool loop) { loop_ = loop; } // whether a click at the last position selects the first
    bool IsLoop() const { return loop_; }
    void SetResetModifierKey(GUI::EModifierKey key) { resetKey_ = key; }

    void OnLeftButtonDown(const GUI::IMouseEvent& event) override;
    void OnLeftButtonUp(const GUI::IMouseEvent& event) override;
    void OnRightButtonDown(const GUI::IMouseEvent& event) override;
    void OnRightButtonUp(const GUI::IMouseEvent& event) override;
    void OnMouseEnter(const GUI::IMouseEvent& event) override;

protected:
    void OnPress(bool) override { press_.Begin(); }
    void OnRelease(bool isClick) override;
    bool AcceptsCharacter(char character) const override { return character == 'd'; }
    void OnCharacter(char) override { Controls::ResetToDefault(control_); }

private:
    void SelectNextPosition();

    Controls::IParamControl& control_;
    Controls::CInputGesture press_{control_.GetGesture()};
    Controls::CInputGesture reset_{control_.GetGesture()};
    bool loop_ = true;
    GUI::EModifierKey resetKey_ = GUI::AltModifier;
};

class CParamButton : public GUI::CLightWidget {
public:
    explicit CParamButton(ICaptureParam& param) : control_(param) { SetFocusOnMouseOver(true); }

    Controls::CParamControl& GetControl() { return control_; }
    CPushableWidgetState& GetState() { return state_; }
    GUI::IMouseTarget& GetUserMouseTarget() override { return input_; }
    GUI::IKeyboardTarget& GetUserKeyboardTarget() override { return input_.GetKeyboardTarget(); }

    void SetLoop(bool loop) { input_.SetLoop(loop); }
    bool IsLoop() const { return input_.IsLoop(); }
    void SetResetModifierKey(GUI::EModifierKey key) { input_.SetResetModifierKey(key); }

private:
    Controls::CParamControl control_;
    CPushableWidgetState state_{*this};
    CButtonUserControl input_{CLightWidget::GetUserMouseTarget(), CLightWidget::GetUserKeyboardTarget(),
                              *this, control_, state_};
};

class CGUIImageParamButton final : public CParamButton {
public:
    using CParamButton::CParamButton;
    CParamKnobGraphics* GetGraphics() override { return &graphics_; }

private:
    CParamKnobGraphics graphics_{GetControl(), GetState()};
    CGraphicsConnection connection_{*this};
};

using CGUIInvisibleParamButton = TInvisibleWidget<CParamButton>;

} // namespace Ardel::DataModel::GUIWidgets
