// Selects the picture of a widget that only displays a value, such as a meter.
#pragma once

#include "gui/light/LightWidget.h"

namespace Ardel::DataModel::GUIWidgets {

namespace InactiveWidget {
enum EStateValue { kDisabled, kEnabled };
inline constexpr int StatesCount = 2;
} // namespace InactiveWidget

class CInactiveWidgetState final : public Core::TValue<InactiveWidget::EStateValue> {
public:
    explicit CInactiveWidgetState(GUI::ILightWidget& widget)
        : TValue(InactiveWidget::kEnabled), widget_(widget),
          listener_(&widget.GetWidgetState().GetValueChangedEvent(), &update_) {
        Update();
    }

private:
    void Update() { SetValue(widget_.IsEnabled() ? InactiveWidget::kEnabled : InactiveWidget::kDisabled); }

    GUI::ILightWidget& widget_;
    Core::TCommand<CInactiveWidgetState> update_{this, &CInactiveWidgetState::Update};
    CoreUtilities::CCallbackHelper listener_;
};

} // namespace Ardel::DataModel::GUIWidgets
