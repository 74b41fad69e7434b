// For the platform's own code: the items of a menu, and a way to show it without posting messages.
#pragma once

#include "platform/dialogs/Menu.h"

#include <string>
#include <vector>

namespace platform {

struct MenuItem {
    UINT type = MFT_STRING;
    UINT state = 0;
    UINT id = 0;
    HMENU subMenu = nullptr;
    UINT_PTR data = 0;
    std::string text;

    bool operator==(const MenuItem&) const = default;
    bool IsSeparator() const { return type & MFT_SEPARATOR; }
    bool IsEnabled() const { return !IsSeparator() && !(state & MFS_DISABLED); }
};

// Returns a copy of the items, or none if the menu doesn't exist.
std::vector<MenuItem> GetMenuItems(HMENU menu);

struct MenuChoice {
    HMENU menu = nullptr; // the menu or sub-menu that contains the chosen item; null if there is none
    int item = -1;        // the item's position
};
// Does the same as TrackPopupMenu, but stores the choice instead of posting it to the owner.
bool TrackMenu(HMENU menu, POINT at, HWND owner, MenuChoice& choice);

} // namespace platform
