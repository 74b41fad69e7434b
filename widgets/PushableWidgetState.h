// Determines how a knob, a button or another widget that can be pressed looks at the moment.
#pragma once

#include "gui/light/LightWidget.h"

namespace Ardel::DataModel::GUIWidgets {

namespace PushableWidget {
enum EStateValue { kDisabled, kNormal, kFocus, kHover, kPushed };
inline constexpr int StatesCount = 5;
} // namespace PushableWidget

// Follows the widget's focus, the pointer and whether the widget is enabled. But presses must be reported
// with SetPushed by the class that handles the widget's input. A disabled widget never looks pressed.
class CPushableWidgetState final : public Core::TValue<PushableWidget::EStateValue> {
public:
    explicit CPushableWidgetState(GUI::ILightWidget& widget);
    void SetPushed(bool pushed);
    bool IsPushed() const { return pushed_; }
    // Also sent while the widget is disabled. The value then stays kDisabled.
    Core::IEventProvider& GetPushedChangedEvent() { return pushedChanged_; }

private:
    void Update();

    GUI::ILightWidget& widget_;
    bool pushed_ = false;
    Core::CEventProvider pushedChanged_;
    Core::TCommand<CPushableWidgetState> update_{this, &CPushableWidgetState::Update};
    CoreUtilities::CCallbackHelper listener_;
};

} // namespace Ardel::DataModel::GUIWidgets
