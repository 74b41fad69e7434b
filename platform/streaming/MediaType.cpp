/*
 * Copies and frees media types together with what they own: the format block and a reference to
 * pUnk. CMediaType builds on the free functions, so its copies and destructor follow the same
 * ownership rules. A failed copy owns nothing, which is why CreateMediaType then frees only the
 * structure and the constructor can simply throw.
 */
#include "platform/streaming/MediaType.h"

#include "platform/com/TaskMemory.h"

#include <new>
#include <utility>

HRESULT CopyMediaType(AM_MEDIA_TYPE* target, const AM_MEDIA_TYPE& source) {
    *target = source;
    // The assignment has also copied the source's block pointer. Without this reset, a failed
    // allocation would leave two owners of one block.
    target->cbFormat = 0;
    target->pbFormat = nullptr;
    if (source.cbFormat && source.pbFormat) {
        target->pbFormat = static_cast<BYTE*>(CoTaskMemAlloc(source.cbFormat));
        if (!target->pbFormat) {
            target->pUnk = nullptr; // the copy has no reference to it yet
            return E_OUTOFMEMORY;
        }
        target->cbFormat = source.cbFormat;
        std::memcpy(target->pbFormat, source.pbFormat, source.cbFormat);
    }
    if (target->pUnk) target->pUnk->AddRef();
    return S_OK;
}

void FreeMediaType(AM_MEDIA_TYPE& type) {
    CoTaskMemFree(std::exchange(type.pbFormat, nullptr));
    type.cbFormat = 0;
    if (IUnknown* object = std::exchange(type.pUnk, nullptr)) object->Release();
}

AM_MEDIA_TYPE* CreateMediaType(const AM_MEDIA_TYPE& source) {
    auto* type = static_cast<AM_MEDIA_TYPE*>(CoTaskMemAlloc(sizeof(AM_MEDIA_TYPE)));
    if (type && FAILED(CopyMediaType(type, source))) CoTaskMemFree(std::exchange(type, nullptr));
    return type;
}

void DeleteMediaType(AM_MEDIA_TYPE* type) {
    if (!type) return;
    FreeMediaType(*type);
    CoTaskMemFree(type);
}

CMediaType::CMediaType(const AM_MEDIA_TYPE& source) {
    if (FAILED(CopyMediaType(this, source))) throw std::bad_alloc();
}

// Leaves the source empty, so its destructor frees nothing.
CMediaType::CMediaType(CMediaType&& source) noexcept
    : AM_MEDIA_TYPE(std::exchange(static_cast<AM_MEDIA_TYPE&>(source), AM_MEDIA_TYPE())) {}

// `source` is already a separate value, so a failed copy throws before this object changes. After
// the swap, its destructor frees the old contents.
CMediaType& CMediaType::operator=(CMediaType source) noexcept {
    std::swap(static_cast<AM_MEDIA_TYPE&>(*this), static_cast<AM_MEDIA_TYPE&>(source));
    return *this;
}

bool CMediaType::SetFormat(const void* format, ULONG size) {
    auto* block = static_cast<BYTE*>(CoTaskMemAlloc(size));
    if (!block) return false;
    std::memcpy(block, format, size);
    // The old block is freed last, so `format` may point into it, and a failed allocation keeps
    // the old format.
    CoTaskMemFree(std::exchange(pbFormat, block));
    cbFormat = size;
    return true;
}

// Ignores the sample size, the two flags and pUnk. Sizes are compared before the blocks, so memcmp
// stays within both.
bool CMediaType::operator==(const AM_MEDIA_TYPE& other) const {
    return majortype == other.majortype && subtype == other.subtype && formattype == other.formattype &&
           cbFormat == other.cbFormat &&
           (cbFormat == 0 || std::memcmp(pbFormat, other.pbFormat, cbFormat) == 0);
}
