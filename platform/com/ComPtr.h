#pragma once

#include "platform/com/Unknown.h"

#include <utility>

template <class T>
class ComPtr {
public:
    ComPtr() = default;
    ComPtr(std::nullptr_t) {}
    explicit ComPtr(T* object) : object_(object) {
        if (object_) object_->AddRef();
    }
    ComPtr(const ComPtr& other) : ComPtr(other.object_) {}
    ComPtr(ComPtr&& other) noexcept : object_(std::exchange(other.object_, nullptr)) {}
    ~ComPtr() {
        if (object_) object_->Release();
    }
    ComPtr& operator=(ComPtr other) noexcept {
        std::swap(object_, other.object_);
        return *this;
    }

    // Takes over the caller's reference, without calling AddRef.
    static ComPtr Adopt(T* object) {
        ComPtr pointer;
        pointer.object_ = object;
        return pointer;
    }
    // Queries the component for the interface T. Returns an empty pointer if it doesn't have one.
    static ComPtr From(IUnknown* object) {
        void* found = nullptr;
        if (!object || FAILED(object->QueryInterface(T::iid, &found))) return {};
        return Adopt(static_cast<T*>(found));
    }

    T* Get() const { return object_; }
    T* operator->() const { return object_; }
    T& operator*() const { return *object_; }
    explicit operator bool() const { return object_; }

    // For output parameters that return a reference. Releases the pointer's own reference first.
    T** Out() {
        *this = {};
        return &object_;
    }
    void** OutVoid() { return reinterpret_cast<void**>(Out()); }
    T* Detach() { return std::exchange(object_, nullptr); }

private:
    T* object_ = nullptr;
};

// A new component already counts one reference, which the pointer takes over.
template <class T, class... ARGS>
ComPtr<T> MakeComponent(ARGS&&... args) {
    return ComPtr<T>::Adopt(new T(std::forward<ARGS>(args)...));
}
