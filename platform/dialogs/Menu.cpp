#include "platform/Utf8.h"
#include "platform/dialogs/MenuItems.h"

#include <algorithm>
#include <map>
#include <mutex>

namespace platform {
namespace {

using Items = std::vector<MenuItem>;

struct Menu {
    std::shared_ptr<Items> items = std::make_shared<Items>();

    // An open menu reads its items without holding the lock. They are therefore copied before a change.
    Items& ItemsForChange() {
        if (items.use_count() > 1) items = std::make_shared<Items>(*items);
        return *items;
    }
};

struct Menus {
    std::mutex lock;
    std::map<HMENU, Menu> alive;
    UINT_PTR lastHandle = 0;

    Menu* Find(HMENU menu) {
        const auto found = alive.find(menu);
        return found == alive.end() ? nullptr : &found->second;
    }
    const MenuItem* Find(HMENU menu, UINT position) {
        const Menu* found = Find(menu);
        return found && position < found->items->size() ? &(*found->items)[position] : nullptr;
    }
    bool Destroy(HMENU menu) {
        auto node = alive.extract(menu);
        if (!node) return false; // also ends the recursion if a menu contains itself
        for (const MenuItem& item : *node.mapped().items)
            if (item.subMenu) Destroy(item.subMenu);
        return true;
    }
};

Menus& GetMenus() {
    // Never deleted: plug-ins may still use menus after the program's static objects have been destroyed.
    static Menus& menus = *new Menus;
    return menus;
}

void SetFields(MenuItem& item, const MENUITEMINFOA& info) {
    if (info.fMask & MIIM_FTYPE) item.type = info.fType;
    if (info.fMask & MIIM_STATE) item.state = info.fState;
    if (info.fMask & MIIM_ID) item.id = info.wID;
    if (info.fMask & MIIM_SUBMENU) item.subMenu = info.hSubMenu;
    if (info.fMask & MIIM_DATA) item.data = info.dwItemData;
    if (info.fMask & MIIM_STRING) item.text = info.dwTypeData ? info.dwTypeData : "";
}

} // namespace

SharedMenuItems GetMenuItems(HMENU menu) {
    static const SharedMenuItems none = std::make_shared<Items>();
    Menus& menus = GetMenus();
    std::lock_guard guard(menus.lock);
    const Menu* found = menus.Find(menu);
    return found ? found->items : none;
}

} // namespace platform

using namespace platform;

HMENU CreateMenu() {
    Menus& menus = GetMenus();
    std::lock_guard guard(menus.lock);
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
    const Menu* found = menus.Find(menu);
    return found ? static_cast<int>(found->items->size()) : -1;
}

BOOL InsertMenuItemA(HMENU menu, UINT position, BOOL byPosition, const MENUITEMINFOA* info) {
    Menus& menus = GetMenus();
    std::lock_guard guard(menus.lock);
    Menu* found = menus.Find(menu);
    if (!found || !info || !byPosition) return FALSE; // finding items by their identifier isn't supported
    MenuItem item;
    SetFields(item, *info);
    Items& items = found->ItemsForChange();
    items.insert(items.begin() + std::min<size_t>(position, items.size()), std::move(item));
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
        info->cch = static_cast<UINT>(item->text.size());
    }
    return TRUE;
}

BOOL SetMenuItemInfoA(HMENU menu, UINT position, BOOL byPosition, const MENUITEMINFOA* info) {
    Menus& menus = GetMenus();
    std::lock_guard guard(menus.lock);
    if (!menus.Find(menu, position) || !info || !byPosition) return FALSE;
    SetFields(menus.Find(menu)->ItemsForChange()[position], *info);
    return TRUE;
}

BOOL RemoveMenu(HMENU menu, UINT position, UINT flags) {
    Menus& menus = GetMenus();
    std::lock_guard guard(menus.lock);
    if (!(flags & MF_BYPOSITION) || !menus.Find(menu, position)) return FALSE;
    Items& items = menus.Find(menu)->ItemsForChange();
    items.erase(items.begin() + position);
    return TRUE;
}
