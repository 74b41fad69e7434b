// The sending end of a connection. Its deliver operations take no lock: the streaming
// thread calls them, and a connection only changes while the filter is stopped.
#pragma once

#include "platform/streaming/BasePin.h"

class CBaseOutputPin : public CBasePin {
public:
    CBaseOutputPin(CBaseFilter& filter, CCritSec& lock, const WCHAR* name)
        : CBasePin(filter, lock, name, PINDIR_OUTPUT) {}

    // Sets the buffers of an allocator that the connection may use. The request comes
    // with the receiver's wishes and leaves with what was granted.
    virtual HRESULT DecideBufferSize(IMemAllocator& allocator, ALLOCATOR_PROPERTIES& request) = 0;
    // Asked when the receiver's allocator does not do.
    virtual HRESULT InitAllocator(IMemAllocator** allocator);

    IMemAllocator* GetCurrentAllocator() const { return allocator_.Get(); }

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

    // These come from upstream, where an output pin has nobody.
    HRESULT EndOfStream() override { return E_UNEXPECTED; }
    HRESULT BeginFlush() override { return E_UNEXPECTED; }
    HRESULT EndFlush() override { return E_UNEXPECTED; }

private:
    HRESULT DecideAllocator();
    HRESULT UseAllocator(ComPtr<IMemAllocator> allocator, ALLOCATOR_PROPERTIES request);

    ComPtr<IMemInputPin> receiver_;
    ComPtr<IMemAllocator> allocator_;
};
