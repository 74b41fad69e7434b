// Native controls for dialogs, which show and change a parameter.
#pragma once

#include "gui/controls/Button.h"
#include "gui/controls/DropDownList.h"
#include "widgets/controls/ParamControl.h"

namespace Ardel::DataModel::GUIWidgets {

// Checked while the parameter's position is above 0.5.
class CGUISysParamCheckBox final : public GUI::Widgets::CCheckBoxBase, private GUI::IButtonEventsHandler {
public:
    explicit CGUISysParamCheckBox(ICaptureParam& param) : control_(param) {}

    Controls::CParamControl& GetControl() { return control_; }
    void Invalidate() override; // also updates the check mark

protected:
    GUI::IButtonEventsHandler& GetEventsHandler() override { return *this; }

private:
    void OnClick() override;

    Controls::CParamControl control_;
    Core::TCommand<CGUISysParamCheckBox> update_{this, &CGUISysParamCheckBox::Invalidate};
    CoreUtilities::CCallbackHelper listener_{&control_.GetPositionChangedEvent(), &update_};
};

// The items correspond to evenly spaced positions of the parameter. After adding items, call Invalidate to
// select the current one.
class CGUISysParamDropDownList final : public GUI::Widgets::CDropDownListWidgetBase,
                                       private GUI::IDropDownListEventsHandler {
public:
    explicit CGUISysParamDropDownList(ICaptureParam& param) : control_(param) {}

    Controls::CParamControl& GetControl() { return control_; }
    void Invalidate() override; // also selects the item that corresponds to the parameter

protected:
    GUI::IDropDownListEventsHandler& GetEventsHandler() override { return *this; }

private:
    // Each change is a complete gesture. It can't wait for a confirmation, because there is none if the user
    // changes the closed list with the keyboard.
    void OnSelectionConfirmed() override {}
    void OnSelectionChanged(int index) override;
    void OnSelectionCancelled() override {}

    Controls::CParamControl control_;
    Core::TCommand<CGUISysParamDropDownList> update_{this, &CGUISysParamDropDownList::Invalidate};
    CoreUtilities::CCallbackHelper listener_{&control_.GetPositionChangedEvent(), &update_};
};

} // namespace Ardel::DataModel::GUIWidgets
