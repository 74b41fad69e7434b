#include "plugin/DataFolders.h"

#include "foundation/system/Folders.h"
#include "platform/Shell.h"

#include <filesystem>

namespace Ardel::Audio::Plugin {

using Core::CCharString;

namespace {

// Any address in this library identifies its file.
CCharString GetDllPath() { return GetModuleFileName(reinterpret_cast<const void*>(&MakeFolderPath)).c_str(); }
CCharString GetProcessPath() { return GetModuleFileName(nullptr).c_str(); }

CCharString GetDataFolderNextTo(const char* modulePath) {
    const CCharString module(modulePath);
    CCharString name = module.DuplicateFileTitle();
    name.Append(" data");
    CCharString folder = module.DuplicateFolder();
    folder.AppendPath(name.GetString());
    return folder;
}

CCharString CreateFolderBelow(int (*getRoot)(CCharString&), const char* first, const char* second) {
    CCharString root;
    getRoot(root);
    return MakeFolderPath(root.GetString(), first, second);
}

} // namespace

CCharString MakeFolderPath(const char* root, const char* first, const char* second) {
    CCharString path(root);
    if (path.IsEmpty()) return path;
    if (first && *first) path.AppendPath(first);
    path.AppendPath(second);
    System::CreateFolderTree(path.GetString());
    return path;
}

CCharString GetUserAppDataFolderPath(const char* first, const char* second) {
    return CreateFolderBelow(System::GetUserAppDataFolder, first, second);
}
CCharString GetUserAppDataFolderForDll(const char* company) {
    return GetUserAppDataFolderPath(company, GetDllPath().DuplicateFileTitle().GetString());
}
CCharString GetUserAppDataFolderForProcess(const char* company) {
    return GetUserAppDataFolderPath(company, GetProcessPath().DuplicateFileTitle().GetString());
}

CCharString GetDocumentsFolderPath(const char* first, const char* second) {
    return CreateFolderBelow(System::GetDocumentsFolder, first, second);
}
CCharString GetDocumentsFolderForDll(const char* company) {
    return GetDocumentsFolderPath(company, GetDllPath().DuplicateFileTitle().GetString());
}
CCharString GetDocumentsFolderForProcess(const char* company) {
    return GetDocumentsFolderPath(company, GetProcessPath().DuplicateFileTitle().GetString());
}

CCharString GetCommonAppDataFolderPath(const char* first, const char* second) {
    return CreateFolderBelow(System::GetCommonAppDataFolder, first, second);
}
CCharString GetCommonAppDataFolderForDll(const char* company) {
    return GetCommonAppDataFolderPath(company, GetDllPath().DuplicateFileTitle().GetString());
}
CCharString GetCommonAppDataFolderForProcess(const char* company) {
    return GetCommonAppDataFolderPath(company, GetProcessPath().DuplicateFileTitle().GetString());
}

CCharString GetDllDataFolder() { return GetDataFolderOf(GetDllPath().GetString()); }
CCharString GetProcessDataFolder() { return GetDataFolderOf(GetProcessPath().GetString()); }

CCharString GetDataFolderOf(const char* modulePath) {
    if (!modulePath || !*modulePath) return "";
    const CCharString folder = GetDataFolderNextTo(modulePath);
    if (System::IsDirectory(folder.GetString())) return folder;
    // The module may be a link to the installed file.
    std::error_code error;
    const std::string linkTarget = std::filesystem::canonical(modulePath, error).string();
    if (error) return folder;
    const CCharString targetFolder = GetDataFolderNextTo(linkTarget.c_str());
    return System::IsDirectory(targetFolder.GetString()) ? targetFolder : folder;
}

CCharString ToStoredPath(const char* path, const char* folder) {
    CCharString stored(path);
    if (stored.MakeRelativePath(folder)) stored.Replace("/", "\\");
    return stored;
}

CCharString FindStoredPath(const char* stored, const char* folder) {
    if (!*stored) return "";
    CCharString path(stored);
    if (!path.MakeAbsolutePath(folder)) path.NormalizePath();
    return System::FindPathIgnoringCase(path.GetString());
}

} // namespace Ardel::Audio::Plugin
