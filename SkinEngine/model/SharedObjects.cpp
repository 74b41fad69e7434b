#include "SkinEngine/model/SharedObjects.h"

#include "datamodel/MTProxy.h"

namespace Ardel::AppEngine {

using namespace DataModel;

namespace {

Core::CCharString GetQualifiedName(const ISkinModel& model, const char* id) {
    Core::CCharString name(model.GetId());
    if (!name.IsEmpty()) name.Append(".");
    name.Append(id);
    return name;
}

template <class Proxy, class Kind, class I>
bool AddProxy(ISkinModel& target, ISkinModel& source, I& object, const char* name, int flags) {
    auto proxy = std::make_unique<Proxy>(object, target.GetThreadInvoker(), *source.GetThreadInvoker());
    return target.Add<Kind>(name, proxy.release(), flags, true);
}

// Whether the object is of this kind; then the result tells of its proxy.
template <class Kind>
bool TryKind(ISkinModel& target, ISkinModel& source, Runtime::IDynamicObject& object, const char* name,
             int flags, bool& result) {
    auto* const writable = Runtime::Query<TObjectOf<Kind>>(object);
    auto* const readable = Runtime::Query<TConstObjectOf<Kind>>(object);
    if (!writable && !readable) return false;
    if (!flags) return true;
    result &= writable ? AddProxy<TObjectMTProxy<Kind>, Kind>(target, source, *writable, name, flags)
                       : AddProxy<TConstObjectMTProxy<Kind>, Kind>(target, source, *readable, name, flags);
    return true;
}

} // namespace

bool ImportExposedObjects(ISkinModel& target, ISkinModel& source, const ISkinModelExposure* usedNames) {
    bool result = true;
    source.GetExposedObjects().ForEach([&](const char* id, Runtime::IDynamicObject& object) {
        const Core::CCharString name = GetQualifiedName(source, id);
        if (!usedNames || usedNames->IsNameUsed(name.GetString()))
            result &= target.GetObjects().AddObject(name.GetString(), &object, false);
    });
    return result;
}

bool CreateMTProxies(ISkinModel& target, ISkinModel& source, const ISkinModelExposure* usedNames) {
    constexpr int AllUses = UseObject | UseInfo | UseDefault;
    bool result = true;
    source.GetExposedObjects().ForEach([&](const char* id, Runtime::IDynamicObject& object) {
        const Core::CCharString qualified = GetQualifiedName(source, id);
        const char* const name = qualified.GetString();
        const auto flags = [&](int (ISkinModelExposure::*getUsage)(const char*) const) {
            return usedNames ? (usedNames->*getUsage)(name) : AllUses;
        };
        const auto add = [&]<class Kind>(Kind, int uses) {
            return TryKind<Kind>(target, source, object, name, uses, result);
        };
        add(CSurfaceKind(), flags(&ISkinModelExposure::GetSurfaceUsage)) ||
            add(CCurveKind(), flags(&ISkinModelExposure::GetCurveUsage)) ||
            add(CCustomPropertyKind(), flags(&ISkinModelExposure::GetCustomPropertyUsage)) ||
            add(CParamKind(), flags(&ISkinModelExposure::GetParamUsage)) ||
            add(CStringKind(), flags(&ISkinModelExposure::GetStringUsage) ? AllUses : 0);
    });
    return result;
}

// An object of the target's own that happens to have the name stays.
void RemoveModelObjects(ISkinModel& target, ISkinModel& source) {
    source.GetObjects().ForEach([&](const char* id, Runtime::IDynamicObject& object) {
        for (const Core::CCharString& name : {Core::CCharString(id), GetQualifiedName(source, id)})
            if (target.GetObjects().FindObject(name.GetString()) == &object)
                target.RemoveObject(name.GetString());
    });
}

void* CAppNamedObjectsMTProxyFactory::CreateObject(const char* name, const char* interfaceId) {
    System::IThreadInvoker& owner = *model_.GetThreadInvoker();
    Runtime::IDynamicObject* object = nullptr;
    Core::CFunctionCommand find([&] { object = model_.GetObjects().FindObject(name); });
    owner.Send(&find, false);
    if (!object) return nullptr;
    if (Core::AreStringsEqual(interfaceId, Runtime::InterfaceId<ICaptureString>)) {
        auto* const source = Runtime::Query<ICaptureString>(*object);
        if (!source) return nullptr;
        return static_cast<ICaptureString*>(new TObjectMTProxy<CStringKind>(*source, userInvoker_, owner));
    }
    if (Core::AreStringsEqual(interfaceId, Runtime::InterfaceId<IConstCaptureString>)) {
        auto* const source = Runtime::Query<IConstCaptureString>(*object);
        if (!source) return nullptr;
        return static_cast<IConstCaptureString*>(
            new TConstObjectMTProxy<CStringKind>(*source, userInvoker_, owner));
    }
    return nullptr;
}

} // namespace Ardel::AppEngine
