#pragma once

#include "platform/streaming/BasePin.h"

class CBaseOutputPin : public CBasePin {
public:
    CBaseOutputPin(CBaseFilter& filter, CCritSec& lock, const WCHAR* name)
        : CBasePin(filter, lock, name, PINDIR_OUTPUT) {}

    // Sets the number and size of the allocator's buffers. `request` contains the receiver's requirements,
    // and afterwards the actual properties.
    virtual HRESULT DecideBufferSize(IMemAllocator& allocator, ALLOCATOR_PROPERTIES& request) = 0;
    // Creates an allocator for the case that the receiver's own allocator can't be used.
    virtual HRESULT InitAllocator(IMemAllocator** allocator);

    IMemAllocator* GetCurrentAllocator() const { return allocator_.Get(); }

    // These functions are called on the streaming thread. They need no lock, because a connection can change
    // only while the filter is stopped.
    HRESULT GetDeliveryBuffer(IMediaSample** sample, const REFERENCE_TIME* start, const REFERENCE_TIME* end,
                              DWORD flags);
    HRESULT Deliver(IMediaSample* sample);
    HRESULT DeliverEndOfStream();
    HRESULT DeliverBeginFlush();
    HRESULT DeliverEndFlush();
    HRESULT DeliverNewSegment(REFERENCE_TIME start, REFERENCE_TIME stop, double rate);

    HRESULT CheckConnect(IPin* peer) override;
    HRESULT CompleteConnect(IPin* peer) override;
    void BreakConnect() override;
    HRESULT Active() override;
    HRESULT Inactive() override;

    // Filters call these functions only on the next filter's input pin.
    HRESULT EndOfStream() override { return E_UNEXPECTED; }
    HRESULT BeginFlush() override { return E_UNEXPECTED; }
    HRESULT EndFlush() override { return E_UNEXPECTED; }

private:
    HRESULT DecideAllocator();
    HRESULT UseAllocator(ComPtr<IMemAllocator> allocator, ALLOCATOR_PROPERTIES request);

    ComPtr<IMemInputPin> receiver_;
    ComPtr<IMemAllocator> allocator_;
};
