#include "platform/drawing/Object.h"

#include "platform/drawing/Gdi.h"
#include "platform/drawing/WindowSurface.h"

#include <mutex>
#include <unordered_map>

namespace drawing {

class ObjectTable {
public:
    // Never destroyed: static objects of the process may still delete theirs at its end.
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
        std::shared_ptr<Object> last; // its end may come back here: not under the lock
        std::lock_guard guard(lock_);
        const auto found = objects_.find(Key(handle));
        if (found == objects_.end() || found->second->doomed_ || found->second->kept_) return false;
        if (found->second->selections_ > 0) {
            found->second->doomed_ = true;
        } else {
            last = std::move(found->second);
            objects_.erase(found);
        }
        return true;
    }

    void Keep(const void* handle) {
        std::lock_guard guard(lock_);
        if (const auto found = objects_.find(Key(handle)); found != objects_.end())
            found->second->kept_ = true;
    }

    std::shared_ptr<Object> Select(const void* handle) {
        std::lock_guard guard(lock_);
        const auto found = objects_.find(Key(handle));
        if (found == objects_.end()) return nullptr;
        found->second->selections_++;
        return found->second;
    }

    void Deselect(const void* handle) {
        std::shared_ptr<Object> last;
        std::lock_guard guard(lock_);
        const auto found = objects_.find(Key(handle));
        if (found == objects_.end()) return;
        if (--found->second->selections_ == 0 && found->second->doomed_) {
            last = std::move(found->second);
            objects_.erase(found);
        }
    }

private:
    static uintptr_t Key(const void* handle) { return reinterpret_cast<uintptr_t>(handle); }

    std::mutex lock_;
    std::unordered_map<uintptr_t, std::shared_ptr<Object>> objects_;
    // Small numbers stand for system colours and resources elsewhere.
    uintptr_t next_ = 0x10000;
};

void* AddObject(std::shared_ptr<Object> object) { return ObjectTable::Get().Add(std::move(object)); }
std::shared_ptr<Object> FindObject(const void* handle) { return ObjectTable::Get().Find(handle); }
bool RemoveObject(const void* handle) { return ObjectTable::Get().Remove(handle); }
void KeepObject(const void* handle) { ObjectTable::Get().Keep(handle); }
std::shared_ptr<Object> BeginSelection(const void* handle) { return ObjectTable::Get().Select(handle); }
void EndSelection(const void* handle) { ObjectTable::Get().Deselect(handle); }

} // namespace drawing

int GetObjectA(HGDIOBJ handle, int size, void* description) {
    const auto object = drawing::FindObject(handle);
    return object ? object->Describe(size, description) : 0;
}

HGDIOBJ KeepForever(HGDIOBJ object) {
    drawing::KeepObject(object);
    return object;
}
