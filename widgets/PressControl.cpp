/*
 * Turns mouse and key events into calls of OnPress and OnRelease. Both kinds of input share
 * pressSource_: Press does nothing while there is a press, and Release only ends a press of the
 * same source, so presses and releases alternate. The handlers of buttons and keys take a life
 * token first and forward the event only if the widget still exists after the callback.
 */
#include "widgets/PressControl.h"

namespace Ardel::DataModel::GUIWidgets {

CPressControl::CPressControl(GUI::IMouseTarget& nextMouse, GUI::IKeyboardTarget& nextKeyboard,
                             GUI::ILightWidget& widget, CPushableWidgetState& state)
    : CMouseTarget(&nextMouse), widget_(widget), state_(state), keyboard_(nextKeyboard, *this) {}

void CPressControl::Press(EPressSource source, bool hasReturned) {
    if (pressSource_ != NotPressed) return;
    pressSource_ = source;
    state_.SetPushed(true);
    // Must be last, because this object may no longer exist afterwards.
    OnPress(hasReturned);
}

void CPressControl::Release(EPressSource source, bool isClick) {
    if (pressSource_ != source) return;
    // Cleared before OnRelease, so that a further release during that call, such as the pointer
    // leaving while a menu is open, is ignored.
    pressSource_ = NotPressed;
    const bool canClick = GUI::IsOperable(widget_); // false if disabled or hidden since the press
    state_.SetPushed(false); // first, because OnRelease may open a menu, which stays open for a while
    OnRelease(isClick && canClick);
}

// ---- the mouse

void CPressControl::OnLeftButtonDown(const GUI::IMouseEvent& event) {
    const Core::CLifeToken life = widget_.GetLifeToken();
    Press(PressedByMouse, false);
    if (life.IsAlive()) CMouseTarget::OnLeftButtonDown(event);
}

void CPressControl::OnLeftButtonUp(const GUI::IMouseEvent& event) {
    const Core::CLifeToken life = widget_.GetLifeToken();
    // If the button is released outside, the pointer's return must not press the widget again.
    pressedAtLeave_ = false;
    Release(PressedByMouse, widget_.IsMouseInside());
    if (life.IsAlive()) CMouseTarget::OnLeftButtonUp(event);
}

// The press also ends within this call. A later button-up event finds nothing to release and is
// just forwarded.
void CPressControl::OnLeftDoubleClick(const GUI::IMouseEvent& event) {
    const Core::CLifeToken life = widget_.GetLifeToken();
    OnLeftButtonDown(event);
    if (life.IsAlive()) OnLeftButtonUp(event);
    if (life.IsAlive()) CMouseTarget::OnLeftDoubleClick(event);
}

void CPressControl::OnMouseEnter(const GUI::IMouseEvent& event) {
    // The flag is cleared at once, so leaving the widget causes one new press at most.
    if (std::exchange(pressedAtLeave_, false)) Press(PressedByMouse, true);
    CMouseTarget::OnMouseEnter(event);
}

void CPressControl::OnMouseLeave(const GUI::IEvent& event) {
    // Must be read before Release, which resets pressSource_.
    pressedAtLeave_ = pressSource_ == PressedByMouse;
    Release(PressedByMouse, false);
    CMouseTarget::OnMouseLeave(event);
}

// ---- the keyboard

bool CPressControl::IsPressKey(GUI::EKey key) const {
    // The comparison relies on the order of the keys in EKey.
    return key == GUI::ReturnKey || (key >= GUI::UpKey && key <= GUI::PageDownKey);
}

bool CPressControl::CKeyHandler::AcceptsKey(const GUI::IKeyEvent& event) {
    const GUI::EKey key = event.GetKey();
    return (key == GUI::NoKey ? owner_.AcceptsCharacter(event.GetCharacter()) : owner_.IsPressKey(key)) ||
           CKeyboardTarget::AcceptsKey(event);
}

void CPressControl::CKeyHandler::OnKeyDown(const GUI::IKeyEvent& event) {
    const Core::CLifeToken life = owner_.widget_.GetLifeToken();
    const GUI::EKey key = event.GetKey();
    const bool isCharacter = key == GUI::NoKey;
    const bool isAnyKeyHeld = heldKey_ != GUI::NoKey;
    if (isCharacter) {
        if (owner_.AcceptsCharacter(event.GetCharacter())) owner_.OnCharacter(event.GetCharacter());
    } else if (owner_.IsPressKey(key) && !isAnyKeyHeld) {
        // A key that is held down may repeat this event, and a second key may follow; neither
        // presses again. The key is also stored if the mouse already holds the press, and its
        // release then has no effect.
        heldKey_ = key;
        constexpr bool hasPointerReturned = false; // only concerns presses with the mouse
        owner_.Press(PressedByKey, hasPointerReturned);
    }
    if (life.IsAlive()) CKeyboardTarget::OnKeyDown(event);
}

void CPressControl::CKeyHandler::OnKeyUp(const GUI::IKeyEvent& event) {
    const Core::CLifeToken life = owner_.widget_.GetLifeToken();
    if (event.GetKey() == heldKey_) {
        // Cleared before Release, which may destroy this object. If no key was held, an event with
        // NoKey also gets here, but then Release finds no press by a key.
        heldKey_ = GUI::NoKey;
        owner_.Release(PressedByKey, true);
    }
    if (life.IsAlive()) CKeyboardTarget::OnKeyUp(event);
}

void CPressControl::CKeyHandler::OnFocusLost(const GUI::IEvent& event) {
    heldKey_ = GUI::NoKey; // without the focus, OnKeyUp won't be called
    owner_.Release(PressedByKey, false);
    CKeyboardTarget::OnFocusLost(event);
}

} // namespace Ardel::DataModel::GUIWidgets
