// The lists of places and files in the file dialogs. The parent gets a WM_COMMAND when the user selects or
// double-clicks an item.
#pragma once

#include "platform/controls/Control.h"
#include "platform/controls/ItemList.h"

namespace platform {

constexpr WORD listChoice = 1, listDoubleClick = 2; // in the high word of WM_COMMAND's wParam

class ListControl final : public Control {
public:
    void SetItems(std::vector<ListItem> items);
    const ListItem* SelectedItem() const;
    int SelectedIndex() const { return list_.highlighted; }
    void Highlight(int index); // doesn't notify the parent; -1 highlights none

private:
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    void Paint(HDC dc, const RECT& client) override;
    void SelectAndNotify(int index);

    ItemList list_;
};

} // namespace platform
