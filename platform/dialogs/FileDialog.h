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
    std::string title;               // empty for the default title
    std::string folder;              // shown first; empty for the default, usually the documents folder
    std::string file;                // suggested to the user; a path relative to `folder`, or an absolute one
    std::vector<FileFilter> filters; // the first one is used until the user chooses another
    // Added to the name that the user types, for example "txt" (without a dot). It is not added if the name
    // already has an extension that fits the filter, or is the name of an existing file to be opened.
    std::string extension;
    bool mustExist = true; // only for Purpose::Open
};
using FileAnswer = std::function<void(const std::optional<std::string>&)>;

// Opens the dialog and returns its window immediately. When the dialog is closed, `then` gets the path, or
// nothing if the user hasn't chosen one.
PLATFORM_API HWND AskForFile(HWND owner, FileQuestion question, FileAnswer then);

} // namespace platform
