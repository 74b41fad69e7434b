/*
 * Combines the widget's own state with the presses reported through SetPushed into one value.
 */
#include "widgets/PushableWidgetState.h"

namespace Ardel::DataModel::GUIWidgets {

CPushableWidgetState::CPushableWidgetState(GUI::ILightWidget& widget)
    : TValue(PushableWidget::kNormal), widget_(widget),
      listener_(&widget.GetWidgetState().GetValueChangedEvent(), &update_) {
    Update();
}

void CPushableWidgetState::SetPushed(bool pushed) {
    if (pushed == pushed_) return;
    pushed_ = pushed;
    // The value is updated first, so that receivers of the event already find the new look.
    Update();
    pushedChanged_.Notify();
}

void CPushableWidgetState::Update() {
    // The first condition that is true decides: a pressed widget under the pointer is kPushed, not
    // kHover.
    SetValue(!widget_.IsEnabled()      ? PushableWidget::kDisabled
             : pushed_                 ? PushableWidget::kPushed
             : widget_.IsMouseInside() ? PushableWidget::kHover
             : widget_.HasFocus()      ? PushableWidget::kFocus
                                       : PushableWidget::kNormal);
}

} // namespace Ardel::DataModel::GUIWidgets
