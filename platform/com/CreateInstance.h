// Creates components of registered classes from the libraries that hold them.
#pragma once

#include "platform/com/Unknown.h"

// Loads the library named under CLSID\{class}\InprocServer32 unless it is loaded, and
// asks its class factory for an object.
PLATFORM_API HRESULT CoCreateInstance(const GUID& classId, IUnknown* outer, const GUID& wanted,
                                      void** object);

// Unloads those libraries loaded above that have no objects any more.
PLATFORM_API void CoFreeUnusedLibraries();

// Components work on every thread without preparation.
inline HRESULT CoInitialize(void*) { return S_OK; }
inline void CoUninitialize() {}
