// Mouse and keyboard input of knobs, sliders and parameter texts. Holding Shift makes movements finer.
#pragma once

#include "widgets/FineEditDialog.h"
#include "widgets/PushableWidgetState.h"

namespace Ardel::DataModel::GUIWidgets {

// Drags are measured in screen coordinates, because the changed parameter may move the widget itself.
inline Core::C2DPoint GetScreenPoint(const GUI::ILightWidget& widget, const GUI::IMouseEvent& event) {
    return widget.GetScreenPosition() + Core::C2DVector(event.GetPosition());
}

// Returns how far one wheel notch or one key press moves a control: to its next position or, if the control
// is continuous, as far as dragging by one pixel.
double GetParamStep(const Controls::IParamControl& control, double pixelRange);
void TurnByWheel(Controls::IParamControl& control, const GUI::IMouseWheelEvent& event, double pixelRange,
                 CFineEditDialog* dialogToClose);

// Two quick short drags arrive as a double click. This passes the second press on as an ordinary one, so that
// it begins a drag, too.
void BeginDragByDoubleClick(const GUI::IMouseEvent& event);

// The user can drag the parameter, turn it with the wheel, or double-click to type a value. A right click, or
// a click with the reset modifier key held down, restores the default. All events are also forwarded to the
// next target.
class CParamKnobMouseControl : public GUI::CMouseTarget {
public:
    CParamKnobMouseControl(GUI::IMouseTarget& next, GUI::ILightWidget& widget, CPushableWidgetState& state,
                           Controls::IParamControl& control);

    void SetDragRange(int pixels) { dragRange_ = pixels; } // distance to drag from position 0 to 1
    void SetHorizontalDrag(bool horizontal) { horizontal_ = horizontal; }
    void SetResetModifierKey(GUI::EModifierKey key) { resetKey_ = key; }
    // A click then opens the editor over this text, and values can be typed as the formatter shows them.
    // Without a text, a double-click opens the editor at the pointer.
    void SetText(const Graphics::CTextDrawer& text, const Objects::IParamValueToText& formatter) {
        text_ = &text;
        formatter_ = &formatter;
    }

    void OnLeftButtonDown(const GUI::IMouseEvent& event) override;
    void OnLeftButtonUp(const GUI::IMouseEvent& event) override;
    void OnLeftClick(const GUI::IMouseEvent& event) override;
    void OnLeftDoubleClick(const GUI::IMouseEvent& event) override;
    void OnRightButtonDown(const GUI::IMouseEvent& event) override;
    void OnRightButtonUp(const GUI::IMouseEvent& event) override;
    void OnMouseDrag(const GUI::IMouseEvent& event) override;
    void OnMouseWheel(const GUI::IMouseWheelEvent& event) override;

protected:
    // Called before the drag starts, within its gesture. May change the position from which it starts.
    virtual void OnPress(const Core::C2DPoint&) {}

    Controls::IParamControl& control_;

private:
    bool IsResetKeyDown(const GUI::IMouseEvent& event) const { return event.IsKeyDown(resetKey_); }
    void OpenEditor(const GUI::IMouseEvent& event);
    void RestartDrag();
    void DragTo(const Core::C2DPoint& point, bool fine);

    GUI::ILightWidget& widget_;
    CPushableWidgetState& state_;
    Controls::CInputGesture drag_{control_.GetGesture()};
    Controls::CInputGesture reset_{control_.GetGesture()};
    double dragRange_ = 60;
    bool horizontal_ = false;
    const Graphics::CTextDrawer* text_ = nullptr;
    const Objects::IParamValueToText* formatter_ = nullptr;
    bool opensEditorOnRelease_ = false; // becomes false when the mouse is dragged
    bool hasDragChangedValue_ = false;  // since the last press
    GUI::EModifierKey resetKey_ = GUI::AltModifier;

    // The drag is measured from here. It restarts when Shift is pressed or released or the wheel is turned.
    Core::C2DPoint dragStart_; // on the screen
    double startPosition_ = 0;
    Core::C2DPoint lastMousePoint_; // on the screen
    bool wasFine_ = false;

    std::unique_ptr<CGUISysParamFineEditDialog> dialog_;
};

// Holding down an arrow or page key makes one gesture. Each typed "+", "-" or "d" makes a gesture of its own.
class CParamKnobKeyboardControl : public GUI::CKeyboardTarget {
public:
    CParamKnobKeyboardControl(GUI::IKeyboardTarget& next, GUI::ILightWidget& widget,
                              Controls::IParamControl& control);

    void SetDragRange(int pixels) { pixelRange_ = pixels; } // for GetParamStep
    // The editor then opens over this text instead of at the widget's corner, and values can be typed as the
    // formatter shows them.
    void SetText(const Graphics::CTextDrawer& text, const Objects::IParamValueToText& formatter) {
        text_ = &text;
        formatter_ = &formatter;
    }

    void OnKeyDown(const GUI::IKeyEvent& event) override;
    void OnKeyUp(const GUI::IKeyEvent& event) override;
    bool AcceptsKey(const GUI::IKeyEvent& event) override;
    void OnFocusLost(const GUI::IEvent& event) override;

private:
    void OnCharacter(char character, int count);
    void MoveBySteps(double count);

    Controls::IParamControl& control_;
    GUI::ILightWidget& widget_;
    Controls::CInputGesture gesture_{control_.GetGesture()};
    GUI::EKey heldKey_ = GUI::NoKey;
    double pixelRange_ = 60;
    const Graphics::CTextDrawer* text_ = nullptr;
    const Objects::IParamValueToText* formatter_ = nullptr;
    std::unique_ptr<CGUISysParamFineEditDialog> dialog_;
};

} // namespace Ardel::DataModel::GUIWidgets
