// How the knob, the slider and the parameter text take the hand. Shift makes every movement finer.
#pragma once

#include "widgets/FineEditDialog.h"
#include "widgets/PushableWidgetState.h"

namespace Ardel::DataModel::GUIWidgets {

// Where a drag is measured: what it changes may move the widget itself.
inline Core::C2DPoint GetScreenPoint(const GUI::ILightWidget& widget, const GUI::IMouseEvent& event) {
    return widget.GetScreenPosition() + Core::C2DVector(event.GetPosition());
}

// The position by which one notch or one key press moves a control: to the next of its positions,
// or, where it has none, by one pixel of its range.
double GetParamStep(const Controls::IParamControl& control, double pixelRange);
void TurnByWheel(Controls::IParamControl& control, const GUI::IMouseWheelEvent& event, double pixelRange,
                 CFineEditDialog* dialog);

// Drags, resets, turns with the wheel; a double-click lets a value be typed. All events go on to
// the next target.
class CParamKnobMouseControl : public GUI::CMouseTarget {
public:
    CParamKnobMouseControl(GUI::IMouseTarget& next, GUI::ILightWidget& widget, CPushableWidgetState& state,
                           Controls::IParamControl& control);

    void SetDragRange(int pixels) { dragRange_ = pixels; } // travel over all positions
    void SetHorizontalDrag(bool horizontal) { horizontal_ = horizontal; }
    void SetResetModifierKey(GUI::EModifierKey key) { resetKey_ = key; }
    // Over the widget, which is a text. Else on a double-click only, at the pointer.
    void SetEditOnClick(bool edit) { editOnClick_ = edit; }

    void OnLeftButtonDown(const GUI::IMouseEvent& event) override;
    void OnLeftButtonUp(const GUI::IMouseEvent& event) override;
    void OnLeftClick(const GUI::IMouseEvent& event) override;
    void OnLeftDoubleClick(const GUI::IMouseEvent& event) override;
    void OnRightButtonDown(const GUI::IMouseEvent& event) override;
    void OnRightButtonUp(const GUI::IMouseEvent& event) override;
    void OnMouseDrag(const GUI::IMouseEvent& event) override;
    void OnMouseWheel(const GUI::IMouseWheelEvent& event) override;

protected:
    virtual void OnPress(const Core::C2DPoint&) {} // before the drag begins, within its gesture

    Controls::IParamControl& control_;

private:
    bool IsReset(const GUI::IMouseEvent& event) const { return event.IsKeyDown(resetKey_); }
    void OpenEditor(const GUI::IMouseEvent& event);
    void Anchor();

    GUI::ILightWidget& widget_;
    CPushableWidgetState& state_;
    Controls::CHand drag_{control_.GetGesture()};
    Controls::CHand reset_{control_.GetGesture()};
    double dragRange_ = 60;
    bool horizontal_ = false;
    bool editOnClick_ = false;
    bool isClick_ = false; // which is to open the box: no drag so far
    GUI::EModifierKey resetKey_ = GUI::AltModifier;

    // A drag goes from where it began, or from where it last became finer or coarser. On the screen.
    Core::C2DPoint anchor_;
    double anchorPosition_ = 0;
    Core::C2DPoint lastPoint_;
    bool wasFine_ = false;

    std::unique_ptr<CGUISysParamFineEditDialog> dialog_;
};

// Arrows and page keys are one gesture from press to release; characters are complete edits.
class CParamKnobKeyboardControl : public GUI::CKeyboardTarget {
public:
    CParamKnobKeyboardControl(GUI::IKeyboardTarget& next, GUI::ILightWidget& widget,
                              Controls::IParamControl& control);

    void SetDragRange(int pixels) { pixelRange_ = pixels; } // a key press is a pixel of it

    void OnKeyDown(const GUI::IKeyEvent& event) override;
    void OnKeyUp(const GUI::IKeyEvent& event) override;
    bool AcceptsKey(const GUI::IKeyEvent& event) override;
    void OnFocusLost(const GUI::IEvent& event) override;

private:
    void OnCharacter(char character, int count);
    void Step(double count);

    Controls::IParamControl& control_;
    GUI::ILightWidget& widget_;
    Controls::CHand hand_{control_.GetGesture()};
    GUI::EKey heldKey_ = GUI::NoKey;
    double pixelRange_ = 60;
    std::unique_ptr<CGUISysParamFineEditDialog> dialog_;
};

} // namespace Ardel::DataModel::GUIWidgets
