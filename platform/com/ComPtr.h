// Holds one reference to a component.
#pragma once

#include "platform/com/Unknown.h"

#include <utility>

template <class T>
class ComPtr {
public:
    ComPtr() = default;
    ComPtr(std::nullptr_t) {}
    explicit ComPtr(T* object) : m_object(object) {
        if (m_object) m_object->AddRef();
    }
    ComPtr(const ComPtr& other) : ComPtr(other.m_object) {}
    ComPtr(ComPtr&& other) noexcept : m_object(std::exchange(other.m_object, nullptr)) {}
    ~ComPtr() {
        if (m_object) m_object->Release();
    }
    ComPtr& operator=(ComPtr other) noexcept {
        std::swap(m_object, other.m_object);
        return *this;
    }

    // Takes over the reference that the caller holds.
    static ComPtr Adopt(T* object) {
        ComPtr pointer;
        pointer.m_object = object;
        return pointer;
    }
    // Asks a component for this interface; empty when it is null or does not offer it.
    static ComPtr From(IUnknown* object) {
        void* found = nullptr;
        if (!object || FAILED(object->QueryInterface(T::iid, &found))) return {};
        return Adopt(static_cast<T*>(found));
    }

    T* Get() const { return m_object; }
    T* operator->() const { return m_object; }
    T& operator*() const { return *m_object; }
    explicit operator bool() const { return m_object; }

    // For operations that hand out a reference: empties the pointer first.
    T** Out() {
        *this = {};
        return &m_object;
    }
    void** OutVoid() { return reinterpret_cast<void**>(Out()); }
    T* Detach() { return std::exchange(m_object, nullptr); }

private:
    T* m_object = nullptr;
};

// Creates a component; the pointer holds its first reference.
template <class T, class... ARGS>
ComPtr<T> MakeComponent(ARGS&&... args) {
    return ComPtr<T>::Adopt(new T(std::forward<ARGS>(args)...));
}
