// One buffer of an allocator with what is known of its content. The last release gives
// it back to the allocator.
#pragma once

#include "platform/streaming/Samples.h"

#include <atomic>

class CMemAllocator;

class CMediaSample : public IMediaSample {
public:
    CMediaSample(CMemAllocator& allocator, BYTE* data, LONG size)
        : m_allocator(allocator), m_data(data), m_size(size) {}
    virtual ~CMediaSample() = default;
    CMediaSample(const CMediaSample&) = delete;
    CMediaSample& operator=(const CMediaSample&) = delete;

    // Called by the allocator before it hands the sample out: as new, with one reference.
    virtual void Renew();

    HRESULT QueryInterface(const GUID& wanted, void** object) override;
    ULONG AddRef() override { return ++m_references; }
    ULONG Release() override;

    HRESULT GetPointer(BYTE** data) override;
    LONG GetSize() override { return m_size; }
    HRESULT GetTime(REFERENCE_TIME* start, REFERENCE_TIME* end) override;
    HRESULT SetTime(const REFERENCE_TIME* start, const REFERENCE_TIME* end) override;
    HRESULT IsSyncPoint() override { return m_syncPoint ? S_OK : S_FALSE; }
    HRESULT SetSyncPoint(BOOL set) override { return m_syncPoint = set, S_OK; }
    HRESULT IsPreroll() override { return m_preroll ? S_OK : S_FALSE; }
    HRESULT SetPreroll(BOOL set) override { return m_preroll = set, S_OK; }
    LONG GetActualDataLength() override { return m_length; }
    HRESULT SetActualDataLength(LONG length) override;
    HRESULT IsDiscontinuity() override { return m_discontinuity ? S_OK : S_FALSE; }
    HRESULT SetDiscontinuity(BOOL set) override { return m_discontinuity = set, S_OK; }

    // A stream keeps its type, and counts no media time.
    HRESULT GetMediaType(AM_MEDIA_TYPE** type) override;
    HRESULT SetMediaType(const AM_MEDIA_TYPE* type) override { return type ? E_NOTIMPL : S_OK; }
    HRESULT GetMediaTime(LONGLONG* start, LONGLONG* end) override;
    HRESULT SetMediaTime(const LONGLONG* start, const LONGLONG*) override { return start ? E_NOTIMPL : S_OK; }

private:
    CMemAllocator& m_allocator;
    BYTE* const m_data;
    const LONG m_size;
    std::atomic<ULONG> m_references = 0;
    LONG m_length = 0;
    bool m_hasStart = false;
    bool m_hasEnd = false;
    bool m_syncPoint = false;
    bool m_preroll = false;
    bool m_discontinuity = false;
    REFERENCE_TIME m_start = 0;
    REFERENCE_TIME m_end = 0;
};
