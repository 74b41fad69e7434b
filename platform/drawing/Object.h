// Drawing objects and their handles. The number of a handle is never used again, so the handle of a
// deleted object can't lead to a newer one.
#pragma once

#include "platform/Types.h"

#include <memory>
#include <utility>

namespace drawing {

class Object {
public:
    virtual ~Object() = default;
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
    int selections_ = 0;
    bool isDeletePending_ = false; // DeleteObject was called while a device context used the object
    bool isPermanent_ = false;
};

void* AddObject(std::shared_ptr<Object> object);
std::shared_ptr<Object> FindObject(const void* handle);
// Deletes the object as soon as it isn't selected. False if it is permanent or was removed before.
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

// RemoveObject doesn't delete an object until each BeginSelection has been followed by an EndSelection.
// BeginSelection returns null if the handle is invalid.
std::shared_ptr<Object> BeginSelection(const void* handle);
void EndSelection(const void* handle);

// Refers to an object that a device context uses, and keeps its handle valid even if DeleteObject is called.
template <typename Type>
class Selection {
public:
    Selection() = default;
    explicit Selection(void* chosen) : object_(std::dynamic_pointer_cast<Type>(BeginSelection(chosen))) {
        if (object_)
            handle_ = chosen;
        else
            EndSelection(chosen); // undoes BeginSelection if the object has another type
    }
    Selection(const Selection& other) : Selection(other.handle_) {}
    Selection(Selection&& other) noexcept
        : handle_(std::exchange(other.handle_, nullptr)), object_(std::move(other.object_)) {}
    Selection& operator=(Selection other) noexcept {
        std::swap(handle_, other.handle_);
        std::swap(object_, other.object_);
        return *this;
    }
    ~Selection() {
        if (handle_) EndSelection(handle_);
    }

    void* Handle() const { return handle_; }
    Type* operator->() const { return object_.get(); }
    Type& operator*() const { return *object_; }
    explicit operator bool() const { return object_ != nullptr; }

private:
    void* handle_ = nullptr;
    std::shared_ptr<Type> object_;
};

} // namespace drawing
