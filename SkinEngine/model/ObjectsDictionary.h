// Finds the objects of a model by name, and logs an error if an object doesn't exist or has the wrong type.
#pragma once

#include "SkinEngine/collection/Collection.h"
#include "datamodel/Action.h"
#include "datamodel/CaptureObject.h"
#include "foundation/containers/StringMap.h"
#include "foundation/core/MessageLog.h"
#include "foundation/runtime/DynamicObject.h"
#include "foundation/system/ThreadInvoker.h"

#include <functional>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

namespace Ardel::Runtime {

template <>
inline constexpr const char* InterfaceId<System::IRefreshTime> = "{27D125AE-F5BF-49a3-BFC1-50C5E94910B9}";

} // namespace Ardel::Runtime

namespace Ardel::AppEngine {

// The end of messages about missing objects. They start with the object's identifier.
inline constexpr char ObjectIsMissing[] = ": Unknown identifier (object does not exist).";
std::optional<std::string> FindIdOfMissingObject(std::string_view message); // null for other messages

// The word for an object with the interface `I` in messages. GetObject<I> compiles only if there is one.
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

    // Returns false if the identifier is already used. An owned object is then deleted.
    virtual bool AddObject(const char* id, Runtime::IDynamicObject* object, bool owned) = 0;
    // Removes the object and returns it. The result owns it if the dictionary did.
    virtual Core::TOwnership<Runtime::IDynamicObject> DetachObject(const char* id) = 0;
    virtual void DeleteObject(const char* id) = 0;
    virtual void RemoveAll() = 0; // doesn't notify listeners
    virtual Runtime::IDynamicObject* FindObject(const char* id) const = 0;
    // Visits the newest entry first. The order matters when a visitor adds the objects to another dictionary:
    // links that wait for them are connected in this order, and if several links set the same parameter, the
    // last one decides its value. The visitor must not add or remove entries of this dictionary.
    virtual void ForEach(const CVisitor& visitor) const = 0;

    // Executes the listener, if it still exists, after an object with this name was added or removed. A
    // removed object is deleted only after that.
    virtual void AddNameListener(const char* id, std::weak_ptr<Core::ICommand> listener) = 0;

    // The object may be added later, for example together with an item of another model's collection. Until
    // then, GetObject returns null for it without logging an error.
    virtual void ExpectObject(const char* id) = 0;
    // Returns true if the object doesn't exist, but ExpectObject was called for it. If it was called for
    // "gain", this also applies to "gain.max" and the other objects that belong to "gain".
    virtual bool IsExpectedLater(const char* id) const = 0;
    virtual const std::set<Core::CCharString>& GetExpectedNames() const = 0; // includes those that exist

    virtual Core::IMessageLog* SetMessageLog(Core::IMessageLog* log) = 0; // returns the previous log
    virtual Core::IMessageLog* GetMessageLog() const = 0;
    virtual Core::TIArgEventProvider<Entry&>& GetObjectAddedEvent() = 0;
    virtual Core::TIArgEventProvider<Entry&>& GetObjectRemovedEvent() = 0; // notified before the removal

    // Returns the object's interface I, or null. An object that was added as read-only has no writable
    // interface here, even if its class has one.
    template <class I>
    I* Find(const char* id) const {
        Runtime::IDynamicObject* const object = FindObject(id);
        return object ? Runtime::Query<I>(*object) : nullptr;
    }
    // Like Find, but logs an error if there is no such object, unless `report` is false.
    template <class I>
    I* GetObject(const char* id, bool report = true) const {
        static_assert(KindName<I> != nullptr);
        I* const found = Find<I>(id);
        if (!found && report && !IsExpectedLater(id))
            ReportMissing({id, Runtime::InterfaceId<I>, KindName<I>});
        return found;
    }

    // For changes that may create collection items. An item may refer to objects of an item that is created
    // after it. Therefore GetObject doesn't report missing objects during the change. After the change, those
    // that are still missing are reported to `log`.
    virtual void RunAndReportMissing(const std::function<void()>& change, Core::IMessageLog& log) = 0;
    // Runs a part of a change. Missing objects aren't reported yet, since later parts may add them. If
    // MustReportPostponed then returns true, the caller must make sure that ReportPostponed is called later.
    virtual void RunAndPostponeReports(const std::function<void()>& part) = 0;
    // False if nothing is missing, or if a surrounding call of one of the two functions above takes care of
    // the report.
    virtual bool MustReportPostponed() const = 0;
    virtual void ReportPostponed(Core::IMessageLog& log) = 0; // reports the objects that are still missing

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
    void AddNameListener(const char* id, std::weak_ptr<Core::ICommand> command) override;
    void ExpectObject(const char* id) override { expected_.emplace(id); }
    bool IsExpectedLater(const char* id) const override;
    const std::set<Core::CCharString>& GetExpectedNames() const override { return expected_; }
    Core::IMessageLog* SetMessageLog(Core::IMessageLog* log) override { return std::exchange(log_, log); }
    Core::IMessageLog* GetMessageLog() const override { return log_; }
    Core::TIArgEventProvider<Entry&>& GetObjectAddedEvent() override { return added_; }
    Core::TIArgEventProvider<Entry&>& GetObjectRemovedEvent() override { return removed_; }
    void RunAndReportMissing(const std::function<void()>& change, Core::IMessageLog& log) override;
    void RunAndPostponeReports(const std::function<void()>& part) override;
    bool MustReportPostponed() const override { return runningChanges_ == 0 && !missing_.empty(); }
    void ReportPostponed(Core::IMessageLog& log) override;

private:
    struct CItem {
        Core::TOwnership<Runtime::IDynamicObject> object;
        uint64_t number = 0; // greater than those of all older items
    };

    void NotifyNameListeners(const Core::CCharString& id);
    void ReportMissing(const CMissing& missing) const override;
    void LogMissing(const CMissing& missing, Core::IMessageLog& log) const;

    Containers::TStringMap<CItem> items_;
    uint64_t additions_ = 0;
    Containers::TStringMap<std::vector<std::weak_ptr<Core::ICommand>>> nameListeners_;
    std::set<Core::CCharString> expected_;
    Core::IMessageLog* log_;
    int runningChanges_ = 0; // nested calls of RunAndReportMissing and RunAndPostponeReports
    mutable std::vector<CMissing> missing_;
    Core::TArgEventProvider<Entry&> added_;
    Core::TArgEventProvider<Entry&> removed_;
};

} // namespace Ardel::AppEngine
