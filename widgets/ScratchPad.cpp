/*
 * Turns mouse and keyboard input into changes of the three parameters in the CPadAxes that both
 * handlers share. A press without the reset key records a start point and start positions and
 * begins the x and y gestures, drag events calculate new positions from that start, and the
 * release ends the gestures. The arrow and page keys instead move x or y by steps from the current
 * position, in a gesture that stays open until the key is released or the focus is lost. The
 * wheel, "+", "-" and the value editor act on z.
 */
#include "widgets/ScratchPad.h"

#include <cstring>

namespace Ardel::DataModel::GUIWidgets {

namespace {

void SetFineMode(std::span<Controls::CParamControl> controls, bool fine) {
    for (Controls::CParamControl& control : controls)
        control.SetFineMode(fine);
}

} // namespace

// ---- the mouse

bool CScratchPadMouseControl::IsFineMode() const {
    return axes_.controls[PadX].IsFineMode() || axes_.controls[PadY].IsFineMode();
}

// Makes the last known pointer position the new origin, so lastMousePoint_ must be set before the
// call. The fine mode must be up to date as well, because MoveByDrag scales by the wasFine_ stored
// here.
void CScratchPadMouseControl::RestartDrag() {
    dragStart_ = lastMousePoint_;
    startPositions_ = {axes_.controls[PadX].GetPosition(), axes_.controls[PadY].GetPosition()};
    wasFine_ = IsFineMode();
}

void CScratchPadMouseControl::OnLeftButtonDown(const GUI::IMouseEvent& event) {
    opensEditorOnRelease_ = hasDragChangedValue_ = false;
    if (event.IsKeyDown(resetKey_)) {
        Controls::ResetToDefault(axes_.controls);
    } else {
        SetFineMode(axes_.GetXYControls(), event.IsKeyDown(GUI::ShiftModifier));
        lastMousePoint_ = GetScreenPoint(widget_, event);
        RestartDrag();
        drag_.Begin();
        state_.SetPushed(true);
    }
    CMouseTarget::OnLeftButtonDown(event);
}

void CScratchPadMouseControl::OnMouseDrag(const GUI::IMouseEvent& event) {
    opensEditorOnRelease_ = false;
    if (drag_[PadX].IsActive() || drag_[PadY].IsActive()) {
        SetFineMode(axes_.GetXYControls(), event.IsKeyDown(GUI::ShiftModifier));
        // A new mode only applies to new movements, so the drag restarts at lastMousePoint_, where the
        // pointer was before this event.
        const bool hasNewMode = IsFineMode() != wasFine_;
        if (hasNewMode) RestartDrag();
        lastMousePoint_ = GetScreenPoint(widget_, event);
        MoveByDrag(PadX, lastMousePoint_.x - dragStart_.x);
        // Screen coordinates grow downwards, so the operands are swapped to make an upward drag
        // increase y.
        MoveByDrag(PadY, dragStart_.y - lastMousePoint_.y);
    }
    CMouseTarget::OnMouseDrag(event);
}

// Calculates the position from the start of the drag, not from the previous event, so errors don't
// add up, and moving the pointer back restores the start position. With a range of 40 pixels, a
// start at 0.5 and a travel of 10, the result is 0.75; with a fine ratio of 10, it is 0.525.
void CScratchPadMouseControl::MoveByDrag(EPadAxis axis, int travel) {
    Controls::CParamControl& control = axes_.controls[axis];
    const double range = axes_.pixelRanges[axis];
    // A pixel range of 0 turns off dragging for this axis and would otherwise be a divisor below.
    if (!drag_[axis].IsActive() || range == 0) return;
    const double factor = wasFine_ ? 1.0 / control.GetFineRatio() : 1;
    const double positionBefore = control.GetPosition();
    control.SetPosition(startPositions_[axis] + travel / range * factor);
    // Compares what the control reports, so a drag that leaves the value as it was doesn't keep a
    // double click from opening the editor at once.
    if (control.GetPosition() != positionBefore) hasDragChangedValue_ = true;
}

void CScratchPadMouseControl::OnLeftButtonUp(const GUI::IMouseEvent& event) {
    drag_.End();
    state_.SetPushed(false);
    SetFineMode(axes_.GetXYControls(), event.IsKeyDown(GUI::ShiftModifier));
    CMouseTarget::OnLeftButtonUp(event);
}

void CScratchPadMouseControl::OnLeftClick(const GUI::IMouseEvent& event) {
    // The flag is only set by OnLeftDoubleClick, so a plain single click opens nothing.
    if (opensEditorOnRelease_) OpenEditor(event);
    CMouseTarget::OnLeftClick(event);
}

void CScratchPadMouseControl::OnLeftDoubleClick(const GUI::IMouseEvent& event) {
    // Still describes the first press here, because only OnLeftButtonDown clears the flag. It must
    // be read before the new press begins.
    if (!hasDragChangedValue_) {
        OpenEditor(event);
        CMouseTarget::OnLeftDoubleClick(event);
        return;
    }
    // Dragging during the first press has changed a value. Either the user is dragging twice in quick
    // succession, or this is a double click during which the hand trembled. So this press begins a drag, and
    // the editor only opens if the button is released without dragging the mouse.
    const Core::CLifeToken life = widget_.GetLifeToken();
    BeginDragByDoubleClick(event);
    // This object is a member of the pad, so once the widget is gone, no member may be touched.
    if (!life.IsAlive()) return;
    // Set after the press, which also sets opensEditorOnRelease_. With the reset key, no drag begins, and no
    // editor opens.
    opensEditorOnRelease_ = drag_[PadX].IsActive() || drag_[PadY].IsActive();
}

void CScratchPadMouseControl::OpenEditor(const GUI::IMouseEvent& event) {
    if (axes_.canTypeZ) OpenValueEditor(dialog_, axes_.controls[PadZ], widget_, event.GetPosition());
}

// The defaults are set at once, but the gestures on all three axes stay open until the button is
// released.
void CScratchPadMouseControl::OnRightButtonDown(const GUI::IMouseEvent& event) {
    reset_.Begin();
    Controls::SetDefaultValues(axes_.controls);
    CMouseTarget::OnRightButtonDown(event);
}

void CScratchPadMouseControl::OnRightButtonUp(const GUI::IMouseEvent& event) {
    reset_.End();
    CMouseTarget::OnRightButtonUp(event);
}

void CScratchPadMouseControl::OnMouseWheel(const GUI::IMouseWheelEvent& event) {
    TurnByWheel(axes_.controls[PadZ], event, axes_.pixelRanges[PadZ], dialog_.get());
    CMouseTarget::OnMouseWheel(event);
}

// ---- the keyboard

bool CScratchPadKeyboardControl::AcceptsKey(const GUI::IKeyEvent& event) {
    const GUI::EKey key = event.GetKey();
    if (key >= GUI::UpKey && key <= GUI::PageDownKey) return true;
    // The test for a character of 0 is needed, because strchr also finds the terminating zero and
    // would accept such an event.
    if (key == GUI::NoKey && event.GetCharacter() && std::strchr("+-DdEe", event.GetCharacter())) return true;
    return CKeyboardTarget::AcceptsKey(event);
}

void CScratchPadKeyboardControl::OnKeyDown(const GUI::IKeyEvent& event) {
    // Covers z too, unlike the mouse handlers, because "+" and "-" move z from here.
    SetFineMode(axes_.controls, event.IsKeyDown(GUI::ShiftModifier));
    const GUI::EKey key = event.GetKey();
    const int count = event.GetRepeatCount();
    const auto move = [&](EPadAxis axis, double steps) {
        // If a second key takes over an axis, it replaces the first. After Up and then Page Up,
        // releasing Up leaves the y gesture open, and releasing Page Up ends it.
        heldKeys_[axis] = key;
        gestures_[axis].Begin();
        MoveBySteps(axis, steps);
    };
    const double pages = count * axes_.controls[PadY].GetPageFactor();
    if (key == GUI::NoKey) OnCharacter(event.GetCharacter(), count);
    if (key == GUI::UpKey) move(PadY, count);
    if (key == GUI::DownKey) move(PadY, -count);
    if (key == GUI::RightKey) move(PadX, count);
    if (key == GUI::LeftKey) move(PadX, -count);
    if (key == GUI::PageUpKey) move(PadY, pages);
    if (key == GUI::PageDownKey) move(PadY, -pages);
    CKeyboardTarget::OnKeyDown(event);
}

void CScratchPadKeyboardControl::OnCharacter(char character, int count) {
    Controls::CParamControl& z = axes_.controls[PadZ];
    if (character == 'E' || character == 'e') {
        const Core::C2DSize size = widget_.GetSize();
        if (axes_.canTypeZ) OpenValueEditor(dialog_, z, widget_, {size.width / 2, size.height / 2});
    } else if (character == 'D' || character == 'd') {
        Controls::ResetToDefault(axes_.controls);
    } else if (character == '+' || character == '-') {
        // The lambda in OnKeyDown handles only x and y, so heldKeys_ has no key for z, and each
        // change needs a gesture of its own.
        Controls::CInputGesture gesture(z.GetGesture());
        gesture.Begin();
        // '+' increases the value even if the axis is reversed.
        const bool movesForward = (character == '+') != z.IsReverse();
        // On a reversed axis, "+" with a repeat count of 2 moves the position by -2 steps.
        MoveBySteps(PadZ, movesForward ? count : -count);
    }
}

void CScratchPadKeyboardControl::MoveBySteps(EPadAxis axis, double count) {
    Controls::CParamControl& control = axes_.controls[axis];
    control.SetPosition(control.GetPosition() + count * GetParamStep(control, axes_.pixelRanges[axis]));
}

void CScratchPadKeyboardControl::OnKeyUp(const GUI::IKeyEvent& event) {
    for (int axis = 0; axis < PadAxesCount; ++axis)
        if (event.GetKey() == heldKeys_[axis]) gestures_[axis].End();
    SetFineMode(axes_.controls, event.IsKeyDown(GUI::ShiftModifier));
    CKeyboardTarget::OnKeyUp(event);
}

void CScratchPadKeyboardControl::OnFocusLost(const GUI::IEvent& event) {
    gestures_.End(); // without the focus, OnKeyUp won't be called
    CKeyboardTarget::OnFocusLost(event);
}

} // namespace Ardel::DataModel::GUIWidgets
