#include "platform/dialogs/FileDialog.h"

#include "platform/Shell.h"
#include "platform/com/TaskMemory.h"
#include "platform/controls/Controls.h"
#include "platform/controls/Theme.h"
#include "platform/dialogs/Dialog.h"
#include "platform/dialogs/DialogWindow.h"
#include "platform/dialogs/FolderListing.h"
#include "platform/dialogs/ListControl.h"
#include "platform/dialogs/Question.h"
#include "platform/window/Input.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <functional>

namespace fs = std::filesystem;

namespace platform {
namespace {

constexpr int margin = 12, gap = 8, rowHeight = 28, labelWidth = 56, buttonWidth = 96;
enum { placesId = 100, upId, listId, nameId, filterId };

enum class Purpose { Open, Save, Folder };

// Empty when there is none.
fs::path DocumentsFolder() {
    std::string documents;
    std::error_code missing;
    const bool found =
        SUCCEEDED(SHGetFolderPath(CSIDL_PERSONAL, documents)) && fs::is_directory(documents, missing);
    return found ? documents : "";
}

class FileChooser final : public ModalDialog {
public:
    Purpose purpose = Purpose::Open;
    std::string title;
    fs::path folder; // shown
    std::string name;
    std::vector<FileFilter> filters;
    size_t filterIndex = 0;
    std::string extension; // without the dot
    bool mustExist = false;
    std::function<void(HWND)> onReady;

    fs::path chosen;

    bool Run(HWND owner) { return ModalDialog::Run(owner, title.c_str(), {640, 460}, true) == IDOK; }

private:
    void Build() override;
    void Layout();
    std::optional<LRESULT> OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    void OnCommand(int id, WORD code);
    void Show(const fs::path& where, bool reportFailure = true);
    void ShowPlaces();
    void Accept();
    bool AcceptFile(fs::path path);
    void Report(const std::string& text) { Ask(window, text, title, MB_ICONWARNING, {"OK"}); }

    const FileFilter* Filter() const {
        return filterIndex < filters.size() ? &filters[filterIndex] : nullptr;
    }
    ListControl* List() const { return static_cast<ListControl*>(GetWindowObject(list)); }
    std::string Name() const {
        std::string text(GetWindowTextLengthA(nameBox), '\0');
        GetWindowTextA(nameBox, text.data(), static_cast<int>(text.size()) + 1);
        return text;
    }
    void SetName(const std::string& text) {
        SetWindowTextA(nameBox, text.c_str());
        SendMessageA(nameBox, EM_SETSEL, text.size(), static_cast<LPARAM>(text.size()));
    }

    HWND placesLabel = nullptr, places = nullptr, up = nullptr, list = nullptr, nameLabel = nullptr,
         nameBox = nullptr, filterBox = nullptr, ok = nullptr, cancel = nullptr;
    std::vector<fs::path> placePaths;
};

void FileChooser::Build() {
    const bool forFolder = purpose == Purpose::Folder;
    placesLabel = Add("Static", "Look in", SS_LEFT, -1);
    places = Add("ComboBox", "", WS_TABSTOP | CBS_DROPDOWNLIST, placesId, WS_EX_CLIENTEDGE);
    up = Add("Button", "Up", WS_TABSTOP, upId);
    list = Add("FileList", "", WS_TABSTOP, listId);
    nameLabel = Add("Static", forFolder ? "Folder" : "Name", SS_LEFT, -1);
    nameBox = Add("Edit", name.c_str(), WS_TABSTOP | ES_AUTOHSCROLL, nameId, WS_EX_CLIENTEDGE);
    if (!filters.empty()) {
        filterBox = Add("ComboBox", "", WS_TABSTOP | CBS_DROPDOWNLIST, filterId, WS_EX_CLIENTEDGE);
        for (const FileFilter& filter : filters)
            SendMessageA(filterBox, CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(filter.description.c_str()));
        SendMessageA(filterBox, CB_SETCURSEL, filterIndex, 0);
    }
    const char* action = purpose == Purpose::Open ? "Open" : purpose == Purpose::Save ? "Save" : "Choose";
    ok = Add("Button", action, WS_TABSTOP | BS_DEFPUSHBUTTON, IDOK);
    cancel = Add("Button", "Cancel", WS_TABSTOP, IDCANCEL);
    Layout();
    Show(folder, false);
    if (!forFolder) SetName(name);
    SetFocus(forFolder ? list : nameBox);
    if (onReady) onReady(window);
}

void FileChooser::Layout() {
    RECT client{};
    GetClientRect(window, &client);
    const auto place = [](HWND control, int left, int top, int right, int height = rowHeight) {
        // Centred in the row, for the controls that choose their height.
        MoveWindow(control, left, top, std::max(0, right - left), height, TRUE);
        RECT taken{};
        GetWindowRect(control, &taken);
        const int spare = height - (taken.bottom - taken.top);
        if (spare > 0)
            MoveWindow(control, left, top + spare / 2, std::max(0, right - left), taken.bottom - taken.top,
                       TRUE);
    };
    const int left = margin, right = client.right - margin, fields = left + labelWidth;
    constexpr int labelHeight = 15;
    int top = margin;
    place(placesLabel, left, top + (rowHeight - labelHeight) / 2, fields, labelHeight);
    place(up, right - 56, top, right);
    place(places, fields, top, right - 56 - gap);
    top += rowHeight + gap;
    const int buttons = client.bottom - margin - rowHeight, names = buttons - gap - rowHeight;
    place(list, left, top, right, std::max(0, names - gap - top));
    place(nameLabel, left, names + (rowHeight - labelHeight) / 2, fields, labelHeight);
    place(nameBox, fields, names, right);
    place(cancel, right - buttonWidth, buttons, right);
    place(ok, right - 2 * buttonWidth - gap, buttons, right - buttonWidth - gap);
    if (filterBox)
        place(filterBox, fields, buttons, std::min(fields + 300, right - 2 * buttonWidth - 2 * gap));
}

std::optional<LRESULT> FileChooser::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_SIZE:
        if (ok) Layout();
        return 0;
    case WM_COMMAND:
        OnCommand(LOWORD(wParam), HIWORD(wParam));
        return 0;
    case BFFM_SETSELECTIONA:
        if (wParam && lParam) Show(ResolvePath(folder, reinterpret_cast<const char*>(lParam)), false);
        return 0;
    }
    return std::nullopt;
}

void FileChooser::OnCommand(int id, WORD code) {
    switch (id) {
    case IDOK:
        Accept();
        break;
    case IDCANCEL:
        End(IDCANCEL);
        break;
    case upId:
        Show(folder.parent_path());
        break;
    case placesId:
        if (code != CBN_SELCHANGE) break;
        if (const auto index = static_cast<size_t>(SendMessageA(places, CB_GETCURSEL, 0, 0));
            index < placePaths.size())
            Show(fs::path(placePaths[index]));
        break;
    case filterId:
        if (code != CBN_SELCHANGE) break;
        filterIndex = static_cast<size_t>(SendMessageA(filterBox, CB_GETCURSEL, 0, 0));
        Show(folder);
        break;
    case listId:
        if (code == listDoubleClick)
            Accept();
        else if (const ListItem* item = List()->Chosen();
                 item && item->folder == (purpose == Purpose::Folder))
            SetName(purpose == Purpose::Folder ? (folder / item->text).string() : item->text);
        break;
    }
}

// Goes to a folder; one that can't be read leaves the dialog where it is.
void FileChooser::Show(const fs::path& where, bool reportFailure) {
    std::vector<ListItem> items;
    fs::path target = where;
    if (!ListFolder(target, Filter(), purpose == Purpose::Folder, items)) {
        if (reportFailure) return Report("The folder “" + target.string() + "” can't be opened.");
        // At the start, the nearest folder that is there.
        while (target.has_relative_path() && !ListFolder(target, Filter(), purpose == Purpose::Folder, items))
            target = target.parent_path();
        if (!target.has_relative_path()) {
            target = "/";
            ListFolder(target, Filter(), purpose == Purpose::Folder, items);
        }
    }
    folder = target;
    List()->SetItems(std::move(items));
    ShowPlaces();
    EnableWindow(up, folder.has_relative_path());
    if (purpose == Purpose::Folder) SetName(folder.string());
}

// The folder itself, those above it, then home and documents.
void FileChooser::ShowPlaces() {
    placePaths.clear();
    const auto add = [&](const fs::path& path) {
        if (!path.empty() && std::find(placePaths.begin(), placePaths.end(), path) == placePaths.end())
            placePaths.push_back(path);
    };
    for (fs::path path = folder; path.has_relative_path(); path = path.parent_path())
        add(path);
    add("/");
    if (const char* home = std::getenv("HOME")) add(home);
    add(DocumentsFolder());
    SendMessageA(places, CB_RESETCONTENT, 0, 0);
    for (const fs::path& path : placePaths)
        SendMessageA(places, CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(path.c_str()));
    SendMessageA(places, CB_SETCURSEL, 0, 0);
}

void FileChooser::Accept() {
    const std::string typed = Name();
    const ListItem* item = List()->Chosen();
    std::error_code error;
    if (item && item->folder && (GetFocus() == list || typed.empty())) return Show(folder / item->text);
    if (typed.empty()) return;
    const fs::path path = ResolvePath(folder, typed);
    const bool isFolder = fs::is_directory(path, error);
    if (purpose == Purpose::Folder) {
        if (!isFolder) return Report("There is no folder “" + path.string() + "”.");
        chosen = path;
        End(IDOK);
    } else if (isFolder) {
        Show(path);
        SetName("");
    } else if (AcceptFile(path)) {
        End(IDOK);
    }
}

bool FileChooser::AcceptFile(fs::path path) {
    std::error_code error;
    const bool fits = path.has_extension() && (!Filter() || Filter()->Matches(path.filename().string()));
    const bool complete = fits || extension.empty() || (purpose == Purpose::Open && fs::exists(path, error));
    if (!complete) path += "." + extension;
    if (!fs::is_directory(path.parent_path(), error)) {
        Report("There is no folder “" + path.parent_path().string() + "”.");
        return false;
    }
    const bool exists = fs::exists(path, error);
    if (purpose == Purpose::Open && mustExist && !exists) {
        Report("The file “" + path.filename().string() + "” was not found.");
        return false;
    }
    if (purpose == Purpose::Save && exists &&
        Ask(window, "“" + path.filename().string() + "” already exists. Replace it?", title, MB_ICONWARNING,
            {"Cancel", "Replace"}) != 1)
        return false;
    chosen = path;
    return true;
}

DWORD& LastError() {
    thread_local DWORD error = 0;
    return error;
}

fs::path FirstFolder() {
    if (const fs::path documents = DocumentsFolder(); !documents.empty()) return documents;
    const char* home = std::getenv("HOME");
    return home ? home : "/";
}

// Cuts nothing: false when the text has no room.
bool Fill(char* buffer, size_t capacity, const std::string& text) {
    if (!buffer || text.size() >= capacity) return false;
    std::memcpy(buffer, text.c_str(), text.size() + 1);
    return true;
}

BOOL AskForFile(OPENFILENAMEA* request, Purpose purpose) {
    LastError() = 0;
    if (!request || !request->lpstrFile) {
        LastError() = CDERR_STRUCTSIZE;
        return FALSE;
    }
    FileChooser chooser;
    chooser.purpose = purpose;
    chooser.title = request->lpstrTitle ? request->lpstrTitle : purpose == Purpose::Open ? "Open" : "Save as";
    chooser.folder =
        request->lpstrInitialDir && *request->lpstrInitialDir ? request->lpstrInitialDir : FirstFolder();
    chooser.filters = ReadFilters(request->lpstrFilter);
    chooser.filterIndex = request->nFilterIndex ? request->nFilterIndex - 1 : 0;
    if (chooser.filterIndex >= chooser.filters.size()) chooser.filterIndex = 0;
    chooser.extension = request->lpstrDefExt ? request->lpstrDefExt : "";
    chooser.mustExist = purpose == Purpose::Open && request->Flags & OFN_FILEMUSTEXIST;

    std::string preset = request->lpstrFile;
    if (preset.ends_with("\\.") || preset.ends_with("/.")) {
        chooser.folder = preset.size() > 2 ? preset.substr(0, preset.size() - 2) : "/";
    } else if (!preset.empty()) {
        const fs::path file = ResolvePath(chooser.folder, preset);
        chooser.folder = file.parent_path();
        chooser.name = file.filename().string();
    }
    if (!chooser.Run(request->hwndOwner)) return FALSE;

    const std::string path = chooser.chosen.string(), name = chooser.chosen.filename().string();
    if (!Fill(request->lpstrFile, request->nMaxFile, path)) {
        LastError() = FNERR_BUFFERTOOSMALL;
        return FALSE;
    }
    if (request->lpstrFileTitle) Fill(request->lpstrFileTitle, request->nMaxFileTitle, name);
    request->nFilterIndex = static_cast<DWORD>(chooser.filterIndex + 1);
    request->nFileOffset = static_cast<WORD>(path.size() - name.size());
    const size_t dot = name.rfind('.');
    request->nFileExtension =
        static_cast<WORD>(dot == std::string::npos ? 0 : request->nFileOffset + dot + 1);
    return TRUE;
}

constexpr size_t longestPath = 260;

} // namespace
} // namespace platform

using namespace platform;

BOOL GetOpenFileNameA(OPENFILENAMEA* request) { return AskForFile(request, Purpose::Open); }
BOOL GetSaveFileNameA(OPENFILENAMEA* request) { return AskForFile(request, Purpose::Save); }
DWORD CommDlgExtendedError() { return LastError(); }

// The list is its folder's path and nothing else.
ITEMIDLIST* SHBrowseForFolderA(BROWSEINFOA* request) {
    if (!request) return nullptr;
    FileChooser chooser;
    chooser.purpose = Purpose::Folder;
    chooser.title = request->lpszTitle ? request->lpszTitle : "Choose a folder";
    chooser.folder = FirstFolder();
    chooser.onReady = [&](HWND dialog) {
        if (request->lpfn) request->lpfn(dialog, BFFM_INITIALIZED, 0, request->lParam);
    };
    if (!chooser.Run(request->hwndOwner)) return nullptr;
    const std::string path = chooser.chosen.string();
    if (request->pszDisplayName)
        Fill(request->pszDisplayName, longestPath, chooser.chosen.filename().string());
    auto* list = static_cast<char*>(CoTaskMemAlloc(path.size() + 1));
    if (list) std::memcpy(list, path.c_str(), path.size() + 1);
    return reinterpret_cast<ITEMIDLIST*>(list);
}

BOOL SHGetPathFromIDListA(const ITEMIDLIST* folder, char* path) {
    return folder && Fill(path, longestPath, reinterpret_cast<const char*>(folder));
}
