#include "platform/streaming/MediaSample.h"

#include "platform/streaming/BaseObject.h"
#include "platform/streaming/MemAllocator.h"
#include "platform/streaming/Results.h"

void CMediaSample::Renew() {
    m_references = 1;
    m_length = m_size;
    m_hasStart = m_hasEnd = m_syncPoint = m_preroll = m_discontinuity = false;
}

HRESULT CMediaSample::QueryInterface(const GUID& wanted, void** object) {
    if (!object) return E_POINTER;
    *object = nullptr;
    if (wanted == IUnknown::iid || wanted == IMediaSample::iid)
        return GetInterface<IMediaSample>(this, object);
    return E_NOINTERFACE;
}

ULONG CMediaSample::Release() {
    const ULONG left = --m_references;
    if (left == 0) m_allocator.ReleaseBuffer(this); // this may be gone afterwards
    return left;
}

HRESULT CMediaSample::GetPointer(BYTE** data) {
    if (!data) return E_POINTER;
    *data = m_data;
    return S_OK;
}

HRESULT CMediaSample::GetTime(REFERENCE_TIME* start, REFERENCE_TIME* end) {
    if (!start || !end) return E_POINTER;
    if (!m_hasStart) return VFW_E_SAMPLE_TIME_NOT_SET;
    *start = m_start;
    *end = m_hasEnd ? m_end : m_start + 1;
    return m_hasEnd ? S_OK : VFW_S_NO_STOP_TIME;
}

HRESULT CMediaSample::SetTime(const REFERENCE_TIME* start, const REFERENCE_TIME* end) {
    m_hasStart = start;
    m_hasEnd = start && end;
    if (m_hasStart) m_start = *start;
    if (m_hasEnd) m_end = *end;
    return S_OK;
}

HRESULT CMediaSample::SetActualDataLength(LONG length) {
    if (length < 0 || length > m_size) return VFW_E_BUFFER_OVERFLOW;
    m_length = length;
    return S_OK;
}

HRESULT CMediaSample::GetMediaType(AM_MEDIA_TYPE** type) {
    if (!type) return E_POINTER;
    *type = nullptr;
    return S_FALSE;
}

HRESULT CMediaSample::GetMediaTime(LONGLONG*, LONGLONG*) { return VFW_E_MEDIA_TIME_NOT_SET; }
