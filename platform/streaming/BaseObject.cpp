#include "platform/streaming/BaseObject.h"

std::atomic<int> CBaseObject::s_count = 0;

namespace {

// Destructors may add and release references to the component. After the last reference has been removed, the
// count therefore continues from this value: it can't reach 0 again, and AddIfAlive recognises it.
constexpr ULONG destructionStart = 0x80000000;

} // namespace

ULONG CReferences::Remove() {
    const ULONG left = --count_;
    if (left == 0) count_ = destructionStart;
    return left;
}

bool CReferences::AddIfAlive() {
    ULONG count = count_;
    while (count != 0 && count < destructionStart)
        if (count_.compare_exchange_weak(count, count + 1)) return true;
    return false;
}

bool CReferences::RemoveUnlessLast() {
    ULONG count = count_;
    while (count > 1)
        if (count_.compare_exchange_weak(count, count - 1)) return true;
    return false;
}

HRESULT CUnknown::NonDelegatingQueryInterface(const GUID& wanted, void** object) {
    if (wanted == IUnknown::iid) return GetInterface<IUnknown>(&identity_, object);
    return E_NOINTERFACE;
}

HRESULT CUnknown::Identity::QueryInterface(const GUID& wanted, void** object) {
    if (!object) return E_POINTER;
    *object = nullptr;
    return object_.NonDelegatingQueryInterface(wanted, object);
}

ULONG CUnknown::Identity::Release() {
    const ULONG left = references->Remove();
    if (left == 0) delete &object_;
    return left;
}
