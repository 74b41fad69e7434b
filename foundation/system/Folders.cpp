#include "foundation/system/Folders.h"

#include "platform/Shell.h"

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <cstdio>
#include <cstring>
#include <filesystem>
#include <string>

namespace fs = std::filesystem;

namespace Ardel::System {

using Core::CCharString;

namespace {

int CompareWithoutCase(const std::string& a, const std::string& b) {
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
    folder = path.c_str();
    return result;
}

// A new file beside the target, under a name that nothing else has. A save that was cut
// short leaves its file behind; after an hour nobody is writing it any more.
FILE* CreateBeside(const fs::path& target, fs::path& created) {
    for (int i = 0;; ++i) {
        created = target.parent_path() / (".saving" + std::to_string(i));
        std::error_code error;
        const auto written = fs::last_write_time(created, error);
        if (!error && fs::file_time_type::clock::now() - written > std::chrono::hours(1))
            fs::remove(created, error);
        if (FILE* const file = std::fopen(created.c_str(), "wbx")) return file;
        if (errno != EEXIST) return nullptr;
    }
}

} // namespace

bool OpenDocument(const char* path) { return path && ShellExecute(path); }

int GetCommonAppDataFolder(CCharString& folder) { return GetFolder(CSIDL_COMMON_APPDATA, folder); }
int GetUserAppDataFolder(CCharString& folder) { return GetFolder(CSIDL_APPDATA, folder); }
int GetDocumentsFolder(CCharString& folder) { return GetFolder(CSIDL_PERSONAL, folder); }
int GetProgramFilesFolder(CCharString& folder) { return GetFolder(CSIDL_PROGRAM_FILES, folder); }
int GetProgramFiles32Folder(CCharString& folder) { return GetFolder(CSIDL_PROGRAM_FILES, folder); }

// Only a process of another width than its system has a second folder.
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

CCharString FindPath(const char* path) {
    if (!path || !*path || FileExists(path)) return path;
    std::string text = path;
    std::replace(text.begin(), text.end(), '\\', '/');
    fs::path found;
    for (const fs::path& step : fs::path(text)) {
        const fs::path next = found / step;
        if (!FileExists(next.c_str())) {
            const std::string wanted = step.string();
            std::vector<std::string> names = ListFolder(found.empty() ? "." : found);
            std::erase_if(names, [&](const auto& name) { return CompareWithoutCase(name, wanted) != 0; });
            if (names.size() != 1) return path;
            found /= names.front();
        } else {
            found = next;
        }
    }
    return found.c_str();
}

bool WriteFileSafely(const char* path, const void* data, size_t size) {
    if (!path || !*path) return false;
    std::error_code error;
    fs::path target = path;
    const fs::file_status old = fs::status(target, error);
    if (fs::exists(old)) {
        // A link stays one: what it points to is replaced. A file that may not be written
        // is refused, although renaming over it would work.
        target = fs::canonical(target, error);
        FILE* const writable =
            error || !fs::is_regular_file(old) ? nullptr : std::fopen(target.c_str(), "r+b");
        if (!writable) return false;
        std::fclose(writable);
    }

    fs::path created;
    FILE* const file = CreateBeside(target, created);
    if (!file) return false;
    // Before there is anything to read in it.
    if (fs::exists(old)) fs::permissions(created, old.permissions(), error);
    const bool written = WriteToDisk(file, data, size);
    const bool closed = std::fclose(file) == 0;
    if (written && closed) {
        fs::rename(created, target, error);
        if (!error) return true;
    }
    fs::remove(created, error);
    return false;
}

void CDirectoryWalker::First() {
    MoveToEnd();
    const CCharString folder = FindPath(folder_.GetString());
    if (!IsDirectory(folder.GetString())) return;
    std::vector<std::string> names = ListFolder(folder.GetString());
    names.insert(names.end(), {".", ".."});
    std::sort(names.begin(), names.end(), [](const std::string& a, const std::string& b) {
        const int order = CompareWithoutCase(a, b);
        return order != 0 ? order < 0 : a < b;
    });
    for (const std::string& name : names)
        entries_.emplace_back(name.c_str());
}

} // namespace Ardel::System
