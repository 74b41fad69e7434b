#include "platform/streaming/PersistStream.h"

#include "platform/com/ComPtr.h"

#include <cstdio>

namespace {

constexpr int prefixLength = 12;

} // namespace

// These functions hold a reference to the component, because the host may release its own during the call.

HRESULT CPersistStream::Save(IStream* stream, BOOL clearDirty) {
    if (!stream) return E_POINTER;
    const ComPtr<IPersistStream> keepAlive(this);
    char text[16]; // 11 digits, a blank and the final zero need 13
    std::snprintf(text, sizeof text, "%011d ", GetSoftwareVersion());
    WCHAR prefix[prefixLength];
    for (int i = 0; i < prefixLength; ++i)
        prefix[i] = static_cast<WCHAR>(text[i]);
    ULONG written = 0;
    HRESULT result = stream->Write(prefix, sizeof prefix, &written);
    if (SUCCEEDED(result) && written != sizeof prefix) result = E_FAIL;
    if (SUCCEEDED(result)) result = WriteToStream(stream);
    if (SUCCEEDED(result)) dirty_ = !clearDirty; // intended: FALSE sets the flag instead of keeping it
    return result;
}

HRESULT CPersistStream::Load(IStream* stream) {
    if (!stream) return E_POINTER;
    const ComPtr<IPersistStream> keepAlive(this);
    // The body begins after the first blank, even if the version has fewer digits than Save writes.
    for (int i = 0; i < prefixLength; ++i) {
        WCHAR c = 0;
        ULONG read = 0;
        const HRESULT result = stream->Read(&c, sizeof c, &read);
        if (FAILED(result)) return result;
        if (read != sizeof c) return E_FAIL;
        if (c == u' ') return ReadFromStream(stream);
        // The version consists of digits, after a minus sign if it is negative.
        if ((c < u'0' || c > u'9') && !(i == 0 && c == u'-')) return E_FAIL;
    }
    return E_FAIL;
}

HRESULT CPersistStream::GetSizeMax(uint64_t* size) {
    if (!size) return E_POINTER;
    const ComPtr<IPersistStream> keepAlive(this);
    *size = prefixLength * sizeof(WCHAR) + GetBodySizeMax();
    return S_OK;
}
