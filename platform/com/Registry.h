// The registry of component classes: keys with subkeys and named text values, kept in
// files and shared by all processes of the user.
//
// It lies in the folder that the environment variable PLATFORM_REGISTRY names, else in
// "registry" below the user's application data. Names of keys are paths with "\".
#pragma once

#include "platform/Guid.h"

#include <string>

using HKEY = struct RegistryKey*;
inline const HKEY HKEY_CLASSES_ROOT = reinterpret_cast<HKEY>(uintptr_t{0x80000000});

// What the calls answer.
constexpr LONG ERROR_SUCCESS = 0;
constexpr LONG ERROR_FILE_NOT_FOUND = 2;
constexpr LONG ERROR_ACCESS_DENIED = 5;
constexpr LONG ERROR_WRITE_FAULT = 29;
constexpr LONG ERROR_INVALID_PARAMETER = 87;
constexpr LONG ERROR_NO_MORE_ITEMS = 259;
constexpr HRESULT HRESULT_FROM_WIN32(LONG error) {
    return error <= 0 ? error : MakeResult(0x80070000u | (static_cast<uint32_t>(error) & 0xFFFF));
}

// Creates what is missing of the path, or opens what is there.
PLATFORM_API LONG RegCreateKeyEx(HKEY parent, const std::string& path, HKEY* key);
PLATFORM_API LONG RegOpenKeyEx(HKEY parent, const std::string& path, HKEY* key);
PLATFORM_API LONG RegCloseKey(HKEY key);
// A value keeps exactly the given bytes, with or without an end zero. The empty name
// stands for the key's default value.
PLATFORM_API LONG RegSetValueEx(HKEY key, const std::string& name, const void* data, DWORD size);
PLATFORM_API LONG RegQueryValueEx(HKEY key, const std::string& name, std::string& bytes);
PLATFORM_API LONG RegEnumKeyEx(HKEY key, DWORD index, std::string& name);
// Refuses a key that has subkeys.
PLATFORM_API LONG RegDeleteKey(HKEY parent, const std::string& path);
// An identifier as the names of keys and their values give it.
PLATFORM_API std::string ToText(const GUID& guid);
// Deletes a key with all that is below it.
PLATFORM_API LONG DeleteKeyRecursive(HKEY parent, const std::string& path);
