// What the file dialogs know of the disk.
#pragma once

#include "platform/controls/ItemList.h"

#include <filesystem>
#include <string>
#include <vector>

namespace platform {

struct FileFilter {
    std::string description;
    std::vector<std::string> patterns;           // with * and ?
    bool Matches(const std::string& name) const; // without regard to case
};
// Pairs of texts with their end zeros, and one more at the end. Null: none.
std::vector<FileFilter> ReadFilters(const char* pairs);

// Folders first, then the files that match, as people sort them: "Take 2"
// before "take 10"; hidden ones are left out. False when the folder can't be read.
bool ListFolder(const std::filesystem::path& folder, const FileFilter* filter, bool onlyFolders,
                std::vector<ListItem>& items);

// What was typed as a path, from a folder; "~" is the home folder.
std::filesystem::path ResolvePath(const std::filesystem::path& folder, const std::string& typed);

} // namespace platform
