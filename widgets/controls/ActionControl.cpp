#include "widgets/controls/ActionControl.h"

namespace Ardel::DataModel::Controls {

void CActionControl::Connect(Objects::IConstAction& action) {
    const bool wasEnabled = !action_ || IsEnabled();
    listening_.emplace(&action.GetEnableChangedEvent(), &enableListener_);
    action_ = &action;
    actionChanged_.Notify();
    if (IsEnabled() != wasEnabled) enableChanged_.Notify();
}

} // namespace Ardel::DataModel::Controls
