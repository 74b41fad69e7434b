#pragma once

#include "platform/com/Unknown.h"

// Loads the library that the registry lists at CLSID\{class}\InprocServer32, and has it create the object.
PLATFORM_API HRESULT CoCreateInstance(const GUID& classId, IUnknown* outer, const GUID& wanted,
                                      void** object);

// Unloads the libraries that CoCreateInstance has loaded and whose objects have all been released.
PLATFORM_API void CoFreeUnusedLibraries();

// These do nothing, since components can be used by every thread without initialization.
inline HRESULT CoInitialize(void*) { return S_OK; }
inline void CoUninitialize() {}
