// Hands out objects by name, each its caller's own.
#pragma once

#include "foundation/runtime/ObjectFactory.h"

#include <memory>

namespace Ardel::Runtime {

class INamedObjectsFactory {
public:
    // A pointer to the interface, or null. The typed form below says whose it is.
    virtual void* CreateObject(const char* name, const char* interfaceId) = 0;
    virtual ~INamedObjectsFactory() = default;

    template <class I>
    std::unique_ptr<I> Create(const char* name) {
        return std::unique_ptr<I>(static_cast<I*>(CreateObject(name, InterfaceId<I>)));
    }
};

} // namespace Ardel::Runtime
