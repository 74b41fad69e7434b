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
constexpr char ownerFileName[] = ".owner";
constexpr int overwrite = 1;

// Locks the folder's owner file and returns its descriptor, or -1, for example if it is locked already.
int LockFolder(const fs::path& folder, int flags) {
    const int file = open((folder / ownerFileName).c_str(), O_RDWR | O_CLOEXEC | O_NOFOLLOW | flags, 0600);
    if (file < 0) return -1;
    const bool isLocked = flock(file, LOCK_EX | LOCK_NB) == 0;
    if (isLocked) return file;
    close(file);
    return -1;
}

bool IsOlderThanAMinute(const fs::path& folder) {
    std::error_code error;
    const auto changed = fs::last_write_time(folder, error);
    return !error && fs::file_time_type::clock::now() - changed > std::chrono::minutes(1);
}

// Removes the folders of processes that were killed. New folders are kept, because their owner may not have
// locked them yet.
void RemoveAbandonedRegistries() {
    std::error_code error;
    for (fs::directory_iterator entry(fs::temp_directory_path(error), error), end; !error && entry != end;
         entry.increment(error)) {
        const fs::path folder = entry->path();
        if (!folder.filename().string().starts_with(prefix) || !IsOlderThanAMinute(folder)) continue;
        constexpr int noFlags = 0; // without O_CREAT, this fails if there is no owner file
        const int ownerFile = LockFolder(folder, noFlags);
        if (ownerFile < 0) continue; // for example, because the owner is still running
        std::error_code ignored;
        fs::remove_all(folder, ignored);
        close(ownerFile);
    }
}

} // namespace

PrivateRegistry::PrivateRegistry() {
    RemoveAbandonedRegistries();
    std::string folder = (fs::temp_directory_path() / (std::string(prefix) + "XXXXXX")).string();
    if (!mkdtemp(folder.data()))
        throw std::runtime_error("cannot create a temporary folder for the registry in " +
                                 fs::temp_directory_path().string());
    folder_ = folder;
    // The owner file allows RemoveAbandonedRegistries to remove the folder, but only after this process has
    // ended.
    ownerFile_ = LockFolder(folder, O_CREAT);
    if (const char* previous = std::getenv(variable)) previousFolder_ = previous; // for the destructor
    setenv(variable, folder_.c_str(), overwrite);
}

PrivateRegistry::~PrivateRegistry() {
    if (previousFolder_.empty())
        unsetenv(variable);
    else
        setenv(variable, previousFolder_.c_str(), overwrite);
    std::error_code error;
    fs::remove_all(folder_, error);
    if (ownerFile_ >= 0) close(ownerFile_);
}

} // namespace Host
