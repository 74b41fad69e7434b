// Popup menus.
#include "SkinEngine/model/ModelElements.h"
#include "SkinEngine/ui/PopupMenuWidget.h"
#include "SkinEngine/ui/SkinUIElementsHandler.h"

namespace Ardel::AppEngine {

namespace {

using namespace DataModel;
using Attributes = CSkinElement::Attributes;

// Keeps an item's check mark: set while the parameter is not 0.
class CMenuItemCheckListener final : public Core::ICommand, public virtual Core::IDisconnect {
public:
    CMenuItemCheckListener(IConstCaptureParam& param, GUI::IMenu& menu, int index)
        : param_(&param), menu_(menu), index_(index) {
        param_->GetValueChangedEvent().AddListener(this);
        Execute();
    }
    ~CMenuItemCheckListener() override { Disconnect(); }
    void Execute() override { menu_.SetItemChecked(index_, param_->GetValue() != 0); }
    void Disconnect() override {
        if (param_) std::exchange(param_, nullptr)->GetValueChangedEvent().RemoveListener(this);
    }

private:
    IConstCaptureParam* param_;
    GUI::IMenu& menu_;
    const int index_;
};

// Items wait for the end of the skin: their actions may be declared anywhere.
bool AddMenuItem(CSkinModelFactory& factory, GUI::IMenu& menu, const Core::CCharString& name,
                 const Core::CCharString& actionId, const Core::CCharString& checkedId) {
    bool ok = true;
    int index;
    if (actionId.IsEmpty()) {
        index = menu.AddItem(name.GetString());
    } else if (auto* const action =
                   factory.GetObjects().GetObject<Objects::IConstAction>(actionId.GetString())) {
        index = menu.AddCommandItem(action, false);
    } else {
        index = menu.AddItem("Action Not Found");
        ok = false;
    }
    if (checkedId.IsEmpty()) return ok;
    auto* const checked = factory.GetObjects().GetObject<IConstCaptureParam>(checkedId.GetString());
    if (!checked) return false;
    factory.GetModel().AddDisconnectable(new CMenuItemCheckListener(*checked, menu, index), true);
    return ok;
}

bool OnPopupMenuStart(CSkinUIElementsHandler& handler, const Attributes& attributes) {
    if (handler.GetState().menu) {
        handler.Log(Core::MessageError, {"Cannot instantiate a popup menu within another"});
        return false;
    }
    auto* const menu = new CPopupMenuWidget;
    ISkinModel& model = handler.GetModel();
    model.AddDisconnectable(menu, true);
    handler.QueueOpenWindow(*menu);
    handler.GetState().menu = menu;

    const char* const id = attributes.GetAttribute("id");
    if (!id || !*id) return true;
    const Core::CCharString name = JoinText({id, ".Popup"});
    if (const int usage = handler.GetModelFactory().GetUsedNames().GetActionUsage(name.GetString())) {
        auto action = std::make_unique<Objects::CAction>();
        action->SetCommand(new Core::TCommand<CPopupMenuWidget>(menu, &CPopupMenuWidget::ShowAtCursor), true);
        action->GetInfo().SetName(attributes.GetAttribute("name"));
        model.AddAction(name.GetString(), action.release(), usage, true);
    }
    return true;
}

bool OnMenuItemStart(CSkinUIElementsHandler& handler, const Attributes& attributes) {
    CPopupMenuWidget* const menu = handler.GetState().menu;
    if (!menu) {
        handler.Log(Core::MessageError, {"Cannot instantiate a menu item outside of a menu"});
        return false;
    }
    CSkinModelFactory& factory = handler.GetModelFactory();
    factory.AddLinkCommand(std::make_unique<Core::TFunctionReturnCommand<bool>>(
        [&factory, menu, name = Core::CCharString(attributes.GetAttribute("name")),
         action = Core::CCharString(attributes.GetAttribute("action_id")),
         checked = Core::CCharString(attributes.GetAttribute("checked_param_id"))] {
            return AddMenuItem(factory, menu->GetMenu(), name, action, checked);
        }));
    return true;
}

const CSkinElement Elements[] = {
    {"POPUP_MENU", CSkinElement::Plain, &OnPopupMenuStart},
    {"MENU_ITEM", CSkinElement::Plain, &OnMenuItemStart, {"action_id", "action", "checked_param_id"}},
};

} // namespace

const std::span<const CSkinElement> MenuElements = Elements;

} // namespace Ardel::AppEngine
