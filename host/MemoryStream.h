// A stream in memory. Writing appends to its end and does not move the position for reading.
#pragma once

#include "platform/com/Persist.h"
#include "platform/streaming/BaseObject.h"

#include <string>

namespace Host {

class MemoryStream final : public CUnknown, public IStream {
public:
    explicit MemoryStream(std::string bytes = "") : CUnknown(nullptr), bytes_(std::move(bytes)) {}
    DECLARE_IUNKNOWN

    const std::string& GetBytes() const { return bytes_; }

    // For tests of failures: from now on, at most this many bytes can be read and written in total.
    void SetLimit(size_t bytes) { limit_ = bytes; }

    HRESULT Read(void* data, ULONG size, ULONG* read) override;
    HRESULT Write(const void* data, ULONG size, ULONG* written) override;

protected:
    HRESULT NonDelegatingQueryInterface(const GUID& wanted, void** object) override {
        if (wanted == IStream::iid) return GetInterface<IStream>(this, object);
        return CUnknown::NonDelegatingQueryInterface(wanted, object);
    }

private:
    std::string bytes_;
    size_t position_ = 0;
    size_t limit_ = SIZE_MAX;
};

} // namespace Host
