// A buffer for media data, with the properties of the data. When the last reference is released, the buffer
// returns to its allocator, which uses it again.
#pragma once

#include "platform/streaming/Samples.h"

#include <atomic>

class CMemAllocator;

class CMediaSample : public IMediaSample {
public:
    CMediaSample(CMemAllocator& allocator, BYTE* data, LONG size)
        : allocator_(allocator), data_(data), size_(size) {}
    virtual ~CMediaSample() = default;
    CMediaSample(const CMediaSample&) = delete;
    CMediaSample& operator=(const CMediaSample&) = delete;

    // Resets the properties, and the reference count to 1. The allocator calls it before GetBuffer returns.
    virtual void PrepareForUse();

    HRESULT QueryInterface(const GUID& wanted, void** object) override;
    ULONG AddRef() override { return ++references_; }
    ULONG Release() override;

    HRESULT GetPointer(BYTE** data) override;
    LONG GetSize() override { return size_; }
    HRESULT GetTime(REFERENCE_TIME* start, REFERENCE_TIME* end) override;
    HRESULT SetTime(const REFERENCE_TIME* start, const REFERENCE_TIME* end) override;
    HRESULT IsSyncPoint() override { return syncPoint_ ? S_OK : S_FALSE; }
    HRESULT SetSyncPoint(BOOL set) override { return syncPoint_ = set, S_OK; }
    HRESULT IsPreroll() override { return preroll_ ? S_OK : S_FALSE; }
    HRESULT SetPreroll(BOOL set) override { return preroll_ = set, S_OK; }
    LONG GetActualDataLength() override { return length_; }
    HRESULT SetActualDataLength(LONG length) override;
    HRESULT IsDiscontinuity() override { return discontinuity_ ? S_OK : S_FALSE; }
    HRESULT SetDiscontinuity(BOOL set) override { return discontinuity_ = set, S_OK; }

    // The type can't change during a stream. Media times (frame numbers, for example) are not supported.
    HRESULT GetMediaType(AM_MEDIA_TYPE** type) override;
    HRESULT SetMediaType(const AM_MEDIA_TYPE* type) override { return type ? E_NOTIMPL : S_OK; }
    HRESULT GetMediaTime(LONGLONG* start, LONGLONG* end) override;
    HRESULT SetMediaTime(const LONGLONG* start, const LONGLONG*) override { return start ? E_NOTIMPL : S_OK; }

private:
    CMemAllocator& allocator_;
    BYTE* const data_;
    const LONG size_;
    std::atomic<ULONG> references_ = 0;
    LONG length_ = 0;
    bool hasStart_ = false;
    bool hasEnd_ = false;
    bool syncPoint_ = false;
    bool preroll_ = false;
    bool discontinuity_ = false;
    REFERENCE_TIME start_ = 0;
    REFERENCE_TIME end_ = 0;
};
