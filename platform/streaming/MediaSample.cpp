/*
 * Keeps the reference count, time stamps and data length of a reusable buffer. The allocator calls
 * PrepareForUse and SetTime before it hands a sample out, and the last Release gives the sample
 * back to it. Only the reference count is atomic; the other properties have no lock here.
 */
#include "platform/streaming/MediaSample.h"

#include "platform/streaming/BaseObject.h"
#include "platform/streaming/MemAllocator.h"
#include "platform/streaming/Results.h"

void CMediaSample::PrepareForUse() {
    references_ = 1;
    length_ = size_;
    hasStart_ = hasEnd_ = syncPoint_ = preroll_ = discontinuity_ = false;
}

HRESULT CMediaSample::QueryInterface(const GUID& wanted, void** object) {
    if (!object) return E_POINTER;
    *object = nullptr;
    if (wanted == IUnknown::iid || wanted == IMediaSample::iid)
        return GetInterface<IMediaSample>(this, object);
    return E_NOINTERFACE;
}

ULONG CMediaSample::Release() {
    // Kept in a local variable, because members can't be read after ReleaseBuffer.
    const ULONG left = --references_;
    if (left == 0) allocator_.ReleaseBuffer(this); // may delete this sample
    return left;
}

HRESULT CMediaSample::GetPointer(BYTE** data) {
    if (!data) return E_POINTER;
    *data = data_;
    return S_OK;
}

HRESULT CMediaSample::GetTime(REFERENCE_TIME* start, REFERENCE_TIME* end) {
    if (!start || !end) return E_POINTER;
    if (!hasStart_) return VFW_E_SAMPLE_TIME_NOT_SET;
    *start = start_;
    *end = hasEnd_ ? end_ : start_ + 1;
    // Both results are successes: a start of 500 without an end gives 500 and 501.
    return hasEnd_ ? S_OK : VFW_S_NO_STOP_TIME;
}

HRESULT CMediaSample::SetTime(const REFERENCE_TIME* start, const REFERENCE_TIME* end) {
    hasStart_ = start;
    // An end without a start is ignored.
    hasEnd_ = start && end;
    if (hasStart_) start_ = *start;
    if (hasEnd_) end_ = *end;
    return S_OK;
}

HRESULT CMediaSample::SetActualDataLength(LONG length) {
    // A rejected length leaves the previous one unchanged.
    if (length < 0 || length > size_) return VFW_E_BUFFER_OVERFLOW;
    length_ = length;
    return S_OK;
}

HRESULT CMediaSample::GetMediaType(AM_MEDIA_TYPE** type) {
    if (!type) return E_POINTER;
    *type = nullptr;
    return S_FALSE;
}

HRESULT CMediaSample::GetMediaTime(LONGLONG*, LONGLONG*) { return VFW_E_MEDIA_TIME_NOT_SET; }
