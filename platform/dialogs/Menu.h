// Menus. Items are found by their position; a choice is posted to the owner as
// WM_MENUCOMMAND with the position in wParam and the item's own menu in lParam.
#pragma once

#include "platform/Handles.h"
#include "platform/Types.h"

constexpr UINT MIIM_STATE = 0x001;
constexpr UINT MIIM_ID = 0x002;
constexpr UINT MIIM_SUBMENU = 0x004;
constexpr UINT MIIM_DATA = 0x020;
constexpr UINT MIIM_STRING = 0x040;
constexpr UINT MIIM_FTYPE = 0x100;
constexpr UINT MFT_STRING = 0;
constexpr UINT MFT_SEPARATOR = 0x800;
constexpr UINT MFS_GRAYED = 3;
constexpr UINT MFS_DISABLED = 3;
constexpr UINT MFS_CHECKED = 8;
struct MENUITEMINFOA {
    UINT cbSize;
    UINT fMask;
    UINT fType;
    UINT fState;
    UINT wID;
    HMENU hSubMenu;
    HBITMAP hbmpChecked;
    HBITMAP hbmpUnchecked;
    UINT_PTR dwItemData;
    char* dwTypeData; // the text
    UINT cch;
    HBITMAP hbmpItem;
};

constexpr UINT MF_BYPOSITION = 0x400;
constexpr UINT TPM_RIGHTBUTTON = 2;

PLATFORM_API HMENU CreateMenu();
PLATFORM_API HMENU CreatePopupMenu();
PLATFORM_API BOOL DestroyMenu(HMENU menu); // and the sub-menus that are still in it

PLATFORM_API int GetMenuItemCount(HMENU menu); // -1 for a dead menu
// An item past the end is appended. `byPosition` must be TRUE in all calls.
PLATFORM_API BOOL InsertMenuItemA(HMENU menu, UINT position, BOOL byPosition, const MENUITEMINFOA* info);
PLATFORM_API BOOL GetMenuItemInfoA(HMENU menu, UINT position, BOOL byPosition, MENUITEMINFOA* info);
PLATFORM_API BOOL SetMenuItemInfoA(HMENU menu, UINT position, BOOL byPosition, const MENUITEMINFOA* info);
PLATFORM_API BOOL RemoveMenu(HMENU menu, UINT position, UINT flags); // a sub-menu lives on

// Shows the menu at a point of the screen and returns when it is closed.
PLATFORM_API BOOL TrackPopupMenu(HMENU menu, UINT flags, int x, int y, int reserved, HWND owner,
                                 const RECT* ignored);
