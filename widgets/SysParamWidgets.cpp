/*
 * Keeps native controls and their parameters in step: Invalidate, which also runs when the
 * position changes, copies the position to the control, and the event handlers write the user's
 * choice back within a gesture.
 */
#include "widgets/SysParamWidgets.h"

#include "widgets/Rounding.h"

namespace Ardel::DataModel::GUIWidgets {

void CGUISysParamCheckBox::Invalidate() {
    const bool checked = control_.GetPosition() > 0.5;
    if (IsCreated() && checked != IsChecked()) SetChecked(checked);
    CCheckBoxBase::Invalidate();
}

void CGUISysParamCheckBox::OnClick() {
    Controls::CInputGesture gesture(control_.GetGesture());
    gesture.Begin();
    control_.SetPosition(IsChecked() ? 1 : 0);
}

void CGUISysParamDropDownList::Invalidate() {
    const int count = IsCreated() ? GetItemCount() : 0;
    // With 5 items, position 0.5 gives index 2, and OnSelectionChanged turns 2 back into 0.5.
    if (count > 0) SetSelection(static_cast<int>(RoundPosition(control_.GetPosition() * (count - 1))));
    CDropDownListWidgetBase::Invalidate();
}

void CGUISysParamDropDownList::OnSelectionChanged(int index) {
    const int last = GetItemCount() - 1;
    if (last < 0 || index < 0) return;
    Controls::CInputGesture gesture(control_.GetGesture());
    gesture.Begin();
    // A single item has index 0 and would cause 0 / 0.
    control_.SetPosition(last > 0 ? index / static_cast<double>(last) : 0);
}

} // namespace Ardel::DataModel::GUIWidgets
