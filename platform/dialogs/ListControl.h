// A list as a control of the file dialogs. It tells its parent about a choice and
// about a double click.
#pragma once

#include "platform/controls/Control.h"
#include "platform/controls/ItemList.h"

namespace platform {

constexpr WORD listChoice = 1, listDoubleClick = 2; // high word of WM_COMMAND's wParam

class ListControl final : public Control {
public:
    void SetItems(std::vector<ListItem> items);
    const ListItem* Chosen() const;
    int ChosenIndex() const { return list_.highlighted; }
    void Show(int index); // highlights it without telling anybody; -1 for none

private:
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    void Paint(HDC dc, const RECT& client) override;
    void Choose(int index);

    ItemList list_;
};

} // namespace platform
