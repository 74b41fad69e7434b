// The table behind the handles of drawing objects. Numbers are never used twice, so a dead
// handle finds nothing.
#pragma once

#include "platform/Types.h"

#include <memory>
#include <utility>

namespace drawing {

class Object {
public:
    virtual ~Object() = default;
    // Copies the description that GetObjectA gives; answers its size, 0 when there is none.
    virtual int Describe(int /*size*/, void* /*description*/) const { return 0; }

protected:
    template <typename Description>
    static int Copy(const Description& from, int size, void* to) {
        if (!to) return sizeof(Description);
        if (size < static_cast<int>(sizeof(Description))) return 0;
        std::memcpy(to, &from, sizeof(Description));
        return sizeof(Description);
    }

private:
    friend class ObjectTable;
    int selections_ = 0;
    bool doomed_ = false; // deleted while selected: goes with its last selection
    bool kept_ = false;
};

void* AddObject(std::shared_ptr<Object> object);
std::shared_ptr<Object> FindObject(const void* handle);
bool RemoveObject(const void* handle); // false for dead, doomed and kept ones
void KeepObject(const void* handle);

template <typename Handle, typename Type, typename... Arguments>
Handle MakeObject(Arguments&&... arguments) {
    return static_cast<Handle>(AddObject(std::make_shared<Type>(std::forward<Arguments>(arguments)...)));
}

template <typename Type>
std::shared_ptr<Type> Find(const void* handle) {
    return std::dynamic_pointer_cast<Type>(FindObject(handle));
}

// Null unless the handle is alive and of this kind; counts the selection.
std::shared_ptr<Object> BeginSelection(const void* handle);
void EndSelection(const void* handle);

// An object in use by a device context: its handle stays good until this goes.
template <typename Type>
class Selection {
public:
    Selection() = default;
    explicit Selection(void* chosen) : object_(std::dynamic_pointer_cast<Type>(BeginSelection(chosen))) {
        if (object_)
            handle_ = chosen;
        else
            EndSelection(chosen);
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
