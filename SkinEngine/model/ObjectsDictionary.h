// The objects of a model by name.
#pragma once

#include "SkinEngine/collection/Collection.h"
#include "datamodel/Action.h"
#include "datamodel/CaptureObject.h"
#include "foundation/core/MessageLog.h"
#include "foundation/runtime/DynamicObject.h"
#include "foundation/system/ThreadInvoker.h"

#include <boost/unordered_map.hpp>

#include <functional>
#include <memory>
#include <vector>

namespace Ardel::Runtime {

template <>
inline constexpr const char* InterfaceId<System::IRefreshTime> = "{27D125AE-F5BF-49a3-BFC1-50C5E94910B9}";

} // namespace Ardel::Runtime

namespace Ardel::AppEngine {

// Behind the name of an object that nobody has declared.
inline constexpr char ObjectIsMissing[] = ": Unknown identifier (object does not exist).";

// What messages call the objects that can be looked up.
template <class I>
inline constexpr const char* KindName = nullptr;
template <>
inline constexpr const char* KindName<DataModel::Objects::IConstParamInfo> = "parameter info";
template <>
inline constexpr const char* KindName<DataModel::ICaptureParam> = DataModel::CParamKind::Name;
template <>
inline constexpr const char* KindName<DataModel::ICaptureCurve> = DataModel::CCurveKind::Name;
template <>
inline constexpr const char* KindName<DataModel::ICaptureSurface> = DataModel::CSurfaceKind::Name;
template <>
inline constexpr const char* KindName<DataModel::ICaptureString> = DataModel::CStringKind::Name;
template <>
inline constexpr const char* KindName<DataModel::ICollection> = "collection";
template <>
inline constexpr const char* KindName<DataModel::ICaptureCustomProperty> =
    DataModel::CCustomPropertyKind::Name;
template <>
inline constexpr const char* KindName<DataModel::IConstCaptureParam> = DataModel::CParamKind::ConstName;
template <>
inline constexpr const char* KindName<DataModel::IConstCaptureCurve> = DataModel::CCurveKind::ConstName;
template <>
inline constexpr const char* KindName<DataModel::IConstCaptureSurface> = DataModel::CSurfaceKind::ConstName;
template <>
inline constexpr const char* KindName<DataModel::IConstCaptureString> = DataModel::CStringKind::ConstName;
template <>
inline constexpr const char* KindName<DataModel::IConstCaptureCustomProperty> =
    DataModel::CCustomPropertyKind::ConstName;
template <>
inline constexpr const char* KindName<DataModel::IConstCollection> = "read only collection";
template <>
inline constexpr const char* KindName<DataModel::Objects::IConstAction> = "action";

class ISkinDynamicObjectsDictionary {
public:
    struct Entry {
        const char* id;
        Runtime::IDynamicObject* object;
    };
    using CVisitor = std::function<void(const char* id, Runtime::IDynamicObject& object)>;

    // False for a name that is taken; an owned object is gone then.
    virtual bool AddObject(const char* id, Runtime::IDynamicObject* object, bool owned) = 0;
    // Hands the object back, with the ownership that the dictionary had.
    virtual Core::TOwnership<Runtime::IDynamicObject> DetachObject(const char* id) = 0;
    virtual void DeleteObject(const char* id) = 0;
    virtual void RemoveAll() = 0; // notifies nobody
    virtual Runtime::IDynamicObject* FindObject(const char* id) const = 0;
    // Shows every entry, in no order. The visitor leaves this dictionary as it is.
    virtual void ForEach(const CVisitor& visitor) const = 0;

    // Runs the command, as long as there is one, after an object of that name has come or left; one
    // that has left is still alive then. Items of collections come and go like that.
    virtual void AddFollower(const char* id, std::weak_ptr<Core::ICommand> command) = 0;

    virtual Core::IMessageLog* SetMessageLog(Core::IMessageLog* log) = 0; // answers the former one
    virtual Core::IMessageLog* GetMessageLog() const = 0;
    virtual Core::TIArgEventProvider<Entry&>& GetObjectAddedEvent() = 0;
    virtual Core::TIArgEventProvider<Entry&>& GetObjectRemovedEvent() = 0; // the object is still there

    // The object's interface I; null, and a message, when there is none. What counts is how
    // the object was registered: a writable one that was added for reading can't be written.
    template <class I>
    I* GetObject(const char* id, bool report = true) const {
        static_assert(KindName<I> != nullptr);
        Runtime::IDynamicObject* const object = FindObject(id);
        I* const found = object ? Runtime::Query<I>(*object) : nullptr;
        if (!found && report) ReportMissing({id, Runtime::InterfaceId<I>, KindName<I>});
        return found;
    }

    // For changes that bring items of collections: those come one after the other and may name each other.
    // The log is told afterwards of what GetObject has missed meanwhile, if it is missing still.
    virtual void ReportAfter(const std::function<void()>& change, Core::IMessageLog& log) = 0;
    // For a part of a change whose end only others know. True: something is missing that the next ReportAfter
    // tells of.
    virtual bool ReportLater(const std::function<void()>& part) = 0;

    virtual ~ISkinDynamicObjectsDictionary() = default;

protected:
    struct CMissing {
        Core::CCharString id;
        const char* interfaceId;
        const char* kind;
    };

private:
    virtual void ReportMissing(const CMissing& missing) const = 0;
};

class CDynamicObjectsDictionary final : public ISkinDynamicObjectsDictionary {
public:
    explicit CDynamicObjectsDictionary(Core::IMessageLog* log = nullptr) : log_(log) {}

    bool AddObject(const char* id, Runtime::IDynamicObject* object, bool owned) override;
    Core::TOwnership<Runtime::IDynamicObject> DetachObject(const char* id) override;
    void DeleteObject(const char* id) override { DetachObject(id); }
    void RemoveAll() override;
    Runtime::IDynamicObject* FindObject(const char* id) const override;
    void ForEach(const CVisitor& visitor) const override;
    void AddFollower(const char* id, std::weak_ptr<Core::ICommand> command) override;
    Core::IMessageLog* SetMessageLog(Core::IMessageLog* log) override { return std::exchange(log_, log); }
    Core::IMessageLog* GetMessageLog() const override { return log_; }
    Core::TIArgEventProvider<Entry&>& GetObjectAddedEvent() override { return added_; }
    Core::TIArgEventProvider<Entry&>& GetObjectRemovedEvent() override { return removed_; }
    void ReportAfter(const std::function<void()>& change, Core::IMessageLog& log) override;
    bool ReportLater(const std::function<void()>& part) override;

private:
    template <class T>
    using CByName = boost::unordered_map<Core::CCharString, T, Core::CCharHash, Core::CCharEquals>;

    void TellFollowers(const Core::CCharString& id);
    void ReportMissing(const CMissing& missing) const override;
    void Tell(const CMissing& missing, Core::IMessageLog& log) const;

    CByName<Core::TOwnership<Runtime::IDynamicObject>> items_;
    CByName<std::vector<std::weak_ptr<Core::ICommand>>> followers_;
    Core::IMessageLog* log_;
    int changes_ = 0; // within each other, the outermost one reports
    mutable std::vector<CMissing> missed_;
    Core::TArgEventProvider<Entry&> added_;
    Core::TArgEventProvider<Entry&> removed_;
};

} // namespace Ardel::AppEngine
