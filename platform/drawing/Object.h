// Drawing objects and their handles. The number of a handle is never used again, so the handle of a
// deleted object can't lead to a newer one.
#pragma once

#include "platform/Types.h"

#include <memory>
#include <utility>

namespace drawing {

// An object exists until DeleteObject has been called and no device context uses it any more.
class Object {
public:
    Object() = default;
    Object(const Object&) = delete;
    virtual ~Object();
    void* Handle() const { return handle_; }
    // Implements GetObjectA for this kind of object.
    virtual int CopyDescription(int /*size*/, void* /*description*/) const { return 0; }

protected:
    template <typename Structure>
    static int CopyStructure(const Structure& from, int size, void* to) {
        if (!to) return sizeof(Structure); // the caller only wants to know the size
        if (size < static_cast<int>(sizeof(Structure))) return 0;
        std::memcpy(to, &from, sizeof(Structure));
        return sizeof(Structure);
    }

private:
    friend class ObjectTable;
    void* handle_ = nullptr;
    std::shared_ptr<Object> self_; // keeps the object alive until RemoveObject is called
};

void* AddObject(const std::shared_ptr<Object>& object);
std::shared_ptr<Object> FindObject(const void* handle);
// Deletes the object as soon as nobody uses it. Returns false if it is permanent or was removed before.
bool RemoveObject(const void* handle);
void MakePermanent(const void* handle);

template <typename Handle, typename Type, typename... Arguments>
Handle MakeObject(Arguments&&... arguments) {
    return static_cast<Handle>(AddObject(std::make_shared<Type>(std::forward<Arguments>(arguments)...)));
}

template <typename Type>
std::shared_ptr<Type> Find(const void* handle) {
    return std::dynamic_pointer_cast<Type>(FindObject(handle));
}

} // namespace drawing
