/*
 * Implements the sending end of a connection. While connecting, CheckConnect obtains the peer's
 * IMemInputPin, and CompleteConnect then agrees with it on an allocator. Active and Inactive
 * commit and decommit this allocator. Samples go to receiver_, whereas the end of the stream,
 * flushes and segments go to the connected IPin.
 */
#include "platform/streaming/BaseOutputPin.h"

#include "platform/streaming/MemAllocator.h"
#include "platform/streaming/Results.h"

#include <new>

HRESULT CBaseOutputPin::CheckConnect(IPin* peer) {
    const HRESULT result = CBasePin::CheckConnect(peer);
    if (FAILED(result)) return result;
    // Needed by DecideAllocator later. If the attempt fails after this, CancelConnection calls
    // BreakConnect, which releases it again.
    receiver_ = ComPtr<IMemInputPin>::From(peer);
    return receiver_ ? S_OK : E_NOINTERFACE;
}

HRESULT CBaseOutputPin::CompleteConnect(IPin*) { return DecideAllocator(); }

void CBaseOutputPin::BreakConnect() {
    if (allocator_) allocator_->Decommit();
    allocator_ = {};
    receiver_ = {};
}

HRESULT CBaseOutputPin::InitAllocator(IMemAllocator** allocator) {
    *allocator = new (std::nothrow) CMemAllocator;
    return *allocator ? S_OK : E_OUTOFMEMORY;
}

HRESULT CBaseOutputPin::DecideAllocator() {
    ALLOCATOR_PROPERTIES requirements = {};
    // The result is ignored, because a receiver may not implement this, as CBaseInputPin doesn't.
    // The requirements then stay zero, and only the alignment is raised to 1.
    receiver_->GetAllocatorRequirements(&requirements);
    if (requirements.cbAlign == 0) requirements.cbAlign = 1;
    // The receiver's allocator is tried first, and then one of our own.
    ComPtr<IMemAllocator> allocator;
    HRESULT result = receiver_->GetAllocator(allocator.Out());
    if (SUCCEEDED(result)) result = UseAllocator(allocator, requirements);
    if (SUCCEEDED(result)) return result;
    result = InitAllocator(allocator.Out());
    return SUCCEEDED(result) ? UseAllocator(allocator, requirements) : result;
}

// `request` is a copy, since DecideBufferSize overwrites it with the actual properties. A second
// attempt thus starts from the receiver's requirements again.
HRESULT CBaseOutputPin::UseAllocator(ComPtr<IMemAllocator> allocator, ALLOCATOR_PROPERTIES request) {
    HRESULT result = DecideBufferSize(*allocator, request);
    if (SUCCEEDED(result)) result = receiver_->NotifyAllocator(allocator.Get(), FALSE);
    // Stored only after the receiver has accepted it, so a rejected allocator is never used for
    // streaming.
    if (SUCCEEDED(result)) allocator_ = std::move(allocator);
    return result;
}

// An allocator hands out buffers only while it is committed, so this must precede
// GetDeliveryBuffer.
HRESULT CBaseOutputPin::Active() { return allocator_ ? allocator_->Commit() : VFW_E_NO_ALLOCATOR; }
HRESULT CBaseOutputPin::Inactive() { return allocator_ ? allocator_->Decommit() : VFW_E_NO_ALLOCATOR; }

HRESULT CBaseOutputPin::GetDeliveryBuffer(IMediaSample** sample, const REFERENCE_TIME* start,
                                          const REFERENCE_TIME* end, DWORD flags) {
    return allocator_ ? allocator_->GetBuffer(sample, start, end, flags) : VFW_E_NO_ALLOCATOR;
}

HRESULT CBaseOutputPin::Deliver(IMediaSample* sample) {
    return receiver_ ? receiver_->Receive(sample) : VFW_E_NOT_CONNECTED;
}

HRESULT CBaseOutputPin::DeliverEndOfStream() {
    return IsConnected() ? GetConnected()->EndOfStream() : VFW_E_NOT_CONNECTED;
}

HRESULT CBaseOutputPin::DeliverBeginFlush() {
    return IsConnected() ? GetConnected()->BeginFlush() : VFW_E_NOT_CONNECTED;
}

HRESULT CBaseOutputPin::DeliverEndFlush() {
    return IsConnected() ? GetConnected()->EndFlush() : VFW_E_NOT_CONNECTED;
}

HRESULT CBaseOutputPin::DeliverNewSegment(REFERENCE_TIME start, REFERENCE_TIME stop, double rate) {
    return IsConnected() ? GetConnected()->NewSegment(start, stop, rate) : VFW_E_NOT_CONNECTED;
}
