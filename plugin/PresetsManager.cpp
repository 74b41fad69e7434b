#include "plugin/PresetsManager.h"

#include "foundation/serialization/XmlDataObject.h"
#include "foundation/system/Folders.h"
#include "plugin/AudioPluginLegacyPresets.h"

#include <algorithm>
#include <filesystem>
#include <optional>
#include <utility>

namespace fs = std::filesystem;

namespace Ardel::Audio::Plugin {

using Core::CAutoLock;
using Core::CCharString;

namespace {

constexpr const char* Extension = ".preset";
constexpr const char* DefaultName = "Default";
constexpr const char* RootElement = "Preset";

void AddItem(Containers::Folder<int, int>& folder, int item) {
    auto& items = folder.items.store;
    items.SetCount(items.GetCount() + 1, false);
    items[items.GetCount() - 1] = item;
}

struct CFolderContent {
    std::vector<fs::path> folders;
    std::vector<fs::path> presets;
};

// Lists the subfolders and preset files of a folder, sorted by name.
CFolderContent ListFolder(const char* path) {
    CFolderContent content;
    System::CDirectoryWalker entries(path);
    for (entries.First(); !entries.IsDone(); entries.Next()) {
        const CCharString name = entries.GetCurrent();
        // Hidden files are not presets. For example, macOS adds "._Organ.preset" when it copies
        // "Organ.preset".
        const bool isHidden = name.GetString()[0] == '.'; // also true for "." and ".."
        if (isHidden) continue;
        // Not joined with AppendPath, which would take a backslash in the name for a separator.
        fs::path entry = fs::path(path) / name.GetString();
        CCharString extension = name.DuplicateExtension();
        extension.MakeLower();
        if (System::IsDirectory(entry.c_str()))
            content.folders.push_back(std::move(entry));
        else if (extension == Extension)
            content.presets.push_back(std::move(entry));
    }
    return content;
}

} // namespace

CPresetsManager::CPresetsManager(IPresetsTarget& target, const IAudioPluginDataPath& dataPath,
                                 bool savesState)
    : target_(target), dataPath_(dataPath), savesState_(savesState) {
    // If presets are built into the effect, the factory presets in files are ignored.
    auto builtIn = std::make_unique<CAudioPluginLegacyPresets>(*this);
    if (builtIn->GetCount() > 0) {
        for (int i = 0; i < builtIn->GetCount(); ++i)
            AddItem(factoryRoot_, i);
        factoryPresets_ = std::move(builtIn);
    } else {
        auto files = std::make_unique<CPresetFiles>();
        std::vector<fs::path> openFolders;
        ScanPresetsFolder(dataPath_.GetFactoryPresetsFolder(), factoryRoot_, *files, openFolders);
        factoryPresets_ = std::move(files);
    }
    CPresetsManager::RefreshPresets(); // reads the user's presets
}

void CPresetsManager::RefreshPresets() {
    const CAutoLock hold(programLock_);
    const bool isAtUserPreset = !position_.isBetween && position_.program >= factoryPresets_->GetCount();
    const CCharString file = isAtUserPreset ? GetProgram(position_.program).GetPath() : "";
    userPresets_.store.Clear();
    userRoot_.subFolders.store.Clear();
    userRoot_.items.store.Clear();
    std::vector<fs::path> openFolders;
    ScanPresetsFolder(dataPath_.GetUserPresetsFolder(), userRoot_, userPresets_, openFolders);
    if (isAtUserPreset) {
        // If the file of preset 5 is gone, for example, the former preset 6 usually has number 5 now. The
        // position keeps this number, but is now between presets 4 and 5.
        const int program = FindProgramByPath(file.GetString());
        if (program >= 0)
            position_.program = program;
        else
            position_.isBetween = true;
    }
    defaultProgram_ = FindDefaultProgram();
}

// The user's default preset has priority over that of the factory.
int CPresetsManager::FindDefaultProgram() const {
    const auto findDefault = [](const CFolder& folder, const IPresets& presets) {
        int found = -1; // none
        for (const int item : folder.items.store)
            if (Core::AreStringsEqual(presets.Get(item).GetName(), DefaultName)) found = item;
        return found; // "Default.preset" is listed after a copied "Default.PRESET"
    };
    const int userIndex = findDefault(userRoot_, userPresets_);
    if (userIndex >= 0) return factoryPresets_->GetCount() + userIndex;
    return findDefault(factoryRoot_, *factoryPresets_);
}

// Presets in subfolders come first in the list. openFolders contains the parents of this folder. A link to
// one of them is ignored, because it would lead to an endless recursion.
void CPresetsManager::ScanPresetsFolder(const char* path, CFolder& folder, CPresetFiles& presets,
                                        std::vector<fs::path>& openFolders) {
    std::error_code error;
    const fs::path real = fs::canonical(path, error);
    if (error || std::find(openFolders.begin(), openFolders.end(), real) != openFolders.end()) return;
    openFolders.push_back(real);

    const auto [folders, files] = ListFolder(path);
    constexpr bool shrink = true;
    auto& subFolders = folder.subFolders.store;
    subFolders.SetCount(static_cast<int>(folders.size()), shrink);
    for (int i = 0; i < subFolders.GetCount(); ++i) {
        const fs::path& subPath = folders[static_cast<size_t>(i)];
        subFolders[i] = CFolder(subPath.filename().c_str());
        ScanPresetsFolder(subPath.c_str(), subFolders[i], presets, openFolders);
    }
    // `presets` contains the files of all folders. Each folder only lists the indexes of its own files.
    for (const fs::path& file : files) {
        const int index = presets.GetCount();
        presets.store.SetCount(index + 1, !shrink);
        presets.store[index].SetOwner(this);
        presets.store[index].SetFile(file.c_str());
        AddItem(folder, index);
    }
    openFolders.pop_back();
}

CCharString CPresetsManager::GetProgramName() const {
    const CAutoLock hold(programLock_);
    return programName_;
}

void CPresetsManager::SetProgramName(const char* name) {
    {
        const CAutoLock hold(programLock_);
        programName_ = name;
    }
    programChanged_.Notify();
}

void CPresetsManager::SetCurrentProgram(int program) {
    {
        const CAutoLock hold(programLock_);
        programName_ = GetProgram(program).GetName();
        position_ = {programName_, program, false};
    }
    programChanged_.Notify();
}

const IPreset& CPresetsManager::GetProgram(int program) const {
    const int userIndex = program - factoryPresets_->GetCount();
    return userIndex < 0 ? factoryPresets_->Get(program) : userPresets_.Get(userIndex);
}

template <class Condition>
int CPresetsManager::FindProgram(Condition&& condition) const {
    for (int i = 0; i < GetProgramsCount(); ++i)
        if (condition(GetProgram(i))) return i;
    return -1;
}

int CPresetsManager::FindProgramByPath(const char* path) const {
    // The list may contain a file as well as a link to it, so an equal path is preferred.
    const int program =
        FindProgram([&](const IPreset& preset) { return Core::AreStringsEqual(preset.GetPath(), path); });
    if (program >= 0) return program;
    return FindProgram([&](const IPreset& preset) {
        std::error_code error;
        return fs::equivalent(preset.GetPath(), path, error);
    });
}

// If the program name has changed, a state from elsewhere was loaded, for example from the host's project. It
// contains only the name of its preset, not its file.
void CPresetsManager::UpdatePosition() {
    const CAutoLock hold(programLock_);
    if (position_.name == programName_) return;
    const int program =
        FindProgram([this](const IPreset& preset) { return programName_ == preset.GetName(); });
    position_ = {programName_, std::max(program, 0), program < 0};
}

// If the file isn't in the list, only the name changes: NextPreset continues from the previous position.
void CPresetsManager::SetCurrentFile(const char* path) {
    const CAutoLock hold(programLock_);
    position_.name = programName_;
    if (const int program = FindProgramByPath(path); program >= 0) position_ = {programName_, program, false};
}

bool CPresetsManager::LoadAdjacentPreset(int direction) {
    RefreshPresets(); // other instances and programs may have saved or deleted presets
    int program;
    {
        const CAutoLock hold(programLock_);
        const int count = GetProgramsCount();
        if (count == 0) return true; // not a failure
        UpdatePosition();
        // Between presets 4 and 5, for example, position_.program is 5. The next preset is then 5 itself.
        const int next = position_.isBetween ? position_.program : position_.program + 1;
        const int previous = position_.program - 1;
        program = direction > 0 ? next : previous;
        if (program >= count) program = 0; // the last preset is followed by the first
        if (program < 0) program = count - 1;
    }
    return LoadProgram(program);
}

// Loading waits for other threads, which may need the lock to get the program's name. So the lock isn't held
// then, and a user preset is copied first, because another thread may refresh the list.
bool CPresetsManager::LoadProgram(int program) {
    const int userIndex = program - factoryPresets_->GetCount();
    if (userIndex < 0) return factoryPresets_->Get(program).Load();
    CXMLPresetFile preset;
    {
        const CAutoLock hold(programLock_);
        if (userIndex >= userPresets_.GetCount()) return false;
        preset = userPresets_.At(userIndex);
    }
    return preset.Load();
}

bool CPresetsManager::SavePreset(const char* path) {
    UpdatePosition(); // looks for the preset with the old name, so this must be done before the name changes
    const CCharString name = GetPresetName(path);
    CCharString nameToRestore = name;
    std::optional<Serialization::CXmlDataObject> file;
    bool saved = false;
    // If another state is loaded in the meantime, ReadBetweenLoads may call the function again.
    target_.ReadBetweenLoads([&] {
        {
            // The saved state includes the program name, so this is changed first. If a state with another
            // name has been loaded since the previous call, that name is the one to restore.
            const CAutoLock hold(programLock_);
            if (programName_ != name) nameToRestore = std::exchange(programName_, name);
        }
        file.emplace(RootElement); // without the content from an earlier call
        // If the plug-in's options exclude its state, the file is saved without content.
        saved = !savesState_ || target_.SerializeTo(*file);
    });
    saved = saved && file->SaveFile(path);
    if (!saved) {
        const CAutoLock hold(programLock_);
        programName_ = std::move(nameToRestore);
    }
    RefreshPresets(); // so that SetCurrentFile can find the new file
    if (saved) SetCurrentFile(path);
    programChanged_.Notify();
    return saved;
}

// A file that can't be read becomes the current one, too. Otherwise, NextPreset would never get past it.
bool CPresetsManager::LoadPreset(const char* path) {
    Serialization::CXmlDataObject file(RootElement);
    const bool isReadable = file.LoadFile(path);
    // Other threads that want to load a state must wait, two seconds at most. Otherwise, they could change
    // the program name between the next steps.
    const auto loading = target_.BeginLoading();
    UpdatePosition(); // looks for the preset with the old name, so this must be done before the name changes
    if (isReadable) SetProgramName(GetPresetName(path).GetString());
    const bool isStateLoaded = isReadable && target_.DeSerializeFrom(file);
    SetCurrentFile(path);
    programChanged_.Notify();
    return isStateLoaded;
}

bool CPresetsManager::HasUserDefault() const {
    const CAutoLock hold(programLock_);
    return defaultProgram_ >= factoryPresets_->GetCount();
}

CCharString CPresetsManager::GetDefaultPresetPath() const {
    const CAutoLock hold(programLock_);
    // The existing file may be called "Default.PRESET". A second one called "Default.preset" would be
    // ignored.
    if (HasUserDefault()) return GetProgram(defaultProgram_).GetPath();
    CCharString path(dataPath_.GetUserPresetsFolder());
    if (path.IsEmpty()) return path;
    path.AppendPath(DefaultName);
    path.Append(Extension);
    return path;
}

bool CPresetsManager::SaveAsDefaultPreset() {
    const CCharString path = GetDefaultPresetPath();
    return !path.IsEmpty() && SavePreset(path.GetString());
}

void CPresetsManager::LoadDefaultSettings() {
    int program;
    {
        const CAutoLock hold(programLock_);
        program = defaultProgram_;
    }
    if (program >= 0)
        LoadProgram(program);
    else
        target_.ResetInputs();
}

bool CPresetsManager::ResetDefaultPreset() {
    const CCharString path = GetDefaultPresetPath();
    std::error_code error;
    if (!path.IsEmpty()) fs::remove(path.GetString(), error);
    RefreshPresets();
    return !error;
}

} // namespace Ardel::Audio::Plugin
