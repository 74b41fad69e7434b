// Standard folders, sorting of file names, opening documents, and dynamic libraries.
#pragma once

#include "platform/Types.h"

#include <string>

constexpr int CSIDL_PERSONAL = 0x05; // documents
constexpr int CSIDL_APPDATA = 0x1A;
constexpr int CSIDL_COMMON_APPDATA = 0x23;
constexpr int CSIDL_PROGRAM_FILES = 0x26; // where plug-ins of other makers are installed
constexpr int CSIDL_FLAG_CREATE = 0x8000;

// Sets `path` to one of the folders above, without a separator at its end. If the folder is unknown or can't
// be created, clears `path` and fails.
PLATFORM_API HRESULT SHGetFolderPath(int folder, std::string& path);

// Sorts file names as users expect it: regardless of case, and with numbers compared by their value, so
// that "Take 2" comes before "take 10".
PLATFORM_API bool ComesBefore(const std::string& a, const std::string& b);

// Opens a file, a folder or a URL with the desktop's program for it. Returns false if the file doesn't exist,
// or if opening fails within half a second. Later failures aren't noticed.
PLATFORM_API bool ShellExecute(const std::string& document);

// The absolute path of the program or library that contains `address`, or an empty text if none does. For a
// null address it is the path of the running program.
PLATFORM_API std::string GetModuleFileName(const void* address);

PLATFORM_API void* LoadLibraryA(const char* fileName);
PLATFORM_API void* GetProcAddress(void* module, const char* name);
PLATFORM_API BOOL FreeLibrary(void* module);
