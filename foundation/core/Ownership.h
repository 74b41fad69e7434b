// Holders of objects that may or may not belong to them. Where ownership is certain,
// std::unique_ptr says so instead.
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

// What an owner can put into a list of things to destroy in one sweep.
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

    // Destroys the present object when it was owned and is another one.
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

// The same for objects with a Clone operation: a copy owns a clone.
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

// Holds a member that must be constructed before the bases that follow and destroyed
// after them: it has to be the first base.
template <class T>
class THolder {
public:
    template <class... A>
    explicit THolder(A&&... arguments) : held_(std::forward<A>(arguments)...) {}
    virtual ~THolder() = default;

protected:
    T held_;
};

// A disconnectable observer: its owner calls Disconnect before what it watches goes.
class IDisconnect {
public:
    virtual void Disconnect() = 0;
    virtual ~IDisconnect() = default;
};

// Takes the object that its owner is to work with.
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

// Lets any object join a list of things to destroy.
template <class T>
class TDestroyAdapter final : public virtual Core::IDestroy {
public:
    explicit TDestroyAdapter(std::unique_ptr<T> object) : object_(std::move(object)) {}
    explicit TDestroyAdapter(T* object) : object_(object) {}

private:
    std::unique_ptr<T> object_;
};

} // namespace Ardel::CoreUtilities
