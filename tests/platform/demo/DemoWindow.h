// A window with all native controls, and buttons that open menus and dialogs.
#pragma once

#include "platform/window/Window.h"

namespace demo {

enum Id {
    button = 100,
    checkBox,
    switchButton,
    combo,
    edit,
    readOnly,
    password,
    tabs,
    menu,
    message,
    open,
    save,
    folder
};

HWND FindControl(HWND parent, int id);

// Closing the window ends the message loop.
HWND CreateDemoWindow();

} // namespace demo
