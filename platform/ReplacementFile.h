// A file that takes the place of another when it is complete.
#pragma once

#include "platform/Types.h"

#include <cstdio>
#include <string>

// It is written beside its target: whatever cuts the writing short leaves the old file as it
// was. What others have left of theirs goes after an hour. A device is written itself.
class PLATFORM_API ReplacementFile {
public:
    // Waiting for the disk costs some milliseconds and saves the content from a power cut.
    explicit ReplacementFile(const std::string& target, bool waitForDisk = true);
    ~ReplacementFile(); // drops what has not taken its place
    ReplacementFile(const ReplacementFile&) = delete;
    ReplacementFile& operator=(const ReplacementFile&) = delete;

    // Null where nothing can be written: a folder, or a file that is protected.
    FILE* Get() const { return file_; }
    // With further data at its end; false, and the old file as it was, unless all has got there.
    bool Finish(const void* data = nullptr, size_t size = 0);

private:
    std::string target_;
    const bool waitForDisk_;
    std::string path_; // where it is written
    FILE* file_ = nullptr;
};
