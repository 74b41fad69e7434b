// Dialogs from a template in memory, and the keyboard of dialogs.
#pragma once

#include "platform/window/Messages.h"

constexpr int IDOK = 1;
constexpr int IDCANCEL = 2;

constexpr DWORD DS_SETFONT = 0x40; // its point size and face are skipped
constexpr DWORD DS_MODALFRAME = 0x80;
constexpr DWORD DS_CENTER = 0x800;

// Followed by menu and class (a zero WORD each) and the title in UTF-16; then come the
// items, each on a multiple of 4 bytes. Places are in dialog units.
#pragma pack(push, 2)
struct DLGTEMPLATE {
    DWORD style;
    DWORD dwExtendedStyle;
    WORD cdit;
    int16_t x, y, cx, cy;
};
// Followed by the class (0xFFFF, then 0x80 for "Button" or 0x82 for "Static"), the text
// in UTF-16 and the size of the creation data, which must be 0.
struct DLGITEMTEMPLATE {
    DWORD style;
    DWORD dwExtendedStyle;
    int16_t x, y, cx, cy;
    WORD id;
};
#pragma pack(pop)
static_assert(sizeof(DLGTEMPLATE) == 18 && sizeof(DLGITEMTEMPLATE) == 18);

using DLGPROC = LONG_PTR (*)(HWND, UINT, WPARAM, LPARAM);

PLATFORM_API HWND CreateDialogIndirectParamA(HINSTANCE module, const DLGTEMPLATE* dialog, HWND owner,
                                             DLGPROC procedure, LPARAM parameter);
// Handles a message of a dialog: Tab and arrows move the focus, Return presses the
// push button that has it, else the default one, Escape sends WM_COMMAND with IDCANCEL. False for other
// windows' messages.
PLATFORM_API BOOL IsDialogMessageA(HWND dialog, MSG* message);
