#include "host/MemoryStream.h"

#include <algorithm>

namespace Host {

HRESULT MemoryStream::Read(void* data, ULONG size, ULONG* read) {
    const size_t count = std::min({size_t{size}, m_bytes.size() - m_position, m_limit});
    std::copy_n(m_bytes.data() + m_position, count, static_cast<char*>(data));
    m_position += count;
    m_limit -= count;
    if (read) *read = static_cast<ULONG>(count);
    return count == size ? S_OK : S_FALSE;
}

HRESULT MemoryStream::Write(const void* data, ULONG size, ULONG* written) {
    const size_t count = std::min(size_t{size}, m_limit);
    m_bytes.append(static_cast<const char*>(data), count);
    m_limit -= count;
    if (written) *written = static_cast<ULONG>(count);
    return count == size ? S_OK : E_FAIL;
}

} // namespace Host
