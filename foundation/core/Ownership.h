// TOwnership is a pointer that may own its object. Where it always does, std::unique_ptr is used instead.
#pragma once

#include <memory>
#include <utility>
#include <vector>

namespace Ardel::Core {

class IVoid {
public:
    virtual void* GetVoid() const = 0;
    virtual ~IVoid() = default;
};

// A base for objects of different types that an owner keeps in one list, only to destroy them later.
class IDestroy {
public:
    virtual ~IDestroy() = default;
};

template <class T>
class TOwnership : public virtual IVoid, public virtual IDestroy {
public:
    TOwnership() = default;
    TOwnership(T* object, bool owned) : object_(object), owned_(owned) {}
    TOwnership(std::unique_ptr<T> object) : object_(object.release()), owned_(true) {}
    TOwnership(TOwnership&& other) noexcept
        : object_(std::exchange(other.object_, nullptr)), owned_(std::exchange(other.owned_, false)) {}
    TOwnership& operator=(TOwnership&& other) noexcept {
        if (this != &other) {
            const bool owned = std::exchange(other.owned_, false);
            Set(std::exchange(other.object_, nullptr), owned);
        }
        return *this;
    }
    ~TOwnership() override {
        if (owned_) delete object_;
    }

    // Deletes the previous object if it was owned, unless it is set again.
    void Set(T* object, bool owned) {
        T* const old = std::exchange(object_, object);
        if (std::exchange(owned_, owned) && old != object) delete old;
    }
    void Set(std::unique_ptr<T> object) { Set(object.release(), true); }

    T* Get() const { return object_; }
    bool IsOwned() const { return owned_; }
    void* GetVoid() const override { return const_cast<std::remove_const_t<T>*>(object_); }
    T* operator->() const { return object_; }
    T& operator*() const { return *object_; }
    explicit operator bool() const { return object_ != nullptr; }

private:
    T* object_ = nullptr;
    bool owned_ = false;
};

// A TOwnership that can be copied: the copy owns a clone of the object.
template <class T>
class TOwnershipWithClone : public TOwnership<T> {
public:
    using TOwnership<T>::TOwnership;
    TOwnershipWithClone(const TOwnershipWithClone& other) : TOwnership<T>(CloneOf(other)) {}
    TOwnershipWithClone& operator=(const TOwnershipWithClone& other) {
        if (this != &other) this->Set(CloneOf(other));
        return *this;
    }

private:
    static std::unique_ptr<T> CloneOf(const TOwnershipWithClone& other) {
        return other ? std::unique_ptr<T>(other->Clone()) : nullptr;
    }
};

// Contains an object that the other base classes need. As the first base class, it is constructed before them
// and destroyed after them, which a normal member wouldn't be.
template <class T>
class THolder {
public:
    template <class... A>
    explicit THolder(A&&... arguments) : held_(std::forward<A>(arguments)...) {}
    virtual ~THolder() = default;

protected:
    T held_;
};

// For objects that use or observe another one: Disconnect has to be called before that one is destroyed.
class IDisconnect {
public:
    virtual void Disconnect() = 0;
    virtual ~IDisconnect() = default;
};

// For objects such as widgets, which are created before the parameter that they work with is known.
template <class T>
class TIConnect {
public:
    virtual void Connect(T object) = 0;
    virtual ~TIConnect() = default;
};

template <class T>
void ClearPointerVector(std::vector<T*>& pointers) {
    for (T* pointer : pointers)
        delete pointer;
    pointers.clear();
}

} // namespace Ardel::Core

namespace Ardel::CoreUtilities {

// Owns an object of any type, so that it can be added to a list of IDestroy objects.
template <class T>
class TDestroyAdapter final : public virtual Core::IDestroy {
public:
    explicit TDestroyAdapter(std::unique_ptr<T> object) : object_(std::move(object)) {}
    explicit TDestroyAdapter(T* object) : object_(object) {}

private:
    std::unique_ptr<T> object_;
};

} // namespace Ardel::CoreUtilities
