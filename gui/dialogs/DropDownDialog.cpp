#include "gui/dialogs/DropDownDialog.h"

#include "gui/layout/WidgetLayoutCell.h"
#include "gui/window/WindowLayer.h"

#include <algorithm>

namespace Ardel::GUI {

CDropDownDialog::CDropDownDialog() : CWidgetEventsTarget(CWindow::GetEventsTarget()) {
    ok_.SetText("Ok");
    ok_.GetClickEvent().AddListener(onOk_);
    cancel_.SetText("Cancel");
    cancel_.GetClickEvent().AddListener(onCancel_);
    GetDefaultButtonManager().Register(&ok_);
    GetDefaultButtonManager().Register(&cancel_);
    SetCloseOnEscape(true);
}

CDropDownDialog::~CDropDownDialog() {
    Destroy();
    GetDefaultButtonManager().SetDefault(nullptr);
    GetDefaultButtonManager().Clear();
}

void CDropDownDialog::AddEntry(const char* text) { entries_.emplace_back(text ? text : ""); }

bool CDropDownDialog::RunDialog(int& selection) {
    const Core::CLifeToken life = GetLifeToken();
    selection = selection_ = -1;
    confirmed_ = false;
    RunModal(true);
    if (!life.IsAlive()) return false;
    selection = selection_;
    return confirmed_;
}

void CDropDownDialog::Leave(bool confirmed) {
    confirmed_ = confirmed;
    selection_ = list_.GetSelection();
    Destroy();
}

bool CDropDownDialog::OnCreate(const IWindowCreateEvent& event) {
    IWidget* const content = GetContent();
    if (!content || !CWidgetEventsTarget::OnCreate(event) || !list_.Create(content) || !ok_.Create(content) ||
        !cancel_.Create(content) || !promptHost_.Create(content))
        return false;

    size_t longest = 0;
    for (const std::string& entry : entries_)
        longest = std::max(longest, entry.size());
    list_.ReserveItems(static_cast<int>(entries_.size()), static_cast<int>(longest));
    for (const std::string& entry : entries_)
        list_.AddItem(entry.c_str());
    list_.SetSelection(0);

    LayOut();
    CenterWindow(*this);
    GetDefaultButtonManager().SetDefault(&ok_);
    list_.SetFocus(true);
    return true;
}

void CDropDownDialog::LayOut() {
    using namespace Layout;
    CWidgetLayoutCell dialog(GetContent(), 20, 10, 5, LayoutVertical);
    CWidgetLayoutCell prompt(&promptHost_, 0, 0, 0, LayoutVertical);
    CWidgetLayoutCell list(&list_, 0, 0, 0, LayoutVertical);
    CGroupLayoutCell gap(0, 0, 0, 0, 0, LayoutVertical);
    CGroupLayoutCell buttons(0, 0, 0, 0, 10, LayoutHorizontal);
    CWidgetLayoutCell ok(&ok_, 0, 0, 0, LayoutVertical);
    CWidgetLayoutCell cancel(&cancel_, 0, 0, 0, LayoutVertical);

    CLayoutOptions wide, right;
    wide.SetRelativeWidth(1);
    right.SetHorizontalAlignment(Core::Align::HRight);
    dialog.AddChild(&prompt, {}, false);
    dialog.AddChild(&list, wide, false);
    dialog.AddChild(&gap, {}, false);
    dialog.AddChild(&buttons, right, false);
    buttons.AddChild(&ok, {}, false);
    buttons.AddChild(&cancel, {}, false);
    dialog.SetAutoSize(true);
    dialog.LayoutAt({});
}

} // namespace Ardel::GUI
