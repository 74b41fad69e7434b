#include "platform/com/Registry.h"

#include "platform/InputFile.h"
#include "platform/ReplacementFile.h"
#include "platform/Shell.h"
#include "platform/Text.h"

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <iterator>
#include <optional>
#include <vector>

namespace fs = std::filesystem;

// Each key is stored as a folder, and its values as files in this folder whose names begin with "=".
struct RegistryKey {
    fs::path folder;
};

namespace {

fs::path GetRoot() {
    if (const char* folder = std::getenv("PLATFORM_REGISTRY"); folder && *folder) return folder;
    std::string data;
    SHGetFolderPath(CSIDL_APPDATA, data);
    return data.empty() ? fs::path() : fs::path(data) / "registry";
}

bool MustBeEscaped(const std::string& name, size_t i) {
    const unsigned char c = name[i];
    const bool isReservedAtStart = c == '.' || c == '='; // "." and ".." are folders, "=" marks a value
    return c == '/' || c == '%' || c < ' ' || (i == 0 && isReservedAtStart);
}

std::string ToFileName(const std::string& name) {
    static const char digits[] = "0123456789ABCDEF";
    std::string file;
    for (size_t i = 0; i < name.size(); ++i) {
        const unsigned char c = name[i];
        if (MustBeEscaped(name, i)) {
            file += {'%', digits[c >> 4], digits[c & 15]};
        } else {
            file += static_cast<char>(c);
        }
    }
    return file;
}

std::string FromFileName(const std::string& file) {
    std::string name;
    for (size_t i = 0; i < file.size(); ++i) {
        constexpr size_t digits = 2;
        constexpr int hexadecimal = 16;
        if (file[i] == '%' && i + digits < file.size()) {
            name += static_cast<char>(std::strtol(file.substr(i + 1, digits).c_str(), nullptr, hexadecimal));
            i += digits;
        } else {
            name += file[i];
        }
    }
    return name;
}

std::optional<fs::path> GetKeyFolder(HKEY key) {
    if (!key) return {};
    if (key != HKEY_CLASSES_ROOT) return key->folder;
    const fs::path root = GetRoot();
    if (root.empty()) return {};
    return root / "classes";
}

// Returns nothing if `path` contains no name, so that nobody opens or deletes the parent itself by accident.
std::optional<fs::path> GetKeyFolder(HKEY parent, const std::string& path) {
    auto folder = GetKeyFolder(parent);
    bool hasName = false;
    for (size_t begin = 0; folder && begin <= path.size();) {
        const size_t end = std::min(path.find('\\', begin), path.size());
        if (end > begin) {
            *folder /= ToFileName(path.substr(begin, end - begin));
            hasName = true;
        }
        begin = end + 1;
    }
    return hasName ? folder : std::nullopt;
}

std::vector<std::string> GetSubkeys(const fs::path& folder) {
    std::vector<std::string> names;
    std::error_code error;
    for (fs::directory_iterator entry(folder, error), end; !error && entry != end; entry.increment(error))
        if (entry->is_directory(error)) names.push_back(FromFileName(entry->path().filename().string()));
    std::sort(names.begin(), names.end());
    return names;
}

fs::path GetValueFile(const fs::path& folder, const std::string& name) {
    return folder / ("=" + ToFileName(name));
}

} // namespace

LONG RegOpenKeyEx(HKEY parent, const std::string& path, HKEY* key) {
    if (!key) return ERROR_INVALID_PARAMETER;
    *key = nullptr;
    const auto folder = GetKeyFolder(parent, path);
    std::error_code error;
    if (!folder || !fs::is_directory(*folder, error)) return ERROR_FILE_NOT_FOUND;
    *key = new RegistryKey{*folder};
    return ERROR_SUCCESS;
}

LONG RegCreateKeyEx(HKEY parent, const std::string& path, HKEY* key) {
    if (!key) return ERROR_INVALID_PARAMETER;
    *key = nullptr;
    const auto folder = GetKeyFolder(parent, path);
    if (!folder) return ERROR_INVALID_PARAMETER;
    std::error_code error;
    fs::create_directories(*folder, error);
    return error ? ERROR_ACCESS_DENIED : RegOpenKeyEx(parent, path, key);
}

LONG RegCloseKey(HKEY key) {
    if (key != HKEY_CLASSES_ROOT) delete key;
    return ERROR_SUCCESS;
}

LONG RegSetValueEx(HKEY key, const std::string& name, const void* data, DWORD size) {
    const auto folder = GetKeyFolder(key);
    if (!folder || (size && !data)) return ERROR_INVALID_PARAMETER;
    // Replaces the file in one step, so that other processes never read an incomplete value.
    constexpr bool waitForDisk = false;
    ReplacementFile file(GetValueFile(*folder, name), waitForDisk);
    if (!file.Get()) return ERROR_ACCESS_DENIED;
    return file.Finish(data, size) ? ERROR_SUCCESS : ERROR_WRITE_FAULT;
}

LONG RegQueryValueEx(HKEY key, const std::string& name, std::string& bytes) {
    const auto folder = GetKeyFolder(key);
    if (!folder) return ERROR_INVALID_PARAMETER;
    std::ifstream file = OpenInputFile(GetValueFile(*folder, name));
    if (!file) return ERROR_FILE_NOT_FOUND;
    bytes.assign(std::istreambuf_iterator<char>(file), {});
    return ERROR_SUCCESS;
}

LONG RegEnumKeyEx(HKEY key, DWORD index, std::string& name) {
    const auto folder = GetKeyFolder(key);
    if (!folder) return ERROR_INVALID_PARAMETER;
    const auto names = GetSubkeys(*folder);
    if (index >= names.size()) return ERROR_NO_MORE_ITEMS;
    name = names[index];
    return ERROR_SUCCESS;
}

LONG RegDeleteKey(HKEY parent, const std::string& path) {
    const auto folder = GetKeyFolder(parent, path);
    std::error_code error;
    if (!folder || !fs::is_directory(*folder, error)) return ERROR_FILE_NOT_FOUND;
    if (!GetSubkeys(*folder).empty()) return ERROR_ACCESS_DENIED;
    std::vector<fs::path> values; // listed first, because removing files may disturb the iteration
    for (fs::directory_iterator entry(*folder, error), end; !error && entry != end; entry.increment(error))
        values.push_back(entry->path());
    for (auto& value : values)
        fs::remove(value, error);
    // This fails if another process has created a subkey in the meantime, since the folder isn't empty then.
    return fs::remove(*folder, error) ? ERROR_SUCCESS : ERROR_ACCESS_DENIED;
}

std::string ToText(const GUID& guid) {
    constexpr int length = 39;
    WCHAR text[length];
    StringFromGUID2(guid, text, length);
    return WideCharToMultiByte(text);
}

LONG DeleteKeyRecursive(HKEY parent, const std::string& path) {
    HKEY key;
    LONG result = RegOpenKeyEx(parent, path, &key);
    if (result != ERROR_SUCCESS) return result;
    constexpr DWORD first = 0; // always the next subkey, since the one before has been deleted
    std::string subkey;
    while (result == ERROR_SUCCESS && RegEnumKeyEx(key, first, subkey) == ERROR_SUCCESS)
        result = DeleteKeyRecursive(key, subkey);
    RegCloseKey(key);
    return result == ERROR_SUCCESS ? RegDeleteKey(parent, path) : result;
}
