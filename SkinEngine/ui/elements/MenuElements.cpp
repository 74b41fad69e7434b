#include "SkinEngine/model/ModelElements.h"
#include "SkinEngine/ui/PopupMenuWidget.h"
#include "SkinEngine/ui/SkinUIElementsHandler.h"
#include "gui/ModalCall.h"

namespace Ardel::AppEngine {

namespace {

using namespace DataModel;
using Attributes = CSkinElement::Attributes;

// The menu owns this stand-in for an action and for the parameter that sets its check mark: these may belong
// to a collection item and be destroyed before the menu.
class CMenuItem final : public Objects::CAction {
public:
    explicit CMenuItem(std::vector<int> place) : place(std::move(place)) {}
    ~CMenuItem() override {
        SetAction(nullptr);
        SetCheckedParam(nullptr, nullptr);
    }

    void SetAction(Objects::IConstAction* action) {
        if (action_) action_->GetEnableChangedEvent().RemoveListener(&onEnabled_);
        action_ = action;
        SetCommand(action, false);
        if (action_) action_->GetEnableChangedEvent().AddListener(onEnabled_);
        UpdateEnabled();
    }
    void SetCheckedParam(IConstCaptureParam* param, GUI::IMenu* menu) {
        if (checkParam_) checkParam_->GetValueChangedEvent().RemoveListener(&onChecked_);
        checkParam_ = param;
        menu_ = menu;
        if (!checkParam_) return;
        checkParam_->GetValueChangedEvent().AddListener(onChecked_);
        UpdateCheckMark();
    }
    Core::CLifeToken GetLifeToken() const { return life_.GetToken(); }

    const std::vector<int> place; // see CPopupMenuWidget::AddPlace

private:
    void UpdateEnabled() { SetEnabled(action_ && action_->IsEnabled()); }
    void UpdateCheckMark() { menu_->SetItemChecked(menu_->FindItem(*this), checkParam_->GetValue() != 0); }

    Objects::IConstAction* action_ = nullptr;
    IConstCaptureParam* checkParam_ = nullptr;
    GUI::IMenu* menu_ = nullptr;
    Core::TCommand<CMenuItem> onEnabled_{this, &CMenuItem::UpdateEnabled};
    Core::TCommand<CMenuItem> onChecked_{this, &CMenuItem::UpdateCheckMark};
    Core::CLife life_;
};

// Like CSkinUIElementsHandler::Connect, but doesn't call `connect` after the item has been destroyed.
template <class I>
bool ConnectMenuItem(CSkinUIElementsHandler& handler, const Core::CCharString& id, const CMenuItem& item,
                     std::function<void(I*)> connect) {
    const std::function<void(I*)> connectIfAlive = [life = item.GetLifeToken(),
                                                    connect = std::move(connect)](I* object) {
        if (life.IsAlive()) connect(object);
    };
    // Disconnects the item before the model's objects are destroyed.
    handler.GetSkinUI().AddConnection([connectIfAlive] { connectIfAlive(nullptr); });
    CSkinModelFactory& factory = handler.GetModelFactory();
    return TConnectCommand<I>(factory.GetObjects(), factory.GetModel(), id.GetString(), connectIfAlive)
        .Execute();
}

// Moves a new item from the end of the menu to its place.
void MoveToPlace(GUI::CPopupMenu& menu, const CMenuItem& item) {
    const int from = menu.FindItem(item);
    if (from < 0) return; // the menu has been cleared
    int to = from;
    while (to > 0 && dynamic_cast<const CMenuItem&>(*menu.GetAction(to - 1)).place > item.place)
        --to;
    menu.MoveItem(from, to);
}

// Moves the new item to its place in the menu, and removes it together with its collection item. Both wait
// until no menu is open: if items moved while the user chooses, the user could choose the wrong one.
void PlaceUntilDisconnected(CSkinUIElementsHandler& handler, GUI::CPopupMenu& menu, CMenuItem* item) {
    const auto changeWhenClosed = [&menu, item, menuLife = menu.GetLifeToken(),
                                   itemLife = item->GetLifeToken()](auto change) {
        GUI::CModalCall::RunAfterAll([=, &menu] {
            if (menuLife.IsAlive() && itemLife.IsAlive()) change(menu, *item);
        });
    };
    changeWhenClosed(&MoveToPlace);
    const auto remove = [](GUI::CPopupMenu& from, const CMenuItem& removed) {
        from.RemoveItem(from.FindItem(removed));
    };
    handler.GetSkinUI().AddConnection([changeWhenClosed, remove] { changeWhenClosed(remove); });
}

// Called at the end of the file, because the item's action may be declared after the menu.
bool AddMenuItem(CSkinUIElementsHandler& handler, GUI::CPopupMenu& menu, const std::vector<int>& place,
                 const Core::CCharString& name, const Core::CCharString& actionId,
                 const Core::CCharString& checkedId) {
    auto* const item = new CMenuItem(place); // the menu will own it
    item->GetInfo().SetName(name.GetString());
    bool ok = true;
    if (!actionId.IsEmpty()) {
        item->GetInfo().SetName("Action Not Found"); // until the action is found
        ok = ConnectMenuItem<Objects::IConstAction>(handler, actionId, *item, [item, name](auto* action) {
            const char* const label = action ? action->GetInfo().GetName() : nullptr;
            // If the action has no name, the item shows the name from its own element.
            if (label) item->GetInfo().SetName(*label ? label : name.GetString());
            item->SetAction(action);
        });
    }
    constexpr bool ownedByMenu = true;
    menu.AddCommandItem(item, ownedByMenu);
    if (!checkedId.IsEmpty())
        ok &= ConnectMenuItem<IConstCaptureParam>(
            handler, checkedId, *item, [item, &menu](auto* param) { item->SetCheckedParam(param, &menu); });
    PlaceUntilDisconnected(handler, menu, item);
    return ok;
}

bool OnPopupMenuStart(CSkinUIElementsHandler& handler, const Attributes& attributes) {
    if (handler.GetState().menu) {
        handler.Log(Core::MessageError, {"Cannot instantiate a popup menu within another"});
        return false;
    }
    auto* const menu = new CPopupMenuWidget; // the model will own it
    ISkinModel& model = handler.GetModel();
    model.AddDisconnectable(menu, OwnedByModel);
    handler.QueueOpenWindow(*menu); // gives the menu its parent, but doesn't show it
    handler.GetState().menu = menu;

    const char* const id = attributes.GetAttribute("id");
    if (!id || !*id) return true;
    const Core::CCharString name = JoinText({id, ".Popup"});
    if (const int usage = handler.GetModelFactory().GetUsedNames().GetActionUsage(name.GetString())) {
        auto action = std::make_unique<Objects::CAction>();
        constexpr bool ownedByAction = true;
        action->SetCommand(new Core::TCommand<CPopupMenuWidget>(menu, &CPopupMenuWidget::ShowAtCursor),
                           ownedByAction);
        action->GetInfo().SetName(attributes.GetAttribute("name"));
        model.AddAction(name.GetString(), action.release(), usage, OwnedByModel);
    }
    return true;
}

bool OnMenuItemStart(CSkinUIElementsHandler& handler, const Attributes& attributes) {
    CPopupMenuWidget* const menu = handler.GetState().menu;
    if (!menu) {
        handler.Log(Core::MessageError, {"Cannot instantiate a menu item outside of a menu"});
        return false;
    }
    const std::vector<int> place = menu->AddPlace(handler.GetState().menuPlace); // the item's position
    // OnModelEnd runs this command, because the action may be declared further down.
    handler.GetModelFactory().AddLinkCommand(std::make_unique<Core::TFunctionReturnCommand<bool>>(
        [&handler, menu, place, name = Core::CCharString(attributes.GetAttribute("name")),
         action = Core::CCharString(attributes.GetAttribute("action_id")),
         checked = Core::CCharString(attributes.GetAttribute("checked_param_id"))] {
            return AddMenuItem(handler, menu->GetMenu(), place, name, action, checked);
        }));
    return true;
}

const CSkinElement MenuTable[] = {
    {"POPUP_MENU", CSkinElement::Plain, &OnPopupMenuStart},
    {"MENU_ITEM", CSkinElement::Plain, &OnMenuItemStart, {"action_id", "action", "checked_param_id"}},
};

} // namespace

const std::span<const CSkinElement> MenuElements = MenuTable;

} // namespace Ardel::AppEngine
