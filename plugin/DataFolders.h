// Folders named after a maker and a program or library. Those of the person or the computer
// are made where they are missing; where their root is unknown, the answer is empty.
#pragma once

#include "foundation/core/CharString.h"

namespace Ardel::Audio::Plugin {

// The first component may be empty.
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

// "X data" beside X.so or the program X, or beside the file that X.so links to; never made.
Core::CCharString GetDllDataFolder();
Core::CCharString GetProcessDataFolder();
Core::CCharString GetDataFolderOf(const char* modulePath);

// How a file is named in what is stored: one below the folder by its path there, so that it is found
// when the folder has moved.
Core::CCharString GetStoredPath(const char* path, const char* folder);
Core::CCharString FindStoredPath(const char* stored, const char* folder);

} // namespace Ardel::Audio::Plugin
