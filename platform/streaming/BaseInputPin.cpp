/*
 * Implements the receiving end of a connection: it provides or accepts the allocator for samples,
 * and records whether a flush is in progress.
 */
#include "platform/streaming/BaseInputPin.h"

#include "platform/streaming/MemAllocator.h"

#include <new>

HRESULT CBaseInputPin::QueryInterface(const GUID& wanted, void** object) {
    // A null `object` is left to the base class, which returns E_POINTER.
    if (object && wanted == IMemInputPin::iid) return GetInterface<IMemInputPin>(this, object);
    return CBasePin::QueryInterface(wanted, object);
}

HRESULT CBaseInputPin::BeginFlush() {
    flushing_ = true;
    return S_OK;
}

HRESULT CBaseInputPin::EndFlush() {
    flushing_ = false;
    return S_OK;
}

HRESULT CBaseInputPin::Inactive() {
    // A flush that was still in progress must not affect the next start.
    flushing_ = false;
    return allocator_ ? allocator_->Decommit() : S_OK;
}

void CBaseInputPin::BreakConnect() {
    if (allocator_) allocator_->Decommit();
    allocator_ = {};
}

HRESULT CBaseInputPin::GetAllocator(IMemAllocator** allocator) {
    if (!allocator) return E_POINTER;
    *allocator = nullptr;
    std::lock_guard guard(GetLock());
    // Created at the first request and then kept, so that repeated calls return the same
    // allocator.
    if (!allocator_) allocator_ = ComPtr<IMemAllocator>::Adopt(new (std::nothrow) CMemAllocator);
    *allocator = ComPtr<IMemAllocator>(allocator_).Detach();
    return *allocator ? S_OK : E_OUTOFMEMORY;
}

HRESULT CBaseInputPin::NotifyAllocator(IMemAllocator* allocator, BOOL) {
    if (!allocator) return E_POINTER;
    std::lock_guard guard(GetLock());
    // Replaces the allocator from GetAllocator if the output pin has decided on another one.
    allocator_ = ComPtr<IMemAllocator>(allocator);
    return S_OK;
}

HRESULT CBaseInputPin::ReceiveMultiple(IMediaSample** samples, LONG count, LONG* processed) {
    if (!samples || !processed) return E_POINTER;
    HRESULT result = S_OK;
    // Any result but S_OK ends the loop, even the success code S_FALSE. If the second of three
    // samples gets it, `*processed` is 1.
    for (*processed = 0; *processed < count; ++*processed) {
        result = Receive(samples[*processed]);
        if (result != S_OK) break;
    }
    return result;
}
