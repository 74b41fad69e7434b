// Draws a knob, a button or a meter from film strips. The state of the widget selects the strip, and the
// position of the parameter selects the frame.
#pragma once

#include "graphics/MultiFilmStripDrawer.h"
#include "widgets/InactiveWidgetState.h"
#include "widgets/PushableWidgetState.h"
#include "widgets/Rounding.h"
#include "widgets/controls/ParamControl.h"

namespace Ardel::DataModel::GUIWidgets {

// The catalog contains one strip for each state. Its index is the state's value.
template <class EState, int StatesCount>
class TParamFilmStripGraphics final : public Graphics::CMultiFilmStripDrawer {
public:
    TParamFilmStripGraphics(Controls::IParamViewer& viewer, Core::TIConstValue<EState>& state)
        : viewer_(viewer), state_(state), positionListener_(&viewer.GetPositionChangedEvent(), &update_),
          stateListener_(&state.GetValueChangedEvent(), &update_) {
        GetCatalog().SetCount(StatesCount);
        SetFrameCount(2);
        Update();
    }

    // Sets the number of frames, and divides the parameter's range into as many positions.
    void SetImagesCount(int count) {
        SetFrameCount(count);
        viewer_.SetPositionsCount(GetFrameCount());
        Update();
    }

private:
    void Update() {
        SetFrame(static_cast<int>(RoundPosition(viewer_.GetPosition() * (GetFrameCount() - 1))));
        SetImageIndex(state_.GetValue());
    }

    Controls::IParamViewer& viewer_;
    Core::TIConstValue<EState>& state_;
    Core::TCommand<TParamFilmStripGraphics> update_{this, &TParamFilmStripGraphics::Update};
    CoreUtilities::CCallbackHelper positionListener_;
    CoreUtilities::CCallbackHelper stateListener_;
};

using CParamKnobGraphics = TParamFilmStripGraphics<PushableWidget::EStateValue, PushableWidget::StatesCount>;
using CGUIImageParamMeterGraphics =
    TParamFilmStripGraphics<InactiveWidget::EStateValue, InactiveWidget::StatesCount>;

} // namespace Ardel::DataModel::GUIWidgets
