#include "widgets/ParamButton.h"

namespace Ardel::DataModel::GUIWidgets {

void CButtonUserControl::OnLeftButtonDown(const GUI::IMouseEvent& event) {
    control_.SetFineMode(event.IsKeyDown(GUI::ShiftModifier));
    if (event.IsKeyDown(resetKey_)) {
        Controls::ResetToDefault(control_);
        CMouseTarget::OnLeftButtonDown(event);
    } else {
        CPressControl::OnLeftButtonDown(event);
    }
}

void CButtonUserControl::OnLeftButtonUp(const GUI::IMouseEvent& event) {
    control_.SetFineMode(event.IsKeyDown(GUI::ShiftModifier));
    CPressControl::OnLeftButtonUp(event);
}

void CButtonUserControl::OnRightButtonDown(const GUI::IMouseEvent& event) {
    reset_.Hold();
    control_.SetDefaultValue();
    CPressControl::OnRightButtonDown(event);
}

void CButtonUserControl::OnRightButtonUp(const GUI::IMouseEvent& event) {
    reset_.LetGo();
    CPressControl::OnRightButtonUp(event);
}

// The look that the model has given it ends under the pointer.
void CButtonUserControl::OnMouseEnter(const GUI::IMouseEvent& event) {
    CPressControl::OnMouseEnter(event);
    state_.SetPushed(IsPressed());
}

void CButtonUserControl::OnRelease(bool complete) {
    if (complete && press_.IsHolding()) Step();
    press_.LetGo();
}

void CButtonUserControl::Step() {
    const int count = static_cast<int>(control_.GetVisiblePositionsCount());
    if (count <= 1) return;
    const float last = static_cast<float>(count - 1);
    const float position = static_cast<float>(RoundPosition(control_.GetPosition() * last));
    if (position < last)
        control_.SetPosition((position + 1) / last);
    else if (loop_)
        control_.SetPosition(0);
}

} // namespace Ardel::DataModel::GUIWidgets
