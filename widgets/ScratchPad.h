// Pads that move up to three parameters at once: x and y with a drag, z with the wheel.
#pragma once

#include "widgets/2DEmptyGraphics.h"
#include "widgets/ParamKnobControl.h"
#include "widgets/controls/ParamHands.h"

#include <array>

namespace Ardel::DataModel::GUIWidgets {

enum EPadAxis { PadX, PadY, PadZ };
inline constexpr int PadAxesCount = 3;

// What the mouse and the keyboard of a pad work on.
struct CPadAxes {
    CPadAxes(ICaptureParam& x, ICaptureParam& y, ICaptureParam& z)
        : controls{{Controls::CParamControl(x), Controls::CParamControl(y), Controls::CParamControl(z)}} {}

    std::span<Controls::CParamControl> GetPlane() { return std::span(controls).first(PadZ); } // x and y

    std::array<Controls::CParamControl, PadAxesCount> controls;
    std::array<double, PadAxesCount> pixelRanges{40, 40, 40}; // mouse travel over all positions
    bool fineEdit = true;                                     // lets z be typed
};

class CScratchPadMouseControl final : public GUI::CMouseTarget {
public:
    CScratchPadMouseControl(GUI::IMouseTarget& next, GUI::ILightWidget& widget, CPushableWidgetState& state,
                            CPadAxes& axes)
        : CMouseTarget(&next), widget_(widget), state_(state), axes_(axes) {}

    void SetResetModifierKey(GUI::EModifierKey key) { resetKey_ = key; }

    void OnLeftButtonDown(const GUI::IMouseEvent& event) override;
    void OnLeftButtonUp(const GUI::IMouseEvent& event) override;
    void OnLeftDoubleClick(const GUI::IMouseEvent& event) override;
    void OnRightButtonDown(const GUI::IMouseEvent& event) override;
    void OnRightButtonUp(const GUI::IMouseEvent& event) override;
    void OnMouseDrag(const GUI::IMouseEvent& event) override;
    void OnMouseWheel(const GUI::IMouseWheelEvent& event) override;

private:
    bool IsFine() const;
    void Anchor();
    void Drag(EPadAxis axis, int travel);

    GUI::ILightWidget& widget_;
    CPushableWidgetState& state_;
    CPadAxes& axes_;
    Controls::CParamHands drag_{axes_.GetPlane()};
    Controls::CParamHands reset_{axes_.controls};
    GUI::EModifierKey resetKey_ = GUI::AltModifier;

    // A drag goes from where it began, or from where it last became finer or coarser. On the screen.
    Core::C2DPoint anchor_;
    std::array<double, 2> anchorPositions_{};
    Core::C2DPoint lastPoint_;
    bool wasFine_ = false;

    std::unique_ptr<CGUISysParamFineEditDialog> dialog_;
};

// Arrows move x and y, page keys y, "+" and "-" z.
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
    void Step(EPadAxis axis, double count);

    GUI::ILightWidget& widget_;
    CPadAxes& axes_;
    Controls::CParamHands hands_{axes_.controls};
    std::array<GUI::EKey, PadAxesCount> heldKeys_{}; // that hold each parameter
    std::unique_ptr<CGUISysParamFineEditDialog> dialog_;
};

// What the pads have in common; how they look is their own matter.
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
    void SetZEnabled(bool enabled) { axes_.fineEdit = enabled; }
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
    Graphics::C2DEmptyGraphics graphics_{true, true};
    CGraphicsConnection connection_{*this};
};

} // namespace Ardel::DataModel::GUIWidgets
