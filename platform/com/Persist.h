// Interfaces by which a component saves its state to a stream and loads it again.
#pragma once

#include "platform/com/Unknown.h"

// Both functions may process fewer than `size` bytes. The last argument returns how many were processed.
struct IStream : IUnknown {
    static constexpr GUID iid = ToGuid("0000000C-0000-0000-C000-000000000046");
    virtual HRESULT Read(void* data, ULONG size, ULONG* read) = 0;
    virtual HRESULT Write(const void* data, ULONG size, ULONG* written) = 0;
};

struct IPersist : IUnknown {
    static constexpr GUID iid = ToGuid("0000010C-0000-0000-C000-000000000046");
    virtual HRESULT GetClassID(GUID* classId) = 0;
};

struct IPersistStream : IPersist {
    static constexpr GUID iid = ToGuid("00000109-0000-0000-C000-000000000046");
    // Our plug-ins don't report edits here. Their editors report them to IPropertyPageSite::OnStatusChange.
    virtual HRESULT IsDirty() = 0;
    virtual HRESULT Load(IStream* stream) = 0;
    virtual HRESULT Save(IStream* stream, BOOL clearDirty) = 0;
    virtual HRESULT GetSizeMax(uint64_t* size) = 0;
};
