// Dialogs that ask for a file or a folder and answer its path, or nothing when they are cancelled.
#pragma once

#include <optional>
#include <string>
#include <utility>
#include <vector>

struct OPENFILENAMEA;

namespace Ardel::GUI {
class IWidget;
}

namespace Ardel::GUI::Dialogs {

class CFileDialog {
public:
    virtual ~CFileDialog() = default;

    void SetTitle(const char* title); // null: the system's own
    void SetInitialFolder(const char* path);
    void SetInitialFile(const char* path);           // in place of a folder; it need not exist
    void SetDefaultExtension(const char* extension); // without its dot
    void SetFileMustExist(bool mustExist) { fileMustExist_ = mustExist; }
    void AddFilter(const char* description, const char* pattern); // "*.a;*.b"
    std::optional<std::string> Show(IWidget* owner);

protected:
    virtual bool RunCommonDialog(OPENFILENAMEA& request) = 0;

private:
    std::string initialPath_;
    std::optional<std::string> title_;
    bool fileMustExist_ = true;
    std::string defaultExtension_;
    std::vector<std::pair<std::string, std::string>> filters_;
};

class CFileOpenDialog : public CFileDialog {
protected:
    bool RunCommonDialog(OPENFILENAMEA& request) override;
};

class CFileSaveDialog : public CFileDialog {
protected:
    bool RunCommonDialog(OPENFILENAMEA& request) override;
};

class CFolderSelectDialog {
public:
    void SetStartFolder(const char* path);
    std::optional<std::string> Run(IWidget* owner);

private:
    std::string startFolder_;
};

} // namespace Ardel::GUI::Dialogs
