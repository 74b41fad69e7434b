// An object whose interfaces are added at run time and found by their identifiers.
#pragma once

#include "foundation/containers/StringMap.h"
#include "foundation/core/Ownership.h"
#include "foundation/runtime/ObjectFactory.h"

#include <memory>
#include <type_traits>

namespace Ardel::Runtime {

class IDynamicObject {
public:
    virtual void* QueryInterface(const char* interfaceId) = 0;
    virtual const void* QueryInterface(const char* interfaceId) const = 0;
    virtual ~IDynamicObject() = default;
};

// Returns null if the object doesn't have the interface I.
template <class I>
I* Query(IDynamicObject& object) {
    return static_cast<I*>(object.QueryInterface(InterfaceId<I>));
}
template <class I>
const I* Query(const IDynamicObject& object) {
    return static_cast<const I*>(object.QueryInterface(InterfaceId<I>));
}

class CDynamicObject : public virtual IDynamicObject {
public:
    // Returns false and deletes the holder if the object already has this interface.
    bool AddObject(std::unique_ptr<Core::IVoid> holder, const char* interfaceId);

    // The caller must name I: the pointer is stored as void* and can only be cast back to the same type.
    template <class I>
    bool Add(std::type_identity_t<I>* object, bool owned) {
        return AddObject(std::make_unique<Core::TOwnership<I>>(object, owned), InterfaceId<I>);
    }

    void* QueryInterface(const char* interfaceId) override;
    const void* QueryInterface(const char* interfaceId) const override;

private:
    Containers::TStringMap<std::unique_ptr<Core::IVoid>> objects_;
};

} // namespace Ardel::Runtime
