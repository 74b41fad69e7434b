#include "SkinEngine/model/ObjectsDictionary.h"

#include <algorithm>

namespace Ardel::AppEngine {

void CDynamicObjectsDictionary::ReportMissing(const CMissing& missing) const {
    if (changes_ > 0)
        missed_.push_back(missing);
    else if (log_)
        Tell(missing, *log_);
}

void CDynamicObjectsDictionary::ReportAfter(const std::function<void()>& change, Core::IMessageLog& log) {
    if (!ReportLater(change)) return;
    for (const CMissing& missing : std::exchange(missed_, {}))
        Tell(missing, log);
}

bool CDynamicObjectsDictionary::ReportLater(const std::function<void()>& part) {
    {
        struct CCount {
            explicit CCount(int& changes) : changes(changes) { ++changes; }
            ~CCount() { --changes; }
            int& changes;
        } const count(changes_); // also ends if the change throws
        part();
    }
    return changes_ == 0 && !missed_.empty();
}

void CDynamicObjectsDictionary::Tell(const CMissing& missing, Core::IMessageLog& log) const {
    Runtime::IDynamicObject* const object = FindObject(missing.id.GetString());
    if (object && object->QueryInterface(missing.interfaceId)) return; // it has come meanwhile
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
    Core::TOwnership<Runtime::IDynamicObject> holder(object, owned);
    const auto [position, isNew] = items_.try_emplace(id);
    if (!isNew) {
        if (!log_) return false;
        Core::CCharString text("'");
        text.Append(id);
        text.Append("' : this object identifier already exists, use another identifier.");
        log_->Log(Core::MessageError, text.GetString(), 0);
        return false;
    }
    position->second = std::move(holder);
    const Core::CCharString name(id); // those who are told may remove it
    Entry entry{name.GetString(), object};
    added_.Notify(entry);
    TellFollowers(name);
    return true;
}

Core::TOwnership<Runtime::IDynamicObject> CDynamicObjectsDictionary::DetachObject(const char* id) {
    auto found = items_.find(id, items_.hash_function(), items_.key_eq());
    if (!id || found == items_.end()) return {};

    // Those who are told may remove further objects, so this one is looked up again.
    const Core::CCharString name(id);
    Entry entry{name.GetString(), found->second.Get()};
    removed_.Notify(entry);

    found = items_.find(name);
    if (found == items_.end()) return {};
    auto object = std::move(found->second);
    items_.erase(found);
    TellFollowers(name);
    return object;
}

void CDynamicObjectsDictionary::TellFollowers(const Core::CCharString& id) {
    const auto found = followers_.find(id);
    if (found == followers_.end()) return;
    const auto followers = found->second; // further ones may be added meanwhile
    for (const auto& weak : followers)
        if (const auto command = weak.lock()) command->Execute();
}

void CDynamicObjectsDictionary::RemoveAll() {
    decltype(items_) removed;
    removed.swap(items_);
    followers_.clear();
}

Runtime::IDynamicObject* CDynamicObjectsDictionary::FindObject(const char* id) const {
    if (!id) return nullptr;
    const auto found = items_.find(id, items_.hash_function(), items_.key_eq());
    return found == items_.end() ? nullptr : found->second.Get();
}

void CDynamicObjectsDictionary::ForEach(const CVisitor& visitor) const {
    for (const auto& [id, object] : items_)
        visitor(id.GetString(), *object);
}

void CDynamicObjectsDictionary::AddFollower(const char* id, std::weak_ptr<Core::ICommand> command) {
    auto& followers = followers_[id];
    // The object may stay while its followers come and go.
    if (followers.size() == followers.capacity())
        std::erase_if(followers, [](const auto& weak) { return weak.expired(); });
    followers.push_back(std::move(command));
}

} // namespace Ardel::AppEngine
