// Each interface has its identifier in `iid`. The order of its functions must never change, since
// hosts and plug-ins that are already compiled rely on it.
#pragma once

#include "platform/Guid.h"

constexpr HRESULT CLASS_E_NOAGGREGATION = MakeResult(0x80040110);
constexpr HRESULT CLASS_E_CLASSNOTAVAILABLE = MakeResult(0x80040111);
constexpr HRESULT REGDB_E_CLASSNOTREG = MakeResult(0x80040154);

struct IUnknown {
    static constexpr GUID iid = ToGuid("00000000-0000-0000-C000-000000000046");
    virtual HRESULT QueryInterface(const GUID& wanted, void** object) = 0;
    virtual ULONG AddRef() = 0;
    virtual ULONG Release() = 0;
};

struct IClassFactory : IUnknown {
    static constexpr GUID iid = ToGuid("00000001-0000-0000-C000-000000000046");
    virtual HRESULT CreateInstance(IUnknown* outer, const GUID& wanted, void** object) = 0;
    virtual HRESULT LockServer(BOOL lock) = 0;
};
