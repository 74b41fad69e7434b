#include "platform/drawing/Object.h"

#include "platform/drawing/Gdi.h"
#include "platform/drawing/WindowSurface.h"

#include <mutex>
#include <unordered_map>
#include <utility>
#include <vector>

namespace drawing {

class ObjectTable {
public:
    // Never destroyed, since destructors of static objects may still delete drawing objects at exit.
    static ObjectTable& Get() {
        static ObjectTable& table = *new ObjectTable;
        return table;
    }

    void* Add(const std::shared_ptr<Object>& object) {
        std::lock_guard guard(lock_);
        lastHandle_ += 4;
        object->handle_ = reinterpret_cast<void*>(lastHandle_);
        objects_.emplace(object->handle_, object);
        object->self_ = object;
        return object->handle_;
    }

    std::shared_ptr<Object> Find(const void* handle) {
        std::lock_guard guard(lock_);
        const auto found = objects_.find(handle);
        return found == objects_.end() ? nullptr : found->second.lock();
    }

    bool Remove(const void* handle) {
        // Released after the lock, which the object's destructor takes, too.
        const std::shared_ptr<Object> object = Find(handle);
        std::lock_guard guard(lock_);
        return object && std::exchange(object->self_, nullptr);
    }

    // From now on, Remove has nothing to release.
    void MakePermanent(const void* handle) {
        const std::shared_ptr<Object> object = Find(handle);
        std::lock_guard guard(lock_);
        if (object) permanentObjects_.push_back(std::move(object->self_));
    }

    void OnDestroyed(const void* handle) {
        std::lock_guard guard(lock_);
        objects_.erase(handle);
    }

private:
    std::mutex lock_;
    std::unordered_map<const void*, std::weak_ptr<Object>> objects_;
    std::vector<std::shared_ptr<Object>> permanentObjects_;
    // Smaller numbers aren't used as handles: in place of a brush, for example, they mean a system colour.
    uintptr_t lastHandle_ = 0x10000;
};

Object::~Object() {
    if (handle_) ObjectTable::Get().OnDestroyed(handle_);
}

void* AddObject(const std::shared_ptr<Object>& object) { return ObjectTable::Get().Add(object); }
std::shared_ptr<Object> FindObject(const void* handle) { return ObjectTable::Get().Find(handle); }
bool RemoveObject(const void* handle) { return ObjectTable::Get().Remove(handle); }
void MakePermanent(const void* handle) { ObjectTable::Get().MakePermanent(handle); }

} // namespace drawing

int GetObjectA(HGDIOBJ handle, int size, void* description) {
    const auto object = drawing::FindObject(handle);
    return object ? object->CopyDescription(size, description) : 0;
}

HGDIOBJ KeepForever(HGDIOBJ object) {
    drawing::MakePermanent(object);
    return object;
}
