// All adapters of windows made elsewhere. Those that are left when the module is unloaded let go
// of their windows here: no procedure of ours may be called after that.
#pragma once

#include "foundation/core/Lock.h"

#include <list>

namespace Ardel::GUI {

class IObjectAdapter {
public:
    virtual void Detach() = 0; // lets go of the window, which lives on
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
