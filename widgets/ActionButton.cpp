#include "widgets/ActionButton.h"

namespace Ardel::DataModel::GUIWidgets {

// The look that the model has given it ends under the pointer.
void CActionButtonUserControl::OnMouseEnter(const GUI::IMouseEvent& event) {
    CPressControl::OnMouseEnter(event);
    state_.SetPushed(IsPressed());
}

void CActionButtonUserControl::OnPress(bool again) {
    if (executeOnPress_ && !again) RunAction();
}

void CActionButtonUserControl::OnRelease(bool complete) {
    if (complete && !executeOnPress_) RunAction();
}

// The action may open a menu or a dialog, and end the skin with this button meanwhile.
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
