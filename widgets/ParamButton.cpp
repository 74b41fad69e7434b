/*
 * Turns a click into a step to the parameter's next visible position, and restores the default on
 * a right press or a left press with the reset key. OnPress opens the gesture press_, and
 * OnRelease changes the parameter inside it before closing it. The right button has its own
 * gesture, reset_, which lasts from press to release.
 */
#include "widgets/ParamButton.h"

namespace Ardel::DataModel::GUIWidgets {

void CButtonUserControl::OnLeftButtonDown(const GUI::IMouseEvent& event) {
    control_.SetFineMode(event.IsKeyDown(GUI::ShiftModifier));
    if (event.IsKeyDown(resetKey_)) {
        Controls::ResetToDefault(control_);
        CMouseTarget::OnLeftButtonDown(event); // starts no press, whose release would select the next value
    } else {
        CPressControl::OnLeftButtonDown(event);
    }
}

void CButtonUserControl::OnLeftButtonUp(const GUI::IMouseEvent& event) {
    // Comes first because fine mode raises the number of positions through which
    // SelectNextPosition steps.
    control_.SetFineMode(event.IsKeyDown(GUI::ShiftModifier));
    CPressControl::OnLeftButtonUp(event);
}

void CButtonUserControl::OnRightButtonDown(const GUI::IMouseEvent& event) {
    reset_.Begin();
    control_.SetDefaultValue();
    CPressControl::OnRightButtonDown(event);
}

void CButtonUserControl::OnRightButtonUp(const GUI::IMouseEvent& event) {
    reset_.End();
    CPressControl::OnRightButtonUp(event);
}

// If GetState().SetPushed has made the button look pressed, it looks normal again when the pointer enters.
void CButtonUserControl::OnMouseEnter(const GUI::IMouseEvent& event) {
    CPressControl::OnMouseEnter(event);
    state_.SetPushed(IsPressed());
}

void CButtonUserControl::OnRelease(bool isClick) {
    if (isClick && press_.IsActive()) SelectNextPosition();
    press_.End();
}

void CButtonUserControl::SelectNextPosition() {
    const int count = static_cast<int>(control_.GetVisiblePositionsCount());
    // A single position would lead to a division by zero below.
    if (count <= 1) return;
    const float lastIndex = static_cast<float>(count - 1);
    // With 5 positions, 0.5 gives index 2, and the next position is 3 / 4 = 0.75.
    const float index = static_cast<float>(RoundPosition(control_.GetPosition() * lastIndex));
    if (index < lastIndex)
        control_.SetPosition((index + 1) / lastIndex);
    else if (loop_)
        control_.SetPosition(0);
}

} // namespace Ardel::DataModel::GUIWidgets
