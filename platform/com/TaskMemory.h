// Memory that one component may allocate and another one free.
#pragma once

#include "platform/com/Unknown.h"

#include <cstddef>

PLATFORM_API void* CoTaskMemAlloc(size_t size);
PLATFORM_API void CoTaskMemFree(void* block);

// Access to the same memory through an interface. Its remaining functions are left out, since none is called.
struct IMalloc : IUnknown {
    static constexpr GUID iid = ToGuid("00000002-0000-0000-C000-000000000046");
    virtual void* Alloc(size_t size) = 0;
    virtual void* Realloc(void* block, size_t size) = 0;
    virtual void Free(void* block) = 0;
};

constexpr DWORD MEMCTX_TASK = 1;
PLATFORM_API HRESULT CoGetMalloc(DWORD context, IMalloc** allocator);
