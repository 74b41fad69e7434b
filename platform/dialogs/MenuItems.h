// What a menu consists of, for the code that shows it.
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

// As they are now; empty for a dead menu. The same object as before when nothing has changed.
using SharedMenuItems = std::shared_ptr<const std::vector<MenuItem>>;
SharedMenuItems GetMenuItems(HMENU menu);

} // namespace platform
