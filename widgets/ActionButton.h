// Buttons that execute an action, such as opening a menu or a web page.
#pragma once

#include "widgets/PressControl.h"
#include "widgets/PushableWidgets.h"
#include "widgets/controls/ActionControl.h"

namespace Ardel::DataModel::GUIWidgets {

// Turns a press into one run of the action, either when the press starts or when it ends as a
// click.
class CActionButtonUserControl final : public CPressControl {
public:
    CActionButtonUserControl(GUI::IMouseTarget& nextMouse, GUI::IKeyboardTarget& nextKeyboard,
                             GUI::ILightWidget& widget, Controls::CActionControl& control,
                             CPushableWidgetState& state)
        : CPressControl(nextMouse, nextKeyboard, widget, state), control_(control) {}

    void SetExecuteOnMouseDown(bool onPress) { executeOnPress_ = onPress; } // false: execute on release

    void OnMouseEnter(const GUI::IMouseEvent& event) override;

protected:
    // With executeOnPress_ the action runs here, but not again if hasReturned is set.
    void OnPress(bool hasReturned) override;
    void OnRelease(bool isClick) override;
    bool IsPressKey(GUI::EKey key) const override { return key == GUI::ReturnKey; }

private:
    // Runs the action between BeginCapture and EndCapture. The life token is tested after the
    // first two steps, and the rest is left out if the button is gone.
    void RunAction();

    Controls::CActionControl& control_;
    bool executeOnPress_ = false;
};

class CActionButton : public GUI::CLightWidget {
public:
    explicit CActionButton(Objects::IConstAction& action);

    Controls::CActionControl& GetControl() { return control_; }
    CPushableWidgetState& GetState() { return state_; }
    GUI::IMouseTarget& GetUserMouseTarget() override { return input_; }
    GUI::IKeyboardTarget& GetUserKeyboardTarget() override { return input_.GetKeyboardTarget(); }

    void SetExecuteOnMouseDown(bool onPress) { input_.SetExecuteOnMouseDown(onPress); }

private:
    // The constructor calls this once for the first state. Later updateEnabled_ calls it when the
    // control reports a change.
    void UpdateEnabled() { SetEnabled(control_.IsEnabled()); }

    Controls::CActionControl control_;
    CPushableWidgetState state_{*this};
    // The targets of the base class are named explicitly, because the overrides above would return
    // input_ itself. control_ and state_ must be declared before it, since it takes references to
    // them.
    CActionButtonUserControl input_{CLightWidget::GetUserMouseTarget(), CLightWidget::GetUserKeyboardTarget(),
                                    *this, control_, state_};
    Core::TCommand<CActionButton> updateEnabled_{this, &CActionButton::UpdateEnabled};
    CoreUtilities::CCallbackHelper enableListener_{&control_.GetEnableChangedEvent(), &updateEnabled_};
};

using CGUIImageActionButton = TPushableImageWidget<CActionButton>;
using CGUIInvisibleActionButton = TInvisibleWidget<CActionButton>;

} // namespace Ardel::DataModel::GUIWidgets
