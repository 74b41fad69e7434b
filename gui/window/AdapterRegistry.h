// All existing widget adapters. When the module is unloaded, the remaining ones are detached, since their
// windows would otherwise call window procedures that no longer exist.
#pragma once

#include "foundation/core/Lock.h"

#include <list>

namespace Ardel::GUI {

class IObjectAdapter {
public:
    virtual void Detach() = 0; // from the window, which continues to exist
    virtual ~IObjectAdapter() = default;
};

class CAdapterRegistry {
public:
    static CAdapterRegistry& GetInstance();

    void Add(IObjectAdapter* adapter);
    void Remove(IObjectAdapter* adapter);

private:
    CAdapterRegistry();
    CAdapterRegistry(const CAdapterRegistry&) = delete;
    ~CAdapterRegistry();

    System::CCriticalSection lock_;
    std::list<IObjectAdapter*> adapters_;
};

} // namespace Ardel::GUI
