// Saving a file in such a way that a failure doesn't damage the old one.
#pragma once

#include "platform/Types.h"

#include <cstdio>
#include <string>

// The new content is written to a temporary file in the target's folder, which then replaces the target.
// Before that, temporary files that crashed programs left there more than an hour ago are deleted.
// A target that isn't a regular file, such as a device, is written directly.
class PLATFORM_API ReplacementFile {
public:
    // With `waitForDisk`, saving takes some milliseconds longer, but the content survives a power cut.
    explicit ReplacementFile(const std::string& target, bool waitForDisk = true);
    ~ReplacementFile(); // discards the new content if Finish hasn't been called
    ReplacementFile(const ReplacementFile&) = delete;
    ReplacementFile& operator=(const ReplacementFile&) = delete;

    // Null if the target can't be written, for example because it is a folder or write-protected.
    FILE* Get() const { return file_; }
    // Empty if the target is written directly.
    std::string GetTemporaryPath() const { return path_ != target_ ? path_ : std::string(); }
    // Appends `data` and replaces the target. If anything fails, returns false and keeps the old file.
    bool Finish(const void* data = nullptr, size_t size = 0);

private:
    std::string target_;
    const bool waitForDisk_;
    std::string path_; // of the temporary file; the same as target_ for a device
    FILE* file_ = nullptr;
};
