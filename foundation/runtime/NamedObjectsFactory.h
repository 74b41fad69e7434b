// Creates objects by name. For example, the name of a preference gives an object that provides its text.
#pragma once

#include "foundation/runtime/ObjectFactory.h"

#include <memory>

namespace Ardel::Runtime {

class INamedObjectsFactory {
public:
    // Returns a new object as a pointer to the interface, or null. Create is safer: its result owns the
    // object.
    virtual void* CreateObject(const char* name, const char* interfaceId) = 0;
    virtual ~INamedObjectsFactory() = default;

    template <class I>
    std::unique_ptr<I> Create(const char* name) {
        return std::unique_ptr<I>(static_cast<I*>(CreateObject(name, InterfaceId<I>)));
    }
};

} // namespace Ardel::Runtime
