// What the file dialogs know of the disk.
#pragma once

#include "platform/controls/ItemList.h"

#include <filesystem>
#include <string>
#include <vector>

namespace platform {

// Whether a name fits one of several patterns with * and ?, "*.a;*.b", without regard to case.
bool MatchesPatterns(const std::string& name, const std::string& patterns);

// Folders first, then the files that match, as people sort them: "Take 2"
// before "take 10"; hidden ones are left out. False when the folder can't be read.
bool ListFolder(const std::filesystem::path& folder, const std::string& patterns, bool onlyFolders,
                std::vector<ListItem>& items);

// What was typed as a path, from a folder; "~" is the home folder.
std::filesystem::path ResolvePath(const std::filesystem::path& folder, const std::string& typed);

} // namespace platform
