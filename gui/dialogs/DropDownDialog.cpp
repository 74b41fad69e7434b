#include "gui/dialogs/DropDownDialog.h"

#include "gui/layout/WidgetLayoutCell.h"
#include "gui/window/WindowLayer.h"

#include <algorithm>

namespace Ardel::GUI {

void CDropDownDialog::RunDialog(std::function<void(int)> then) {
    selection_ = -1;
    CConfirmDialog::RunDialog(
        [this, then = std::move(then)](bool confirmed) { then(confirmed ? selection_ : -1); });
}

bool CDropDownDialog::OnCreate(const IWindowCreateEvent& event) {
    IWidget* const content = GetContent();
    if (!content || !CWidgetEventsTarget::OnCreate(event) || !list_.Create(content) || !CreateButtons() ||
        !promptHost_.Create(content))
        return false;

    size_t longest = 0;
    for (const std::string& entry : entries_)
        longest = std::max(longest, entry.size());
    list_.ReserveItems(static_cast<int>(entries_.size()), static_cast<int>(longest));
    for (const std::string& entry : entries_)
        list_.AddItem(entry.c_str());
    list_.SetSelection(0);

    using namespace Layout;
    CGroupLayoutCell column(0, 0, 0, 0, 5, LayoutVertical);
    CWidgetLayoutCell prompt(&promptHost_, 0, 0, 0, LayoutVertical);
    CWidgetLayoutCell list(&list_, 0, 0, 0, LayoutVertical);
    CLayoutOptions wide;
    wide.SetRelativeWidth(1);
    column.AddChild(&prompt, {}, false);
    column.AddChild(&list, wide, false);
    column.SetAutoSize(true);
    CConfirmDialog::LayOut(column, 20, 10, 10);
    CenterWindow(*this);
    list_.SetFocus(true);
    return true;
}

} // namespace Ardel::GUI
