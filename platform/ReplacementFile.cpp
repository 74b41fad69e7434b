#include "platform/ReplacementFile.h"

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <csignal>
#include <filesystem>
#include <stdio_ext.h>
#include <unistd.h>
#include <utility>

namespace fs = std::filesystem;

namespace {

constexpr char prefix[] = ".saving";

bool IsUnfinished(const std::string& name) {
    constexpr size_t length = sizeof prefix - 1;
    return name.starts_with(prefix) && name.size() > length &&
           std::all_of(name.begin() + length, name.end(), [](char c) { return c >= '0' && c <= '9'; });
}

// After an hour nobody is writing them any more.
void RemoveRemains(const fs::path& folder) {
    std::error_code error;
    for (fs::directory_iterator entry(folder, error), end; !error && entry != end; entry.increment(error)) {
        if (!IsUnfinished(entry->path().filename().string())) continue;
        std::error_code gone;
        const auto written = fs::last_write_time(entry->path(), gone);
        if (!gone && fs::file_time_type::clock::now() - written > std::chrono::hours(1))
            fs::remove(entry->path(), gone);
    }
}

FILE* CreateBeside(const fs::path& target, std::string& path) {
    const fs::path folder = target.parent_path();
    RemoveRemains(folder.empty() ? "." : folder);
    for (int i = 0;; ++i) {
        path = (folder / (prefix + std::to_string(i))).string();
        if (FILE* const file = std::fopen(path.c_str(), "wbxe")) return file;
        if (errno != EEXIST) return nullptr;
    }
}

bool Write(FILE* file, const void* data, size_t size, bool waitForDisk) {
    // Beyond the size that files may have, the system sends a signal that would end the process.
    sigset_t tooLarge, before;
    sigemptyset(&tooLarge);
    sigaddset(&tooLarge, SIGXFSZ);
    pthread_sigmask(SIG_BLOCK, &tooLarge, &before);
    // Some file systems cannot be asked; what they took counts as written.
    const bool written = (size == 0 || std::fwrite(data, 1, size, file) == size) && std::fflush(file) == 0 &&
                         (!waitForDisk || fsync(fileno(file)) == 0 || errno == EINVAL || errno == ENOTSUP);
    if (!written) {
        const timespec now{};
        sigtimedwait(&tooLarge, nullptr, &now);
        // What the stream still holds would be tried again when it is closed.
        __fpurge(file);
    }
    pthread_sigmask(SIG_SETMASK, &before, nullptr);
    return written;
}

} // namespace

ReplacementFile::ReplacementFile(const std::string& target, bool waitForDisk)
    : target_(target), waitForDisk_(waitForDisk) {
    if (target.empty()) return;
    std::error_code error;
    const fs::file_status old = fs::status(target, error);
    if (fs::exists(old)) {
        // A file that may not be written is refused, although renaming over it would work.
        FILE* const writable = fs::is_directory(old) ? nullptr : std::fopen(target.c_str(), "r+be");
        if (!writable) return;
        if (!fs::is_regular_file(old)) {
            path_ = target;
            file_ = writable;
            return;
        }
        std::fclose(writable);
    }
    // A link stays one: what it points to is replaced.
    if (fs::is_symlink(target, error)) target_ = fs::weakly_canonical(target, error).string();
    if (target_.empty()) return;
    file_ = CreateBeside(target_, path_);
    // Before there is anything to read in it.
    if (file_ && fs::exists(old)) fs::permissions(path_, old.permissions(), error);
}

ReplacementFile::~ReplacementFile() {
    if (!file_) return;
    std::fclose(file_);
    std::error_code ignored;
    if (path_ != target_) fs::remove(path_, ignored);
}

bool ReplacementFile::Finish(const void* data, size_t size) {
    if (!file_) return false;
    const bool written = Write(file_, data, size, waitForDisk_);
    const bool closed = std::fclose(std::exchange(file_, nullptr)) == 0;
    if (path_ == target_) return written && closed;
    std::error_code error;
    if (written && closed) {
        fs::rename(path_, target_, error);
        if (!error) return true;
    }
    fs::remove(path_, error);
    return false;
}
