// A slider for one parameter. If the user presses the track, the thumb moves there and can then be dragged.
#pragma once

#include "widgets/ParamKnobControl.h"
#include "widgets/ParamLinearGraphics.h"

#include <algorithm>

namespace Ardel::DataModel::GUIWidgets {

class CParamSliderMouseTarget final : public CParamKnobMouseControl {
public:
    CParamSliderMouseTarget(GUI::IMouseTarget& next, GUI::ILightWidget& widget, CPushableWidgetState& state,
                            Controls::IParamControl& control, CGUISkinParamLinearMeterGraphics& graphics)
        : CParamKnobMouseControl(next, widget, state, control), graphics_(graphics) {}

private:
    void OnPress(const Core::C2DPoint& point) override;
    double GetPositionAt(const Core::C2DPoint& point) const;

    CGUISkinParamLinearMeterGraphics& graphics_;
};

// The track and the thumb have one picture for each IWidgetBase::EWidgetState.
class CSkinLinearParamSlider final : public GUI::CLightWidget {
public:
    explicit CSkinLinearParamSlider(ICaptureParam& param);

    Controls::CParamControl& GetControl() { return control_; }
    CPushableWidgetState& GetState() { return state_; }
    CGUISkinParamLinearMeterGraphics* GetGraphics() override { return &graphics_; }
    GUI::IMouseTarget& GetUserMouseTarget() override { return mouse_; }
    GUI::IKeyboardTarget& GetUserKeyboardTarget() override { return keyboard_; }

    void SetHorizontal(bool horizontal);
    void SetPixelRange(int pixels); // replaced by the track's usable length when the track is resized
    void SetResetModifierKey(GUI::EModifierKey key) { mouse_.SetResetModifierKey(key); }

private:
    static constexpr int ImagesCount = 4;

    // The usable length is negative if the margins are longer than the track.
    void UpdateDragRange() { SetPixelRange(std::max(0, graphics_.GetTrack().GetUsableLength())); }

    Controls::CParamControl control_;
    CPushableWidgetState state_{*this};
    CGUISkinParamLinearMeterGraphics graphics_{control_, GetWidgetState(), ImagesCount};
    CParamSliderMouseTarget mouse_{CLightWidget::GetUserMouseTarget(), *this, state_, control_, graphics_};
    CParamKnobKeyboardControl keyboard_{CLightWidget::GetUserKeyboardTarget(), *this, control_};
    Core::TCommand<CSkinLinearParamSlider> updateDragRange_{this, &CSkinLinearParamSlider::UpdateDragRange};
    CoreUtilities::CCallbackHelper trackListener_{&graphics_.GetTrack().GetSizeChangedEvent(),
                                                  &updateDragRange_};
    CGraphicsConnection connection_{*this};
};

} // namespace Ardel::DataModel::GUIWidgets
