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
    const bool isCreated = content && CWidgetEventsTarget::OnCreate(event) && list_.Create(content) &&
                           CreateButtons() && promptHost_.Create(content);
    if (!isCreated) return false;
    FillList();
    ArrangeControls();
    CenterWindow(*this);
    list_.SetFocus(true);
    return true;
}

void CDropDownDialog::FillList() {
    size_t longest = 0;
    for (const std::string& entry : entries_)
        longest = std::max(longest, entry.size());
    list_.ReserveItems(static_cast<int>(entries_.size()), static_cast<int>(longest));
    for (const std::string& entry : entries_)
        list_.AddItem(entry.c_str());
    list_.SetSelection(0);
}

void CDropDownDialog::ArrangeControls() {
    using namespace Layout;
    constexpr int promptSpacing = 5, horizontalMargin = 20, verticalMargin = 10, spacing = 10;
    constexpr int noMargin = 0, noSpacing = 0;
    constexpr bool notOwned = false; // the cells are only needed during this call
    CGroupLayoutCell column({}, noMargin, noMargin, promptSpacing, LayoutVertical);
    CWidgetLayoutCell prompt(&promptHost_, noMargin, noMargin, noSpacing, LayoutVertical);
    CWidgetLayoutCell list(&list_, noMargin, noMargin, noSpacing, LayoutVertical);
    CLayoutOptions fullWidth;
    fullWidth.SetRelativeWidth(1);
    column.AddChild(&prompt, {}, notOwned);
    column.AddChild(&list, fullWidth, notOwned);
    column.SetAutoSize(true);
    LayOutWithButtons(column, horizontalMargin, verticalMargin, spacing);
}

} // namespace Ardel::GUI
