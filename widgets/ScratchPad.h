// Pads that change up to three parameters: the user drags the mouse for x and y, and turns its wheel for z.
#pragma once

#include "widgets/2DEmptyGraphics.h"
#include "widgets/ParamKnobControl.h"
#include "widgets/controls/ParamGestures.h"

#include <array>

namespace Ardel::DataModel::GUIWidgets {

enum EPadAxis { PadX, PadY, PadZ };
inline constexpr int PadAxesCount = 3;

// The parameters of a pad, shared by the classes that handle its mouse and keyboard input.
struct CPadAxes {
    CPadAxes(ICaptureParam& x, ICaptureParam& y, ICaptureParam& z)
        : controls{{Controls::CParamControl(x), Controls::CParamControl(y), Controls::CParamControl(z)}} {}

    std::span<Controls::CParamControl> GetXYControls() { return std::span(controls).first(PadZ); }

    std::array<Controls::CParamControl, PadAxesCount> controls;
    std::array<double, PadAxesCount> pixelRanges{40, 40, 40}; // distances to drag from position 0 to 1
    bool canTypeZ = true;
};

class CScratchPadMouseControl final : public GUI::CMouseTarget {
public:
    CScratchPadMouseControl(GUI::IMouseTarget& next, GUI::ILightWidget& widget, CPushableWidgetState& state,
                            CPadAxes& axes)
        : CMouseTarget(&next), widget_(widget), state_(state), axes_(axes) {}

    void SetResetModifierKey(GUI::EModifierKey key) { resetKey_ = key; }

    void OnLeftButtonDown(const GUI::IMouseEvent& event) override;
    void OnLeftButtonUp(const GUI::IMouseEvent& event) override;
    void OnLeftClick(const GUI::IMouseEvent& event) override;
    void OnLeftDoubleClick(const GUI::IMouseEvent& event) override;
    void OnRightButtonDown(const GUI::IMouseEvent& event) override;
    void OnRightButtonUp(const GUI::IMouseEvent& event) override;
    void OnMouseDrag(const GUI::IMouseEvent& event) override;
    void OnMouseWheel(const GUI::IMouseWheelEvent& event) override;

private:
    bool IsFineMode() const;
    void RestartDrag();
    void MoveByDrag(EPadAxis axis, int travel);
    void OpenEditor(const GUI::IMouseEvent& event);

    GUI::ILightWidget& widget_;
    CPushableWidgetState& state_;
    CPadAxes& axes_;
    Controls::CMultiParamGesture drag_{axes_.GetXYControls()};
    Controls::CMultiParamGesture reset_{axes_.controls};
    GUI::EModifierKey resetKey_ = GUI::AltModifier;

    // The drag is measured from here. It restarts when Shift is pressed or released.
    Core::C2DPoint dragStart_; // on the screen
    std::array<double, 2> startPositions_{};
    Core::C2DPoint lastMousePoint_; // on the screen
    bool wasFine_ = false;
    bool opensEditorOnRelease_ = false; // becomes false when the mouse is dragged
    bool hasDragChangedValue_ = false;  // since the last press

    std::unique_ptr<CGUISysParamFineEditDialog> dialog_;
};

// The arrow keys change x and y, the page keys change y, and "+" and "-" change z.
class CScratchPadKeyboardControl final : public GUI::CKeyboardTarget {
public:
    CScratchPadKeyboardControl(GUI::IKeyboardTarget& next, GUI::ILightWidget& widget, CPadAxes& axes)
        : CKeyboardTarget(&next), widget_(widget), axes_(axes) {}

    void OnKeyDown(const GUI::IKeyEvent& event) override;
    void OnKeyUp(const GUI::IKeyEvent& event) override;
    bool AcceptsKey(const GUI::IKeyEvent& event) override;
    void OnFocusLost(const GUI::IEvent& event) override;

private:
    void OnCharacter(char character, int count);
    void MoveBySteps(EPadAxis axis, double count);

    GUI::ILightWidget& widget_;
    CPadAxes& axes_;
    Controls::CMultiParamGesture gestures_{axes_.controls};
    std::array<GUI::EKey, PadAxesCount> heldKeys_{}; // for each axis, the last key that has moved it
    std::unique_ptr<CGUISysParamFineEditDialog> dialog_;
};

// Base class of the pads. Derived classes provide the graphics.
class CPadWidget : public GUI::CLightWidget {
public:
    CPadWidget(ICaptureParam& x, ICaptureParam& y, ICaptureParam& z) : axes_(x, y, z) {
        SetFocusOnMouseOver(true);
    }

    Controls::CParamControl& GetControl(EPadAxis axis) { return axes_.controls[axis]; }
    CPushableWidgetState& GetState() { return state_; }
    GUI::IMouseTarget& GetUserMouseTarget() override { return mouse_; }
    GUI::IKeyboardTarget& GetUserKeyboardTarget() override { return keyboard_; }

    void SetPixelRange(EPadAxis axis, int pixels) { axes_.pixelRanges[axis] = pixels; }
    int GetPixelRange(EPadAxis axis) const { return static_cast<int>(axes_.pixelRanges[axis]); }
    void SetZEnabled(bool enabled) { axes_.canTypeZ = enabled; }
    void SetResetModifierKey(GUI::EModifierKey key) { mouse_.SetResetModifierKey(key); }

private:
    CPadAxes axes_;
    CPushableWidgetState state_{*this};
    CScratchPadMouseControl mouse_{CLightWidget::GetUserMouseTarget(), *this, state_, axes_};
    CScratchPadKeyboardControl keyboard_{CLightWidget::GetUserKeyboardTarget(), *this, axes_};
};

class CParamScratchPad final : public CPadWidget {
public:
    using CPadWidget::CPadWidget;
    Graphics::C2DEmptyGraphics* GetGraphics() override { return &graphics_; }

private:
    Graphics::C2DEmptyGraphics graphics_;
    CGraphicsConnection connection_{*this};
};

} // namespace Ardel::DataModel::GUIWidgets
