// The desktop's folders, files and modules, and the program that opens documents.
#pragma once

#include "platform/Types.h"

#include <string>

constexpr int CSIDL_PERSONAL = 0x05;       // documents
constexpr int CSIDL_APPDATA = 0x1A;        // application data of the user
constexpr int CSIDL_COMMON_APPDATA = 0x23; // data for all users
constexpr int CSIDL_PROGRAM_FILES = 0x26;  // where plug-ins of other makers are installed
constexpr int CSIDL_FLAG_CREATE = 0x8000;  // create the folder when it is missing

// Gives the folder's path without a separator at its end. Fails, with an empty path,
// when the folder is unknown or could not be created.
PLATFORM_API HRESULT SHGetFolderPath(int folder, std::string& path);

// The order in which people look for file names: whatever their case, and numbers in them
// count as numbers.
PLATFORM_API bool ComesBefore(const std::string& a, const std::string& b);

// Opens a file, a folder or a URL with the desktop's program for it. False when
// there is no such file or no program for it, as far as half a second tells.
PLATFORM_API bool ShellExecute(const std::string& document);

// The absolute path of the program or library that holds the address; null stands
// for the running program. Empty when the address is in none.
PLATFORM_API std::string GetModuleFileName(const void* address);

// Loads a library; null when that fails.
PLATFORM_API void* LoadLibraryA(const char* fileName);
PLATFORM_API void* GetProcAddress(void* module, const char* name);
PLATFORM_API BOOL FreeLibrary(void* module);
