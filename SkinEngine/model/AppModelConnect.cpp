#include "SkinEngine/model/AppModelConnect.h"

#include "SkinEngine/model/SkinModelFactory.h"

namespace Ardel::AppEngine {

System::IThreadInvoker* CBaseAppModel::GetThreadInvoker() { return factory_.GetModel().GetThreadInvoker(); }
System::ITimerProvider* CBaseAppModel::GetTimerProvider() { return factory_.GetModel().GetTimerProvider(); }

Runtime::IDynamicObject* CPreProAppModel::GetModelObject(const char* id) {
    factory_.GetUsedNames().AddUsedName(id);
    return nullptr;
}

Runtime::IDynamicObject* CLinkAppModel::GetModelObject(const char* id) {
    return factory_.GetObjects().FindObject(id);
}

} // namespace Ardel::AppEngine
