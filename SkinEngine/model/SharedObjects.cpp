#include "SkinEngine/model/SharedObjects.h"

#include "datamodel/MTProxy.h"

#include <functional>
#include <type_traits>
#include <vector>

namespace Ardel::AppEngine {

using namespace DataModel;

namespace {

Core::CCharString GetQualifiedName(const ISkinModel& model, const char* id) {
    Core::CCharString name(model.GetId());
    if (!name.IsEmpty()) name.Append(".");
    name.Append(id);
    return name;
}

// On the thread of the objects. The proxy follows what comes and goes under that name.
template <class Proxy, class I>
std::unique_ptr<Proxy> CreateProxy(ISkinDynamicObjectsDictionary& objects, const char* id, I& object,
                                   System::IThreadInvoker* reader, System::IThreadInvoker& owner) {
    auto proxy = std::make_unique<Proxy>(object, reader, owner);
    auto follower =
        std::make_shared<Core::CFunctionCommand>([&objects, id = Core::CCharString(id), user = proxy.get()] {
            Runtime::IDynamicObject* const present = objects.FindObject(id.GetString());
            user->SetSource(present ? Runtime::Query<I>(*present) : nullptr);
        });
    objects.AddFollower(id, follower);
    proxy->SetFollower(std::move(follower));
    return proxy;
}

void RunOn(System::IThreadInvoker& owner, const std::function<void()>& function) {
    Core::CFunctionCommand command(function);
    if (!owner.Send(&command, false)) function(); // the thread has ended
}

// Makes proxies on the source's thread and hands them to the target on its own.
class CProxiesBuilder {
public:
    CProxiesBuilder(ISkinModel& target, ISkinModel& source, const ISkinModelExposure* usedNames)
        : target_(target), source_(source), usedNames_(usedNames) {}

    void Create(const char* id, Runtime::IDynamicObject& object) {
        TryKind<CSurfaceKind>(id, object, &ISkinModelExposure::GetSurfaceUsage) ||
            TryKind<CCurveKind>(id, object, &ISkinModelExposure::GetCurveUsage) ||
            TryKind<CCustomPropertyKind>(id, object, &ISkinModelExposure::GetCustomPropertyUsage) ||
            TryKind<CParamKind>(id, object, &ISkinModelExposure::GetParamUsage) ||
            TryKind<CStringKind>(id, object, &ISkinModelExposure::GetStringUsage);
    }

    bool AddAll() {
        bool result = true;
        for (const auto& add : proxies_)
            result &= add();
        return result;
    }

private:
    // Whether the object is of this kind.
    template <class Kind>
    bool TryKind(const char* id, Runtime::IDynamicObject& object,
                 int (ISkinModelExposure::*getUsage)(const char*) const) {
        auto* const writable = Runtime::Query<TObjectOf<Kind>>(object);
        auto* const readable = Runtime::Query<TConstObjectOf<Kind>>(object);
        if (writable)
            Add<Kind, TObjectMTProxy<Kind>>(id, *writable, getUsage);
        else if (readable)
            Add<Kind, TConstObjectMTProxy<Kind>>(id, *readable, getUsage);
        return writable || readable;
    }

    template <class Kind, class Proxy, class I>
    void Add(const char* id, I& object, int (ISkinModelExposure::*getUsage)(const char*) const) {
        const Core::CCharString name = GetQualifiedName(source_, id);
        int flags = UseObject | UseInfo | UseDefault;
        if (usedNames_) {
            const int usage = (usedNames_->*getUsage)(name.GetString());
            if (!usage) return;
            if constexpr (!std::is_same_v<Kind, CStringKind>) flags = usage;
        }
        Proxy* const proxy = CreateProxy<Proxy>(source_.GetExposedObjects(), id, object,
                                                target_.GetThreadInvoker(), *source_.GetThreadInvoker())
                                 .release();
        proxies_.push_back(
            [this, name, proxy, flags] { return target_.Add<Kind>(name.GetString(), proxy, flags, true); });
    }

    ISkinModel& target_;
    ISkinModel& source_;
    const ISkinModelExposure* const usedNames_;
    std::vector<std::function<bool()>> proxies_;
};

// Makes the proxies of what comes later, such as items of collections.
class CLateProxies final : public Core::IDestroy {
public:
    CLateProxies(ISkinModel& target, ISkinModel& source, const ISkinModelExposure* usedNames)
        : target_(target), source_(source), usedNames_(usedNames) {
        RunOn(*source_.GetThreadInvoker(),
              [this] { source_.GetExposedObjects().GetObjectAddedEvent().AddListener(added_); });
    }
    ~CLateProxies() override {
        RunOn(*source_.GetThreadInvoker(),
              [this] { source_.GetExposedObjects().GetObjectAddedEvent().RemoveListener(&added_); });
    }

private:
    using CEntry = ISkinDynamicObjectsDictionary::Entry;
    void OnAdded(CEntry& entry) {
        const auto create = [this, id = Core::CCharString(entry.id), weak = std::weak_ptr(alive_)] {
            if (weak.lock()) Create(id.GetString());
        };
        if (target_.GetThreadInvoker())
            target_.GetThreadInvoker()->Post(new Core::CFunctionCommand(create), true);
    }
    void Create(const char* id) {
        if (target_.GetObjects().FindObject(GetQualifiedName(source_, id).GetString())) return;
        CProxiesBuilder builder(target_, source_, usedNames_);
        RunOn(*source_.GetThreadInvoker(), [&] {
            if (Runtime::IDynamicObject* const object = source_.GetExposedObjects().FindObject(id))
                builder.Create(id, *object);
        });
        builder.AddAll();
    }

    ISkinModel& target_;
    ISkinModel& source_;
    const ISkinModelExposure* const usedNames_;
    const std::shared_ptr<bool> alive_ = std::make_shared<bool>(true); // only the target's thread lets go
    Core::TArgCommand<CLateProxies, CEntry&> added_{this, &CLateProxies::OnAdded};
};

// Items of collections take their objects with them and bring them back.
class CImportedObjects final : public Core::IDestroy {
public:
    CImportedObjects(ISkinModel& target, ISkinModel& source, const ISkinModelExposure* usedNames)
        : target_(target), source_(source), usedNames_(usedNames) {
        source_.GetExposedObjects().GetObjectAddedEvent().AddListener(added_);
        source_.GetExposedObjects().GetObjectRemovedEvent().AddListener(removed_);
    }
    ~CImportedObjects() override {
        source_.GetExposedObjects().GetObjectAddedEvent().RemoveListener(&added_);
        source_.GetExposedObjects().GetObjectRemovedEvent().RemoveListener(&removed_);
    }

    bool Add(const char* id, Runtime::IDynamicObject& object) {
        const Core::CCharString name = GetQualifiedName(source_, id);
        return (usedNames_ && !usedNames_->IsNameUsed(name.GetString())) ||
               target_.GetObjects().AddObject(name.GetString(), &object, false);
    }

private:
    using CEntry = ISkinDynamicObjectsDictionary::Entry;
    void OnAdded(CEntry& entry) {
        if (!target_.GetObjects().FindObject(GetQualifiedName(source_, entry.id).GetString()))
            Add(entry.id, *entry.object);
    }
    void OnRemoved(CEntry& entry) {
        const Core::CCharString name = GetQualifiedName(source_, entry.id);
        if (target_.GetObjects().FindObject(name.GetString()) == entry.object)
            target_.RemoveObject(name.GetString());
    }

    ISkinModel& target_;
    ISkinModel& source_;
    const ISkinModelExposure* const usedNames_;
    Core::TArgCommand<CImportedObjects, CEntry&> added_{this, &CImportedObjects::OnAdded};
    Core::TArgCommand<CImportedObjects, CEntry&> removed_{this, &CImportedObjects::OnRemoved};
};

} // namespace

bool ImportExposedObjects(ISkinModel& target, ISkinModel& source, const ISkinModelExposure* usedNames) {
    bool result = true;
    auto imported = std::make_unique<CImportedObjects>(target, source, usedNames);
    source.GetExposedObjects().ForEach(
        [&](const char* id, Runtime::IDynamicObject& object) { result &= imported->Add(id, object); });
    target.AddTie(std::move(imported));
    return result;
}

bool CreateMTProxies(ISkinModel& target, ISkinModel& source, const ISkinModelExposure* usedNames) {
    target.AddTie(std::make_unique<CLateProxies>(target, source, usedNames));
    CProxiesBuilder builder(target, source, usedNames);
    RunOn(*source.GetThreadInvoker(), [&] {
        source.GetExposedObjects().ForEach(
            [&](const char* id, Runtime::IDynamicObject& object) { builder.Create(id, object); });
    });
    return builder.AddAll();
}

// An object of the target's own that happens to have the name stays.
void RemoveModelObjects(ISkinModel& target, ISkinModel& source) {
    source.GetObjects().ForEach([&](const char* id, Runtime::IDynamicObject& object) {
        for (const Core::CCharString& name : {Core::CCharString(id), GetQualifiedName(source, id)})
            if (target.GetObjects().FindObject(name.GetString()) == &object)
                target.RemoveObject(name.GetString());
    });
}

template <class Proxy, class I>
I* CAppNamedObjectsMTProxyFactory::CreateString(const char* name) {
    std::unique_ptr<Proxy> proxy;
    System::IThreadInvoker& owner = *model_.GetThreadInvoker();
    RunOn(owner, [&] {
        ISkinDynamicObjectsDictionary& objects = model_.GetObjects();
        Runtime::IDynamicObject* const object = objects.FindObject(name);
        I* const source = object ? Runtime::Query<I>(*object) : nullptr;
        if (source) proxy = CreateProxy<Proxy>(objects, name, *source, userInvoker_, owner);
    });
    return proxy.release();
}

void* CAppNamedObjectsMTProxyFactory::CreateObject(const char* name, const char* interfaceId) {
    if (Core::AreStringsEqual(interfaceId, Runtime::InterfaceId<ICaptureString>))
        return CreateString<TObjectMTProxy<CStringKind>, ICaptureString>(name);
    if (Core::AreStringsEqual(interfaceId, Runtime::InterfaceId<IConstCaptureString>))
        return CreateString<TConstObjectMTProxy<CStringKind>, IConstCaptureString>(name);
    return nullptr;
}

} // namespace Ardel::AppEngine
