// The look of a widget that can be pressed.
#pragma once

#include "gui/light/LightWidget.h"

namespace Ardel::DataModel::GUIWidgets {

namespace PushableWidget {
enum EStateValue { kDisabled, kNormal, kFocus, kHover, kPushed };
inline constexpr int StatesCount = 5;
} // namespace PushableWidget

// Follows the widget; what it cannot see there is whether the widget is pressed, which the
// widget's input says. A disabled widget never looks pressed.
class CPushableWidgetState final : public Core::TValue<PushableWidget::EStateValue> {
public:
    explicit CPushableWidgetState(GUI::ILightWidget& widget);
    void SetPushed(bool pushed);
    bool IsPushed() const { return pushed_; }

private:
    void Update();

    GUI::ILightWidget& widget_;
    bool pushed_ = false;
    Core::TCommand<CPushableWidgetState> update_{this, &CPushableWidgetState::Update};
    CoreUtilities::CCallbackHelper listener_;
};

} // namespace Ardel::DataModel::GUIWidgets
