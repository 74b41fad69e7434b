#pragma once

#include "platform/com/Unknown.h"

#include <atomic>
#include <memory>
#include <mutex>

// A filter, its pins and their helper objects share one lock.
using CCritSec = std::recursive_mutex;

// Counts the module's objects. A host may unload the module only when there are none.
class CBaseObject {
public:
    CBaseObject() { ++s_count; }
    ~CBaseObject() { --s_count; }
    CBaseObject(const CBaseObject&) = delete;
    CBaseObject& operator=(const CBaseObject&) = delete;

    static int GetObjectCount() { return s_count; }

private:
    static std::atomic<int> s_count;
};

// Stores the interface in `out` and adds a reference, which the receiver must release.
template <class T>
HRESULT GetInterface(T* object, void** out) {
    object->AddRef();
    *out = object;
    return S_OK;
}

// The reference count of a component. An object that may outlive the component keeps a pointer to the count,
// and may use the component only after AddIfAlive has returned true.
class CReferences {
public:
    ULONG Add() { return ++count_; }
    ULONG Remove(); // returns 0 only once: then the caller must delete the component
    bool AddIfAlive();
    bool RemoveUnlessLast();

private:
    std::atomic<ULONG> count_{1};
};

// Base class of components. A component can be part of an outer one. Then its interfaces forward
// QueryInterface, AddRef and Release to the outer component, so that both appear to be one object.
//
// A new object already has one reference, which belongs to its creator. So it can't be deleted by code that
// adds and releases references during construction.
class CUnknown : public CBaseObject {
public:
    explicit CUnknown(IUnknown* outer) : identity_(*this), owner_(outer ? outer : &identity_) {}
    virtual ~CUnknown() = default;

    IUnknown* GetOwner() const { return owner_; }
    // The component's own IUnknown, which never forwards to an outer component.
    IUnknown* GetNonDelegatingUnknown() { return &identity_; }
    std::shared_ptr<CReferences> GetReferences() const { return identity_.references; }

protected:
    // Derived classes return the interfaces that they add, and call the base class for all others.
    virtual HRESULT NonDelegatingQueryInterface(const GUID& wanted, void** object);

private:
    class Identity final : public IUnknown {
    public:
        explicit Identity(CUnknown& object) : object_(object) {}
        HRESULT QueryInterface(const GUID& wanted, void** object) override;
        ULONG AddRef() override { return references->Add(); }
        ULONG Release() override;

        const std::shared_ptr<CReferences> references = std::make_shared<CReferences>();

    private:
        CUnknown& object_;
    };

    Identity identity_;
    IUnknown* owner_; // the outer component, or identity_ if there is none
};

// Must appear in each class that derives from CUnknown and from interfaces.
#define DECLARE_IUNKNOWN                                                                                     \
    HRESULT QueryInterface(const GUID& wanted, void** object) override {                                     \
        return GetOwner()->QueryInterface(wanted, object);                                                   \
    }                                                                                                        \
    ULONG AddRef() override { return GetOwner()->AddRef(); }                                                 \
    ULONG Release() override { return GetOwner()->Release(); }
