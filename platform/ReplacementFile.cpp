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

bool IsTemporaryName(const std::string& name) {
    constexpr size_t length = sizeof prefix - 1;
    return name.starts_with(prefix) && name.size() > length &&
           std::all_of(name.begin() + length, name.end(), [](char c) { return c >= '0' && c <= '9'; });
}

// A temporary file that nobody has written to for an hour is assumed to be left over from a crash.
void RemoveAbandonedFiles(const fs::path& folder) {
    std::error_code error;
    for (fs::directory_iterator entry(folder, error), end; !error && entry != end; entry.increment(error)) {
        if (!IsTemporaryName(entry->path().filename().string())) continue;
        std::error_code missing; // another program may remove the same file
        const auto written = fs::last_write_time(entry->path(), missing);
        if (!missing && fs::file_time_type::clock::now() - written > std::chrono::hours(1))
            fs::remove(entry->path(), missing);
    }
}

FILE* CreateTemporaryFile(const fs::path& target, std::string& path) {
    const fs::path folder = target.parent_path();
    RemoveAbandonedFiles(folder.empty() ? "." : folder);
    for (int i = 0;; ++i) {
        path = (folder / (prefix + std::to_string(i))).string();
        if (FILE* const file = std::fopen(path.c_str(), "wbxe")) return file;
        if (errno != EEXIST) return nullptr;
    }
}

bool WriteContent(FILE* file, const void* data, size_t size, bool waitForDisk) {
    if (size > 0 && std::fwrite(data, 1, size, file) != size) return false;
    if (std::fflush(file) != 0) return false;
    if (!waitForDisk || fsync(fileno(file)) == 0) return true;
    // With these errors, fsync reports that the file doesn't support it. That isn't a failure.
    return errno == EINVAL || errno == ENOTSUP;
}

bool Write(FILE* file, const void* data, size_t size, bool waitForDisk) {
    // If the file gets larger than the system allows, SIGXFSZ is sent, which would end the process.
    sigset_t tooLarge, before;
    sigemptyset(&tooLarge);
    sigaddset(&tooLarge, SIGXFSZ);
    pthread_sigmask(SIG_BLOCK, &tooLarge, &before);
    const bool written = WriteContent(file, data, size, waitForDisk);
    if (!written) {
        // The signal may be pending, and would arrive as soon as it is unblocked.
        const timespec noWait{};
        sigtimedwait(&tooLarge, nullptr, &noWait);
        // Otherwise, fclose would try to write the buffered rest again.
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
        // A write-protected file is refused, although a rename could replace it.
        FILE* const writable = fs::is_directory(old) ? nullptr : std::fopen(target.c_str(), "r+be");
        if (!writable) return;
        if (!fs::is_regular_file(old)) { // a device, for example, is written to directly
            path_ = target;
            file_ = writable;
            return;
        }
        std::fclose(writable);
    }
    // A symbolic link is kept: the file that it points to is replaced.
    if (fs::is_symlink(target, error)) target_ = fs::weakly_canonical(target, error).string();
    if (target_.empty()) return;
    file_ = CreateTemporaryFile(target_, path_);
    // The new file gets the old permissions before its content, so that no unauthorised user can read it.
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
    const bool isTemporary = path_ != target_; // a device, for example, has been written to directly
    if (!isTemporary) return written && closed;
    std::error_code error;
    if (written && closed) {
        fs::rename(path_, target_, error);
        if (!error) return true;
    }
    fs::remove(path_, error);
    return false;
}
