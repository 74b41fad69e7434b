#include "SkinEngine/action/CustomActionParser.h"

#include "SkinEngine/model/AppModelConnect.h"

#include <string>

namespace Ardel::AppEngine {

namespace {

// Lets the action find its objects once all of them exist.
class CCustomActionConnect final : public Core::TIReturnCommand<bool> {
public:
    CCustomActionConnect(CSkinModelFactory& modelFactory, ICustomAction& action)
        : modelFactory_(modelFactory), action_(action) {}

    bool Execute() override {
        CLinkAppModel model(modelFactory_);
        Core::IMessageLog* const former = action_.SetMessageLog(&modelFactory_.GetMessageLog());
        const bool result = action_.Connect(model);
        action_.SetMessageLog(former);
        model.Follow([&action = action_, model](bool allThere) mutable {
            action.Disconnect();
            if (allThere) action.Connect(model);
        });
        return result;
    }

private:
    CSkinModelFactory& modelFactory_;
    ICustomAction& action_;
};

} // namespace

bool CCustomActionParser::PreParse(CSkinModelFactory& modelFactory, const Attributes& attributes) {
    const auto action = factory_->CreateAction(attributes);
    if (!action) return false;
    CPreProAppModel model(modelFactory);
    Core::IMessageLog* const log = action->SetMessageLog(nullptr);
    action->Connect(model);
    action->Disconnect();
    action->SetMessageLog(log);
    return true;
}

bool CCustomActionParser::Parse(CSkinModelFactory& modelFactory, const Attributes& attributes) {
    auto action = factory_->CreateAction(attributes);
    if (!action) return false;
    const char* const id = attributes.GetAttribute("id");
    if (!id || !*id) {
        const std::string message =
            "Cannot create action of type " + std::string(type_.GetString()) + ": id field is empty.";
        modelFactory.GetMessageLog().Log(Core::MessageError, message.c_str(), 0);
        return false;
    }
    const int usage = modelFactory.GetUsedNames().GetActionUsage(id);
    if (!usage) return true;
    modelFactory.AddLinkCommand(std::make_unique<CCustomActionConnect>(modelFactory, *action));
    auto wrapper = std::make_unique<CCustomActionWrapper>(std::move(action));
    modelFactory.SetUpEnabledProperty(*wrapper, attributes);
    modelFactory.ReadObjectInfo(wrapper->GetInfo(), attributes);
    modelFactory.GetModel().AddAction(id, wrapper.release(), usage, true);
    return true;
}

} // namespace Ardel::AppEngine
