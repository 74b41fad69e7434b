// Native controls for parameters, as dialogs use them.
#pragma once

#include "gui/controls/Button.h"
#include "gui/controls/DropDownList.h"
#include "widgets/controls/ParamControl.h"

namespace Ardel::DataModel::GUIWidgets {

// Checked in the upper half of the positions.
class CGUISysParamCheckBox final : public GUI::Widgets::CCheckBoxBase, private GUI::IButtonEventsHandler {
public:
    explicit CGUISysParamCheckBox(ICaptureParam& param) : control_(param) {}

    Controls::CParamControl& GetControl() { return control_; }
    void Invalidate() override; // also shows the parameter

protected:
    GUI::IButtonEventsHandler& GetEventsHandler() override { return *this; }

private:
    void OnClick() override;

    Controls::CParamControl control_;
    Core::TCommand<CGUISysParamCheckBox> update_{this, &CGUISysParamCheckBox::Invalidate};
    CoreUtilities::CCallbackHelper listener_{&control_.GetPositionChangedEvent(), &update_};
};

// The items stand for positions at even distances. Whoever adds them invalidates the list then.
class CGUISysParamDropDownList final : public GUI::Widgets::CDropDownListWidgetBase,
                                       private GUI::IDropDownListEventsHandler {
public:
    explicit CGUISysParamDropDownList(ICaptureParam& param) : control_(param) {}

    Controls::CParamControl& GetControl() { return control_; }
    void Invalidate() override; // also selects the item of the parameter

protected:
    GUI::IDropDownListEventsHandler& GetEventsHandler() override { return *this; }

private:
    // A choice is whole in itself: that of the same item again is confirmed but changes nothing, and
    // the keys change a closed list without confirmation.
    void OnSelectionConfirmed() override {}
    void OnSelectionChanged(int index) override;
    void OnSelectionCancelled() override {}

    Controls::CParamControl control_;
    Core::TCommand<CGUISysParamDropDownList> update_{this, &CGUISysParamDropDownList::Invalidate};
    CoreUtilities::CCallbackHelper listener_{&control_.GetPositionChangedEvent(), &update_};
};

} // namespace Ardel::DataModel::GUIWidgets
