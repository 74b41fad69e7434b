#include "plugin/PresetsManager.h"

#include "foundation/serialization/XmlDataObject.h"
#include "foundation/system/Folders.h"
#include "plugin/AudioPluginLegacyPresets.h"

#include <algorithm>
#include <filesystem>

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

} // namespace

CPresetsManager::CPresetsManager(IPresetsTarget& target, const IAudioPluginDataPath& dataPath,
                                 bool savesState)
    : target_(target), dataPath_(dataPath), savesState_(savesState) {
    auto builtIn = std::make_unique<CAudioPluginLegacyPresets>(*this);
    if (builtIn->GetCount() > 0) {
        for (int i = 0; i < builtIn->GetCount(); ++i)
            AddItem(factoryRoot_, i);
        factoryPresets_ = std::move(builtIn);
    } else {
        auto files = std::make_unique<CPresetFiles>();
        std::vector<fs::path> openFolders;
        ScanPresetsFolder(dataPath_.GetFactoryPresetsFolder(), factoryRoot_, *files, 0, openFolders);
        factoryPresets_ = std::move(files);
    }
    CPresetsManager::RefreshPresets();
}

void CPresetsManager::RefreshPresets() {
    const CAutoLock hold(programLock_);
    userPresets_.store.Clear();
    userRoot_.subFolders.store.Clear();
    userRoot_.items.store.Clear();
    std::vector<fs::path> openFolders;
    ScanPresetsFolder(dataPath_.GetUserPresetsFolder(), userRoot_, userPresets_, factoryPresets_->GetCount(),
                      openFolders);

    const auto findDefault = [](const CFolder& folder, const IPresets& presets) {
        for (const int item : folder.items.store)
            if (Core::AreStringsEqual(presets.Get(item).GetName(), DefaultName)) return item;
        return -1;
    };
    defaultProgram_ = findDefault(userRoot_, userPresets_);
    if (defaultProgram_ >= 0)
        defaultProgram_ += factoryPresets_->GetCount();
    else
        defaultProgram_ = findDefault(factoryRoot_, *factoryPresets_);
}

// The presets of sub-folders come first. A folder that is being scanned is not entered
// again through a link.
void CPresetsManager::ScanPresetsFolder(const char* path, CFolder& folder, CPresetFiles& presets,
                                        int firstProgram, std::vector<fs::path>& openFolders) {
    std::error_code error;
    const fs::path real = fs::canonical(path, error);
    if (error || std::find(openFolders.begin(), openFolders.end(), real) != openFolders.end()) return;
    openFolders.push_back(real);

    std::vector<CCharString> folders;
    std::vector<CCharString> files;
    System::CDirectoryWalker entries(path);
    for (entries.First(); !entries.IsDone(); entries.Next()) {
        const CCharString name = entries.GetCurrent();
        if (name == "." || name == "..") continue;
        CCharString entry(path);
        entry.AppendPath(name.GetString());
        if (System::IsDirectory(entry.GetString()))
            folders.push_back(std::move(entry));
        else if (name.DuplicateExtension() == Extension)
            files.push_back(std::move(entry));
    }

    auto& subFolders = folder.subFolders.store;
    subFolders.SetCount(static_cast<int>(folders.size()), true);
    for (int i = 0; i < subFolders.GetCount(); ++i) {
        const CCharString& subPath = folders[static_cast<size_t>(i)];
        subFolders[i] = CFolder(subPath.DuplicateFileName().GetString());
        ScanPresetsFolder(subPath.GetString(), subFolders[i], presets, firstProgram, openFolders);
    }
    for (const CCharString& file : files) {
        const int index = presets.GetCount();
        presets.store.SetCount(index + 1, false);
        presets.store[index].SetOwner(this);
        presets.store[index].SetFile(firstProgram + index, file.GetString());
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
        program_ = program;
        const int userIndex = program - factoryPresets_->GetCount();
        if (program >= 0 && userIndex < 0)
            programName_ = factoryPresets_->Get(program).GetName();
        else if (userIndex >= 0 && userIndex < userPresets_.GetCount())
            programName_ = userPresets_.At(userIndex).GetName();
    }
    programChanged_.Notify();
}

void CPresetsManager::Step(int direction) {
    int program;
    {
        const CAutoLock hold(programLock_);
        const int count = factoryPresets_->GetCount() + userPresets_.GetCount();
        program_ += direction;
        if (program_ >= count) program_ = 0;
        if (program_ < 0) program_ = std::max(count - 1, 0);
        program = program_;
    }
    LoadProgram(program);
}

// Loading waits for other threads, which may want the program's name: no lock is held then.
void CPresetsManager::LoadProgram(int program) {
    CXMLPresetFile userPreset;
    {
        const CAutoLock hold(programLock_);
        const int userIndex = program - factoryPresets_->GetCount();
        if (userIndex >= userPresets_.GetCount()) return;
        if (userIndex >= 0) userPreset = userPresets_.At(userIndex);
    }
    if (program < factoryPresets_->GetCount())
        factoryPresets_->Get(program).Load();
    else
        userPreset.Load();
}

// The name is part of what is saved.
bool CPresetsManager::SavePreset(const char* path) {
    CCharString formerName = CCharString(path).DuplicateFileTitle();
    {
        const CAutoLock hold(programLock_);
        std::swap(programName_, formerName);
    }
    Serialization::CXmlDataObject file(RootElement);
    const bool saved = (!savesState_ || target_.SerializeTo(file)) && file.SaveFile(path);
    if (!saved) {
        const CAutoLock hold(programLock_);
        programName_ = std::move(formerName);
    }
    RefreshPresets();
    programChanged_.Notify();
    return saved;
}

bool CPresetsManager::LoadPreset(const char* path) {
    Serialization::CXmlDataObject file(RootElement);
    return file.LoadFile(path) && target_.DeSerializeFrom(file);
}

CCharString CPresetsManager::GetDefaultPresetPath() const {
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

void CPresetsManager::ResetDefaultPreset() {
    const CCharString path = GetDefaultPresetPath();
    std::error_code error;
    if (!path.IsEmpty()) fs::remove(path.GetString(), error);
    RefreshPresets();
}

} // namespace Ardel::Audio::Plugin
