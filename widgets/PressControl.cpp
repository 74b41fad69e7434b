#include "widgets/PressControl.h"

namespace Ardel::DataModel::GUIWidgets {

CPressControl::CPressControl(GUI::IMouseTarget& nextMouse, GUI::IKeyboardTarget& nextKeyboard,
                             GUI::ILightWidget& widget, CPushableWidgetState& state)
    : CMouseTarget(&nextMouse), widget_(widget), state_(state), keyboard_(nextKeyboard, *this) {}

void CPressControl::Press(EHand hand, bool again) {
    if (pressedBy_ != NoHand) return;
    pressedBy_ = hand;
    state_.SetPushed(true);
    OnPress(again);
}

void CPressControl::Release(EHand hand, bool complete) {
    if (pressedBy_ != hand) return;
    pressedBy_ = NoHand;
    state_.SetPushed(false); // before a menu or a dialog opens
    OnRelease(complete);
}

// ---- the mouse

void CPressControl::OnLeftButtonDown(const GUI::IMouseEvent& event) {
    const Core::CLifeToken life = widget_.GetLifeToken();
    Press(MouseHand, false);
    if (life.IsAlive()) CMouseTarget::OnLeftButtonDown(event);
}

void CPressControl::OnLeftButtonUp(const GUI::IMouseEvent& event) {
    const Core::CLifeToken life = widget_.GetLifeToken();
    pressedAtLeave_ = false;
    Release(MouseHand, widget_.IsMouseInside());
    if (life.IsAlive()) CMouseTarget::OnLeftButtonUp(event);
}

void CPressControl::OnLeftDoubleClick(const GUI::IMouseEvent& event) {
    const Core::CLifeToken life = widget_.GetLifeToken();
    OnLeftButtonDown(event);
    if (life.IsAlive()) OnLeftButtonUp(event);
    if (life.IsAlive()) CMouseTarget::OnLeftDoubleClick(event);
}

void CPressControl::OnMouseEnter(const GUI::IMouseEvent& event) {
    if (std::exchange(pressedAtLeave_, false)) Press(MouseHand, true);
    CMouseTarget::OnMouseEnter(event);
}

void CPressControl::OnMouseLeave(const GUI::IEvent& event) {
    pressedAtLeave_ = pressedBy_ == MouseHand;
    Release(MouseHand, false);
    CMouseTarget::OnMouseLeave(event);
}

// ---- the keyboard

bool CPressControl::IsPressKey(GUI::EKey key) const {
    return key == GUI::ReturnKey || (key >= GUI::UpKey && key <= GUI::PageDownKey);
}

bool CPressControl::CKeys::AcceptsKey(const GUI::IKeyEvent& event) {
    const GUI::EKey key = event.GetKey();
    return (key == GUI::NoKey ? owner_.AcceptsCharacter(event.GetCharacter()) : owner_.IsPressKey(key)) ||
           CKeyboardTarget::AcceptsKey(event);
}

void CPressControl::CKeys::OnKeyDown(const GUI::IKeyEvent& event) {
    const Core::CLifeToken life = owner_.widget_.GetLifeToken();
    const GUI::EKey key = event.GetKey();
    if (key == GUI::NoKey) {
        if (owner_.AcceptsCharacter(event.GetCharacter())) owner_.OnCharacter(event.GetCharacter());
    } else if (owner_.IsPressKey(key) && heldKey_ == GUI::NoKey) {
        heldKey_ = key;
        owner_.Press(KeyHand, false);
    }
    if (life.IsAlive()) CKeyboardTarget::OnKeyDown(event);
}

void CPressControl::CKeys::OnKeyUp(const GUI::IKeyEvent& event) {
    const Core::CLifeToken life = owner_.widget_.GetLifeToken();
    if (event.GetKey() == heldKey_) {
        heldKey_ = GUI::NoKey;
        owner_.Release(KeyHand, true);
    }
    if (life.IsAlive()) CKeyboardTarget::OnKeyUp(event);
}

void CPressControl::CKeys::OnFocusLost(const GUI::IEvent& event) {
    heldKey_ = GUI::NoKey; // its release goes elsewhere
    owner_.Release(KeyHand, false);
    CKeyboardTarget::OnFocusLost(event);
}

} // namespace Ardel::DataModel::GUIWidgets
