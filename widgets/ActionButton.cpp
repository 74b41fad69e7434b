#include "widgets/ActionButton.h"

namespace Ardel::DataModel::GUIWidgets {

// If GetState().SetPushed has made the button look pressed, it looks normal again when the pointer enters.
void CActionButtonUserControl::OnMouseEnter(const GUI::IMouseEvent& event) {
    CPressControl::OnMouseEnter(event);
    state_.SetPushed(IsPressed());
}

void CActionButtonUserControl::OnPress(bool hasReturned) {
    if (executeOnPress_ && !hasReturned) RunAction();
}

void CActionButtonUserControl::OnRelease(bool isClick) {
    if (isClick && !executeOnPress_) RunAction();
}

// The listeners and the action may destroy this button, for example by loading another skin.
void CActionButtonUserControl::RunAction() {
    const Core::CLifeToken life = widget_.GetLifeToken();
    control_.BeginCapture();
    if (!life.IsAlive()) return;
    control_.GetAction().Execute();
    if (life.IsAlive()) control_.EndCapture();
}

CActionButton::CActionButton(Objects::IConstAction& action) : control_(action) {
    SetFocusOnMouseOver(true);
    UpdateEnabled();
}

} // namespace Ardel::DataModel::GUIWidgets
