// Filters exchange media data in samples: buffers from an allocator, with a start and an end time.
#pragma once

#include "platform/streaming/MediaType.h"

using REFERENCE_TIME = int64_t; // units of 100 ns

// Hosts call these methods by their position in the table of virtual functions, so their order and
// signatures must not change. The same holds for the other COM interfaces here.
struct IMediaSample : IUnknown {
    static constexpr GUID iid = ToGuid("56A8689A-0AD4-11CE-B03A-0020AF0BA770");
    virtual HRESULT GetPointer(BYTE** data) = 0;
    // This is the capacity of the buffer. GetActualDataLength tells how much of it holds data and
    // must not be larger.
    virtual LONG GetSize() = 0;
    virtual HRESULT GetTime(REFERENCE_TIME* start, REFERENCE_TIME* end) = 0;
    virtual HRESULT SetTime(const REFERENCE_TIME* start, const REFERENCE_TIME* end) = 0;
    // The Is methods answer with S_OK or S_FALSE. Both pass SUCCEEDED, so compare with S_OK.
    virtual HRESULT IsSyncPoint() = 0;
    virtual HRESULT SetSyncPoint(BOOL set) = 0;
    virtual HRESULT IsPreroll() = 0;
    virtual HRESULT SetPreroll(BOOL set) = 0;
    virtual LONG GetActualDataLength() = 0;
    virtual HRESULT SetActualDataLength(LONG length) = 0;
    // The type is null if it hasn't changed since the previous sample. Otherwise the caller owns
    // the copy and must free it.
    virtual HRESULT GetMediaType(AM_MEDIA_TYPE** type) = 0;
    virtual HRESULT SetMediaType(const AM_MEDIA_TYPE* type) = 0;
    virtual HRESULT IsDiscontinuity() = 0;
    virtual HRESULT SetDiscontinuity(BOOL set) = 0;
    virtual HRESULT GetMediaTime(LONGLONG* start, LONGLONG* end) = 0;
    virtual HRESULT SetMediaTime(const LONGLONG* start, const LONGLONG* end) = 0;
};

// cBuffers is a count; the other fields are in bytes. An alignment of 1 allows any address.
struct ALLOCATOR_PROPERTIES {
    LONG cBuffers;
    LONG cbBuffer;
    LONG cbAlign;
    LONG cbPrefix;
};

struct IMemAllocator : IUnknown {
    static constexpr GUID iid = ToGuid("56A8689C-0AD4-11CE-B03A-0020AF0BA770");
    // The allocator may choose other values than requested, so the caller must check `actual`.
    virtual HRESULT SetProperties(const ALLOCATOR_PROPERTIES* request, ALLOCATOR_PROPERTIES* actual) = 0;
    virtual HRESULT GetProperties(ALLOCATOR_PROPERTIES* properties) = 0;
    virtual HRESULT Commit() = 0;
    virtual HRESULT Decommit() = 0;
    // This needs a Commit first and can block while all buffers are in use.
    virtual HRESULT GetBuffer(IMediaSample** sample, const REFERENCE_TIME* start, const REFERENCE_TIME* end,
                              DWORD flags) = 0;
    virtual HRESULT ReleaseBuffer(IMediaSample* sample) = 0;
};

// The pins agree on an allocator, which NotifyAllocator announces, before the first Receive.
struct IMemInputPin : IUnknown {
    static constexpr GUID iid = ToGuid("56A8689D-0AD4-11CE-B03A-0020AF0BA770");
    virtual HRESULT GetAllocator(IMemAllocator** allocator) = 0;
    virtual HRESULT NotifyAllocator(IMemAllocator* allocator, BOOL readOnly) = 0;
    virtual HRESULT GetAllocatorRequirements(ALLOCATOR_PROPERTIES* properties) = 0;
    virtual HRESULT Receive(IMediaSample* sample) = 0;
    virtual HRESULT ReceiveMultiple(IMediaSample** samples, LONG count, LONG* processed) = 0;
    virtual HRESULT ReceiveCanBlock() = 0;
};
