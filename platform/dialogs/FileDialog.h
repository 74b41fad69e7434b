// The dialogs that ask for a file or a folder. Paths are native.
#pragma once

#include "platform/Handles.h"
#include "platform/Types.h"

#include <functional>
#include <optional>
#include <string>
#include <vector>

namespace platform {

struct FileFilter {
    std::string description;
    std::string patterns; // "*.a;*.b"
};

struct FileQuestion {
    enum class Purpose { Open, Save, Folder };

    Purpose purpose = Purpose::Open;
    std::string title;               // empty: the system's own
    std::string folder;              // shown at first; empty: the system's choice
    std::string file;                // its folder is shown in place of that; it need not exist
    std::vector<FileFilter> filters; // the first one holds until another is chosen
    std::string extension;           // for names without one; without the dot
    bool mustExist = true;           // when opening
};
using FileAnswer = std::function<void(const std::optional<std::string>&)>;

// Shows the dialog and answers its window. `then` gets the path, or nothing when the dialog was cancelled.
PLATFORM_API HWND AskForFile(HWND owner, FileQuestion question, FileAnswer then);

} // namespace platform
