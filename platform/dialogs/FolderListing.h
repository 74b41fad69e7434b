// Lists folders and resolves paths for the file dialogs.
#pragma once

#include "platform/controls/ItemList.h"

#include <filesystem>
#include <string>
#include <vector>

namespace platform {

// Whether the name matches one of the patterns, such as "*.wav;take?.*". Ignores the case.
bool MatchesPatterns(const std::string& name, const std::string& patterns);

// Lists the sub-folders and then the files that match `patterns`, both sorted by ComesBefore. Hidden ones are
// left out. Returns false if the folder can't be read.
bool ListFolder(const std::filesystem::path& folder, const std::string& patterns, bool onlyFolders,
                std::vector<ListItem>& items);

// Resolves a typed path relative to `folder`. "~" and paths such as "~/Music" refer to the home folder.
PLATFORM_API std::filesystem::path ResolvePath(const std::filesystem::path& folder, const std::string& typed);

} // namespace platform
