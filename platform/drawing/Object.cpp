#include "platform/drawing/Object.h"

#include "platform/drawing/Gdi.h"
#include "platform/drawing/WindowSurface.h"

#include <mutex>
#include <unordered_map>

namespace drawing {

class ObjectTable {
public:
    // Never destroyed, since destructors of static objects may still delete drawing objects at exit.
    static ObjectTable& Get() {
        static ObjectTable& table = *new ObjectTable;
        return table;
    }

    void* Add(std::shared_ptr<Object> object) {
        std::lock_guard guard(lock_);
        next_ += 4;
        objects_.emplace(next_, std::move(object));
        return reinterpret_cast<void*>(next_);
    }

    std::shared_ptr<Object> Find(const void* handle) {
        std::lock_guard guard(lock_);
        const auto found = objects_.find(Key(handle));
        return found == objects_.end() ? nullptr : found->second;
    }

    bool Remove(const void* handle) {
        // Destroyed after the lock is released: the destructor of a device context calls Deselect.
        std::shared_ptr<Object> removed;
        std::lock_guard guard(lock_);
        const auto found = objects_.find(Key(handle));
        if (found == objects_.end() || found->second->isDeletePending_ || found->second->isPermanent_)
            return false;
        if (found->second->selections_ > 0) {
            found->second->isDeletePending_ = true;
        } else {
            removed = std::move(found->second);
            objects_.erase(found);
        }
        return true;
    }

    void MakePermanent(const void* handle) {
        std::lock_guard guard(lock_);
        if (const auto found = objects_.find(Key(handle)); found != objects_.end())
            found->second->isPermanent_ = true;
    }

    std::shared_ptr<Object> Select(const void* handle) {
        std::lock_guard guard(lock_);
        const auto found = objects_.find(Key(handle));
        if (found == objects_.end()) return nullptr;
        found->second->selections_++;
        return found->second;
    }

    void Deselect(const void* handle) {
        std::shared_ptr<Object> removed; // destroyed after the lock is released, as in Remove
        std::lock_guard guard(lock_);
        const auto found = objects_.find(Key(handle));
        if (found == objects_.end()) return;
        const int remainingSelections = --found->second->selections_;
        if (remainingSelections == 0 && found->second->isDeletePending_) {
            removed = std::move(found->second);
            objects_.erase(found);
        }
    }

private:
    static uintptr_t Key(const void* handle) { return reinterpret_cast<uintptr_t>(handle); }

    std::mutex lock_;
    std::unordered_map<uintptr_t, std::shared_ptr<Object>> objects_;
    // Smaller numbers aren't used as handles: in place of a brush, for example, they mean a system colour.
    uintptr_t next_ = 0x10000;
};

void* AddObject(std::shared_ptr<Object> object) { return ObjectTable::Get().Add(std::move(object)); }
std::shared_ptr<Object> FindObject(const void* handle) { return ObjectTable::Get().Find(handle); }
bool RemoveObject(const void* handle) { return ObjectTable::Get().Remove(handle); }
void MakePermanent(const void* handle) { ObjectTable::Get().MakePermanent(handle); }
std::shared_ptr<Object> BeginSelection(const void* handle) { return ObjectTable::Get().Select(handle); }
void EndSelection(const void* handle) { ObjectTable::Get().Deselect(handle); }

} // namespace drawing

int GetObjectA(HGDIOBJ handle, int size, void* description) {
    const auto object = drawing::FindObject(handle);
    return object ? object->CopyDescription(size, description) : 0;
}

HGDIOBJ KeepForever(HGDIOBJ object) {
    drawing::MakePermanent(object);
    return object;
}
