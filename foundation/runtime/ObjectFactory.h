// Creates objects by class identifier, for example the functions and properties in saved data.
//
// Identifiers are GUIDs as text and are case-sensitive. Classes are registered while the plug-in's library is
// loaded; afterwards the list doesn't change, so that threads can use it without a lock.
#pragma once

#include "foundation/core/Text.h"

#include <memory>

namespace Ardel::Runtime {

// The identifier of interface I. If I has no member InterfaceId, this variable is specialised for it.
template <class I>
inline constexpr const char* InterfaceId = I::InterfaceId;

// CreateObject returns a pointer to the requested interface: it must not be cast to any other type.
class IObjectFactory {
public:
    virtual void* CreateObject(const char* classId) const = 0;
    virtual void* CreateObject(const char* classId, const char* interfaceId) const = 0;
    virtual ~IObjectFactory() = default;
};

bool IsRegistered(const char* classId, const char* interfaceId);
void* CreateObject(const char* classId, const char* interfaceId);
bool RegisterFactory(const char* classId, const char* interfaceId,
                     const IObjectFactory* factory); // false if there already is one for these identifiers

template <class I>
std::unique_ptr<I> Create(const char* classId) {
    return std::unique_ptr<I>(static_cast<I*>(CreateObject(classId, InterfaceId<I>)));
}

// Creates objects of class C, whose identifier is C::TypeId. If C has a function GetTypeId, it must return
// the same identifier: it is saved with each object, and needed to create the object again.
template <class C, class I>
class TObjectFactory final : public IObjectFactory {
public:
    void* CreateObject(const char* classId) const override { return CreateObject(classId, classId); }
    void* CreateObject(const char* classId, const char* interfaceId) const override {
        if (!Core::AreStringsEqual(classId, C::TypeId) || !Core::AreStringsEqual(interfaceId, InterfaceId<I>))
            return nullptr;
        return static_cast<I*>(new C());
    }
    static const IObjectFactory* GetInstance() {
        static const TObjectFactory instance;
        return &instance;
    }
};

// Registers class C with its interface I when the library is loaded. To be used in the class's source file:
//     template struct Ardel::Runtime::TStaticFactory<CConstant, IConstant>;
template <class C, class I>
struct TStaticFactory {
    __attribute__((visibility("default"))) static const bool registered;
};
template <class C, class I>
const bool TStaticFactory<C, I>::registered = RegisterFactory(C::TypeId, InterfaceId<I>,
                                                              TObjectFactory<C, I>::GetInstance());

} // namespace Ardel::Runtime
