/*
 * Reads advance a position through the string while writes append to it, and both draw on one
 * shared byte budget.
 */
#include "host/MemoryStream.h"

#include <algorithm>

namespace Host {

HRESULT MemoryStream::Read(void* data, ULONG size, ULONG* read) {
    const size_t count = std::min({size_t{size}, bytes_.size() - position_, limit_});
    std::copy_n(bytes_.data() + position_, count, static_cast<char*>(data));
    position_ += count;
    limit_ -= count;
    if (read) *read = static_cast<ULONG>(count);
    return count == size ? S_OK : S_FALSE;
}

// Bytes that fit the limit are appended and counted even when E_FAIL is returned, so a failed
// write can leave a partial result.
HRESULT MemoryStream::Write(const void* data, ULONG size, ULONG* written) {
    const size_t count = std::min(size_t{size}, limit_);
    bytes_.append(static_cast<const char*>(data), count);
    limit_ -= count;
    if (written) *written = static_cast<ULONG>(count);
    return count == size ? S_OK : E_FAIL;
}

} // namespace Host
