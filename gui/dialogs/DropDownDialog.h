// A dialog in which the user chooses one of several entries from a drop-down list.
#pragma once

#include "gui/controls/DropDownList.h"
#include "gui/dialogs/ConfirmDialog.h"
#include "gui/light/BasicLightWidgets.h"
#include "gui/light/LightWidgetAdapter.h"

#include <vector>

namespace Ardel::GUI {

class CDropDownDialog final : public CConfirmDialog {
public:
    ~CDropDownDialog() override { Destroy(); }

    void SetPrompt(const char* text) { prompt_.GetText().SetValue(text); }
    void AddEntry(const char* text) { entries_.emplace_back(text ? text : ""); }
    // `then` gets the index of the chosen entry, or -1 if the user cancels or there are no entries.
    void RunDialog(std::function<void(int selection)> then);

    bool OnCreate(const IWindowCreateEvent& event) override;

private:
    void FillList();
    void ArrangeControls();
    void ReadControls() override { selection_ = list_.GetSelection(); }

    std::vector<std::string> entries_;
    LightWidgets::CTextLightWidget prompt_{true};
    CLightWidgetAdapter promptHost_{&prompt_, false};
    Widgets::CDropDownList list_;
    int selection_ = -1;
};

} // namespace Ardel::GUI
