#include "SkinEngine/model/AppModelConnect.h"

#include "SkinEngine/model/SkinModelFactory.h"

#include <algorithm>

namespace Ardel::AppEngine {

CBaseAppModel::CBaseAppModel(CSkinModelFactory& factory) : model_(factory.GetModel()) {}
System::IThreadInvoker* CBaseAppModel::GetThreadInvoker() { return model_.GetThreadInvoker(); }
System::ITimerProvider* CBaseAppModel::GetTimerProvider() { return model_.GetTimerProvider(); }

CPreProAppModel::CPreProAppModel(CSkinModelFactory& factory)
    : CBaseAppModel(factory), usedNames_(factory.GetUsedNames()) {}

Runtime::IDynamicObject* CPreProAppModel::GetModelObject(const char* id) {
    usedNames_.AddUsedName(id);
    return nullptr;
}

CLinkAppModel::CLinkAppModel(CSkinModelFactory& factory)
    : CBaseAppModel(factory), objects_(factory.GetObjects()) {}

Runtime::IDynamicObject* CLinkAppModel::GetModelObject(const char* id) {
    if (id) requestedIds_.insert(id);
    return objects_.FindObject(id);
}

void CLinkAppModel::ListenToObjects(std::function<void(bool allExist)> changed) {
    if (requestedIds_.empty()) return;
    auto listener = std::make_shared<Core::CFunctionCommand>(
        [&objects = objects_, ids = requestedIds_, changed = std::move(changed)] {
            const auto exists = [&objects](const std::string& id) {
                return objects.FindObject(id.c_str()) != nullptr;
            };
            changed(std::all_of(ids.begin(), ids.end(), exists));
        });
    for (const std::string& id : requestedIds_)
        objects_.AddNameListener(id.c_str(), listener);
    model_.KeepUntilDisconnected(std::move(listener)); // AddNameListener doesn't keep it alive
}

} // namespace Ardel::AppEngine
