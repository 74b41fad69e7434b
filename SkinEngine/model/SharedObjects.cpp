#include "SkinEngine/model/SharedObjects.h"

#include "datamodel/MTProxy.h"
#include "datamodel/links/JointRemoval.h"

#include <functional>
#include <map>
#include <set>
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

// Must be called on the owner's thread. If the object is removed and another one gets its name, for example
// because a collection item was created again, the proxy continues with the new object.
template <class Proxy, class I>
std::unique_ptr<Proxy> CreateProxy(ISkinDynamicObjectsDictionary& objects, const char* id, I& object,
                                   System::IThreadInvoker* reader, System::IThreadInvoker& owner) {
    auto proxy = std::make_unique<Proxy>(object, reader, owner);
    // The dictionary doesn't keep its listeners alive. Only the proxy keeps this one, and its destructor
    // releases it, so the listener can safely use a plain pointer to the proxy.
    auto sourceUpdater =
        std::make_shared<Core::CFunctionCommand>([&objects, id = Core::CCharString(id), proxy = proxy.get()] {
            Runtime::IDynamicObject* const current = objects.FindObject(id.GetString());
            proxy->SetSource(current ? Runtime::Query<I>(*current) : nullptr);
        });
    objects.AddNameListener(id, sourceUpdater);
    proxy->SetSourceUpdater(std::move(sourceUpdater));
    return proxy;
}

void ExpectObjects(ISkinModel& target, const ISkinModel& source, const std::set<Core::CCharString>& ids) {
    for (const Core::CCharString& id : ids)
        target.GetObjects().ExpectObject(GetQualifiedName(source, id.GetString()).GetString());
}

constexpr bool DestroyAfter = true; // for System::IThreadInvoker: deletes the command after it has run

void RunOnThread(System::IThreadInvoker& owner, const std::function<void()>& function) {
    Core::CFunctionCommand command(function);
    // If the owner's window has been destroyed, Send returns false. This thread may then use the objects.
    if (!owner.Send(&command, !DestroyAfter)) function();
}

// Creates proxies on the source's thread, and then adds them to the target on the target's thread.
class CProxiesBuilder {
public:
    CProxiesBuilder(ISkinModel& target, ISkinModel& source, const ISkinModelExposure* usedNames)
        : target_(target), source_(source), usedNames_(usedNames) {}

    void Create(const char* id, Runtime::IDynamicObject& object) {
        CreateIfOfKind<CSurfaceKind>(id, object) || CreateIfOfKind<CCurveKind>(id, object) ||
            CreateIfOfKind<CCustomPropertyKind>(id, object) || CreateIfOfKind<CParamKind>(id, object) ||
            CreateIfOfKind<CStringKind>(id, object);
    }

    // Returns false if a name is already taken. `names` receives the names of the new proxies.
    bool AddAll(std::set<Core::CCharString>& names) {
        bool result = true;
        for (const auto& [name, add] : additions_) {
            const bool isAdded = add();
            if (isAdded) names.insert(name);
            result &= isAdded;
        }
        return result;
    }

private:
    // Returns whether the object is of this kind, even if it gets no proxy because its name isn't used.
    template <class Kind>
    bool CreateIfOfKind(const char* id, Runtime::IDynamicObject& object) {
        auto* const writable = Runtime::Query<TObjectOf<Kind>>(object);
        auto* const readable = Runtime::Query<TConstObjectOf<Kind>>(object);
        if (writable)
            AddProxy<Kind, TObjectMTProxy<Kind>>(id, *writable);
        else if (readable)
            AddProxy<Kind, TConstObjectMTProxy<Kind>>(id, *readable);
        return writable || readable;
    }

    template <class Kind, class Proxy, class I>
    void AddProxy(const char* id, I& object) {
        const Core::CCharString name = GetQualifiedName(source_, id);
        const int usage = GetUsage<Kind>(usedNames_, name.GetString());
        if (!usage) return; // the target doesn't use the name
        // The function below can't contain a std::unique_ptr, because a std::function must be copyable. When
        // AddAll calls the function, the target takes over the proxy.
        Proxy* const proxy = CreateProxy<Proxy>(source_.GetExposedObjects(), id, object,
                                                target_.GetThreadInvoker(), *source_.GetThreadInvoker())
                                 .release();
        additions_.emplace_back(name, [this, name, proxy, usage] {
            return target_.Add<Kind>(name.GetString(), proxy, usage, OwnedByModel);
        });
    }

    ISkinModel& target_;
    ISkinModel& source_;
    const ISkinModelExposure* const usedNames_;
    std::vector<std::pair<Core::CCharString, std::function<bool()>>> additions_; // with their names
};

// Keeps the proxies in the target up to date. The source may expose further objects later, for example when a
// collection gets new items. While an item doesn't exist, the target doesn't contain the proxies of its
// objects: links would otherwise still use their last values.
class CProxies final : public Core::IDestroy {
public:
    CProxies(ISkinModel& target, ISkinModel& source, const ISkinModelExposure* usedNames)
        : target_(target), source_(source), usedNames_(usedNames) {
        RunOnThread(*source_.GetThreadInvoker(), [this] {
            source_.GetExposedObjects().GetObjectAddedEvent().AddListener(added_);
            source_.GetExposedObjects().GetObjectRemovedEvent().AddListener(removed_);
        });
    }
    ~CProxies() override {
        RunOnThread(*source_.GetThreadInvoker(), [this] {
            source_.GetExposedObjects().GetObjectAddedEvent().RemoveListener(&added_);
            source_.GetExposedObjects().GetObjectRemovedEvent().RemoveListener(&removed_);
        });
    }

    bool AddAll(CProxiesBuilder& builder) {
        // A listener may close the skin, which destroys this object.
        const Core::CLifeToken life = life_.GetToken();
        std::set<Core::CCharString> names;
        const bool result = builder.AddAll(names);
        if (life.IsAlive()) names_.merge(names);
        return result;
    }

private:
    using CEntry = ISkinDynamicObjectsDictionary::Entry;
    using CIds = std::vector<Core::CCharString>;

    // OnAdded and OnRemoved run on the source's thread. They post their commands immediately, because the
    // proxies do the same when a value changes or a gesture ends: the target must get all changes in order.
    void OnAdded(CEntry& entry) {
        PostToTarget([this, id = Core::CCharString(entry.id)] { Update(id.GetString()); });
    }

    // A collection may remove many objects together. They are also taken out of the target together, so that
    // links respond only once.
    void OnRemoved(CEntry& entry) {
        const bool isFirst = !removedTogether_;
        if (isFirst) removedTogether_ = std::make_shared<CIds>();
        removedTogether_->emplace_back(entry.id);
        if (!isFirst) return; // the command that is already posted also updates this object
        PostToTarget([this, ids = removedTogether_] { UpdateTogether(*ids); });
        CJointRemoval::CallAfterwards(life_, [this] { removedTogether_.reset(); });
    }

    void PostToTarget(std::function<void()> update) {
        if (!target_.GetThreadInvoker()) return;
        const auto run = [update = std::move(update), life = life_.GetToken()] {
            if (life.IsAlive()) update();
        };
        target_.GetThreadInvoker()->Post(new Core::CFunctionCommand(run), DestroyAfter);
    }

    void UpdateTogether(const CIds& ids) {
        RunOnThread(*source_.GetThreadInvoker(), [] {}); // waits until the source has removed all of them
        const Core::CLifeToken life = life_.GetToken();  // as in AddAll
        const CJointRemoval removal;
        for (const Core::CCharString& id : ids)
            if (life.IsAlive()) Update(id.GetString());
    }

    void Update(const char* id) {
        const Core::CCharString name = GetQualifiedName(source_, id);
        const bool hasProxy = names_.contains(name);
        const bool isInTarget = target_.GetObjects().FindObject(name.GetString()) != nullptr;
        if (hasProxy)
            UpdateProxy(id, name, isInTarget);
        else if (!isInTarget) // otherwise, the target has another object with this name
            AddProxy(id);
    }

    void AddProxy(const char* id) {
        CProxiesBuilder builder(target_, source_, usedNames_);
        RunOnThread(*source_.GetThreadInvoker(), [&] {
            if (auto* const object = source_.GetExposedObjects().FindObject(id)) builder.Create(id, *object);
        });
        AddAll(builder);
    }

    void UpdateProxy(const char* id, const Core::CCharString& name, bool isInTarget) {
        bool isInSource = false;
        RunOnThread(*source_.GetThreadInvoker(),
                    [&] { isInSource = source_.GetExposedObjects().FindObject(id) != nullptr; });
        if (isInTarget && !isInSource)
            TakeOut(name);
        else if (!isInTarget && isInSource)
            PutBack(name);
    }

    void TakeOut(const Core::CCharString& name) {
        const Core::CLifeToken life = life_.GetToken(); // as in AddAll
        auto entry = target_.GetObjects().DetachObject(name.GetString());
        if (life.IsAlive()) takenOut_[name] = std::move(entry);
    }
    void PutBack(const Core::CCharString& name) {
        const auto found = takenOut_.find(name);
        if (found == takenOut_.end()) return;
        Runtime::IDynamicObject* const object = found->second.Get();
        const bool wasOwned = found->second.IsOwned();
        constexpr bool notOwned = false;
        // The target will own the object again, so `erase` must not delete it.
        found->second.Set(object, notOwned);
        takenOut_.erase(found);
        target_.GetObjects().AddObject(name.GetString(), object, wasOwned);
    }

    ISkinModel& target_;
    ISkinModel& source_;
    const ISkinModelExposure* const usedNames_;
    // The objects that the source is removing together at the moment; otherwise null. Used only on the
    // source's thread.
    std::shared_ptr<CIds> removedTogether_;
    std::set<Core::CCharString> names_; // the names of all proxies, also of those in takenOut_
    std::map<Core::CCharString, Core::TOwnership<Runtime::IDynamicObject>> takenOut_;
    // Tells posted commands whether this object still exists. They run on the target's thread, which also
    // destroys this object. A joint removal on the source's thread can't call this object after that, because
    // the destructor waits for that thread.
    Core::CLife life_;
    Core::TArgCommand<CProxies, CEntry&> added_{this, &CProxies::OnAdded};
    Core::TArgCommand<CProxies, CEntry&> removed_{this, &CProxies::OnRemoved};
};

// Adds and removes objects in the target whenever the source does, for example with its collection items.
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
        constexpr bool takeOwnership = false;
        return (usedNames_ && !usedNames_->IsNameUsed(name.GetString())) ||
               target_.GetObjects().AddObject(name.GetString(), &object, takeOwnership);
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
    target.DeleteOnDisconnect(std::move(imported));
    ExpectObjects(target, source, source.GetExposedObjects().GetExpectedNames());
    return result;
}

bool CreateMTProxies(ISkinModel& target, ISkinModel& source, const ISkinModelExposure* usedNames) {
    auto ownedProxies = std::make_unique<CProxies>(target, source, usedNames);
    CProxies& proxies = *ownedProxies;
    // Done before AddAll: if a listener closes the skin during that call, `proxies` must be destroyed, too.
    target.DeleteOnDisconnect(std::move(ownedProxies));
    CProxiesBuilder builder(target, source, usedNames);
    std::set<Core::CCharString> expectedNames; // their objects may be exposed only later
    RunOnThread(*source.GetThreadInvoker(), [&] {
        source.GetExposedObjects().ForEach(
            [&](const char* id, Runtime::IDynamicObject& object) { builder.Create(id, object); });
        expectedNames = source.GetExposedObjects().GetExpectedNames();
    });
    ExpectObjects(target, source, expectedNames);
    return proxies.AddAll(builder);
}

void RemoveModelObjects(ISkinModel& target, ISkinModel& source) {
    source.GetObjects().ForEach([&](const char* id, Runtime::IDynamicObject& object) {
        for (const Core::CCharString& name : {Core::CCharString(id), GetQualifiedName(source, id)})
            if (target.GetObjects().FindObject(name.GetString()) == &object) // not one of the target's own
                target.RemoveObject(name.GetString());
    });
}

template <class Proxy, class I>
I* CAppNamedObjectsMTProxyFactory::CreateString(const char* name) {
    std::unique_ptr<Proxy> proxy;
    System::IThreadInvoker& owner = *model_.GetThreadInvoker();
    RunOnThread(owner, [&] {
        ISkinDynamicObjectsDictionary& objects = model_.GetObjects();
        Runtime::IDynamicObject* const object = objects.FindObject(name);
        I* const source = object ? Runtime::Query<I>(*object) : nullptr;
        if (source) proxy = CreateProxy<Proxy>(objects, name, *source, reader_, owner);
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
