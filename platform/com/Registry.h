// The registry of component classes, which all processes of the user share. It consists of keys
// with subkeys and named values; the path of a key has the form "key\subkey".
//
// It is stored in the folder given by the environment variable PLATFORM_REGISTRY or, without
// this variable, in "registry" in the user's folder for application data.
#pragma once

#include "platform/Guid.h"

#include <string>

using HKEY = struct RegistryKey*;
inline const HKEY HKEY_CLASSES_ROOT = reinterpret_cast<HKEY>(uintptr_t{0x80000000});

constexpr LONG ERROR_SUCCESS = 0;
constexpr LONG ERROR_FILE_NOT_FOUND = 2;
constexpr LONG ERROR_ACCESS_DENIED = 5;
constexpr LONG ERROR_WRITE_FAULT = 29;
constexpr LONG ERROR_INVALID_PARAMETER = 87;
constexpr LONG ERROR_NO_MORE_ITEMS = 259;
constexpr HRESULT HRESULT_FROM_WIN32(LONG error) {
    return error <= 0 ? error : MakeResult(0x80070000u | (static_cast<uint32_t>(error) & 0xFFFF));
}

// Opens the key. If it doesn't exist, it is created first, together with missing keys above it.
PLATFORM_API LONG RegCreateKeyEx(HKEY parent, const std::string& path, HKEY* key);
PLATFORM_API LONG RegOpenKeyEx(HKEY parent, const std::string& path, HKEY* key);
PLATFORM_API LONG RegCloseKey(HKEY key);
// Stores exactly the given bytes: a text has a final zero only if `size` includes it. An empty name
// means the default value of the key.
PLATFORM_API LONG RegSetValueEx(HKEY key, const std::string& name, const void* data, DWORD size);
PLATFORM_API LONG RegQueryValueEx(HKEY key, const std::string& name, std::string& bytes);
PLATFORM_API LONG RegEnumKeyEx(HKEY key, DWORD index, std::string& name);
// Fails if the key has subkeys.
PLATFORM_API LONG RegDeleteKey(HKEY parent, const std::string& path);
// Returns the form used in the registry: "{00000000-0000-0000-C000-000000000046}".
PLATFORM_API std::string ToText(const GUID& guid);
PLATFORM_API LONG DeleteKeyRecursive(HKEY parent, const std::string& path);
