#include "platform/streaming/BaseObject.h"

std::atomic<int> CBaseObject::s_count = 0;

HRESULT CUnknown::NonDelegatingQueryInterface(const GUID& wanted, void** object) {
    if (wanted == IUnknown::iid) return GetInterface<IUnknown>(&m_identity, object);
    return E_NOINTERFACE;
}

HRESULT CUnknown::Identity::QueryInterface(const GUID& wanted, void** object) {
    if (!object) return E_POINTER;
    *object = nullptr;
    return m_object.NonDelegatingQueryInterface(wanted, object);
}

ULONG CUnknown::Identity::AddRef() { return ++m_references; }

ULONG CUnknown::Identity::Release() {
    const ULONG left = --m_references;
    if (left == 0) {
        // Destructors may take and drop references again; that must not end it twice.
        m_references = 1;
        delete &m_object;
    }
    return left;
}
