// Objects made by class identifier: how stored functions and properties come back.
//
// Identifiers are GUID-shaped texts compared byte by byte, letter case included. The
// table fills while the plug-in file is loaded and is only read afterwards.
#pragma once

#include "foundation/core/Text.h"

#include <memory>

namespace Ardel::Runtime {

// The identifier of an interface: its member InterfaceId, or a specialisation.
template <class I>
inline constexpr const char* InterfaceId = I::InterfaceId;

// A new object is handed out as a pointer to exactly the interface asked for, so it must
// be cast back to that and nothing else.
class IObjectFactory {
public:
    virtual void* CreateObject(const char* classId) const = 0;
    virtual void* CreateObject(const char* classId, const char* interfaceId) const = 0;
    virtual ~IObjectFactory() = default;
};

bool IsRegistered(const char* classId, const char* interfaceId);
void* CreateObject(const char* classId, const char* interfaceId);
bool RegisterFactory(const char* classId, const char* interfaceId,
                     const IObjectFactory* factory); // first one wins

template <class I>
std::unique_ptr<I> Create(const char* classId) {
    return std::unique_ptr<I>(static_cast<I*>(CreateObject(classId, InterfaceId<I>)));
}

// The identifier of class C is C::TypeId, the text that its GetTypeId answers.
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

// Registers C as I at load. In the class's source file:
//     template struct Ardel::Runtime::TStaticFactory<CConstant, IConstant>;
template <class C, class I>
struct TStaticFactory {
    __attribute__((visibility("default"))) static const bool registered;
};
template <class C, class I>
const bool TStaticFactory<C, I>::registered = RegisterFactory(C::TypeId, InterfaceId<I>,
                                                              TObjectFactory<C, I>::GetInstance());

} // namespace Ardel::Runtime
