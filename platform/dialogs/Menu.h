// Menus. When the user chooses an item, WM_MENUCOMMAND is posted to the owner, with the item's position in
// wParam and the menu that contains it in lParam.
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
PLATFORM_API BOOL DestroyMenu(HMENU menu); // also destroys its sub-menus, unless they have been removed

PLATFORM_API int GetMenuItemCount(HMENU menu); // -1 if the menu doesn't exist
// `byPosition` must be TRUE. If `position` is after the last item, InsertMenuItemA appends the new one.
PLATFORM_API BOOL InsertMenuItemA(HMENU menu, UINT position, BOOL byPosition, const MENUITEMINFOA* info);
PLATFORM_API BOOL GetMenuItemInfoA(HMENU menu, UINT position, BOOL byPosition, MENUITEMINFOA* info);
PLATFORM_API BOOL SetMenuItemInfoA(HMENU menu, UINT position, BOOL byPosition, const MENUITEMINFOA* info);
PLATFORM_API BOOL RemoveMenu(HMENU menu, UINT position, UINT flags); // doesn't destroy the item's sub-menu

// Shows the menu at a position on the screen, and returns when the menu has been closed.
PLATFORM_API BOOL TrackPopupMenu(HMENU menu, UINT flags, int x, int y, int reserved, HWND owner,
                                 const RECT* ignored);
