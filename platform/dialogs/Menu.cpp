/*
 * Keeps the program's menus in one table that maps handles to lists of items. The exported
 * functions take the table's lock, look up the handle and then read or change the items in place.
 * An unknown handle or position makes them fail without changing anything. Code that shows a menu
 * works on copies from GetMenuItems, so it doesn't hold the lock while the menu is open.
 */
#include "platform/Utf8.h"
#include "platform/dialogs/MenuItems.h"

#include <algorithm>
#include <map>
#include <mutex>

namespace platform {
namespace {

using Items = std::vector<MenuItem>;

struct Menus {
    // Taken by the callers, not by the methods below: the mutex isn't recursive, and Destroy calls
    // itself.
    std::mutex lock;
    std::map<HMENU, Items> alive;
    UINT_PTR lastHandle = 0;

    Items* Find(HMENU menu) {
        const auto found = alive.find(menu);
        return found == alive.end() ? nullptr : &found->second;
    }
    MenuItem* Find(HMENU menu, UINT position) {
        Items* items = Find(menu);
        return items && position < items->size() ? &(*items)[position] : nullptr;
    }
    // Takes the menu out of the table before visiting its sub-menus. The extracted node keeps the
    // items alive during the loop. A sub-menu that is already gone just returns false, which the
    // loop ignores.
    bool Destroy(HMENU menu) {
        const auto node = alive.extract(menu);
        if (!node) return false; // also ends the recursion if a menu contains itself
        for (const MenuItem& item : node.mapped())
            if (item.subMenu) Destroy(item.subMenu);
        return true;
    }
};

Menus& GetMenus() {
    // Never deleted: plug-ins may still use menus after the program's static objects have been destroyed.
    static Menus& menus = *new Menus;
    return menus;
}

// Fields whose bit isn't in the mask keep their value: the default for a new item, or the current
// one for an existing item.
void SetFields(MenuItem& item, const MENUITEMINFOA& info) {
    if (info.fMask & MIIM_FTYPE) item.type = info.fType;
    if (info.fMask & MIIM_STATE) item.state = info.fState;
    if (info.fMask & MIIM_ID) item.id = info.wID;
    if (info.fMask & MIIM_SUBMENU) item.subMenu = info.hSubMenu;
    if (info.fMask & MIIM_DATA) item.data = info.dwItemData;
    if (info.fMask & MIIM_STRING) item.text = info.dwTypeData ? info.dwTypeData : "";
}

} // namespace

std::vector<MenuItem> GetMenuItems(HMENU menu) {
    Menus& menus = GetMenus();
    std::lock_guard guard(menus.lock);
    const Items* items = menus.Find(menu);
    return items ? *items : Items();
}

} // namespace platform

using namespace platform;

HMENU CreateMenu() {
    Menus& menus = GetMenus();
    std::lock_guard guard(menus.lock);
    // Handles are plain numbers, not pointers to memory. Counting starts at 1, so no menu gets a
    // null handle, and the handle of a destroyed menu isn't given out again.
    const auto menu = reinterpret_cast<HMENU>(++menus.lastHandle);
    menus.alive[menu];
    return menu;
}

HMENU CreatePopupMenu() { return CreateMenu(); }

BOOL DestroyMenu(HMENU menu) {
    Menus& menus = GetMenus();
    std::lock_guard guard(menus.lock);
    return menus.Destroy(menu);
}

int GetMenuItemCount(HMENU menu) {
    Menus& menus = GetMenus();
    std::lock_guard guard(menus.lock);
    const Items* items = menus.Find(menu);
    return items ? static_cast<int>(items->size()) : -1;
}

BOOL InsertMenuItemA(HMENU menu, UINT position, BOOL byPosition, const MENUITEMINFOA* info) {
    Menus& menus = GetMenus();
    std::lock_guard guard(menus.lock);
    Items* items = menus.Find(menu);
    if (!items || !info || !byPosition) return FALSE; // finding items by their identifier isn't supported
    MenuItem item;
    SetFields(item, *info);
    // A position past the end is clamped to the item count: with three items, both 3 and
    // 0xFFFFFFFF append.
    items->insert(items->begin() + std::min<size_t>(position, items->size()), std::move(item));
    return TRUE;
}

BOOL GetMenuItemInfoA(HMENU menu, UINT position, BOOL byPosition, MENUITEMINFOA* info) {
    Menus& menus = GetMenus();
    std::lock_guard guard(menus.lock);
    const MenuItem* item = menus.Find(menu, position);
    if (!item || !info || !byPosition) return FALSE; // finding items by their identifier isn't supported
    if (info->fMask & MIIM_FTYPE) info->fType = item->type;
    if (info->fMask & MIIM_STATE) info->fState = item->state;
    if (info->fMask & MIIM_ID) info->wID = item->id;
    if (info->fMask & MIIM_SUBMENU) info->hSubMenu = item->subMenu;
    if (info->fMask & MIIM_DATA) info->dwItemData = item->data;
    if (info->fMask & MIIM_STRING) {
        CopyText(item->text, info->dwTypeData, info->cch);
        // Reports the length of the whole text without its terminating zero, whatever size the
        // caller passed in.
        info->cch = static_cast<UINT>(item->text.size());
    }
    return TRUE;
}

BOOL SetMenuItemInfoA(HMENU menu, UINT position, BOOL byPosition, const MENUITEMINFOA* info) {
    Menus& menus = GetMenus();
    std::lock_guard guard(menus.lock);
    MenuItem* item = menus.Find(menu, position);
    if (!item || !info || !byPosition) return FALSE;
    SetFields(*item, *info);
    return TRUE;
}

BOOL RemoveMenu(HMENU menu, UINT position, UINT flags) {
    Menus& menus = GetMenus();
    std::lock_guard guard(menus.lock);
    if (!(flags & MF_BYPOSITION) || !menus.Find(menu, position)) return FALSE;
    // Can't be null, since the check above has found an item in this menu under the same lock.
    Items& items = *menus.Find(menu);
    items.erase(items.begin() + position);
    return TRUE;
}
