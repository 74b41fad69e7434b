#include "gui/dialogs/FileDialog.h"

#include "foundation/core/CharString.h"
#include "gui/ModalCall.h"
#include "gui/Object.h"
#include "platform/com/TaskMemory.h"
#include "platform/dialogs/FileDialog.h"

namespace Ardel::GUI::Dialogs {

namespace {

std::string Normalize(const char* path) {
    Core::CCharString normalized(path);
    normalized.NormalizePath();
    return normalized.GetString();
}

HWND GetOwnerHandle(const IWidget* owner) { return owner ? owner->GetHandle() : nullptr; }

} // namespace

void CFileDialog::SetTitle(const char* title) {
    title_ = title ? std::optional<std::string>(title) : std::nullopt;
}

// A folder is the one that its own "." lies in.
void CFileDialog::SetInitialFolder(const char* path) {
    initialPath_ = Normalize(path);
    if (!initialPath_.empty()) initialPath_ += "/.";
}

void CFileDialog::SetInitialFile(const char* path) { initialPath_ = Normalize(path); }

void CFileDialog::SetDefaultExtension(const char* extension) {
    defaultExtension_ = extension ? extension : "";
}

void CFileDialog::AddFilter(const char* description, const char* pattern) {
    filters_.emplace_back(description, pattern);
}

std::optional<std::string> CFileDialog::Show(IWidget* owner) {
    std::string filters; // each text ends with a zero, the list with one more
    for (const auto& [description, pattern] : filters_)
        filters.append(description).append(1, '\0').append(pattern).append(1, '\0');

    std::string path = initialPath_;
    path.resize(MAX_PATH);

    OPENFILENAMEA request{};
    request.lStructSize = sizeof request;
    request.hwndOwner = GetOwnerHandle(owner);
    request.lpstrFilter = filters.empty() ? nullptr : filters.c_str();
    request.nFilterIndex = 1;
    request.lpstrFile = path.data();
    request.nMaxFile = MAX_PATH;
    request.lpstrTitle = title_ ? title_->c_str() : nullptr;
    request.lpstrDefExt = defaultExtension_.empty() ? nullptr : defaultExtension_.c_str();
    request.Flags = OFN_HIDEREADONLY | (fileMustExist_ ? OFN_FILEMUSTEXIST : 0);
    const CModalCall call(request.hwndOwner);
    if (!RunCommonDialog(request)) return std::nullopt;
    return path.c_str();
}

bool CFileOpenDialog::RunCommonDialog(OPENFILENAMEA& request) { return GetOpenFileNameA(&request); }
bool CFileSaveDialog::RunCommonDialog(OPENFILENAMEA& request) { return GetSaveFileNameA(&request); }

void CFolderSelectDialog::SetStartFolder(const char* path) { startFolder_ = Normalize(path); }

std::optional<std::string> CFolderSelectDialog::Run(IWidget* owner) {
    char name[MAX_PATH];
    BROWSEINFOA request{};
    request.hwndOwner = GetOwnerHandle(owner);
    request.pszDisplayName = name;
    request.ulFlags = BIF_RETURNONLYFSDIRS | BIF_NEWDIALOGSTYLE;
    request.lParam = reinterpret_cast<LPARAM>(startFolder_.c_str());
    request.lpfn = [](HWND dialog, UINT message, LPARAM, LPARAM folder) {
        if (message == BFFM_INITIALIZED && *reinterpret_cast<const char*>(folder))
            SendMessageA(dialog, BFFM_SETSELECTIONA, TRUE, folder);
        return 0;
    };
    const CModalCall call(request.hwndOwner);
    ITEMIDLIST* chosen = SHBrowseForFolderA(&request);
    if (!chosen) return std::nullopt;
    char path[MAX_PATH];
    const bool found = SHGetPathFromIDListA(chosen, path);
    CoTaskMemFree(chosen);
    return found ? std::optional<std::string>(path) : std::nullopt;
}

} // namespace Ardel::GUI::Dialogs
