// Shows the value of a parameter as text. The user can drag it like a knob, or click it to type a value.
#pragma once

#include "graphics/TextDrawer.h"
#include "widgets/ParamKnobControl.h"
#include "widgets/controls/ParamTextControl.h"

#include <array>

namespace Ardel::DataModel::GUIWidgets {

class CTextControlGraphics final : public Graphics::CTextDrawer {
public:
    CTextControlGraphics(Core::TIConstValue<const char*>& text, CPushableWidgetState& state)
        : CTextDrawer(text), state_(state), listener_(&state.GetValueChangedEvent(), &update_) {}
    void SetStateTextColor(PushableWidget::EStateValue state, const Graphics::CColor& color) {
        colors_[state] = color;
        Update();
    }

private:
    void Update() { SetTextColor(colors_[state_.GetValue()]); }

    CPushableWidgetState& state_;
    std::array<Graphics::CColor, PushableWidget::StatesCount> colors_;
    Core::TCommand<CTextControlGraphics> update_{this, &CTextControlGraphics::Update};
    CoreUtilities::CCallbackHelper listener_;
};

class CGUIParamTextControl final : public GUI::CLightWidget {
public:
    CGUIParamTextControl(ICaptureParam& param, bool transparent);

    // Always connect both to the same parameter: one changes the value, the other provides the text.
    Controls::CParamControl& GetControl() { return control_; }
    Controls::CParamTextViewer& GetViewer() { return viewer_; }
    CPushableWidgetState& GetState() { return state_; }
    CTextControlGraphics* GetGraphics() override { return &graphics_; }
    GUI::IMouseTarget& GetUserMouseTarget() override { return mouse_; }
    GUI::IKeyboardTarget& GetUserKeyboardTarget() override { return keyboard_; }

    void SetDragRange(int pixels); // distance to drag from position 0 to 1
    void SetHorizontalDrag(bool horizontal) { mouse_.SetHorizontalDrag(horizontal); }
    void SetResetModifierKey(GUI::EModifierKey key) { mouse_.SetResetModifierKey(key); }

private:
    Controls::CParamControl control_;
    Controls::CParamTextViewer viewer_;
    CPushableWidgetState state_{*this};
    CTextControlGraphics graphics_{viewer_, state_};
    CParamKnobMouseControl mouse_{CLightWidget::GetUserMouseTarget(), *this, state_, control_};
    CParamKnobKeyboardControl keyboard_{CLightWidget::GetUserKeyboardTarget(), *this, control_};
    CGraphicsConnection connection_{*this};
};

} // namespace Ardel::DataModel::GUIWidgets
