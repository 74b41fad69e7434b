#include "gui/window/AdapterRegistry.h"

#include "gui/window/WindowClassManager.h"

#include <utility>

namespace Ardel::GUI {

CAdapterRegistry& CAdapterRegistry::GetInstance() {
    static CAdapterRegistry registry;
    return registry;
}

// The class manager must outlive the adapters, whose hidden windows need a class. So it is created first.
CAdapterRegistry::CAdapterRegistry() { CWin32WindowClassManager::GetInstance(); }

CAdapterRegistry::~CAdapterRegistry() {
    const Core::CAutoLock hold(lock_);
    for (IObjectAdapter* adapter : std::exchange(adapters_, {})) {
        adapter->Detach();
        delete adapter;
    }
}

void CAdapterRegistry::Add(IObjectAdapter* adapter) {
    const Core::CAutoLock hold(lock_);
    adapters_.push_back(adapter);
}

void CAdapterRegistry::Remove(IObjectAdapter* adapter) {
    const Core::CAutoLock hold(lock_);
    adapters_.remove(adapter);
}

} // namespace Ardel::GUI
