#include "widgets/ParamKnobControl.h"

#include <cstdlib>
#include <cstring>

namespace Ardel::DataModel::GUIWidgets {

namespace {

// How much slower a movement is that no positions measure out.
double GetFineFactor(const Controls::IParamControl& control) {
    return control.IsFineMode() ? 1.0 / control.GetFineRatio() : 1;
}

} // namespace

double GetParamStep(const Controls::IParamControl& control, double pixelRange) {
    const double count = control.GetVisiblePositionsCount();
    if (count > 0) return count > 1 ? 1 / (count - 1) : 0;
    return pixelRange == 0 ? 0 : GetFineFactor(control) / pixelRange;
}

void TurnByWheel(Controls::IParamControl& control, const GUI::IMouseWheelEvent& event, double pixelRange,
                 CFineEditDialog* dialog) {
    event.GetNativeEvent().SetResult(1);                 // no page around it scrolls
    if (dialog && dialog->IsCreated()) dialog->Finish(); // it goes on from what is typed there
    control.SetFineMode(event.IsKeyDown(GUI::ShiftModifier));
    {
        Controls::CHand hand(control.GetGesture());
        hand.Hold();
        control.SetPosition(control.GetPosition() +
                            event.GetWheelDelta() * GetParamStep(control, pixelRange));
    }
    control.SetFineMode(false);
}

// ---- the mouse

CParamKnobMouseControl::CParamKnobMouseControl(GUI::IMouseTarget& next, GUI::ILightWidget& widget,
                                               CPushableWidgetState& state, Controls::IParamControl& control)
    : CMouseTarget(&next), control_(control), widget_(widget), state_(state) {}

void CParamKnobMouseControl::Anchor() {
    anchor_ = lastPoint_;
    anchorPosition_ = control_.GetPosition();
    wasFine_ = control_.IsFineMode();
}

void CParamKnobMouseControl::OnLeftButtonDown(const GUI::IMouseEvent& event) {
    control_.SetFineMode(event.IsKeyDown(GUI::ShiftModifier));
    isClick_ = editOnClick_ && !IsReset(event);
    if (IsReset(event)) {
        Controls::ResetToDefault(control_);
    } else {
        lastPoint_ = GetScreenPoint(widget_, event);
        drag_.Hold();
        OnPress(event.GetPosition());
        Anchor();
        state_.SetPushed(true);
    }
    CMouseTarget::OnLeftButtonDown(event);
}

void CParamKnobMouseControl::OnMouseDrag(const GUI::IMouseEvent& event) {
    constexpr int tremblePixels = 2;
    const Core::C2DPoint point = GetScreenPoint(widget_, event);
    isClick_ = isClick_ && std::abs(point.x - anchor_.x) <= tremblePixels &&
               std::abs(point.y - anchor_.y) <= tremblePixels;
    if (drag_.IsHolding() && !isClick_) {
        control_.SetFineMode(event.IsKeyDown(GUI::ShiftModifier));
        if (control_.IsFineMode() != wasFine_) Anchor();
        lastPoint_ = point;
        const int travel = horizontal_ ? lastPoint_.x - anchor_.x : anchor_.y - lastPoint_.y;
        if (dragRange_ != 0)
            control_.SetPosition(travel * GetFineFactor(control_) / dragRange_ + anchorPosition_);
    }
    CMouseTarget::OnMouseMove(event); // the drag was the knob's: to all behind it the mouse only moves
}

void CParamKnobMouseControl::OnLeftButtonUp(const GUI::IMouseEvent& event) {
    control_.SetFineMode(event.IsKeyDown(GUI::ShiftModifier));
    drag_.LetGo();
    state_.SetPushed(false);
    CMouseTarget::OnLeftButtonUp(event);
}

void CParamKnobMouseControl::OnLeftClick(const GUI::IMouseEvent& event) {
    if (isClick_) OpenEditor(event);
    CMouseTarget::OnLeftClick(event);
}

void CParamKnobMouseControl::OnLeftDoubleClick(const GUI::IMouseEvent& event) {
    OpenEditor(event);
    CMouseTarget::OnLeftDoubleClick(event);
}

void CParamKnobMouseControl::OpenEditor(const GUI::IMouseEvent& event) {
    OpenFineEdit(dialog_, control_, widget_, editOnClick_ ? Core::C2DPoint() : event.GetPosition());
}

void CParamKnobMouseControl::OnRightButtonDown(const GUI::IMouseEvent& event) {
    reset_.Hold();
    control_.SetDefaultValue();
    CMouseTarget::OnRightButtonDown(event);
}

void CParamKnobMouseControl::OnRightButtonUp(const GUI::IMouseEvent& event) {
    reset_.LetGo();
    CMouseTarget::OnRightButtonUp(event);
}

void CParamKnobMouseControl::OnMouseWheel(const GUI::IMouseWheelEvent& event) {
    TurnByWheel(control_, event, dragRange_, dialog_.get());
    if (drag_.IsHolding()) Anchor(); // the drag goes on from here
    CMouseTarget::OnMouseWheel(event);
}

// ---- the keyboard

CParamKnobKeyboardControl::CParamKnobKeyboardControl(GUI::IKeyboardTarget& next, GUI::ILightWidget& widget,
                                                     Controls::IParamControl& control)
    : CKeyboardTarget(&next), control_(control), widget_(widget) {}

bool CParamKnobKeyboardControl::AcceptsKey(const GUI::IKeyEvent& event) {
    switch (event.GetKey()) {
    case GUI::NoKey:
        if (event.GetCharacter() && std::strchr("+-DdEe", event.GetCharacter())) return true;
        break;
    case GUI::ShiftKey:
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
        hand_.Hold();
        Step(steps);
    }
    CKeyboardTarget::OnKeyDown(event);
}

void CParamKnobKeyboardControl::OnCharacter(char character, int count) {
    if (character == 'E' || character == 'e') {
        OpenFineEdit(dialog_, control_, widget_, {});
        return;
    }
    Controls::CHand hand(control_.GetGesture());
    hand.Hold();
    if (character == 'D' || character == 'd')
        control_.SetDefaultValue();
    else if (character == '+' || character == '-') // of the value, not of the position
        Step((character == '+') != control_.IsReverse() ? count : -count);
}

void CParamKnobKeyboardControl::Step(double count) {
    control_.SetPosition(control_.GetPosition() + count * GetParamStep(control_, pixelRange_));
}

void CParamKnobKeyboardControl::OnKeyUp(const GUI::IKeyEvent& event) {
    control_.SetFineMode(event.IsKeyDown(GUI::ShiftModifier));
    if (event.GetKey() == heldKey_) hand_.LetGo();
    CKeyboardTarget::OnKeyUp(event);
}

void CParamKnobKeyboardControl::OnFocusLost(const GUI::IEvent& event) {
    hand_.LetGo(); // the key's release goes elsewhere
    CKeyboardTarget::OnFocusLost(event);
}

} // namespace Ardel::DataModel::GUIWidgets
