// Mouse and keyboard input of buttons and switches. If the pointer leaves the widget while the mouse button
// is down, the widget is released; if the pointer returns, the widget is pressed again.
#pragma once

#include "widgets/PushableWidgetState.h"

namespace Ardel::DataModel::GUIWidgets {

// All events are also forwarded to the next targets. OnPress and OnRelease may destroy the widget.
class CPressControl : public GUI::CMouseTarget {
public:
    GUI::IKeyboardTarget& GetKeyboardTarget() { return keyboard_; }

    void OnLeftButtonDown(const GUI::IMouseEvent& event) override;
    void OnLeftButtonUp(const GUI::IMouseEvent& event) override;
    void OnLeftDoubleClick(const GUI::IMouseEvent& event) override; // counts as a second click
    void OnMouseEnter(const GUI::IMouseEvent& event) override;
    void OnMouseLeave(const GUI::IEvent& event) override;

protected:
    CPressControl(GUI::IMouseTarget& nextMouse, GUI::IKeyboardTarget& nextKeyboard, GUI::ILightWidget& widget,
                  CPushableWidgetState& state);

    virtual void OnPress(bool hasReturned) = 0;   // true: the pointer has returned during the same press
    virtual void OnRelease(bool isClick) = 0;     // false: the pointer or the focus has left the widget
    virtual bool IsPressKey(GUI::EKey key) const; // by default, Return, the arrow keys and the page keys
    virtual bool AcceptsCharacter(char) const { return false; }
    virtual void OnCharacter(char) {}
    bool IsPressed() const { return pressSource_ != NotPressed; }

    GUI::ILightWidget& widget_;
    CPushableWidgetState& state_;

private:
    class CKeyHandler : public GUI::CKeyboardTarget {
    public:
        CKeyHandler(GUI::IKeyboardTarget& next, CPressControl& owner)
            : CKeyboardTarget(&next), owner_(owner) {}
        bool AcceptsKey(const GUI::IKeyEvent& event) override;
        void OnKeyDown(const GUI::IKeyEvent& event) override;
        void OnKeyUp(const GUI::IKeyEvent& event) override;
        void OnFocusLost(const GUI::IEvent& event) override;

    private:
        CPressControl& owner_;
        GUI::EKey heldKey_ = GUI::NoKey;
    };

    // A press with the mouse can't be ended with a key, or the other way round.
    enum EPressSource { NotPressed, PressedByMouse, PressedByKey };
    void Press(EPressSource source, bool hasReturned);
    void Release(EPressSource source, bool isClick);

    CKeyHandler keyboard_;
    EPressSource pressSource_ = NotPressed;
    bool pressedAtLeave_ = false;
};

} // namespace Ardel::DataModel::GUIWidgets
