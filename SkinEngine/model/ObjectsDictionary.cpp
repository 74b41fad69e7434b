#include "SkinEngine/model/ObjectsDictionary.h"

#include <algorithm>
#include <string_view>

namespace Ardel::AppEngine {

std::optional<std::string> FindIdOfMissingObject(std::string_view message) {
    const size_t idLength = message.find(ObjectIsMissing);
    if (idLength == message.npos) return std::nullopt;
    return std::string(message.substr(0, idLength));
}

void CDynamicObjectsDictionary::ReportMissing(const CMissing& missing) const {
    if (runningChanges_ > 0)
        missing_.push_back(missing);
    else if (log_)
        LogMissing(missing, *log_);
}

void CDynamicObjectsDictionary::RunAndReportMissing(const std::function<void()>& change,
                                                    Core::IMessageLog& log) {
    RunAndPostponeReports(change);
    ReportPostponed(log);
}

void CDynamicObjectsDictionary::ReportPostponed(Core::IMessageLog& log) {
    if (runningChanges_ > 0) return; // reported when the surrounding change has ended
    for (const CMissing& missing : std::exchange(missing_, {}))
        LogMissing(missing, log);
}

void CDynamicObjectsDictionary::RunAndPostponeReports(const std::function<void()>& part) {
    struct CCount {
        explicit CCount(int& changes) : changes(changes) { ++changes; }
        ~CCount() { --changes; }
        int& changes;
    } const count(runningChanges_); // counts down even if `part` throws
    part();
}

void CDynamicObjectsDictionary::LogMissing(const CMissing& missing, Core::IMessageLog& log) const {
    Runtime::IDynamicObject* const object = FindObject(missing.id.GetString());
    if (object && object->QueryInterface(missing.interfaceId)) return; // it has been added in the meantime
    Core::CCharString text(missing.id);
    if (object) {
        text.Append(": Unknown ");
        text.Append(missing.kind);
        text.Append(" identifier (wrong object type).");
    } else {
        text.Append(ObjectIsMissing);
    }
    log.Log(Core::MessageError, text.GetString(), 0);
}

bool CDynamicObjectsDictionary::AddObject(const char* id, Runtime::IDynamicObject* object, bool owned) {
    Core::TOwnership<Runtime::IDynamicObject> holder(object, owned); // deletes it if owned, but not added
    const auto [position, isNew] = items_.try_emplace(id);
    if (!isNew) {
        if (!log_) return false;
        Core::CCharString text("'");
        text.Append(id);
        text.Append("' : this object identifier already exists, use another identifier.");
        log_->Log(Core::MessageError, text.GetString(), 0);
        return false;
    }
    position->second = {.object = std::move(holder), .number = ++additions_};
    const Core::CCharString name(id); // a copy, since a listener may remove the object and its identifier
    Entry entry{name.GetString(), object};
    added_.Notify(entry);
    NotifyNameListeners(name);
    return true;
}

Core::TOwnership<Runtime::IDynamicObject> CDynamicObjectsDictionary::DetachObject(const char* id) {
    if (!id) return {};
    auto found = items_.find(id);
    if (found == items_.end()) return {};

    const Core::CCharString name(id);
    Entry entry{name.GetString(), found->second.object.Get()};
    removed_.Notify(entry);

    // Listeners may have removed objects, so `found` may be invalid.
    found = items_.find(name);
    if (found == items_.end()) return {};
    auto object = std::move(found->second.object);
    items_.erase(found);
    NotifyNameListeners(name);
    return object;
}

void CDynamicObjectsDictionary::NotifyNameListeners(const Core::CCharString& id) {
    const auto found = nameListeners_.find(id);
    if (found == nameListeners_.end()) return;
    const auto listeners = found->second; // a copy, since listeners may add further listeners
    for (const auto& weak : listeners)
        if (const auto listener = weak.lock()) listener->Execute();
}

void CDynamicObjectsDictionary::RemoveAll() {
    decltype(items_) removed;
    removed.swap(items_);
    nameListeners_.clear();
    expected_.clear();
}

Runtime::IDynamicObject* CDynamicObjectsDictionary::FindObject(const char* id) const {
    if (!id) return nullptr;
    const auto found = items_.find(id);
    return found == items_.end() ? nullptr : found->second.object.Get();
}

bool CDynamicObjectsDictionary::IsExpectedLater(const char* id) const {
    if (!id || FindObject(id)) return false;
    const std::string_view name = id;
    return std::any_of(expected_.begin(), expected_.end(), [name](const Core::CCharString& expected) {
        const std::string_view start = expected.GetString();
        return name.starts_with(start) && (name.size() == start.size() || name[start.size()] == '.');
    });
}

void CDynamicObjectsDictionary::ForEach(const CVisitor& visitor) const {
    std::vector<const decltype(items_)::value_type*> newestFirst;
    for (const auto& item : items_)
        newestFirst.push_back(&item);
    std::sort(newestFirst.begin(), newestFirst.end(),
              [](const auto* a, const auto* b) { return a->second.number > b->second.number; });
    for (const auto* const item : newestFirst)
        visitor(item->first.GetString(), *item->second.object);
}

void CDynamicObjectsDictionary::AddNameListener(const char* id, std::weak_ptr<Core::ICommand> listener) {
    auto& listeners = nameListeners_[id];
    // Without this, the list could grow forever: collection items add listeners whenever they are created.
    if (listeners.size() == listeners.capacity())
        std::erase_if(listeners, [](const auto& weak) { return weak.expired(); });
    listeners.push_back(std::move(listener));
}

} // namespace Ardel::AppEngine
