#include "widgets/ParamKnobControl.h"

#include "platform/window/Input.h"
#include "platform/window/Messages.h"

#include <cstdlib>
#include <cstring>

namespace Ardel::DataModel::GUIWidgets {

namespace {

// Returns the factor by which fine mode reduces movements of a control.
double GetFineFactor(const Controls::IParamControl& control) {
    return control.IsFineMode() ? 1.0 / control.GetFineRatio() : 1;
}

} // namespace

double GetParamStep(const Controls::IParamControl& control, double pixelRange) {
    const double count = control.GetVisiblePositionsCount(); // already higher in fine mode
    const bool hasPositions = count > 0;
    if (hasPositions) return count > 1 ? 1 / (count - 1) : 0;
    return pixelRange == 0 ? 0 : GetFineFactor(control) / pixelRange;
}

void TurnByWheel(Controls::IParamControl& control, const GUI::IMouseWheelEvent& event, double pixelRange,
                 CFineEditDialog* dialogToClose) {
    constexpr LRESULT isHandled = 1; // otherwise, a scrolling page around the widget would scroll, too
    event.GetNativeEvent().SetResult(isHandled);
    // This applies the typed value, from which the wheel then continues.
    if (dialogToClose && dialogToClose->IsCreated()) dialogToClose->CloseAndFocusWidget();
    control.SetFineMode(event.IsKeyDown(GUI::ShiftModifier));
    {
        Controls::CInputGesture gesture(control.GetGesture());
        gesture.Begin();
        control.SetPosition(control.GetPosition() +
                            event.GetWheelDelta() * GetParamStep(control, pixelRange));
    }
    control.SetFineMode(false);
}

void BeginDragByDoubleClick(const GUI::IMouseEvent& event) {
    const GUI::INativeEvent& press = event.GetNativeEvent();
    SendMessageA(press.GetHandle(), WM_LBUTTONDOWN, press.GetWParam(), press.GetLParam());
}

// ---- the mouse

CParamKnobMouseControl::CParamKnobMouseControl(GUI::IMouseTarget& next, GUI::ILightWidget& widget,
                                               CPushableWidgetState& state, Controls::IParamControl& control)
    : CMouseTarget(&next), control_(control), widget_(widget), state_(state) {}

void CParamKnobMouseControl::RestartDrag() {
    dragStart_ = lastMousePoint_;
    startPosition_ = control_.GetPosition();
    wasFine_ = control_.IsFineMode();
}

void CParamKnobMouseControl::OnLeftButtonDown(const GUI::IMouseEvent& event) {
    control_.SetFineMode(event.IsKeyDown(GUI::ShiftModifier));
    hasDragChangedValue_ = false;
    opensEditorOnRelease_ = text_ && !IsResetKeyDown(event); // dragging the mouse resets this
    if (IsResetKeyDown(event)) {
        Controls::ResetToDefault(control_);
    } else {
        lastMousePoint_ = GetScreenPoint(widget_, event);
        drag_.Begin();
        OnPress(event.GetPosition());
        RestartDrag(); // after OnPress, which may change the control's position
        state_.SetPushed(true);
    }
    CMouseTarget::OnLeftButtonDown(event);
}

void CParamKnobMouseControl::OnMouseDrag(const GUI::IMouseEvent& event) {
    const Core::C2DPoint point = GetScreenPoint(widget_, event);
    const bool isStillClick = std::abs(point.x - dragStart_.x) <= platform::tremblePixels &&
                              std::abs(point.y - dragStart_.y) <= platform::tremblePixels;
    opensEditorOnRelease_ = opensEditorOnRelease_ && isStillClick;
    const bool isClickOnText = text_ && opensEditorOnRelease_; // must not change the value
    if (drag_.IsActive() && !isClickOnText) DragTo(point, event.IsKeyDown(GUI::ShiftModifier));
    CMouseTarget::OnMouseMove(event); // not OnMouseDrag: the next target must not handle the drag again
}

void CParamKnobMouseControl::DragTo(const Core::C2DPoint& point, bool fine) {
    control_.SetFineMode(fine);
    // A new mode only applies to new movements, so the drag restarts at lastMousePoint_, where the pointer
    // was before this event.
    const bool hasNewMode = control_.IsFineMode() != wasFine_;
    if (hasNewMode) RestartDrag();
    lastMousePoint_ = point;
    const int travel = horizontal_ ? point.x - dragStart_.x : dragStart_.y - point.y;
    if (travel != 0) opensEditorOnRelease_ = false; // even if the value is already at its limit
    if (dragRange_ == 0) return;
    const double positionBefore = control_.GetPosition();
    control_.SetPosition(travel * GetFineFactor(control_) / dragRange_ + startPosition_);
    if (control_.GetPosition() != positionBefore) hasDragChangedValue_ = true;
}

void CParamKnobMouseControl::OnLeftButtonUp(const GUI::IMouseEvent& event) {
    control_.SetFineMode(event.IsKeyDown(GUI::ShiftModifier));
    drag_.End();
    state_.SetPushed(false);
    CMouseTarget::OnLeftButtonUp(event);
}

void CParamKnobMouseControl::OnLeftClick(const GUI::IMouseEvent& event) {
    if (opensEditorOnRelease_) OpenEditor(event);
    CMouseTarget::OnLeftClick(event);
}

void CParamKnobMouseControl::OnLeftDoubleClick(const GUI::IMouseEvent& event) {
    if (!hasDragChangedValue_) {
        OpenEditor(event);
        CMouseTarget::OnLeftDoubleClick(event);
        return;
    }
    // Dragging during the first press has changed the value. Either the user is dragging twice in quick
    // succession, or this is a double click during which the hand trembled. So this press begins a drag, and
    // the editor only opens if the button is released without dragging the mouse.
    const Core::CLifeToken life = widget_.GetLifeToken();
    BeginDragByDoubleClick(event);
    if (!life.IsAlive()) return;
    // Set after the press, which also sets opensEditorOnRelease_. With the reset key, no drag begins, and no
    // editor opens.
    opensEditorOnRelease_ = drag_.IsActive();
}

void CParamKnobMouseControl::OpenEditor(const GUI::IMouseEvent& event) {
    OpenValueEditor(dialog_, control_, widget_, event.GetPosition(), text_, formatter_);
}

void CParamKnobMouseControl::OnRightButtonDown(const GUI::IMouseEvent& event) {
    reset_.Begin();
    control_.SetDefaultValue();
    CMouseTarget::OnRightButtonDown(event);
}

void CParamKnobMouseControl::OnRightButtonUp(const GUI::IMouseEvent& event) {
    reset_.End();
    CMouseTarget::OnRightButtonUp(event);
}

void CParamKnobMouseControl::OnMouseWheel(const GUI::IMouseWheelEvent& event) {
    TurnByWheel(control_, event, dragRange_, dialog_.get());
    if (drag_.IsActive()) RestartDrag(); // otherwise, the next movement would undo the wheel's change
    CMouseTarget::OnMouseWheel(event);
}

// ---- the keyboard

CParamKnobKeyboardControl::CParamKnobKeyboardControl(GUI::IKeyboardTarget& next, GUI::ILightWidget& widget,
                                                     Controls::IParamControl& control)
    : CKeyboardTarget(&next), control_(control), widget_(widget) {}

bool CParamKnobKeyboardControl::AcceptsKey(const GUI::IKeyEvent& event) {
    switch (event.GetKey()) {
    case GUI::NoKey:
        if (event.GetCharacter() && std::strchr("+-DdEe", event.GetCharacter()))
            return true; // see OnCharacter
        break;
    case GUI::ShiftKey: // switches to fine mode
    case GUI::UpKey:
    case GUI::DownKey:
    case GUI::LeftKey:
    case GUI::RightKey:
    case GUI::PageUpKey:
    case GUI::PageDownKey:
        return true;
    default:
        break;
    }
    return CKeyboardTarget::AcceptsKey(event);
}

void CParamKnobKeyboardControl::OnKeyDown(const GUI::IKeyEvent& event) {
    control_.SetFineMode(event.IsKeyDown(GUI::ShiftModifier));
    const GUI::EKey key = event.GetKey();
    const int count = event.GetRepeatCount();
    double steps = 0;
    switch (key) {
    case GUI::NoKey:
        OnCharacter(event.GetCharacter(), count);
        break;
    case GUI::UpKey:
    case GUI::RightKey:
        steps = count;
        break;
    case GUI::DownKey:
    case GUI::LeftKey:
        steps = -count;
        break;
    case GUI::PageUpKey:
        steps = count * control_.GetPageFactor();
        break;
    case GUI::PageDownKey:
        steps = -count * control_.GetPageFactor();
        break;
    default:
        break;
    }
    if (steps != 0) {
        heldKey_ = key;
        gesture_.Begin();
        MoveBySteps(steps);
    }
    CKeyboardTarget::OnKeyDown(event);
}

void CParamKnobKeyboardControl::OnCharacter(char character, int count) {
    if (character == 'E' || character == 'e') {
        const Core::C2DPoint cornerOfWidget; // used if there is no text
        OpenValueEditor(dialog_, control_, widget_, cornerOfWidget, text_, formatter_);
        return;
    }
    Controls::CInputGesture gesture(control_.GetGesture());
    gesture.Begin();
    if (character == 'D' || character == 'd') control_.SetDefaultValue();
    if (character == '+' || character == '-') {
        // '+' increases the value even if the control is reversed.
        const bool movesForward = (character == '+') != control_.IsReverse();
        MoveBySteps(movesForward ? count : -count);
    }
}

void CParamKnobKeyboardControl::MoveBySteps(double count) {
    control_.SetPosition(control_.GetPosition() + count * GetParamStep(control_, pixelRange_));
}

void CParamKnobKeyboardControl::OnKeyUp(const GUI::IKeyEvent& event) {
    control_.SetFineMode(event.IsKeyDown(GUI::ShiftModifier));
    if (event.GetKey() == heldKey_) gesture_.End();
    CKeyboardTarget::OnKeyUp(event);
}

void CParamKnobKeyboardControl::OnFocusLost(const GUI::IEvent& event) {
    gesture_.End(); // without the focus, OnKeyUp won't be called
    CKeyboardTarget::OnFocusLost(event);
}

} // namespace Ardel::DataModel::GUIWidgets
