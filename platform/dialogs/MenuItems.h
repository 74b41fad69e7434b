// Read access to the items of menus, for the code that shows them.
#pragma once

#include "platform/dialogs/Menu.h"

#include <memory>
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

    bool IsSeparator() const { return type & MFT_SEPARATOR; }
    bool IsEnabled() const { return !IsSeparator() && !(state & MFS_DISABLED); }
};

using SharedMenuItems = std::shared_ptr<const std::vector<MenuItem>>;
// Returns the current items, or none if the menu doesn't exist. They don't change as long as the caller keeps
// them: if the menu is changed, it gets a new list.
SharedMenuItems GetMenuItems(HMENU menu);

} // namespace platform
