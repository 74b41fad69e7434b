#include "platform/dialogs/FileDialog.h"

#include "platform/Rect.h"
#include "platform/Shell.h"
#include "platform/controls/Controls.h"
#include "platform/controls/Theme.h"
#include "platform/dialogs/DialogWindow.h"
#include "platform/dialogs/FolderListing.h"
#include "platform/dialogs/ListControl.h"
#include "platform/dialogs/Question.h"
#include "platform/window/Input.h"

#include <algorithm>
#include <cstdlib>

namespace fs = std::filesystem;

namespace platform {
namespace {

constexpr int margin = 12, gap = 8, rowHeight = 28, labelWidth = 56, buttonWidth = 96, placesWidth = 132;
enum { foldersId = 100, upId, newFolderId, placesId, listId, nameId, filterId };
constexpr UINT noTimeout = 0;

using Purpose = FileQuestion::Purpose;

// Returns an empty path if the folder doesn't exist.
fs::path DocumentsFolder() {
    std::string documents;
    std::error_code missing;
    const bool found =
        SUCCEEDED(SHGetFolderPath(CSIDL_PERSONAL, documents)) && fs::is_directory(documents, missing);
    return found ? documents : "";
}

fs::path DefaultFolder() {
    if (const fs::path documents = DocumentsFolder(); !documents.empty()) return documents;
    const char* home = std::getenv("HOME");
    return home ? home : "/";
}

// The parent path of "/home/me/" would be "/home/me", not "/home".
fs::path WithoutFinalSlash(const fs::path& folder) {
    return folder.has_filename() ? folder : folder.parent_path();
}

std::string TextOf(HWND window) {
    std::string text(GetWindowTextLengthA(window), '\0');
    GetWindowTextA(window, text.data(), static_cast<int>(text.size()) + 1);
    return text;
}

int HeightOf(HWND window) {
    RECT area{};
    GetWindowRect(window, &area);
    return Height(area);
}

// Places a control in the middle of a row that starts at `top`.
void PlaceInRow(HWND control, int top, int left, int right, int height = rowHeight) {
    const int width = std::max(0, right - left);
    top += (rowHeight - height) / 2;
    MoveWindow(control, left, top, width, height, TRUE);
    // A drop-down list ignores `height` and keeps its own, so it must be moved again.
    const int actualHeight = HeightOf(control);
    if (actualHeight < height)
        MoveWindow(control, left, top + (height - actualHeight) / 2, width, actualHeight, TRUE);
}

// Asks for the name of a new folder.
class NameQuestion final : public DialogWindow {
public:
    static void Open(HWND owner, const std::string& caption, const std::string& name,
                     std::function<void(const std::string&)> then) {
        auto question = std::make_unique<NameQuestion>();
        question->title_ = caption;
        question->size_ = {320, 104};
        question->name_ = name;
        question->then_ = std::move(then);
        DialogWindow::Open(std::move(question), owner);
    }

private:
    void CreateControls() override {
        box_ = AddControl("Edit", name_.c_str(), WS_TABSTOP | ES_AUTOHSCROLL, nameId, WS_EX_CLIENTEDGE);
        HWND ok = AddControl("Button", "Create", WS_TABSTOP | BS_DEFPUSHBUTTON, IDOK),
             cancel = AddControl("Button", "Cancel", WS_TABSTOP, IDCANCEL);
        constexpr int left = 16, right = 304, top = 16, boxHeight = 25, buttonsTop = 60;
        MoveWindow(box_, left, top, right - left, boxHeight, FALSE);
        MoveWindow(ok, right - 2 * buttonWidth - gap, buttonsTop, buttonWidth, rowHeight, FALSE);
        MoveWindow(cancel, right - buttonWidth, buttonsTop, buttonWidth, rowHeight, FALSE);
        SetFocus(box_);
        SendMessageA(box_, EM_SETSEL, 0, -1); // selects the whole name
    }
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
        if (message != WM_COMMAND) return DialogWindow::OnMessage(message, wParam, lParam);
        const int id = LOWORD(wParam);
        name_ = TextOf(box_);
        if (id == IDCANCEL || (id == IDOK && !name_.empty())) Close(id);
        return 0;
    }
    void OnClosed(int result) override {
        if (result == IDOK) then_(name_);
    }

    std::string name_;
    std::function<void(const std::string&)> then_;
    HWND box_ = nullptr;
};

class FileChooser final : public DialogWindow {
public:
    FileChooser(FileQuestion asked, FileAnswer then);

private:
    void CreateControls() override;
    void Layout();
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    void OnClosed(int) override { then_(chosen_); }
    void OnCommand(int id, WORD code);
    void ShowFolder(const fs::path& folder, bool reportFailure = true);
    void ShowCurrentFolder();
    void FillPlaces();
    void AskForNewFolder();
    void Accept();
    void AcceptFolder();
    void AcceptFile(const fs::path& typedPath);
    fs::path WithExtension(const fs::path& path) const;
    void CloseWithPath(const fs::path& path) {
        chosen_ = path.string();
        Close(IDOK);
    }
    void ShowWarning(const std::string& text) {
        Ask(window_, text, title_, MB_ICONWARNING, {}, noTimeout, [](int) {});
    }

    std::string Patterns() const {
        return filterIndex_ < question_.filters.size() ? question_.filters[filterIndex_].patterns : "*";
    }
    ListControl* Files() const { return static_cast<ListControl*>(GetWindowObject(list_)); }
    ListControl* Places() const { return static_cast<ListControl*>(GetWindowObject(places_)); }
    void SetName(const std::string& text) { // also selects the name, so that typing replaces it
        SetWindowTextA(nameBox_, text.c_str());
        SendMessageA(nameBox_, EM_SETSEL, 0, -1);
    }

    const FileQuestion question_;
    const FileAnswer then_;
    const Purpose purpose_ = question_.purpose;
    fs::path folder_; // the one that is shown
    std::string name_;
    size_t filterIndex_ = 0;
    std::optional<std::string> chosen_;
    HWND foldersLabel_ = nullptr, folders_ = nullptr, up_ = nullptr, newFolder_ = nullptr, places_ = nullptr,
         list_ = nullptr, nameLabel_ = nullptr, nameBox_ = nullptr, filterBox_ = nullptr, ok_ = nullptr,
         cancel_ = nullptr;
    std::vector<fs::path> folderPaths_, placePaths_;
};

FileChooser::FileChooser(FileQuestion asked, FileAnswer then)
    : question_(std::move(asked)), then_(std::move(then)) {
    constexpr const char* titles[] = {"Open", "Save as", "Choose a folder"};
    title_ = question_.title.empty() ? titles[static_cast<int>(purpose_)] : question_.title;
    size_ = {720, 480};
    resizable_ = true;
    folder_ = question_.folder.empty() ? DefaultFolder() : ResolvePath(DefaultFolder(), question_.folder);
    if (question_.file.empty()) return;
    const fs::path file = ResolvePath(folder_, question_.file);
    folder_ = file.parent_path();
    name_ = file.filename().string();
}

void FileChooser::CreateControls() {
    const bool forFolder = purpose_ == Purpose::Folder;
    foldersLabel_ = AddControl("Static", "Folder", SS_LEFT, noId);
    folders_ =
        AddControl("ComboBox", "", WS_TABSTOP | CBS_DROPDOWNLIST | CBS_PATHS, foldersId, WS_EX_CLIENTEDGE);
    up_ = AddControl("Button", "Up", WS_TABSTOP, upId);
    if (purpose_ != Purpose::Open) newFolder_ = AddControl("Button", "New folder", WS_TABSTOP, newFolderId);
    places_ = AddControl("FileList", "", WS_TABSTOP, placesId);
    list_ = AddControl("FileList", "", WS_TABSTOP, listId);
    nameLabel_ = AddControl("Static", forFolder ? "Choice" : "Name", SS_LEFT, noId);
    nameBox_ = AddControl("Edit", name_.c_str(), WS_TABSTOP | ES_AUTOHSCROLL, nameId, WS_EX_CLIENTEDGE);
    if (!question_.filters.empty()) {
        filterBox_ = AddControl("ComboBox", "", WS_TABSTOP | CBS_DROPDOWNLIST, filterId, WS_EX_CLIENTEDGE);
        for (const FileFilter& filter : question_.filters)
            SendMessageA(filterBox_, CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(filter.description.c_str()));
        SendMessageA(filterBox_, CB_SETCURSEL, filterIndex_, 0);
    }
    const char* action = purpose_ == Purpose::Open ? "Open" : purpose_ == Purpose::Save ? "Save" : "Choose";
    ok_ = AddControl("Button", action, WS_TABSTOP | BS_DEFPUSHBUTTON, IDOK);
    cancel_ = AddControl("Button", "Cancel", WS_TABSTOP, IDCANCEL);
    Layout();
    constexpr bool reportFailure = false;
    ShowFolder(folder_, reportFailure);
    FillPlaces();
    if (!forFolder) SetName(name_); // selects the name, which the box already contains
    SetFocus(forFolder ? list_ : nameBox_);
}

void FileChooser::Layout() {
    RECT client{};
    GetClientRect(window_, &client);
    const int left = margin, right = client.right - margin, fieldsLeft = left + labelWidth;
    // The upper row contains the current folder, and the two lowest rows the name and the buttons. The lists
    // fill the space between them.
    const int foldersTop = margin, listsTop = foldersTop + rowHeight + gap;
    const int buttonsTop = client.bottom - margin - rowHeight, nameTop = buttonsTop - gap - rowHeight;
    constexpr int labelHeight = 15, upWidth = 56, widestFilter = 300;

    PlaceInRow(foldersLabel_, foldersTop, left, fieldsLeft, labelHeight);
    int nextRight = right; // the right edge of the next button: the buttons are placed from right to left
    if (newFolder_) {
        PlaceInRow(newFolder_, foldersTop, nextRight - buttonWidth, nextRight);
        nextRight -= buttonWidth + gap;
    }
    PlaceInRow(up_, foldersTop, nextRight - upWidth, nextRight);
    PlaceInRow(folders_, foldersTop, fieldsLeft, nextRight - upWidth - gap);

    const int listHeight = std::max(0, nameTop - gap - listsTop), filesLeft = left + placesWidth + gap;
    MoveWindow(places_, left, listsTop, placesWidth, listHeight, TRUE);
    MoveWindow(list_, filesLeft, listsTop, std::max(0, right - filesLeft), listHeight, TRUE);

    PlaceInRow(nameLabel_, nameTop, left, fieldsLeft, labelHeight);
    // The name box gets the same height as the drop-down list of folders.
    PlaceInRow(nameBox_, nameTop, fieldsLeft, right, HeightOf(folders_));
    PlaceInRow(cancel_, buttonsTop, right - buttonWidth, right);
    const int okRight = right - buttonWidth - gap, okLeft = okRight - buttonWidth;
    PlaceInRow(ok_, buttonsTop, okLeft, okRight);
    if (filterBox_)
        PlaceInRow(filterBox_, buttonsTop, fieldsLeft, std::min(fieldsLeft + widestFilter, okLeft - gap));
}

LRESULT FileChooser::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_SIZE:
        if (ok_) Layout();
        return 0;
    case WM_COMMAND:
        OnCommand(LOWORD(wParam), HIWORD(wParam));
        return 0;
    case WM_MOUSEWHEEL:
        // If the control under the pointer doesn't use the wheel, the list of files scrolls.
        return SendMessageA(list_, message, wParam, lParam);
    }
    return DialogWindow::OnMessage(message, wParam, lParam);
}

void FileChooser::OnCommand(int id, WORD code) {
    switch (id) {
    case IDOK:
        Accept();
        break;
    case IDCANCEL:
        Close(IDCANCEL);
        break;
    case upId:
        ShowFolder(folder_.parent_path());
        break;
    case newFolderId:
        AskForNewFolder();
        break;
    case foldersId:
        if (code != CBN_SELCHANGE) break;
        if (const auto index = static_cast<size_t>(SendMessageA(folders_, CB_GETCURSEL, 0, 0));
            index < folderPaths_.size())
            ShowFolder(fs::path(folderPaths_[index])); // a copy, because ShowFolder changes folderPaths_
        break;
    case placesId:
        if (Places()->SelectedIndex() >= 0) ShowFolder(placePaths_[Places()->SelectedIndex()]);
        break;
    case filterId:
        if (code != CBN_SELCHANGE) break;
        filterIndex_ = static_cast<size_t>(SendMessageA(filterBox_, CB_GETCURSEL, 0, 0));
        ShowFolder(folder_);
        break;
    case nameId: {
        const bool isTyped = GetFocus() == nameBox_; // SetName changes the name, too
        constexpr int nothing = -1;
        if (isTyped) Files()->Highlight(nothing); // so that Accept uses the name
        break;
    }
    case listId: {
        if (code == listDoubleClick) return Accept();
        const ListItem* item = Files()->SelectedItem();
        if (!item) break;
        if (purpose_ == Purpose::Folder)
            SetName((folder_ / item->text).string()); // the list contains only folders
        else if (item->icon == ListItem::File)
            SetName(item->text);
        break;
    }
    }
}

// If the folder can't be read, the user is told so, and the dialog stays in the current folder. But if
// `reportFailure` is false, the nearest readable parent folder is shown.
void FileChooser::ShowFolder(const fs::path& folder, bool reportFailure) {
    std::vector<ListItem> items;
    const auto fillItems = [&](const fs::path& from) {
        return ListFolder(from, Patterns(), purpose_ == Purpose::Folder, items);
    };
    fs::path shown = WithoutFinalSlash(folder);
    bool isReadable = fillItems(shown);
    if (!isReadable && reportFailure)
        return ShowWarning("The folder “" + shown.string() + "” can't be opened.");
    while (!isReadable && shown != "/") {
        shown = shown.has_relative_path() ? shown.parent_path() : "/";
        isReadable = fillItems(shown);
    }
    folder_ = shown;
    Files()->SetItems(std::move(items));
    ShowCurrentFolder();
    const bool hasParent = folder_.has_relative_path();
    EnableWindow(up_, hasParent);
    if (purpose_ == Purpose::Folder) SetName(folder_.string());
}

// Fills the drop-down list with the current folder and its parents, and updates the highlighted place.
void FileChooser::ShowCurrentFolder() {
    folderPaths_.clear();
    for (fs::path path = folder_; path.has_relative_path(); path = path.parent_path())
        folderPaths_.push_back(path);
    folderPaths_.push_back("/");
    SendMessageA(folders_, CB_RESETCONTENT, 0, 0);
    for (const fs::path& path : folderPaths_)
        SendMessageA(folders_, CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(path.c_str()));
    constexpr int currentFolder = 0, nothing = -1;
    SendMessageA(folders_, CB_SETCURSEL, currentFolder, 0);
    const auto place = std::find(placePaths_.begin(), placePaths_.end(), folder_);
    const bool isPlace = place != placePaths_.end();
    Places()->Highlight(isPlace ? static_cast<int>(place - placePaths_.begin()) : nothing);
}

// Lists the folders that the user can always reach with one click.
void FileChooser::FillPlaces() {
    std::vector<ListItem> items;
    const auto add = [&](const fs::path& folder, const std::string& text) {
        const fs::path path = WithoutFinalSlash(folder); // as in folder_, with which it is compared
        if (path.empty() || std::find(placePaths_.begin(), placePaths_.end(), path) != placePaths_.end())
            return;
        placePaths_.push_back(path);
        items.push_back({text, "", ListItem::Folder});
    };
    if (const char* home = std::getenv("HOME")) add(home, "Home");
    add(DocumentsFolder(), "Documents");
    const bool isRoot = !folder_.has_relative_path(); // then it is added below
    if (!isRoot) add(folder_, folder_.filename());    // the folder that is shown first
    add("/", "Computer");
    Places()->SetItems(std::move(items));
    ShowCurrentFolder();
}

void FileChooser::AskForNewFolder() {
    NameQuestion::Open(window_, "New folder", "New folder", [this](const std::string& typed) {
        const fs::path made = ResolvePath(folder_, typed);
        std::error_code error;
        if (fs::create_directory(made, error)) {
            ShowFolder(made);
            if (purpose_ == Purpose::Save) SetFocus(nameBox_);
        } else {
            ShowWarning("The folder “" + made.string() + "” can't be created: " +
                        (error ? error.message() : "a file or folder with that name already exists") + ".");
        }
    });
}

void FileChooser::Accept() {
    if (purpose_ == Purpose::Folder) return AcceptFolder();
    const std::string typed = TextOf(nameBox_);
    const ListItem* item = Files()->SelectedItem();
    // A selected folder is opened, whatever the name box contains: it was selected after the name was typed.
    if (item && item->icon == ListItem::Folder) return ShowFolder(folder_ / item->text);
    if (typed.empty()) return;
    const fs::path path = ResolvePath(folder_, typed);
    std::error_code error;
    if (!fs::is_directory(path, error)) return AcceptFile(path);
    ShowFolder(path);
    SetName("");
}

// The list contains only folders, and the name box the path of the selected one. The button chooses this
// folder, but Return and a double-click in the list open it. Unlike a click on the button, they leave the
// focus in the list.
void FileChooser::AcceptFolder() {
    const std::string typed = TextOf(nameBox_);
    const ListItem* item = Files()->SelectedItem();
    if (item && (GetFocus() == list_ || typed.empty())) return ShowFolder(folder_ / item->text);
    if (typed.empty()) return;
    const fs::path path = ResolvePath(folder_, typed);
    std::error_code error;
    if (!fs::is_directory(path, error)) return ShowWarning("There is no folder “" + path.string() + "”.");
    CloseWithPath(WithoutFinalSlash(path));
}

// Adds the default extension, unless the name has an extension and fits the filter, or is that of an existing
// file that is to be opened.
fs::path FileChooser::WithExtension(const fs::path& path) const {
    std::error_code error;
    if (question_.extension.empty()) return path;
    if (path.has_extension() && MatchesPatterns(path.filename().string(), Patterns())) return path;
    if (purpose_ == Purpose::Open && fs::exists(path, error)) return path;
    return path.string() + "." + question_.extension;
}

void FileChooser::AcceptFile(const fs::path& typedPath) {
    const fs::path path = WithExtension(typedPath);
    std::error_code error;
    if (!fs::is_directory(path.parent_path(), error))
        return ShowWarning("There is no folder “" + path.parent_path().string() + "”.");
    const bool exists = fs::exists(path, error);
    if (purpose_ == Purpose::Open && question_.mustExist && !exists)
        return ShowWarning("The file “" + path.filename().string() + "” was not found.");
    if (purpose_ == Purpose::Open || !exists) return CloseWithPath(path);
    constexpr int replaceButton = 1;
    Ask(window_, "“" + path.filename().string() + "” already exists. Replace it?", title_, MB_ICONWARNING,
        {"Cancel", "Replace"}, noTimeout, [this, path](int pressed) {
            if (pressed == replaceButton) CloseWithPath(path);
        });
}

} // namespace

HWND AskForFile(HWND owner, FileQuestion question, FileAnswer then) {
    return DialogWindow::Open(std::make_unique<FileChooser>(std::move(question), std::move(then)), owner);
}

} // namespace platform
