// How buttons and switches take the hand. A press that leaves the widget is let go there, and
// taken up again when it comes back.
#pragma once

#include "widgets/PushableWidgetState.h"

namespace Ardel::DataModel::GUIWidgets {

// All events go on to the next targets. What a press or a release does may end the widget.
class CPressControl : public GUI::CMouseTarget {
public:
    GUI::IKeyboardTarget& GetKeyboardTarget() { return keyboard_; }

    void OnLeftButtonDown(const GUI::IMouseEvent& event) override;
    void OnLeftButtonUp(const GUI::IMouseEvent& event) override;
    void OnLeftDoubleClick(const GUI::IMouseEvent& event) override; // a whole click more
    void OnMouseEnter(const GUI::IMouseEvent& event) override;
    void OnMouseLeave(const GUI::IEvent& event) override;

protected:
    CPressControl(GUI::IMouseTarget& nextMouse, GUI::IKeyboardTarget& nextKeyboard, GUI::ILightWidget& widget,
                  CPushableWidgetState& state);

    virtual void OnPress(bool again) = 0;         // again: the pointer has come back
    virtual void OnRelease(bool complete) = 0;    // false: outside, or the widget has lost the hand
    virtual bool IsPressKey(GUI::EKey key) const; // Return, the arrows and the page keys
    virtual bool AcceptsCharacter(char) const { return false; }
    virtual void OnCharacter(char) {}
    bool IsPressed() const { return pressedBy_ != NoHand; }

    GUI::ILightWidget& widget_;
    CPushableWidgetState& state_;

private:
    class CKeys : public GUI::CKeyboardTarget {
    public:
        CKeys(GUI::IKeyboardTarget& next, CPressControl& owner) : CKeyboardTarget(&next), owner_(owner) {}
        bool AcceptsKey(const GUI::IKeyEvent& event) override;
        void OnKeyDown(const GUI::IKeyEvent& event) override;
        void OnKeyUp(const GUI::IKeyEvent& event) override;
        void OnFocusLost(const GUI::IEvent& event) override;

    private:
        CPressControl& owner_;
        GUI::EKey heldKey_ = GUI::NoKey;
    };

    // Only who has pressed can release.
    enum EHand { NoHand, MouseHand, KeyHand };
    void Press(EHand hand, bool again);
    void Release(EHand hand, bool complete);

    CKeys keyboard_;
    EHand pressedBy_ = NoHand;
    bool pressedAtLeave_ = false;
};

} // namespace Ardel::DataModel::GUIWidgets
