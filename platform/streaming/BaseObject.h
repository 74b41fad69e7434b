// The ground of every component class: counted objects and their identity.
#pragma once

#include "platform/com/Unknown.h"

#include <atomic>
#include <memory>
#include <mutex>

// A filter, its pins and whoever works for them share one of these.
using CCritSec = std::recursive_mutex;

// Counts the live objects of the module: it can only be unloaded without any.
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

// Gives out an interface with a reference.
template <class T>
HRESULT GetInterface(T* object, void** out) {
    object->AddRef();
    *out = object;
    return S_OK;
}

// The references to a component. What may outlive the component keeps them too, and asks for a
// further one before it turns to the component.
class CReferences {
public:
    ULONG Add() { return ++count_; }
    ULONG Remove(); // answers 0 once only: whoever gets it deletes the component
    bool AddUnlessEnded();
    bool RemoveUnlessLast();

private:
    std::atomic<ULONG> count_{1};
};

// A component that can be part of another one. Its interfaces send their IUnknown
// operations to the owner: the outer object, or else the component's own identity.
//
// Whoever creates the object holds its first reference, so that nothing that happens
// during construction can end it. The last release deletes it.
class CUnknown : public CBaseObject {
public:
    explicit CUnknown(IUnknown* outer) : identity_(*this), owner_(outer ? outer : &identity_) {}
    virtual ~CUnknown() = default;

    IUnknown* GetOwner() const { return owner_; }
    // The component itself, also when it is part of another one.
    IUnknown* GetNonDelegatingUnknown() { return &identity_; }
    std::shared_ptr<CReferences> GetReferences() const { return identity_.references; }

protected:
    // Answers the interfaces that the class adds and leaves the rest to its base.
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
    IUnknown* owner_;
};

// What a class with interfaces says once, to join them to the owner.
#define DECLARE_IUNKNOWN                                                                                     \
    HRESULT QueryInterface(const GUID& wanted, void** object) override {                                     \
        return GetOwner()->QueryInterface(wanted, object);                                                   \
    }                                                                                                        \
    ULONG AddRef() override { return GetOwner()->AddRef(); }                                                 \
    ULONG Release() override { return GetOwner()->Release(); }
