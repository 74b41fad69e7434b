// Dialogs that ask for a file or a folder. Show and Run return immediately. `then` is called later with the
// path, or with nullopt if the user cancels. It isn't called if the owner is closed first.
#pragma once

#include "platform/dialogs/FileDialog.h"

namespace Ardel::GUI {
class IWidget;
}

namespace Ardel::GUI::Dialogs {

using CPathFunction = std::function<void(const std::optional<std::string>& path)>;

class CFileDialog {
public:
    void SetTitle(const char* title) { question_.title = title ? title : ""; } // null: the default title
    void SetInitialFolder(const char* path);
    void SetInitialFile(const char* path);           // its folder is shown first; the file needn't exist
    void SetDefaultExtension(const char* extension); // without a dot
    void SetFileMustExist(bool mustExist) { question_.mustExist = mustExist; }
    void AddFilter(const char* description, const char* pattern); // a pattern such as "*.png;*.jpg"
    void Show(IWidget* owner, CPathFunction then) const;

protected:
    explicit CFileDialog(platform::FileQuestion::Purpose purpose) { question_.purpose = purpose; }

private:
    platform::FileQuestion question_;
};

class CFileOpenDialog : public CFileDialog {
public:
    CFileOpenDialog() : CFileDialog(platform::FileQuestion::Purpose::Open) {}
};

class CFileSaveDialog : public CFileDialog {
public:
    CFileSaveDialog() : CFileDialog(platform::FileQuestion::Purpose::Save) {}
};

class CFolderSelectDialog : private CFileDialog {
public:
    CFolderSelectDialog() : CFileDialog(platform::FileQuestion::Purpose::Folder) {}
    void SetStartFolder(const char* path) { SetInitialFolder(path); }
    void Run(IWidget* owner, CPathFunction then) const { Show(owner, std::move(then)); }
};

} // namespace Ardel::GUI::Dialogs
