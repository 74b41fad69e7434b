#include "gui/dialogs/FileDialog.h"

#include "foundation/core/CharString.h"
#include "gui/ModalCall.h"
#include "gui/Object.h"

namespace Ardel::GUI::Dialogs {

namespace {

std::string GetNormalizedPath(const char* path) {
    Core::CCharString normalized(path);
    normalized.NormalizePath();
    return normalized.GetString();
}

} // namespace

void CFileDialog::SetInitialFolder(const char* path) {
    question_.folder = GetNormalizedPath(path);
    question_.file.clear();
}

// The path isn't normalized, because a backslash in the file's name would then become a separator.
void CFileDialog::SetInitialFile(const char* path) { question_.file = path; }

void CFileDialog::SetDefaultExtension(const char* extension) {
    question_.extension = extension ? extension : "";
}

void CFileDialog::AddFilter(const char* description, const char* pattern) {
    question_.filters.push_back({description, pattern});
}

void CFileDialog::Show(IWidget* owner, CPathFunction then) const {
    const HWND handle = owner ? owner->GetHandle() : nullptr;
    CModalDialogs::Open(handle, [&](const CModalDialogs::CEnded& ended) {
        return platform::AskForFile(handle, question_, [ended, then](const std::optional<std::string>& path) {
            ended([then, path] { then(path); });
        });
    });
}

} // namespace Ardel::GUI::Dialogs
