#include "gui/Menu.h"

#include "gui/ModalCall.h"
#include "gui/Object.h"
#include "platform/dialogs/Menu.h"
#include "platform/window/Messages.h"

namespace Ardel::GUI {

using DataModel::Objects::IConstAction;

std::string EscapeAmpersands(const char* name) {
    std::string text;
    for (; *name; ++name)
        text.append(*name == '&' ? 2 : 1, *name);
    return text;
}

// The action or submenu of an item. Shared, because executing the action may clear the menu.
class CMenuBase::CItem {
public:
    CItem() = default;
    CItem(CMenuBase& menu, IConstAction* action, bool owned)
        : action_(action, owned), enableChanged_([&menu, action] { menu.UpdateEnabledState(*action); }) {
        action->GetEnableChangedEvent().AddListener(enableChanged_);
    }
    CItem(IMenu* subMenu, bool owned) : subMenu_(subMenu, owned) {}

    void StopListening() {
        if (action_) action_->GetEnableChangedEvent().RemoveListener(&enableChanged_);
    }
    void Execute() {
        if (action_) action_->Execute();
    }
    const IConstAction* GetAction() const { return action_.Get(); }
    IMenu* GetSubMenu() const { return subMenu_.Get(); }

private:
    Core::TOwnership<IConstAction> action_;
    Core::TOwnership<IMenu> subMenu_;
    Core::CFunctionCommand enableChanged_{nullptr};
};

CMenuBase::CMenuBase(HMENU handle, const char* name) : name_(name ? name : ""), handle_(handle) {}

CMenuBase::~CMenuBase() {
    Clear(false);
    DestroyMenu(handle_);
}

int CMenuBase::Append(const char* text, std::shared_ptr<CItem> item) {
    const int index = GetMenuItemCount(handle_);
    MENUITEMINFOA info{};
    info.cbSize = sizeof info;
    info.fMask = MIIM_FTYPE | MIIM_ID;
    info.wID = static_cast<UINT>(index) + 1; // not used here: ExecuteItem gets the index
    if (item) {
        info.fMask |= MIIM_STRING;
        info.dwTypeData = const_cast<char*>(text);
        if (const IMenu* subMenu = item->GetSubMenu()) {
            info.fMask |= MIIM_SUBMENU;
            info.hSubMenu = subMenu->GetHandle();
        }
    } else {
        info.fType = MFT_SEPARATOR;
    }
    constexpr BOOL byPosition = TRUE;
    InsertMenuItemA(handle_, static_cast<UINT>(index), byPosition, &info);
    items_.push_back(std::move(item));
    return index;
}

int CMenuBase::AddItem(const char* text) { return Append(text, std::make_shared<CItem>()); }

int CMenuBase::AddCommandItem(IConstAction* action, bool owned) {
    const int index = Append(action->GetInfo().GetName(), std::make_shared<CItem>(*this, action, owned));
    SetItemEnabled(index, action->IsEnabled());
    return index;
}

int CMenuBase::AddSeparator() { return Append(nullptr, nullptr); }

int CMenuBase::AddSubMenu(IMenu* menu, bool owned) {
    return Append(menu->GetName(), std::make_shared<CItem>(menu, owned));
}

int CMenuBase::FindItem(const IConstAction& action) const {
    for (size_t i = 0; i < items_.size(); ++i)
        if (items_[i] && items_[i]->GetAction() == &action) return static_cast<int>(i);
    return -1;
}

void CMenuBase::RemoveItem(int index) {
    if (index < 0 || index >= static_cast<int>(items_.size())) return;
    const auto item = std::move(items_[index]);
    items_.erase(items_.begin() + index);
    RemoveMenu(handle_, static_cast<UINT>(index), MF_BYPOSITION);
    if (item) item->StopListening();
}

void CMenuBase::MoveItem(int from, int newIndex) {
    MENUITEMINFOA info{};
    info.cbSize = sizeof info;
    info.fMask = MIIM_FTYPE | MIIM_STATE | MIIM_ID | MIIM_SUBMENU | MIIM_STRING;
    constexpr BOOL byPosition = TRUE;
    GetMenuItemInfoA(handle_, static_cast<UINT>(from), byPosition, &info); // sets `cch` to the text's length
    ++info.cch;                                                            // for the null at its end
    std::string text(info.cch, '\0');
    info.dwTypeData = text.data();
    GetMenuItemInfoA(handle_, static_cast<UINT>(from), byPosition, &info); // now copies the text
    RemoveMenu(handle_, static_cast<UINT>(from), MF_BYPOSITION);
    InsertMenuItemA(handle_, static_cast<UINT>(newIndex), byPosition, &info);
    auto item = std::move(items_[from]);
    items_.erase(items_.begin() + from);
    items_.insert(items_.begin() + newIndex, std::move(item));
}

void CMenuBase::Clear(bool subMenusToo) {
    while (!items_.empty()) {
        const auto item = items_.back();
        RemoveItem(static_cast<int>(items_.size()) - 1);
        if (subMenusToo && item && item->GetSubMenu()) item->GetSubMenu()->Clear(true);
    }
}

void CMenuBase::SetState(int index, UINT bits, bool set) {
    MENUITEMINFOA info{};
    info.cbSize = sizeof info;
    info.fMask = MIIM_STATE;
    if (!GetMenuItemInfoA(handle_, static_cast<UINT>(index), TRUE, &info)) return;
    info.fState = set ? info.fState | bits : info.fState & ~bits;
    SetMenuItemInfoA(handle_, static_cast<UINT>(index), TRUE, &info);
}

void CMenuBase::SetItemChecked(int index, bool checked) { SetState(index, MFS_CHECKED, checked); }
void CMenuBase::SetItemEnabled(int index, bool enabled) { SetState(index, MFS_DISABLED, !enabled); }

void CMenuBase::UpdateEnabledState(const IConstAction& action) {
    for (size_t i = 0; i < items_.size(); ++i)
        if (items_[i] && items_[i]->GetAction() == &action)
            SetItemEnabled(static_cast<int>(i), action.IsEnabled());
}

bool CMenuBase::ExecuteItem(HMENU menu, int index) {
    if (menu == handle_) {
        if (index < 0 || index >= static_cast<int>(items_.size()) || !items_[index]) return false;
        const auto item = items_[index]; // a copy, because the item's action may remove it from the menu
        item->Execute();
        return true;
    }
    for (const auto& item : items_)
        if (item && item->GetSubMenu() && item->GetSubMenu()->ExecuteItem(menu, index)) return true;
    return false;
}

CMenu::CMenu(const char* name) : CMenuBase(CreateMenu(), name) {}

CPopupMenu::CPopupMenu() : CMenuBase(CreatePopupMenu(), nullptr) {}

int CPopupMenu::TrackAt(HWND owner, const Core::C2DPoint& point) {
    const Core::CLifeToken life = GetLifeToken();
    {
        const CModalCall call(owner);
        TrackPopupMenu(GetHandle(), TPM_RIGHTBUTTON, point.x, point.y, 0, owner, nullptr);
    }
    // If the user has chosen an item, this message for the owner is in the queue.
    MSG message;
    constexpr int noneExecuted = -1;
    if (!PeekMessageA(&message, owner, WM_MENUCOMMAND, WM_MENUCOMMAND, PM_REMOVE)) return noneExecuted;
    const int index = static_cast<int>(message.wParam);
    // PeekMessageA also returns messages for the owner's child windows.
    const bool isForOwner = message.hwnd == owner;
    const bool isExecuted =
        life.IsAlive() && isForOwner && ExecuteItem(reinterpret_cast<HMENU>(message.lParam), index);
    if (isExecuted) return index;
    DispatchMessageA(&message); // the message's window may know the item
    return noneExecuted;
}

int CPopupMenu::Show(IWidget& owner, const Core::C2DPoint& point) {
    return TrackAt(owner.GetHandle(), point);
}

} // namespace Ardel::GUI
