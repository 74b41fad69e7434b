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
    const bool isPowerOfTwo = align > 0 && (align & (align - 1)) == 0;
    if (!isPowerOfTwo) return VFW_E_BADALIGN;
    const int64_t size = int64_t{request->cbPrefix} + request->cbBuffer;
    const int64_t stride = (size + align - 1) / align * align; // so that all buffers are aligned
    if (request->cBuffers <= 0 || request->cbBuffer <= 0 || request->cbPrefix < 0 ||
        stride > INT32_MAX / request->cBuffers)
        return E_INVALIDARG;
    std::lock_guard guard(lock_);
    if (committed_) return VFW_E_ALREADY_COMMITTED;
    if (!samples_.empty()) return VFW_E_BUFFERS_OUTSTANDING;
    properties_ = *request;
    // Includes the space for alignment: with a prefix of 4 bytes, a buffer of 10 and an alignment of 8, the
    // stride is 16, and the buffer gets 12 bytes.
    properties_.cbBuffer = static_cast<LONG>(stride - request->cbPrefix);
    *actual = properties_;
    return S_OK;
}

HRESULT CMemAllocator::GetProperties(ALLOCATOR_PROPERTIES* properties) {
    if (!properties) return E_POINTER;
    std::lock_guard guard(lock_);
    *properties = properties_;
    return S_OK;
}

std::unique_ptr<CMediaSample> CMemAllocator::CreateSample(BYTE* data, LONG size) {
    return std::make_unique<CMediaSample>(*this, data, size);
}

HRESULT CMemAllocator::Commit() {
    std::lock_guard guard(lock_);
    if (committed_) return S_OK;
    if (properties_.cBuffers == 0) return VFW_E_SIZENOTSET;
    // If some samples are still in use since Decommit, all buffers still exist and are used again.
    const bool mustAllocate = samples_.empty();
    if (mustAllocate && !AllocateBuffers()) return E_OUTOFMEMORY;
    committed_ = true;
    return S_OK;
}

bool CMemAllocator::AllocateBuffers() {
    const size_t align = std::max<size_t>(properties_.cbAlign, alignof(std::max_align_t));
    const size_t stride = properties_.cbPrefix + properties_.cbBuffer; // a multiple of cbAlign
    // Rounded up, because aligned_alloc requires a multiple of the alignment.
    const size_t size = (stride * properties_.cBuffers + align - 1) / align * align;
    memory_ = static_cast<BYTE*>(std::aligned_alloc(align, size));
    if (!memory_) return false;
    std::memset(memory_, 0, size);
    for (LONG i = 0; i < properties_.cBuffers; ++i) {
        BYTE* data = memory_ + i * stride + properties_.cbPrefix;
        samples_.push_back(CreateSample(data, properties_.cbBuffer));
        unused_.push_back(samples_.back().get());
    }
    return true;
}

HRESULT CMemAllocator::Decommit() {
    std::lock_guard guard(lock_);
    committed_ = false;
    changed_.notify_all();
    if (unused_.size() == samples_.size()) FreeBuffers();
    return S_OK;
}

void CMemAllocator::FreeBuffers() {
    unused_.clear();
    samples_.clear();
    std::free(std::exchange(memory_, nullptr));
}

HRESULT CMemAllocator::GetBuffer(IMediaSample** sample, const REFERENCE_TIME* start,
                                 const REFERENCE_TIME* end, DWORD) {
    if (!sample) return E_POINTER;
    *sample = nullptr;
    std::unique_lock guard(lock_);
    changed_.wait(guard, [&] { return !committed_ || !unused_.empty(); });
    if (!committed_) return VFW_E_NOT_COMMITTED;
    CMediaSample* next = unused_.back();
    unused_.pop_back();
    guard.unlock();
    next->PrepareForUse();
    next->SetTime(start, end);
    AddRef(); // until ReleaseBuffer, because the allocator must exist as long as its samples are used
    *sample = next;
    return S_OK;
}

HRESULT CMemAllocator::ReleaseBuffer(IMediaSample* sample) {
    if (!sample) return E_POINTER;
    {
        std::lock_guard guard(lock_);
        unused_.push_back(static_cast<CMediaSample*>(sample));
        changed_.notify_one();
        // Decommit couldn't free the buffers while one of them was in use.
        if (!committed_ && unused_.size() == samples_.size()) FreeBuffers();
    }
    // GetBuffer has added this reference. It may be the last one, so the lock isn't held here.
    Release();
    return S_OK;
}
