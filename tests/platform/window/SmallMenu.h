// A menu with a single item, for tests in which only opening and closing the menu matters.
#pragma once

#include "platform/dialogs/Menu.h"

inline HMENU CreateSmallMenu() {
    const HMENU menu = CreatePopupMenu();
    MENUITEMINFOA item{};
    item.cbSize = sizeof item;
    item.fMask = MIIM_STRING;
    item.dwTypeData = const_cast<char*>("Item");
    InsertMenuItemA(menu, 0, TRUE, &item);
    return menu;
}
