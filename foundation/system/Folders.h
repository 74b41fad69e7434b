// Folders, files and documents of the desktop. Paths are native.
#pragma once

#include "foundation/containers/Containers.h"
#include "foundation/core/CharString.h"

#include <vector>

namespace Ardel::System {

bool OpenDocument(const char* path); // a file or a web address, in the program meant for it

// 0 is success, as everywhere on the desktop; the folder is made when it is missing.
int GetCommonAppDataFolder(Core::CCharString& folder);
int GetUserAppDataFolder(Core::CCharString& folder);
int GetDocumentsFolder(Core::CCharString& folder);
int GetProgramFilesFolder(Core::CCharString& folder);
int GetProgramFiles32Folder(Core::CCharString& folder);
bool GetProgramFiles64Folder(Core::CCharString& folder);

bool FileExists(const char* path); // or folder
bool IsDirectory(const char* path);
bool CreateFolderTree(const char* path); // true when it is there afterwards

// The path as it is on disk: as written, else the one entry at each step that equals it
// but for letter case, else as written.
Core::CCharString FindPath(const char* path);

// A failure leaves the old file as it was.
bool WriteFileSafely(const char* path, const void* data, size_t size);

// Walks a folder's entries, "." and ".." included, sorted without regard to letter case.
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
