#include "SkinEngine/model/ModelElements.h"
#include "SkinEngine/ui/PopupMenuWidget.h"
#include "SkinEngine/ui/SkinUIElementsHandler.h"

namespace Ardel::AppEngine {

namespace {

using namespace DataModel;
using Attributes = CSkinElement::Attributes;

// The menu owns this stand-in for an action and for the parameter that sets its check mark: these may belong
// to a collection item and be destroyed before the menu.
class CMenuItem final : public Objects::CAction {
public:
    CMenuItem(GUI::IMenu& menu, const Core::CCharString& text) : menu_(menu) {
        GetInfo().SetName(text.GetString());
    }
    ~CMenuItem() override {
        SetAction(nullptr);
        SetCheckedParam(nullptr);
    }

    void SetAction(Objects::IConstAction* action) {
        if (action_) action_->GetEnableChangedEvent().RemoveListener(&onEnabled_);
        action_ = action;
        SetCommand(action, false);
        if (action_) action_->GetEnableChangedEvent().AddListener(onEnabled_);
        UpdateEnabled();
    }
    void SetCheckedParam(IConstCaptureParam* param) {
        if (checkParam_) checkParam_->GetValueChangedEvent().RemoveListener(&onChecked_);
        checkParam_ = param;
        if (!checkParam_) return;
        checkParam_->GetValueChangedEvent().AddListener(onChecked_);
        UpdateCheckMark();
    }
    Core::CLifeToken GetLifeToken() const { return life_.GetToken(); }

private:
    void UpdateEnabled() { SetEnabled(action_ && action_->IsEnabled()); }
    void UpdateCheckMark() { menu_.SetItemChecked(menu_.FindItem(*this), checkParam_->GetValue() != 0); }

    GUI::IMenu& menu_;
    Objects::IConstAction* action_ = nullptr;
    IConstCaptureParam* checkParam_ = nullptr;
    Core::TCommand<CMenuItem> onEnabled_{this, &CMenuItem::UpdateEnabled};
    Core::TCommand<CMenuItem> onChecked_{this, &CMenuItem::UpdateCheckMark};
    Core::CLife life_;
};

// Like CSkinUIElementsHandler::Connect, but doesn't use the item after it has been destroyed. Returns false
// if the object is missing.
template <class I>
bool ConnectMenuItem(CSkinUIElementsHandler& handler, const Core::CCharString& id, CMenuItem& item,
                     void (CMenuItem::*setObject)(I* object)) {
    if (id.IsEmpty()) return true;
    const auto setIfAlive = [&item, setObject, life = item.GetLifeToken()](I* object) {
        if (life.IsAlive()) (item.*setObject)(object);
    };
    // Disconnects the item before the model's objects are destroyed.
    handler.GetSkinUI().AddConnection([setIfAlive] { setIfAlive(nullptr); });
    CSkinModelFactory& factory = handler.GetModelFactory();
    return TConnectCommand<I>(factory.GetObjects(), factory.GetModel(), id.GetString(), setIfAlive).Execute();
}

Core::CCharString ChooseText(CSkinUIElementsHandler& handler, const Core::CCharString& ownName,
                             const Core::CCharString& actionId) {
    if (actionId.IsEmpty()) return ownName;
    const auto* const action =
        handler.GetModelFactory().GetObjects().Find<Objects::IConstAction>(actionId.GetString());
    if (!action) return "Action Not Found";
    const Core::CCharString actionName = action->GetInfo().GetName();
    return actionName.IsEmpty() ? ownName : actionName;
}

// Called at the end of the file, because the item's action may be declared after the menu.
bool AddMenuItem(CSkinUIElementsHandler& handler, CPopupMenuWidget& menu, const std::vector<int>& place,
                 const Core::CCharString& name, const Core::CCharString& actionId,
                 const Core::CCharString& checkedId) {
    auto* const item = new CMenuItem(menu.GetMenu(), ChooseText(handler, name, actionId));
    menu.AddItem(place, item); // the menu owns it from now on
    bool ok = ConnectMenuItem(handler, actionId, *item, &CMenuItem::SetAction);
    ok &= ConnectMenuItem(handler, checkedId, *item, &CMenuItem::SetCheckedParam);
    handler.GetSkinUI().AddConnection([&menu, place] { menu.RemoveItem(place); });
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

    // If the menu's id is "menu", the skin can show it with the action "menu.Popup".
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
            return AddMenuItem(handler, *menu, place, name, action, checked);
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
