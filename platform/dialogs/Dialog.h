// The keyboard of dialogs.
#pragma once

#include "platform/window/Messages.h"

constexpr int IDOK = 1;
constexpr int IDCANCEL = 2;

// Handles a message of a dialog: Tab and arrows move the focus, Return presses the
// push button that has it, else the default one, Escape sends WM_COMMAND with IDCANCEL. False for other
// windows' messages.
PLATFORM_API BOOL IsDialogMessageA(HWND dialog, MSG* message);
