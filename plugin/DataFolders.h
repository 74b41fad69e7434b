// Folders for data of the plug-in or the host program. The functions with "AppData" or "Documents" in their
// names create missing folders. They return an empty path if the parent folder is unknown.
#pragma once

#include "foundation/core/CharString.h"

namespace Ardel::Audio::Plugin {

// Creates the folder root/first/second and returns its path. `first` may be empty or null.
Core::CCharString MakeFolderPath(const char* root, const char* first, const char* second);

Core::CCharString GetUserAppDataFolderPath(const char* first, const char* second);
Core::CCharString GetUserAppDataFolderForDll(const char* company);
Core::CCharString GetUserAppDataFolderForProcess(const char* company);
Core::CCharString GetDocumentsFolderPath(const char* first, const char* second);
Core::CCharString GetDocumentsFolderForDll(const char* company);
Core::CCharString GetDocumentsFolderForProcess(const char* company);
Core::CCharString GetCommonAppDataFolderPath(const char* first, const char* second);
Core::CCharString GetCommonAppDataFolderForDll(const char* company);
Core::CCharString GetCommonAppDataFolderForProcess(const char* company);

// The data folder of X.so or the program X is called "X data" and is next to that file. If there is none and
// the file is a link, the data folder next to the link's target is used.
Core::CCharString GetDllDataFolder();
Core::CCharString GetProcessDataFolder();
Core::CCharString GetDataFolderOf(const char* modulePath);

// Converts a path for storing it in a file. If it is below `folder`, the result is relative, so that
// FindStoredPath still finds the file when the folder has been moved.
Core::CCharString ToStoredPath(const char* path, const char* folder);
Core::CCharString FindStoredPath(const char* stored, const char* folder);

} // namespace Ardel::Audio::Plugin
