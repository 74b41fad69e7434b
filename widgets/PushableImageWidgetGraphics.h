// Draws a button or a switch with a different picture for each PushableWidget::EStateValue.
#pragma once

#include "graphics/MultiImageDrawer.h"
#include "widgets/PushableWidgetState.h"

namespace Ardel::DataModel::GUIWidgets {

class CPushableImageWidgetGraphics final : public Graphics::CMultiImageDrawer {
public:
    explicit CPushableImageWidgetGraphics(Core::TIConstValue<PushableWidget::EStateValue>& state)
        : state_(state), listener_(&state.GetValueChangedEvent(), &update_) {
        // The state's value serves as the index, so there must be an entry for each, from
        // kDisabled at 0 to kPushed at 4.
        GetCatalog().SetCount(PushableWidget::StatesCount);
        // Chooses the first picture, since the listener only reports later changes.
        Update();
    }

private:
    void Update() { SetImageIndex(state_.GetValue()); }

    Core::TIConstValue<PushableWidget::EStateValue>& state_;
    // Declared before listener_, which uses its address until it is destroyed.
    Core::TCommand<CPushableImageWidgetGraphics> update_{this, &CPushableImageWidgetGraphics::Update};
    CoreUtilities::CCallbackHelper listener_;
};

} // namespace Ardel::DataModel::GUIWidgets
