#include "SkinEngine/action/CustomActionParser.h"

#include "SkinEngine/model/AppModelConnect.h"

#include <string>

namespace Ardel::AppEngine {

namespace {

// Called by CSkinModelFactory::OnModelEnd, when all objects exist.
bool ConnectAction(CSkinModelFactory& modelFactory, ICustomAction& action) {
    CLinkAppModel model(modelFactory);
    Core::IMessageLog* const previousLog = action.SetMessageLog(&modelFactory.GetMessageLog());
    const bool ok = action.Connect(model);
    action.SetMessageLog(previousLog);
    // The function is called when one of the objects that the action has requested is added or removed later.
    // ConnectAction has then returned, so the function needs its own copy of `model`.
    model.ListenToObjects([&action, model](bool allExist) mutable {
        action.Disconnect();
        if (allExist) action.Connect(model);
    });
    return ok;
}

} // namespace

bool CCustomActionParser::PreParse(CSkinModelFactory& modelFactory, const Attributes& attributes) {
    const auto action = factory_->CreateAction(attributes);
    if (!action) return false;
    CPreProAppModel model(modelFactory);
    // Connect only marks the names that the action uses. The objects don't exist yet, and the action must not
    // report them as missing.
    Core::IMessageLog* const previousLog = action->SetMessageLog(nullptr);
    action->Connect(model);
    action->Disconnect();
    action->SetMessageLog(previousLog);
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
    if (!usage) return true; // nothing uses the action
    // Remains valid: `wrapper` takes over the action, and the model takes over `wrapper`.
    ICustomAction& actionInModel = *action;
    modelFactory.AddLinkCommand(std::make_unique<Core::TFunctionReturnCommand<bool>>(
        [&modelFactory, &actionInModel] { return ConnectAction(modelFactory, actionInModel); }));
    auto wrapper = std::make_unique<CCustomActionWrapper>(std::move(action));
    modelFactory.SetUpEnabledProperty(*wrapper, attributes);
    modelFactory.ReadObjectInfo(wrapper->GetInfo(), attributes);
    modelFactory.GetModel().AddAction(id, wrapper.release(), usage, OwnedByModel);
    return true;
}

} // namespace Ardel::AppEngine
