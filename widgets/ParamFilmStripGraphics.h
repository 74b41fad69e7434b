// The film strip of a knob, a button or a meter: the parameter's position chooses the frame, the
// state of the widget the strip.
#pragma once

#include "graphics/MultiFilmStripDrawer.h"
#include "widgets/InactiveWidgetState.h"
#include "widgets/PushableWidgetState.h"
#include "widgets/Rounding.h"
#include "widgets/controls/ParamControl.h"

namespace Ardel::DataModel::GUIWidgets {

// There is one strip for each state, under the state's number.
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

    // The parameter gets as many positions as there are frames.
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
