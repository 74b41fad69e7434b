#pragma once

#include "platform/com/Unknown.h"

// Some hosts store an additional number with each media sample. Only the host knows its meaning.
struct ISampleExtension : IUnknown {
    static constexpr GUID iid = ToGuid("447DA113-4AC8-4833-849A-2BA285E1E52B");
    virtual HRESULT GetValue(LONG* value) = 0;
    virtual HRESULT SetValue(LONG value) = 0;
};
