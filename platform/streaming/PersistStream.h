// Stores a component in a stream behind its version, a text of 12 wide characters. The
// component derives from this beside its other bases and gives class and body.
#pragma once

#include "platform/com/Persist.h"

#include <atomic>

class CPersistStream : public IPersistStream {
public:
    HRESULT IsDirty() override { return dirty_ ? S_OK : S_FALSE; }
    HRESULT Load(IStream* stream) override;
    HRESULT Save(IStream* stream, BOOL clearDirty) override;
    HRESULT GetSizeMax(uint64_t* size) override;

protected:
    ~CPersistStream() = default;

    virtual int GetSoftwareVersion() { return 0; }
    virtual HRESULT WriteToStream(IStream* stream) = 0;
    virtual HRESULT ReadFromStream(IStream* stream) = 0;
    virtual uint64_t GetBodySizeMax() = 0;

private:
    std::atomic<bool> dirty_ = false;
};
