#include "foundation/system/Folders.h"

#include "platform/ReplacementFile.h"
#include "platform/Shell.h"

#include <algorithm>
#include <cstring>
#include <filesystem>
#include <string>

namespace fs = std::filesystem;

namespace Ardel::System {

using Core::CCharString;

namespace {

int CompareIgnoringCase(const std::string& a, const std::string& b) {
    CCharString x(a.c_str());
    CCharString y(b.c_str());
    x.MakeLower();
    y.MakeLower();
    return std::strcmp(x.GetString(), y.GetString());
}

std::vector<std::string> ListFolder(const fs::path& folder) {
    std::vector<std::string> names;
    std::error_code error;
    for (fs::directory_iterator i(folder, error), end; !error && i != end; i.increment(error))
        names.push_back(i->path().filename().string());
    return names;
}

int GetFolder(int id, CCharString& folder) {
    std::string path;
    const HRESULT result = SHGetFolderPath(id | CSIDL_FLAG_CREATE, path);
    // If the folder can't be created, for example because the disk is full, this may be possible later.
    if (FAILED(result)) SHGetFolderPath(id, path);
    folder = path.c_str();
    return result;
}

} // namespace

bool OpenDocument(const char* path) { return path && ShellExecute(path); }

int GetCommonAppDataFolder(CCharString& folder) { return GetFolder(CSIDL_COMMON_APPDATA, folder); }
int GetUserAppDataFolder(CCharString& folder) { return GetFolder(CSIDL_APPDATA, folder); }
int GetDocumentsFolder(CCharString& folder) { return GetFolder(CSIDL_PERSONAL, folder); }
int GetProgramFilesFolder(CCharString& folder) { return GetFolder(CSIDL_PROGRAM_FILES, folder); }
int GetProgramFiles32Folder(CCharString& folder) { return GetFolder(CSIDL_PROGRAM_FILES, folder); }

// Always fails: only 32-bit programs on a 64-bit system need this function, and this isn't one of them.
bool GetProgramFiles64Folder(CCharString& folder) {
    folder = "";
    return false;
}

bool FileExists(const char* path) {
    std::error_code error;
    return path && fs::exists(path, error);
}

bool IsDirectory(const char* path) {
    std::error_code error;
    return path && fs::is_directory(path, error);
}

bool CreateFolderTree(const char* path) {
    if (!path || !*path) return false;
    std::error_code error;
    fs::create_directories(path, error);
    return IsDirectory(path);
}

CCharString FindPathIgnoringCase(const char* path) {
    if (!path || !*path || FileExists(path)) return path;
    std::string text = path;
    std::replace(text.begin(), text.end(), '\\', '/');
    fs::path found;
    for (const fs::path& part : fs::path(text)) {
        const fs::path next = found / part;
        if (!FileExists(next.c_str())) {
            const std::string wanted = part.string();
            std::vector<std::string> names = ListFolder(found.empty() ? "." : found);
            std::erase_if(names, [&](const auto& name) { return CompareIgnoringCase(name, wanted) != 0; });
            if (names.size() != 1) return path; // not found, or ambiguous
            found /= names.front();
        } else {
            found = next;
        }
    }
    return found.c_str();
}

bool WriteFileSafely(const char* path, const void* data, size_t size) {
    std::error_code error;
    if (!path || fs::is_fifo(path, error)) return false; // writing to a pipe could block forever
    CreateFolderTree(fs::path(path).parent_path().c_str());
    return ReplacementFile(path).Finish(data, size);
}

void CDirectoryWalker::First() {
    MoveToEnd(); // also clears entries_
    const CCharString folder = FindPathIgnoringCase(folder_.GetString());
    if (!IsDirectory(folder.GetString())) return;
    std::vector<std::string> names = ListFolder(folder.GetString());
    names.insert(names.end(), {".", ".."});
    std::sort(names.begin(), names.end(), ComesBefore);
    for (const std::string& name : names)
        entries_.emplace_back(name.c_str());
}

} // namespace Ardel::System
