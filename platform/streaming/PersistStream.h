// Saves a component to a stream and loads it again. The data begins with the component's version, as a text
// of 12 wide characters. Derived classes read and write the rest, which is called the body.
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

    virtual HRESULT WriteToStream(IStream* stream) = 0;
    virtual HRESULT ReadFromStream(IStream* stream) = 0;
    virtual uint64_t GetBodySizeMax() = 0;

private:
    std::atomic<bool> dirty_ = false;
};
