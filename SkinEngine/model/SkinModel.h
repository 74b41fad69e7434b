// Contains all objects that a skin or a model file can use by name.
#pragma once

#include "SkinEngine/model/LinkOrder.h"
#include "SkinEngine/model/ObjectsDictionary.h"
#include "SkinEngine/model/SkinModelExposure.h"
#include "datamodel/CaptureCurve.h"
#include "datamodel/CaptureDynamicObject.h"
#include "datamodel/CaptureParam.h"
#include "datamodel/CaptureString.h"
#include "datamodel/ObjectProxy.h"
#include "foundation/serialization/Serialization.h"

#include <concepts>
#include <list>
#include <string>
#include <unordered_set>

namespace Ardel::AppEngine {

class CSkinModel;

// Returns how a name is used, as EObjectUse flags for an object of this kind, or 0 if it isn't used. If
// `usedNames` is null, it is unknown which names are used, so the most common uses are assumed.
template <class Kind>
int GetUsage(const ISkinModelExposure* usedNames, const char* name) {
    if (!usedNames) return UseObject | UseInfo | UseDefault;
    if constexpr (std::same_as<Kind, DataModel::CParamKind>)
        return usedNames->GetParamUsage(name);
    else if constexpr (std::same_as<Kind, DataModel::CCurveKind>)
        return usedNames->GetCurveUsage(name);
    else if constexpr (std::same_as<Kind, DataModel::CSurfaceKind>)
        return usedNames->GetSurfaceUsage(name);
    else if constexpr (std::same_as<Kind, DataModel::CStringKind>)
        return usedNames->GetStringUsage(name);
    else if constexpr (std::same_as<Kind, DataModel::CCustomPropertyKind>)
        return usedNames->GetCustomPropertyUsage(name);
}

// The highest count that a restored state may give a collection: the state may be damaged.
struct CStoredCountLimit {
    static constexpr const char* InterfaceId = "{5F0C0D5B-8E0B-4D0E-9D1C-3B7C52A6E914}";
    static constexpr int DefaultMax = 4096; // for collections without a max_count

    int max = DefaultMax;
};

constexpr bool OwnedByModel = true; // the model deletes the object, even if it couldn't be added

// A new model is disabled, and its links are paused until it is enabled. Serialising a model stores the
// values of its persistent objects. A model may only be used on its own thread.
//
// The Add functions register an object under a name. `flags` are the uses of the name (EObjectUse): only what
// is used is registered. The functions return false if a name is already taken. If `owned` is true, the model
// deletes the object, even in that case. If `object` is a read-only interface, links can't write to it.
// Objects that implement Core::IDisconnect are disconnected together with the model.
class ISkinModel : public virtual Serialization::ISerializable,
                   public virtual Core::IEnable,
                   public virtual DataModel::IObjectOwner {
public:
    virtual const char* GetId() const = 0;
    virtual void SetId(const char* id) = 0;
    virtual System::ITimerProvider* GetTimerProvider() const = 0;
    virtual System::IThreadInvoker* GetThreadInvoker() const = 0;

    // Placeholders for objects that don't exist (yet).
    virtual DataModel::ICaptureParam& GetNotFoundParam() = 0;
    virtual DataModel::ICaptureCurve& GetNotFoundCurve() = 0;
    virtual DataModel::ICaptureSurface& GetNotFoundSurface() = 0;
    virtual DataModel::ICaptureString& GetNotFoundString() = 0;
    virtual DataModel::Objects::IConstAction& GetNotFoundAction() = 0;

    template <class T>
    bool AddParam(const char* name, T* object, int flags, bool owned) {
        return Add<DataModel::CParamKind>(name, object, flags, owned);
    }
    template <class T>
    bool AddCurve(const char* name, T* object, int flags, bool owned) {
        return Add<DataModel::CCurveKind>(name, object, flags, owned);
    }
    template <class T>
    bool AddSurface(const char* name, T* object, int flags, bool owned) {
        return Add<DataModel::CSurfaceKind>(name, object, flags, owned);
    }
    template <class T>
    bool AddString(const char* name, T* object, int flags, bool owned) {
        return Add<DataModel::CStringKind>(name, object, flags, owned);
    }
    template <class T>
    bool AddCustomProperty(const char* name, T* object, int flags, bool owned) {
        return Add<DataModel::CCustomPropertyKind>(name, object, flags, owned);
    }
    // For templates that handle several kinds of objects.
    template <class Kind, class T>
    bool Add(const char* name, T* object, int flags, bool owned);

    // Functions without the parameter `flags` register the object even if the skin doesn't use its name.
    virtual bool AddAction(const char* name, DataModel::Objects::IConstAction* action, bool owned) = 0;
    virtual bool AddAction(const char* name, DataModel::Objects::IConstActionWrapper* action, int flags,
                           bool owned) = 0;
    virtual bool AddCollection(const char* name, DataModel::IConstCollection* collection, bool owned) = 0;
    virtual bool AddCollection(const char* name, DataModel::ICollection* collection,
                               const CStoredCountLimit& stored, bool owned) = 0;

    virtual void AddLink(CModelLink link, bool owned) = 0; // paused while the model is disabled
    // To be called with the model of each new collection item, including those of nested collections. Its
    // links are started and paused together with those of this model, until the item is disconnected.
    virtual void AddItem(CSkinModel& item) = 0;
    virtual void AddDisconnectable(Core::IDisconnect* object, bool owned) = 0;
    // For listeners passed to AddNameListener, which doesn't keep them alive.
    virtual void KeepUntilDisconnected(std::shared_ptr<Core::ICommand> listener) = 0;
    // For objects, such as proxies, that refer to others outside the model. Those may be destroyed before the
    // model is. When the model is disconnected, it deletes the objects passed here, newest first.
    virtual void DeleteOnDisconnect(std::unique_ptr<Core::IDestroy> object) = 0;

    virtual bool MakePersistent(const char* name, bool flagged) = 0;
    virtual bool ExposeObject(const char* name) = 0;
    // Removes the object's name from the model. The object itself isn't deleted.
    virtual void RemoveObject(const char* name) = 0;

    virtual ISkinModelExposure& GetUsedNames() = 0;
    virtual ISkinDynamicObjectsDictionary& GetObjects() = 0;
    virtual ISkinDynamicObjectsDictionary& GetPersistentObjects() = 0;
    virtual ISkinDynamicObjectsDictionary& GetExposedObjects() = 0;

    virtual Core::IEventProvider& GetStateChangedEvent() = 0; // a persistent object has changed
    // An object that was made persistent with `flagged` set has changed. These changes count as edits, for
    // example for undo steps.
    virtual Core::IEventProvider& GetFlaggedChangeEvent() = 0;

protected:
    struct CInfoEntry {
        const char* suffix = nullptr;
        const DataModel::Objects::IConstParamInfo* info = nullptr;
    };
    struct CNewObject {
        const char* name;
        int usage; // EObjectUse flags; 0 if nothing uses the name
        std::unique_ptr<Runtime::CDynamicObject> entry{};
        CInfoEntry infos[3]{};
        DataModel::IConstCaptureParam* param = nullptr;
        DataModel::Objects::CCaptureParam* paramWithEditableInfo = nullptr;
        Core::IDisconnect* disconnectable = nullptr;
        DataModel::IProxyValueUpdate* proxy = nullptr;
        std::unique_ptr<Core::IDestroy> owned{};
    };
    virtual bool AddObject(CNewObject object) = 0;

private:
    static void ListInfos(const DataModel::Objects::IConstParamInfo& info, CInfoEntry (&infos)[3]) {
        infos[0] = {".info", &info};
    }
    static void ListInfos(const DataModel::Objects::IConstCurveInfo& info, CInfoEntry (&infos)[3]) {
        infos[0] = {".x_info", &info.GetXParamInfo()};
        infos[1] = {".y_info", &info.GetYParamInfo()};
    }
    static void ListInfos(const DataModel::Objects::IConstSurfaceInfo& info, CInfoEntry (&infos)[3]) {
        infos[0] = {".x_info", &info.GetXParamInfo()};
        infos[1] = {".y_info", &info.GetYParamInfo()};
        infos[2] = {".z_info", &info.GetZParamInfo()};
    }
    static void ListInfos(const DataModel::IConstObjectInfo&, CInfoEntry (&)[3]) {}
};

template <class Kind, class T>
bool ISkinModel::Add(const char* name, T* object, int flags, bool owned) {
    constexpr bool isWritable = std::derived_from<T, DataModel::TObjectOf<Kind>>;
    constexpr bool isProxy = std::derived_from<T, DataModel::IProxyValueUpdate>;
    constexpr bool hasRefreshTime = std::derived_from<T, System::IRefreshTime>;

    CNewObject added{.name = name, .usage = flags};
    if (flags & UseObject) {
        constexpr bool ownedByEntry = false;
        // The entry contains the interfaces that others can use after they have found the object by its name.
        added.entry = DataModel::CreateCaptureDynamicObject<Kind>(object);
        if constexpr (isWritable) added.entry->template Add<DataModel::TObjectOf<Kind>>(object, ownedByEntry);
        if constexpr (isProxy && hasRefreshTime) // lets the skin set how often the proxy is updated
            added.entry->template Add<System::IRefreshTime>(object, ownedByEntry);
    }
    if constexpr (isProxy) added.proxy = object;
    if constexpr (std::derived_from<T, Core::IDisconnect>) added.disconnectable = object;
    if constexpr (std::derived_from<T, DataModel::IConstCaptureParam>) added.param = object;
    if constexpr (std::derived_from<T, DataModel::Objects::CCaptureParam>)
        added.paramWithEditableInfo = object;
    ListInfos(static_cast<const DataModel::TConstObjectOf<Kind>*>(object)->GetInfo(), added.infos);
    if (owned) added.owned = std::make_unique<CoreUtilities::TDestroyAdapter<T>>(object);
    return AddObject(std::move(added));
}

class CSkinModel final : public ISkinModel {
public:
    struct CState;

    CSkinModel(System::ITimerProvider* timers, System::IThreadInvoker* invoker,
               Core::IMessageLog* log = nullptr);
    CSkinModel(const CSkinModel&) = delete;
    CSkinModel& operator=(const CSkinModel&) = delete;
    ~CSkinModel() override;

    void SetMessageLog(Core::IMessageLog* log) { objects_.SetMessageLog(log); }
    // Disconnects the objects from each other and from objects outside the model, before any is destroyed.
    void DisconnectAll();
    void Clear();

    void SaveState(CState& state) const;
    // Objects that `state` doesn't contain keep their values if `incremental` is true, and get their defaults
    // otherwise. Some values can't be restored yet, because their object doesn't exist or the range of their
    // parameter is too small. They are kept until the links have run, which may change that.
    void RestoreState(const CState& state, bool incremental);
    bool SerializeTo(Serialization::IWriteDataStream& writer) const override;
    bool DeSerializeFrom(const Serialization::IReadDataStream& reader) override;

    const char* GetId() const override { return id_.GetString(); }
    void SetId(const char* id) override { id_ = id; }
    System::ITimerProvider* GetTimerProvider() const override { return timers_; }
    System::IThreadInvoker* GetThreadInvoker() const override { return invoker_; }
    DataModel::ICaptureParam& GetNotFoundParam() override { return notFoundParam_; }
    DataModel::ICaptureCurve& GetNotFoundCurve() override { return notFoundCurve_; }
    DataModel::ICaptureSurface& GetNotFoundSurface() override { return notFoundSurface_; }
    DataModel::ICaptureString& GetNotFoundString() override { return notFoundString_; }
    DataModel::Objects::IConstAction& GetNotFoundAction() override { return notFoundAction_; }

    bool AddAction(const char* name, DataModel::Objects::IConstAction* action, bool owned) override;
    bool AddAction(const char* name, DataModel::Objects::IConstActionWrapper* action, int flags,
                   bool owned) override;
    bool AddCollection(const char* name, DataModel::IConstCollection* collection, bool owned) override;
    bool AddCollection(const char* name, DataModel::ICollection* collection, const CStoredCountLimit& stored,
                       bool owned) override;
    void AddLink(CModelLink link, bool owned) override;
    void AddItem(CSkinModel& item) override;
    void AddDisconnectable(Core::IDisconnect* object, bool owned) override;
    void KeepUntilDisconnected(std::shared_ptr<Core::ICommand> listener) override;
    void DeleteOnDisconnect(std::unique_ptr<Core::IDestroy> object) override {
        deletedOnDisconnect_.push_back(std::move(object));
    }
    void AddOwnedObject(std::unique_ptr<Core::IDestroy> object) override;

    bool MakePersistent(const char* name, bool flagged) override;
    bool ExposeObject(const char* name) override;
    void RemoveObject(const char* name) override;
    ISkinModelExposure& GetUsedNames() override { return usedNames_; }
    ISkinDynamicObjectsDictionary& GetObjects() override { return objects_; }
    ISkinDynamicObjectsDictionary& GetPersistentObjects() override { return persistent_; }
    ISkinDynamicObjectsDictionary& GetExposedObjects() override { return exposed_; }

    bool IsEnabled() const override { return enabled_; }
    void SetEnabled(bool enabled) override;
    Core::IEventProvider& GetEnableChangedEvent() override { return enableChanged_; }
    Core::IEventProvider& GetStateChangedEvent() override { return stateChanged_; }
    Core::IEventProvider& GetFlaggedChangeEvent() override { return flaggedChange_; }

private:
    struct CPendingValues;

    bool AddObject(CNewObject object) override;
    bool Register(CNewObject& object);
    bool AddEntry(const char* name, std::unique_ptr<Runtime::CDynamicObject> entry);
    bool AddInfos(const char* name, const CInfoEntry (&infos)[3]);
    bool AddLimitParams(const CNewObject& object);
    void ExposeLaterObjects(const char* name);
    void StopWatching(Runtime::IDynamicObject& object);
    void LeaveSurroundingModel();
    void ForgetPersistentObjects();
    void Enable();
    bool StartLinks(int round, CState& stored);
    void Disable();
    void SetRestoring(bool restoring);
    void PauseLinks();
    std::vector<const CModelLink*> GetItemLinks() const; // the links of all items
    std::vector<const CModelLink*> GetAllLinks() const;  // the links of all items, then those of this model
    using CNames = std::unordered_set<std::string>;
    CNames GetLinkTargets() const; // the names of all objects that are set by links, also by those of items
    bool ConnectsStoredValues(const CModelLink& link, const CNames& linkTargets) const;
    bool HasLinkedCounts() const;
    std::vector<DataModel::IDisconnectAndPause*> GetEarlyLinks() const;
    void RestoreAgain(const CState& stored);
    void WriteValues(const CState& state);
    void SetAnimatorsToTheirParams();
    void LeaveOutValuesSetByItems(CState& state);

    System::ITimerProvider* const timers_;
    System::IThreadInvoker* const invoker_;
    Core::CCharString id_;
    bool enabled_ = false;
    Core::CEventProvider enableChanged_;
    Core::CEventProvider stateChanged_;
    Core::CEventProvider flaggedChange_;
    Core::TCommand<Core::CEventProvider> stateChangedCommand_{&stateChanged_, &Core::CEventProvider::Notify};
    Core::TCommand<Core::CEventProvider> flaggedChangeCommand_{&flaggedChange_,
                                                               &Core::CEventProvider::Notify};

    DataModel::Objects::CCaptureParam notFoundParam_;
    DataModel::Objects::CCaptureCurve notFoundCurve_;
    DataModel::Objects::CCaptureSurface notFoundSurface_;
    DataModel::Objects::CCaptureString notFoundString_;
    DataModel::Objects::CAction notFoundAction_;

    // Enable needs these members until it has started the links.
    enum class EOrigin { File, CompleteState, Edits }; // Undo and Redo count as edits
    EOrigin origin_ = EOrigin::File;                   // where the persistent values come from
    const std::unique_ptr<CPendingValues> pendingValues_;
    CNames valuesLeftToItems_; // objects without a stored value that the links of items may still set

    CSkinModelExposure usedNames_;
    CDynamicObjectsDictionary objects_;
    CDynamicObjectsDictionary persistent_;
    CDynamicObjectsDictionary exposed_;

    std::vector<CModelLink> links_;
    using CItems = std::list<CSkinModel*>;
    CItems items_;
    bool newItemsWait_ = true; // new items don't start their own links: this model will do so
    bool hasWaitingItems_ = false;
    CSkinModel* surroundingModel_ = nullptr; // null if this isn't the model of a collection item
    CItems::iterator placeInItems_;          // in the list of the surrounding model
    std::vector<Core::IDisconnect*> disconnectables_;
    std::vector<DataModel::IProxyValueUpdate*> proxies_;
    std::vector<std::shared_ptr<Core::ICommand>> keptUntilDisconnected_;
    std::vector<std::unique_ptr<Core::IDestroy>> deletedOnDisconnect_;
    std::vector<std::unique_ptr<Core::IDestroy>> owned_;
};

} // namespace Ardel::AppEngine
