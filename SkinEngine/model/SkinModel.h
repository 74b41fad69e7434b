// The container of all named objects that a skin, or a model file, can reach.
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
#include <map>

namespace Ardel::AppEngine {

// How far stored data may raise the count of a collection.
struct CStoredCount {
    static constexpr const char* InterfaceId = "{5F0C0D5B-8E0B-4D0E-9D1C-3B7C52A6E914}";
    static constexpr int DefaultMax = 4096; // where the file sets no limit

    int max = DefaultMax;
};

// A model starts disabled: links rest then. Serialising it stores the values of its persistent
// objects. It belongs to one thread.
//
// The Add operations take the use flags of the name (ISkinModelExposure) and answer whether
// everything that they ask for could be made. An owned object belongs to the model whatever the
// answer. The pointer's type decides how the object can be used: one that is to be read only is
// passed as its read-only interface. Wrappers are disconnected, and proxies updated, with the
// model.
class ISkinModel : public virtual Serialization::ISerializable,
                   public virtual Core::IEnable,
                   public virtual DataModel::IDestroyList {
public:
    virtual const char* GetId() const = 0;
    virtual void SetId(const char* id) = 0;
    virtual System::ITimerProvider* GetTimerProvider() const = 0;
    virtual System::IThreadInvoker* GetThreadInvoker() const = 0;

    // Stand for what is not there, or not yet.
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
    // For code that works on any of the five kinds.
    template <class Kind, class T>
    bool Add(const char* name, T* object, int flags, bool owned);

    // Actions and collections without flags are always registered.
    virtual bool AddAction(const char* name, DataModel::Objects::IConstAction* action, bool owned) = 0;
    virtual bool AddAction(const char* name, DataModel::Objects::IConstActionWrapper* action, int flags,
                           bool owned) = 0;
    virtual bool AddCollection(const char* name, DataModel::IConstCollection* collection, bool owned) = 0;
    virtual bool AddCollection(const char* name, DataModel::ICollection* collection,
                               const CStoredCount& stored, bool owned) = 0;

    virtual void AddLink(CModelLink link, bool owned) = 0; // rests and works with the model
    virtual void AddDisconnectable(Core::IDisconnect* object, bool owned) = 0;
    // Kept until the model is disconnected; see TConnectCommand.
    virtual void AddConnection(std::shared_ptr<Core::ICommand> connection) = 0;
    // For what refers to objects outside, which may go sooner than the model: it is deleted when the
    // model is disconnected, the newest first. Owned proxies are such objects.
    virtual void AddTie(std::unique_ptr<Core::IDestroy> object) = 0;

    virtual bool MakePersistent(const char* name, bool flagged) = 0;
    virtual bool ExposeObject(const char* name) = 0;
    // Forgets the name. The object itself stays as long as its owner keeps it.
    virtual void RemoveObject(const char* name) = 0;

    virtual ISkinModelExposure& GetUsedNames() = 0;
    virtual ISkinDynamicObjectsDictionary& GetObjects() = 0;
    virtual ISkinDynamicObjectsDictionary& GetPersistentObjects() = 0;
    virtual ISkinDynamicObjectsDictionary& GetExposedObjects() = 0;

    virtual Core::IEventProvider& GetStateChangedEvent() = 0;  // any persistent object has changed
    virtual Core::IEventProvider& GetFlaggedChangeEvent() = 0; // one that was made persistent with the flag

protected:
    struct CAxis {
        const char* suffix = nullptr;
        const DataModel::Objects::IConstParamInfo* info = nullptr;
    };
    // A capture object of any kind, as far as the model needs to know it.
    struct CNewObject {
        const char* name;
        int flags;
        std::unique_ptr<Runtime::CDynamicObject> entry{};
        CAxis axes[3]{};
        DataModel::IConstCaptureParam* param = nullptr;              // when it is a parameter
        DataModel::Objects::CCaptureParam* describedParam = nullptr; // when its description can be changed
        Core::IDisconnect* wrapper = nullptr;
        DataModel::IProxyValueUpdate* proxy = nullptr;
        std::unique_ptr<Core::IDestroy> owned{};
    };
    virtual bool AddObject(CNewObject object) = 0;

private:
    static void ListAxes(const DataModel::Objects::IConstParamInfo& info, CAxis (&axes)[3]) {
        axes[0] = {".info", &info};
    }
    static void ListAxes(const DataModel::Objects::IConstCurveInfo& info, CAxis (&axes)[3]) {
        axes[0] = {".x_info", &info.GetXParamInfo()};
        axes[1] = {".y_info", &info.GetYParamInfo()};
    }
    static void ListAxes(const DataModel::Objects::IConstSurfaceInfo& info, CAxis (&axes)[3]) {
        axes[0] = {".x_info", &info.GetXParamInfo()};
        axes[1] = {".y_info", &info.GetYParamInfo()};
        axes[2] = {".z_info", &info.GetZParamInfo()};
    }
    static void ListAxes(const DataModel::IConstObjectInfo&, CAxis (&)[3]) {}
};

template <class Kind, class T>
bool ISkinModel::Add(const char* name, T* object, int flags, bool owned) {
    CNewObject added{.name = name, .flags = flags};
    if (flags & UseObject) {
        added.entry = DataModel::CreateCaptureDynamicObject<Kind>(object);
        if constexpr (std::derived_from<T, DataModel::TObjectOf<Kind>>)
            added.entry->template Add<DataModel::TObjectOf<Kind>>(object, false);
    }
    if constexpr (std::derived_from<T, DataModel::IProxyValueUpdate>) {
        added.proxy = object;
        if constexpr (std::derived_from<T, System::IRefreshTime>)
            if (added.entry) added.entry->template Add<System::IRefreshTime>(object, false);
    } else if constexpr (std::derived_from<T, Core::IDisconnect>) {
        added.wrapper = object;
    }
    if constexpr (std::derived_from<T, DataModel::IConstCaptureParam>) added.param = object;
    if constexpr (std::derived_from<T, DataModel::Objects::CCaptureParam>) added.describedParam = object;
    ListAxes(static_cast<const DataModel::TConstObjectOf<Kind>*>(object)->GetInfo(), added.axes);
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
    // Cuts every tie between the objects, and to objects outside. Comes before any of them goes.
    void DisconnectAll();
    void Clear();

    void SaveState(CState& state) const;
    // What an incremental state does not mention keeps its value; otherwise it takes its default. Values that
    // have no object yet, or don't fit the range of their parameter, are kept for the links, which may bring
    // the one and widen the other.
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
    bool AddCollection(const char* name, DataModel::ICollection* collection, const CStoredCount& stored,
                       bool owned) override;
    void AddLink(CModelLink link, bool owned) override;
    void AddDisconnectable(Core::IDisconnect* object, bool owned) override;
    void AddConnection(std::shared_ptr<Core::ICommand> connection) override;
    void AddTie(std::unique_ptr<Core::IDestroy> object) override { ties_.push_back(std::move(object)); }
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
    bool AddObject(CNewObject object) override;
    bool AddEntry(const char* name, std::unique_ptr<Runtime::CDynamicObject> entry);
    bool AddAxes(const char* name, const CAxis (&axes)[3]);
    bool AddLimits(const CNewObject& object);
    void StopWatching(Runtime::IDynamicObject& object);
    void Begin();
    bool StartLinks(int round, CState& stored);
    void End();
    void SetRestoring(bool restoring);
    void PauseLinks();
    void WriteState(const CState& state, bool incremental);
    bool CanWriteMore() const;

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

    // Of the parameters whose stored value didn't fit, until the links have run.
    struct CCutValue {
        double stored;
        double reached;
    };
    std::map<Core::CCharString, CCutValue> cutValues_;
    const std::unique_ptr<CState> waiting_; // stored values without an object, until then, too

    CSkinModelExposure usedNames_;
    CDynamicObjectsDictionary objects_;
    CDynamicObjectsDictionary persistent_;
    CDynamicObjectsDictionary exposed_;

    std::vector<CModelLink> links_;
    std::vector<Core::IDisconnect*> disconnectables_;
    std::vector<DataModel::IProxyValueUpdate*> proxies_;
    std::vector<std::shared_ptr<Core::ICommand>> connections_;
    std::vector<std::unique_ptr<Core::IDestroy>> ties_;
    std::vector<std::unique_ptr<Core::IDestroy>> owned_;
};

} // namespace Ardel::AppEngine
