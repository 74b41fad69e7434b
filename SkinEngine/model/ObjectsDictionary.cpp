#include "SkinEngine/model/ObjectsDictionary.h"

#include <algorithm>

namespace Ardel::AppEngine {

void ISkinDynamicObjectsDictionary::ReportMissing(const char* id, const char* kind) const {
    Core::IMessageLog* const log = GetMessageLog();
    if (!log) return;
    Core::CCharString text(id);
    if (kind) {
        text.Append(": Unknown ");
        text.Append(kind);
        text.Append(" identifier (wrong object type).");
    } else {
        text.Append(": Unknown identifier (object does not exist).");
    }
    log->Log(Core::MessageError, text.GetString(), 0);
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
    position->second.object = std::move(holder);
    Entry entry{position->first.GetString(), object};
    added_.Notify(entry);
    return true;
}

Core::TOwnership<Runtime::IDynamicObject> CDynamicObjectsDictionary::DetachObject(const char* id) {
    auto found = items_.find(id, items_.hash_function(), items_.key_eq());
    if (!id || found == items_.end()) return {};

    // Those who are told may remove further objects, so this one is looked up again.
    const Core::CCharString name(id);
    const auto leaveCommands = std::move(found->second.leaveCommands);
    Entry entry{name.GetString(), found->second.object.Get()};
    removed_.Notify(entry);
    for (const auto& weak : leaveCommands)
        if (const auto command = weak.lock()) command->Execute();

    found = items_.find(name);
    if (found == items_.end()) return {};
    auto object = std::move(found->second.object);
    items_.erase(found);
    return object;
}

void CDynamicObjectsDictionary::RemoveAll() {
    decltype(items_) removed;
    removed.swap(items_);
}

Runtime::IDynamicObject* CDynamicObjectsDictionary::FindObject(const char* id) const {
    if (!id) return nullptr;
    const auto found = items_.find(id, items_.hash_function(), items_.key_eq());
    return found == items_.end() ? nullptr : found->second.object.Get();
}

void CDynamicObjectsDictionary::ForEach(const CVisitor& visitor) const {
    for (const auto& [id, item] : items_)
        visitor(id.GetString(), *item.object);
}

void CDynamicObjectsDictionary::AddLeaveCommand(const char* id, std::weak_ptr<Core::ICommand> command) {
    const auto found = items_.find(id, items_.hash_function(), items_.key_eq());
    if (found == items_.end()) return;
    auto& commands = found->second.leaveCommands;
    // Items of collections come and go while the object that they refer to stays.
    if (commands.size() == commands.capacity())
        std::erase_if(commands, [](const auto& weak) { return weak.expired(); });
    commands.push_back(std::move(command));
}

} // namespace Ardel::AppEngine
