// A window with every native control, menus and dialogs, to look at and to play with.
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

// By its identifier.
HWND FindControl(HWND parent, int id);

// Closing it ends the message loop.
HWND CreateDemoWindow();

} // namespace demo
