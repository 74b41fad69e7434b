#include "plugingui/EditorState.h"

#include "foundation/serialization/MemDataObject.h"
#include "plugin/DataFolders.h"

namespace Ardel::Audio::Plugin {

using AppEngine::CSkinState;
using Core::CAutoLock;

namespace {

std::shared_ptr<CSkinState> CopyState(const CSkinState& state) {
    Serialization::CMemDataObject stored;
    state.SerializeTo(stored);
    auto copy = std::make_shared<CSkinState>();
    copy->DeSerializeFrom(stored);
    return copy;
}

} // namespace

void CEditorState::SetGlobalSettings(IAudioPluginDefaultSettings* settings) {
    globalSettings_ = settings;
    if (IsGlobalSkinUsed()) UseGlobalSkin();
}

std::string CEditorState::GetGlobalSkinFile() const {
    const IAudioPluginDefaultSettings* const settings = globalSettings_;
    return settings ? settings->GetSkinFile().GetString() : GetSkinFile();
}

bool CEditorState::IsGlobalSkinUsed() const {
    const CAutoLock hold(lock_);
    return useGlobalSkin_;
}

std::string CEditorState::GetSkinFile() const {
    const CAutoLock hold(lock_);
    return skinFile_;
}

std::string CEditorState::MarkSkinAsShown() {
    const CAutoLock hold(lock_);
    return shownSkinFile_ = skinFile_;
}

bool CEditorState::IsSkinShown() const {
    const CAutoLock hold(lock_);
    return skinFile_ == shownSkinFile_;
}

void CEditorState::UseGlobalSkin() { SetSkinFile(GetGlobalSkinFile(), true); }

void CEditorState::SetSkinFile(std::string path, bool useGlobalSkin) {
    const CAutoLock hold(lock_);
    skinFile_ = std::move(path);
    useGlobalSkin_ = useGlobalSkin;
}

bool CEditorState::IsModified() const {
    const CAutoLock hold(lock_);
    return modified_;
}

bool CEditorState::SetModified(bool modified) {
    const CAutoLock hold(lock_);
    return std::exchange(modified_, modified) != modified;
}

void CEditorState::SetSkinState(std::shared_ptr<const CSkinState> skin) {
    const CAutoLock hold(lock_);
    // Swapped, so that the old state is destroyed after unlocking: that may destroy a hosted plug-in.
    if (!loaded_) skin_.swap(skin);
}

std::shared_ptr<const CSkinState> CEditorState::GetSkinState() const {
    const CAutoLock hold(lock_);
    return skin_;
}

void CEditorState::KeepValuesOf(const std::string& file) {
    auto kept = GetSkinState(); // later contains the old values, which are destroyed after unlocking
    const CAutoLock hold(lock_);
    if (keptSkinFile_ == file) return;
    keptSkinFile_ = file;
    keptSkin_.swap(kept);
}

bool CEditorState::IsFactoryDefault(const std::string& file) const {
    const IAudioPluginDefaultSettings* const settings = globalSettings_;
    return settings && settings->GetDefaultSkinFile() == file.c_str();
}

// The factory default is never a skin that was moved: many skins begin as a copy of it, and still have its
// name.
bool CEditorState::IsMovedSkin(const std::string& file, const std::string& missing) const {
    const auto getName = [](const std::string& path) {
        return Core::CCharString(path.c_str()).DuplicateFileName();
    };
    return !IsFactoryDefault(file) && getName(file) == getName(missing);
}

bool CEditorState::IsKeptSkin(const std::string& file) const {
    lock_.Lock();
    const std::string kept = keptSkinFile_;
    lock_.Unlock(); // before other objects are called
    return file == kept || IsMovedSkin(file, kept);
}

std::shared_ptr<const CSkinState> CEditorState::GetValuesFor(const std::string& file) const {
    const bool isKeptSkin = IsKeptSkin(file);
    const CAutoLock hold(lock_);
    return isKeptSkin && !keptSkin_->values.IsEmpty() ? keptSkin_ : skin_;
}

void CEditorState::OnSkinShown(const std::string& file, std::shared_ptr<const CSkinState> values) {
    if (!IsKeptSkin(file)) return;
    auto kept = std::make_shared<const CSkinState>(); // later contains the old values, as in KeepValuesOf
    const CAutoLock hold(lock_);
    if (loaded_) return;
    if (values == keptSkin_) skin_.swap(values); // otherwise, skin_ already has these values or newer ones
    keptSkin_.swap(kept);
    keptSkinFile_.clear();
}

// The name of the file remains, so that KeepValuesOf has no effect. Otherwise, each time the substitute of a
// global skin is opened, its values would be kept for that skin, and later come back in place of newer ones.
void CEditorState::OnSkinChosen() {
    auto kept = std::make_shared<const CSkinState>(); // later contains the old values, as in KeepValuesOf
    const CAutoLock hold(lock_);
    if (!loaded_) keptSkin_.swap(kept);
}

std::optional<CEditorState::CLoadedState> CEditorState::GetLoadedState() const {
    const CAutoLock hold(lock_);
    return loaded_;
}

void CEditorState::MarkStateAsShown(const CLoadedState& loaded) {
    const CAutoLock hold(lock_);
    if (loaded_ && loaded_->skin == loaded.skin) loaded_.reset();
}

bool CEditorState::SerializeTo(Serialization::IWriteDataStream& writer) const {
    lock_.Lock();
    const bool useGlobalSkin = useGlobalSkin_;
    const std::string skinFile = skinFile_;
    const bool modified = modified_;
    const std::string keptSkinFile = keptSkinFile_;
    const auto skin = skin_, keptSkin = keptSkin_;
    lock_.Unlock(); // before other objects are called

    bool ok = writer.WriteInt("version", 1);
    ok &= writer.WriteBool("useDefault", useGlobalSkin);
    if (!useGlobalSkin)
        ok &= writer.WriteString("skinFile", ToStoredPath(skinFile.c_str(), dataFolder_.c_str()).GetString());
    ok &= writer.WriteBool("changedSincePresetLoaded", modified);
    ok &= writer.WriteObject("skin", *skin);
    // Written even if it is empty: otherwise, Undo couldn't remove it.
    const auto keptPath = ToStoredPath(keptSkinFile.c_str(), dataFolder_.c_str());
    ok &= writer.WriteString("keptSkinFile", keptPath.GetString());
    if (!keptSkinFile.empty()) ok &= writer.WriteObject("keptSkin", *keptSkin);
    return ok;
}

// An incremental state omits "useDefault" if it hasn't changed. If it is missing in any other state, the skin
// file in that state is ignored, and the previous choice remains.
void CEditorState::ReadSkinChoice(const Serialization::IReadDataStream& reader) {
    bool useGlobalSkin = IsGlobalSkinUsed();
    std::string file = GetSkinFile();
    const bool hasChoice = reader.ReadBool("useDefault", useGlobalSkin);
    const bool mayUseStoredFile = hasChoice || reader.IsIncremental();
    Core::CCharString stored;
    if (useGlobalSkin)
        file = GetGlobalSkinFile();
    else if (mayUseStoredFile && reader.ReadString("skinFile", stored))
        file = FindStoredPath(stored.GetString(), dataFolder_.c_str()).GetString();

    SetSkinFile(std::move(file), useGlobalSkin);
}

bool CEditorState::DeSerializeFrom(const Serialization::IReadDataStream& reader) {
    CLoadedState loaded;
    loaded.isIncremental = reader.IsIncremental();
    int32_t version = 0;
    reader.ReadInt("version", version);
    ReadSkinChoice(reader);
    // In states of version 0, the flag is ignored. Incremental states omit the version if it is unchanged.
    const bool mayContainModified = version > 0 || loaded.isIncremental;
    if (mayContainModified) {
        bool modified = IsModified();
        reader.ReadBool("changedSincePresetLoaded", modified);
        loaded.hasModifiedChanged = SetModified(modified);
    }
    const auto skin = loaded.isIncremental ? CopyState(*GetSkinState()) : std::make_shared<CSkinState>();
    reader.ReadObject("skin", *skin);
    loaded.skin = skin;
    auto skinToSwap = loaded.skin;

    lock_.Lock();
    std::string keptSkinFile = loaded.isIncremental ? keptSkinFile_ : "";
    const auto formerKeptSkin = keptSkin_;
    lock_.Unlock(); // before other objects are called
    const auto keptSkin = loaded.isIncremental ? CopyState(*formerKeptSkin) : std::make_shared<CSkinState>();
    Core::CCharString path;
    if (reader.ReadString("keptSkinFile", path))
        keptSkinFile = FindStoredPath(path.GetString(), dataFolder_.c_str()).GetString();
    reader.ReadObject("keptSkin", *keptSkin);
    std::shared_ptr<const CSkinState> keptSkinToSwap = keptSkin;

    const CAutoLock hold(lock_);
    if (loaded_) { // the window hasn't shown the previous state yet, so the changes of both states count
        loaded.isIncremental &= loaded_->isIncremental;
        loaded.hasModifiedChanged |= loaded_->hasModifiedChanged;
    }
    // Swapped, so that the old states are destroyed after unlocking: that may destroy a hosted plug-in.
    skin_.swap(skinToSwap);
    keptSkin_.swap(keptSkinToSwap);
    keptSkinFile_ = std::move(keptSkinFile);
    loaded_ = std::move(loaded);
    return true;
}

} // namespace Ardel::Audio::Plugin
