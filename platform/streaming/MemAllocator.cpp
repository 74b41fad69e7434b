#include "platform/streaming/MemAllocator.h"

#include "platform/streaming/Results.h"

#include <algorithm>
#include <cstddef>
#include <cstdlib>
#include <utility>

CMemAllocator::~CMemAllocator() { FreeBuffers(); }

HRESULT CMemAllocator::NonDelegatingQueryInterface(const GUID& wanted, void** object) {
    if (wanted == IMemAllocator::iid) return GetInterface<IMemAllocator>(this, object);
    return CUnknown::NonDelegatingQueryInterface(wanted, object);
}

HRESULT CMemAllocator::SetProperties(const ALLOCATOR_PROPERTIES* request, ALLOCATOR_PROPERTIES* actual) {
    if (!request || !actual) return E_POINTER;
    *actual = {};
    const LONG align = request->cbAlign;
    if (align <= 0 || (align & (align - 1)) != 0) return VFW_E_BADALIGN;
    const int64_t end = int64_t{request->cbPrefix} + request->cbBuffer;
    const int64_t stride = (end + align - 1) / align * align;
    if (request->cBuffers <= 0 || request->cbBuffer <= 0 || request->cbPrefix < 0 ||
        stride > INT32_MAX / request->cBuffers)
        return E_INVALIDARG;
    std::lock_guard guard(m_lock);
    if (m_committed) return VFW_E_ALREADY_COMMITTED;
    if (!m_samples.empty()) return VFW_E_BUFFERS_OUTSTANDING;
    m_properties = *request;
    m_properties.cbBuffer = static_cast<LONG>(stride - request->cbPrefix);
    *actual = m_properties;
    return S_OK;
}

HRESULT CMemAllocator::GetProperties(ALLOCATOR_PROPERTIES* properties) {
    if (!properties) return E_POINTER;
    std::lock_guard guard(m_lock);
    *properties = m_properties;
    return S_OK;
}

std::unique_ptr<CMediaSample> CMemAllocator::CreateSample(BYTE* data, LONG size) {
    return std::make_unique<CMediaSample>(*this, data, size);
}

HRESULT CMemAllocator::Commit() {
    std::lock_guard guard(m_lock);
    if (m_committed) return S_OK;
    if (m_properties.cBuffers == 0) return VFW_E_SIZENOTSET;
    if (m_samples.empty()) { // else they are still there since the last time
        const size_t align = std::max<size_t>(m_properties.cbAlign, alignof(std::max_align_t));
        const size_t stride = m_properties.cbPrefix + m_properties.cbBuffer;
        const size_t size = (stride * m_properties.cBuffers + align - 1) / align * align;
        m_memory = static_cast<BYTE*>(std::aligned_alloc(align, size));
        if (!m_memory) return E_OUTOFMEMORY;
        std::memset(m_memory, 0, size);
        for (LONG i = 0; i < m_properties.cBuffers; ++i) {
            BYTE* data = m_memory + i * stride + m_properties.cbPrefix;
            m_samples.push_back(CreateSample(data, m_properties.cbBuffer));
            m_free.push_back(m_samples.back().get());
        }
    }
    m_committed = true;
    return S_OK;
}

HRESULT CMemAllocator::Decommit() {
    std::lock_guard guard(m_lock);
    m_committed = false;
    m_changed.notify_all();
    if (m_free.size() == m_samples.size()) FreeBuffers();
    return S_OK;
}

void CMemAllocator::FreeBuffers() {
    m_free.clear();
    m_samples.clear();
    std::free(std::exchange(m_memory, nullptr));
}

HRESULT CMemAllocator::GetBuffer(IMediaSample** sample, const REFERENCE_TIME* start,
                                 const REFERENCE_TIME* end, DWORD) {
    if (!sample) return E_POINTER;
    *sample = nullptr;
    std::unique_lock guard(m_lock);
    m_changed.wait(guard, [&] { return !m_committed || !m_free.empty(); });
    if (!m_committed) return VFW_E_NOT_COMMITTED;
    CMediaSample* free = m_free.back();
    m_free.pop_back();
    guard.unlock();
    free->Renew();
    free->SetTime(start, end);
    AddRef(); // a sample that is out keeps the allocator
    *sample = free;
    return S_OK;
}

HRESULT CMemAllocator::ReleaseBuffer(IMediaSample* sample) {
    if (!sample) return E_POINTER;
    {
        std::lock_guard guard(m_lock);
        m_free.push_back(static_cast<CMediaSample*>(sample));
        m_changed.notify_one();
        if (!m_committed && m_free.size() == m_samples.size()) FreeBuffers();
    }
    Release();
    return S_OK;
}
