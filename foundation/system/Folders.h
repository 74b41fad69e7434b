#pragma once

#include "foundation/containers/Containers.h"
#include "foundation/core/CharString.h"

#include <vector>

namespace Ardel::System {

bool OpenDocument(const char* path); // opens a file or web address in its default program

// The functions that return an int create the folder if it is missing. They return 0 if they succeed. If the
// folder can't be created, `folder` still gets its path.
int GetCommonAppDataFolder(Core::CCharString& folder);
int GetUserAppDataFolder(Core::CCharString& folder);
int GetDocumentsFolder(Core::CCharString& folder);
int GetProgramFilesFolder(Core::CCharString& folder);
int GetProgramFiles32Folder(Core::CCharString& folder);
bool GetProgramFiles64Folder(Core::CCharString& folder);

bool FileExists(const char* path); // also true for a folder
bool IsDirectory(const char* path);
bool CreateFolderTree(const char* path); // also returns true if the folder already exists

// If there is no such file, looks for one whose path differs only in upper and lower case, and returns its
// path. Returns `path` unchanged if there is none, or if several names match. Backslashes are also accepted.
Core::CCharString FindPathIgnoringCase(const char* path);

// Also creates missing folders. If writing fails, the old file remains unchanged.
bool WriteFileSafely(const char* path, const void* data, size_t size);

// Iterates over the names in a folder, including "." and "..", in alphabetical order, ignoring case.
class CDirectoryWalker : public virtual Containers::IConstValueIterator<const char*> {
public:
    explicit CDirectoryWalker(const char* folder) : folder_(folder) {}

    bool IsDone() const override { return position_ >= entries_.size(); }
    void MoveToEnd() override { entries_.clear(), position_ = 0; }
    void First() override;
    void Next() override {
        if (!IsDone()) ++position_;
    }
    const char* GetCurrent() const override { return entries_[position_].GetString(); }

private:
    Core::CCharString folder_;
    std::vector<Core::CCharString> entries_;
    size_t position_ = 0;
};

} // namespace Ardel::System
