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
        std::lock_guard guard(lock);
        next += 4;
        objects.emplace(next, std::move(object));
        return reinterpret_cast<void*>(next);
    }

    std::shared_ptr<Object> Find(const void* handle) {
        std::lock_guard guard(lock);
        const auto found = objects.find(Key(handle));
        return found == objects.end() ? nullptr : found->second;
    }

    bool Remove(const void* handle) {
        std::shared_ptr<Object> last; // its end may come back here: not under the lock
        std::lock_guard guard(lock);
        const auto found = objects.find(Key(handle));
        if (found == objects.end() || found->second->doomed || found->second->kept) return false;
        if (found->second->selections > 0) {
            found->second->doomed = true;
        } else {
            last = std::move(found->second);
            objects.erase(found);
        }
        return true;
    }

    void Keep(const void* handle) {
        std::lock_guard guard(lock);
        if (const auto found = objects.find(Key(handle)); found != objects.end()) found->second->kept = true;
    }

    std::shared_ptr<Object> Select(const void* handle) {
        std::lock_guard guard(lock);
        const auto found = objects.find(Key(handle));
        if (found == objects.end()) return nullptr;
        found->second->selections++;
        return found->second;
    }

    void Deselect(const void* handle) {
        std::shared_ptr<Object> last;
        std::lock_guard guard(lock);
        const auto found = objects.find(Key(handle));
        if (found == objects.end()) return;
        if (--found->second->selections == 0 && found->second->doomed) {
            last = std::move(found->second);
            objects.erase(found);
        }
    }

private:
    static uintptr_t Key(const void* handle) { return reinterpret_cast<uintptr_t>(handle); }

    std::mutex lock;
    std::unordered_map<uintptr_t, std::shared_ptr<Object>> objects;
    // Small numbers stand for system colours and resources elsewhere.
    uintptr_t next = 0x10000;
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
