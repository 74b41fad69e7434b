/*
 * Declares the receiving end of a connection, which keeps the allocator agreed on with the output
 * pin.
 */
#pragma once

#include "platform/streaming/BasePin.h"

class CBaseInputPin : public CBasePin, public IMemInputPin {
public:
    CBaseInputPin(CBaseFilter& filter, CCritSec& lock, const WCHAR* name)
        : CBasePin(filter, lock, name, PINDIR_INPUT) {}

    IMemAllocator* GetCurrentAllocator() const { return allocator_.Get(); }
    bool IsFlushing() const { return flushing_; }

    HRESULT QueryInterface(const GUID& wanted, void** object) override;
    /* IPin and IMemInputPin both inherit this method from IUnknown. One override serves both, and
       counts the reference on the filter. */
    ULONG AddRef() override { return CBasePin::AddRef(); }
    ULONG Release() override { return CBasePin::Release(); }

    HRESULT BeginFlush() override;
    HRESULT EndFlush() override;
    HRESULT Inactive() override;
    void BreakConnect() override;

    HRESULT GetAllocator(IMemAllocator** allocator) override;
    HRESULT NotifyAllocator(IMemAllocator* allocator, BOOL readOnly) override;
    /* CBaseOutputPin ignores this failure and continues with requirements that are all zero. */
    HRESULT GetAllocatorRequirements(ALLOCATOR_PROPERTIES*) override { return E_NOTIMPL; }
    HRESULT ReceiveMultiple(IMediaSample** samples, LONG count, LONG* processed) override;
    HRESULT ReceiveCanBlock() override { return S_OK; }

private:
    ComPtr<IMemAllocator> allocator_;
    /* Atomic, because BeginFlush and EndFlush change it without taking the lock. */
    std::atomic<bool> flushing_ = false;
};
