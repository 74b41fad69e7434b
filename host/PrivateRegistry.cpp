#include "host/PrivateRegistry.h"

#include <chrono>
#include <cstdlib>
#include <fcntl.h>
#include <filesystem>
#include <stdexcept>
#include <sys/file.h>
#include <unistd.h>

namespace fs = std::filesystem;

namespace Host {

namespace {

constexpr char variable[] = "PLATFORM_REGISTRY";
constexpr char prefix[] = "registry-";
constexpr char ownerFile[] = ".owner";

// The file with the lock in it; -1 when another process has that.
int LockFolder(const fs::path& folder, int flags) {
    const int file = open((folder / ownerFile).c_str(), O_RDWR | O_CLOEXEC | O_NOFOLLOW | flags, 0600);
    if (file < 0 || flock(file, LOCK_EX | LOCK_NB) == 0) return file;
    close(file);
    return -1;
}

bool IsOld(const fs::path& folder) {
    std::error_code error;
    const auto changed = fs::last_write_time(folder, error);
    return !error && fs::file_time_type::clock::now() - changed > std::chrono::minutes(1);
}

// What hosts that were killed have left. A new folder may not have its lock yet.
void RemoveRemains() {
    std::error_code error;
    for (fs::directory_iterator entry(fs::temp_directory_path(error), error), end; !error && entry != end;
         entry.increment(error)) {
        const fs::path folder = entry->path();
        if (!folder.filename().string().starts_with(prefix) || !IsOld(folder)) continue;
        const int owner = LockFolder(folder, 0);
        if (owner < 0) continue;
        std::error_code ignored;
        fs::remove_all(folder, ignored);
        close(owner);
    }
}

} // namespace

PrivateRegistry::PrivateRegistry() {
    RemoveRemains();
    std::string folder = (fs::temp_directory_path() / (std::string(prefix) + "XXXXXX")).string();
    if (!mkdtemp(folder.data())) throw std::runtime_error("no folder for a registry can be made");
    folder_ = folder;
    owner_ = LockFolder(folder, O_CREAT);
    if (const char* before = std::getenv(variable)) before_ = before;
    setenv(variable, folder_.c_str(), 1);
}

PrivateRegistry::~PrivateRegistry() {
    before_.empty() ? unsetenv(variable) : setenv(variable, before_.c_str(), 1);
    std::error_code error;
    fs::remove_all(folder_, error);
    if (owner_ >= 0) close(owner_);
}

} // namespace Host
