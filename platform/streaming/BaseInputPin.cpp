#include "platform/streaming/BaseInputPin.h"

#include "platform/streaming/MemAllocator.h"

#include <new>

HRESULT CBaseInputPin::QueryInterface(const GUID& wanted, void** object) {
    if (object && wanted == IMemInputPin::iid) return GetInterface<IMemInputPin>(this, object);
    return CBasePin::QueryInterface(wanted, object);
}

HRESULT CBaseInputPin::BeginFlush() {
    m_flushing = true;
    return S_OK;
}

HRESULT CBaseInputPin::EndFlush() {
    m_flushing = false;
    return S_OK;
}

HRESULT CBaseInputPin::Inactive() {
    m_flushing = false;
    return m_allocator ? m_allocator->Decommit() : S_OK;
}

void CBaseInputPin::BreakConnect() {
    if (m_allocator) m_allocator->Decommit();
    m_allocator = {};
}

HRESULT CBaseInputPin::GetAllocator(IMemAllocator** allocator) {
    if (!allocator) return E_POINTER;
    *allocator = nullptr;
    std::lock_guard guard(GetLock());
    if (!m_allocator) m_allocator = ComPtr<IMemAllocator>::Adopt(new (std::nothrow) CMemAllocator);
    *allocator = ComPtr<IMemAllocator>(m_allocator).Detach();
    return *allocator ? S_OK : E_OUTOFMEMORY;
}

HRESULT CBaseInputPin::NotifyAllocator(IMemAllocator* allocator, BOOL) {
    if (!allocator) return E_POINTER;
    std::lock_guard guard(GetLock());
    m_allocator = ComPtr<IMemAllocator>(allocator);
    return S_OK;
}

HRESULT CBaseInputPin::ReceiveMultiple(IMediaSample** samples, LONG count, LONG* processed) {
    if (!samples || !processed) return E_POINTER;
    HRESULT result = S_OK;
    for (*processed = 0; *processed < count; ++*processed) {
        result = Receive(samples[*processed]);
        if (result != S_OK) break;
    }
    return result;
}
